// What a creature is and gives: it is called for dust, and woken while there is insight left for it.
//
//   screens::show("tujian_life_showUI", Value::record({{"id", 10109}, {"from", placeOf(card)}}));
#pragma once

#include "scene/tujian/cardpopup.h"

class SP;
class Tujian_life_card;

std::string giftWords(const Value& creatureRow, std::string_view between = ""); // what it teaches, and what that adds
Value ownedLife(const Value& creatureId);
Value lifeRecord(const Value& creatureRow); // what cards show

class tujian_life_showUI : public cardPopup {
public:
    tujian_life_showUI(Node* scene, const Value& with);

private:
    void initData();
    bool affordable() const; // is there dust enough
    bool hasRoom() const;    // can it be woken beside the others
    void showCalling(bool shown);
    void showWaking(bool shown);
    void ask(int command, const Value& what, std::function<void()> done);
    void called();
    void woken();
    void asleep();
    SP& light(const std::string& animation, std::function<void()> done);
    Node& action(std::string_view group, std::string_view name) const { return child(child(part("btn_node"), group), name); }
    Parts parts() override;

    Value row_;
    Tujian_life_card* card_ = nullptr;
};
