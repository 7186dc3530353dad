// The items on each tab of the bag, in the order in which they are shown, and the action that each item allows.
#pragma once

#include "enginenames.h"

#include <array>
#include <vector>

class BagData {
public:
    static constexpr int all = 5, equipment = 3, tabs = 5;
    struct Entry {
        std::int64_t id;
        double count;
        bool canCompose = false; // there is enough material and gold to craft something from the item
    };

    void load(); // reads the role's bag
    const std::vector<Entry>& tab(int number) const { return tabs_[static_cast<std::size_t>(number) - 1]; }

    // Whether the item is a gift that can be opened at the player's level.
    static bool isOpenableGift(std::int64_t itemId);
    static bool hasOpenableGift();

private:
    std::array<std::vector<Entry>, tabs> tabs_;
};

// The action of the button beside the selected item.
enum class BagAction { None, Sell, Compose, Use, RedPacket };
BagAction bagAction(const Value& row); // `row`: the item's row in the table `object`
// Returns the recipe (a row of the table `composition`) whose first material is this item, or a missing value.
Value recipeFrom(const Value& itemId);
// Returns whether `materialCount` pieces of the first material, and the player's gold, are enough for the recipe.
bool canCraft(const Value& recipe, double materialCount);
