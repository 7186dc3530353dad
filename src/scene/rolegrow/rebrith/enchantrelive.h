// Enchanted gear of the bag becomes again what it was made of, for gold.
#pragma once

#include "scene/rolegrow/rebrith/rebrith_main_ui.h"

class itemGrid;

class enchantRelive : public RebirthTab {
public:
    enchantRelive();

private:
    void showList();
    void showGear(); // what is chosen
    void askForRebirth();
    void reliveBack(const Value& reply);

    itemGrid* grid_ = nullptr;
};

// The same in a box above any screen.
struct enchantReliveBox : baseUI {
    explicit enchantReliveBox(Node* scene);
};
