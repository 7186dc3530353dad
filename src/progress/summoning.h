// Heroes who are called from their shards, as the summon book lists them.
#pragma once

#include "house.h"

#include <array>

struct HeroShards {
    Value id;          // the item; missing where the book has no such hero
    std::string name;
    double held = 0, needed = 0;
    bool enough() const { return !id.missing() && held >= needed; }
};
HeroShards shardsOf(const Value& bookRow);
HeroShards shardsOfHero(const Value& roleId);
bool isOwned(const Value& roleId);
bool comesByTrophies(const Value& roleId); // he was a boss of the world: nobody finds shards enough
bool canCall(const Value& bookRow); // he is not there yet, and his shards are

// What a hero's card gives while he is there already: [id, count]. Missing for all else.
Value insteadOf(const Value& item);

// What insight one has, and what active creatures take of it.
struct Insight {
    double taken = 0, most = 0;
    double left() const { return most - taken; }
    static Insight now();
};
bool canWake(const Value& life); // it is there and asleep, and there is insight enough
bool canCallCreature(const Value& row); // it is not there yet, and dust is

enum CardKind { HeroKind, CreatureKind };
void lookedAt(const Value& record, CardKind kind); // of a hero or creature who was new until now: the server hears of it

// Cards that lie in the bag, by rarity from 1: they can become dust.
std::array<double, 3> cardsInBag();
