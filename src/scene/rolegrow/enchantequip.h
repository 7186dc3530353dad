// Chooses a piece from the bag for a place, and compares it with the one that is worn there.
#pragma once

#include "scene/base/baseui.h"

class enchant;
class listViewEx;

class enchantEquip : public baseUI {
public:
    enchantEquip(Node* scene, enchant& page, int slot);

private:
    void fillRow(Node& row, int number);
    void choose(const Value& entry);
    void showInfo();
    void equip();
    Widget& bg() const { return getChildByName<Widget>("bg"); }

    enchant& page_;
    int slot_;
    std::vector<Value> entries_; // of the bag
    Value chosen_;
    listViewEx* list_ = nullptr;
    double pressed_ = 0; // when
};
