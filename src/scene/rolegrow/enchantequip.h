// Chooses a piece from the bag for a place, and compares it with the one that is worn there.
#pragma once

#include "scene/base/baseui.h"

class enchant;
class itemGrid;

class enchantEquip : public baseUI {
public:
    enchantEquip(Node* scene, enchant& page, int slot);

private:
    void choose();
    void showInfo();
    void equip();
    Widget& bg() const { return getChildByName<Widget>("bg"); }

    enchant& page_;
    int slot_;
    itemGrid& grid_;
};
