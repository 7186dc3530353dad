// Ids of the items that code refers to. They are the keys of their rows in the table `object`.
#pragma once

#include <cstdint>

struct ItemId {
    enum : std::int64_t {
        Dust = 17, HeroExperience = 45, Stamina = 47, Gold = 48, Diamonds = 49, RoleExperience = 50, DragonCoins = 51,
        Fragments = 52, EvolveStones = 53, RefreshCard = 68, Essence = 71, Relics = 72, CraftsmanPoints = 91,
        Honour = 95, DungeonRuns = 98, AdvanceStone = 101
    };
};
