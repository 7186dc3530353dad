// What the pages of the war's stages have in common.
#pragma once

#include "scene/unionwar/unionbattle.h"

class Prop_icon_x;

class warPage : public baseCustomWidget {
public:
    explicit warPage(unionbattle& of) : war(of) {}
    virtual void updateRecord(const Value&) {} // each later one of the same stage
    virtual void receive(const Value&) {}      // every packet

protected:
    void write(std::string_view name, std::string_view text) const; // into a text anywhere in the page
    void onButton(std::string_view name, std::function<void()> does) const;
    Node& part(std::string_view name) const; // anywhere in the page
    unionbattle& war;
};

namespace war {

std::string dateText(double time, bool withHour = true); // "4月28日10点0分"
std::string roundPicture(std::int64_t round, std::int64_t score);
std::string placePicture(int place); // medals, then plain

// Things of the table `propsSet` on icons that are called by a pattern and numbers.
void bindIcons(const Node& place, const char* pattern, int first, int count, bool inList = false);
void showIcons(const Node& place, const char* pattern, int first, int count, const Value& set);
void nameIn(Label& text, const Value& who); // in the colour of his quality
void attention(Node& button); // a light around what is to be tapped, once

} // namespace war
