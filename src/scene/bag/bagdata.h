// What the bag shows under each of its tabs, in which order, and what can be done with a thing.
#pragma once

#include "house.h"

#include <array>
#include <vector>

class BagData {
public:
    static constexpr int all = 5, equipment = 3, tabs = 5;
    struct Entry {
        std::int64_t id;
        double count;
        bool canCompose = false; // there is enough for one more
    };

    void load(); // from the role's bag
    const std::vector<Entry>& tab(int number) const { return tabs_[static_cast<std::size_t>(number) - 1]; }

    static bool isMarked(std::int64_t itemId); // a gift that can be opened
    static bool hasMarked();

private:
    std::array<std::vector<Entry>, tabs> tabs_;
};

// What the button beside a thing does.
enum class BagAction { None, Sell, Compose, Use, RedPacket };
BagAction bagAction(const Value& row); // of `object`
Value recipeFrom(const Value& itemId); // the row of `composition` that begins with it; missing for none
bool mayCompose(const Value& recipe, double held); // so much of its material is enough for one, and the gold is
