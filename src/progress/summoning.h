// Heroes and creatures that the player can summon. Heroes are summoned with shards, as listed in the table
// `newsummonbook`.
#pragma once

#include "enginenames.h"

#include <array>

struct HeroShards {
    Value id; // item id of the shards; a missing value if the hero cannot be summoned with shards
    std::string name;
    double owned = 0, needed = 0;
    bool hasEnough() const { return !id.missing() && owned >= needed; }
};
HeroShards shardsOf(const Value& bookRow);
HeroShards shardsOfHero(const Value& roleId);
bool isOwned(const Value& roleId);
bool isBoughtWithTrophies(const Value& roleId); // returns whether the player gets this hero for a world boss's trophies
// Returns whether the player has enough shards for this hero, but not yet the hero.
bool canSummon(const Value& bookRow);

// If the item is the card of a hero that the player already has, returns what the player gets instead: [id, count].
// Otherwise, returns a missing value.
Value replacementForCard(const Value& item);

// Insight limits how many creatures can be active: each active creature takes some of it.
struct Insight {
    double used = 0, limit = 0;
    double left() const { return limit - used; }
    static Insight now();
};
bool canActivate(const Value& life); // returns whether this creature is inactive, and enough insight is left for it
bool canSummonCreature(const Value& row); // returns whether the player has enough dust to summon this new creature

enum CardKind { HeroKind, CreatureKind };
// Removes the mark "new" from a hero or creature, also on the server.
void markAsSeen(const Value& record, CardKind kind);

// Returns how many cards of heroes and creatures are in the bag, for the rarities 1 to 3. They can be turned into dust.
std::array<double, 3> cardsInBag();
