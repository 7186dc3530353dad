// The base class and helpers for the pages of the guild war.
#pragma once

#include "scene/unionwar/unionbattle.h"

class Prop_icon_x;

class warPage : public baseCustomWidget {
public:
    explicit warPage(unionbattle& battle) : war(battle) {}
    // Updates the page after a new record of the war has arrived, or after the player's line-up has changed. A record of
    // another stage opens another page instead.
    virtual void updateRecord(const Value&) {}

protected:
    void setLabelText(std::string_view name, std::string_view text) const; // sets a label anywhere in the page
    void onButton(std::string_view name, std::function<void()> action) const;
    Node& part(std::string_view name) const; // finds a node anywhere in the page
    unionbattle& war;
};

namespace war {

std::string dateText(double time, bool withHour = true); // for example "4月28日10点0分"
std::string roundPicture(std::int64_t round, std::int64_t score);
std::string placePicture(int place); // a medal for the first three places, otherwise a plain badge

// bindIcons() and showIcons() show a set of items as a group of icons. Call bindIcons() once, before showIcons().
// `place` contains the icons. `pattern` is the format of their names, such as "icon_%d", and `first` is the number in
// the first name. `set` is the id of the items' row in the table `propsSet`.
void bindIcons(const Node& place, const char* pattern, int first, int count, bool inList = false);
void showIcons(const Node& place, const char* pattern, int first, int count, const Value& set);
// Writes the player's name. Its colour shows the quality level of the player's main role.
void showPlayerName(Label& text, const Value& player);
void highlight(Node& button); // adds a light to a button that the player should tap, unless it has one

} // namespace war
