// The box in which the player chooses enchanted gear from the bag for a slot. It compares the chosen piece with the
// worn one.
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
