// The tab in which enchanted gear of the bag is turned back into its materials, for gold.
#pragma once

#include "scene/rolegrow/rebrith/rebrith_main_ui.h"

class itemGrid;

class enchantRelive : public RebirthTab {
public:
    enchantRelive();
    void refresh() override;

private:
    void showGear(); // shows the selected piece of gear
    void requestDismantling();
    void reliveBack(const Value& reply);

    itemGrid* grid_ = nullptr;
};

// Shows the tab enchantRelive, in which gear is turned back into its materials, in a box. For screens other than the
// rebirth page.
struct enchantReliveBox : baseUI {
    explicit enchantReliveBox(Node* scene);
};
