// Improves the simulated player's heroes and main role, and stores which items they need next.
#pragma once

#include "month/player.h"

class HeroGrowth {
public:
    explicit HeroGrowth(SimulatedPlayer& player);

    // Improves the line-up as far as the player can afford it, and returns whether something important has improved.
    // Does this only once in each session, and again after a new level or a defeat.
    bool grow();
    void startSession() { lastState_ = {}; }

    // Returns the role's record from the time when the player reached this level, or the last recorded level before it.
    const Value& recordAtLevel(std::int64_t level) const;

    // Returns whether the next improvements of heroes need more of this item than the player has.
    bool lacksMaterial(const Value& item) const;
    double neededCount(std::int64_t item) const; // the number that the next improvements need; 0 if they don't need it
    // Returns whether the player should get this item: a material that is lacking, shards of a new hero, or equipment
    // that a hero can use.
    bool needsItem(const Value& item) const;
    bool mayBreakThrough(const Value& hero) const; // whether the hero can ever rise from silver to golden rarity

    // Returns whether this amount of gold can be spent. Gold that is reserved for the next grades of heroes must not be
    // spent, but up to a fifth of all gold always can.
    bool canSpare(double gold) const;

private:
    // All functions with a uid improve one hero, or the main role if the uid is "".
    bool usePotions();
    bool advance(const Value& uid);
    bool breakThrough(const Value& uid);
    bool raiseStar(const Value& uid);
    bool learnSkills(const Value& uid);
    void wearGear(const Value& uid);
    void improveGlyphs(const Value& uid);
    void strengthenGlyphs(const Value& uid);
    void carveGlyphs(const std::vector<Value>& team);
    void addNeededItems(const Value& items);

    SimulatedPlayer& player_;
    std::pair<std::int64_t, int> lastState_; // the player's level and the day's defeats when grow() last did something
    std::map<std::int64_t, Value> recordsByLevel_;
    std::map<std::int64_t, double> neededItems_; // items for the next improvements of heroes: item id -> count
    double reservedGold_ = 0; // gold that must not be spent, because heroes need it to reach their next grade
};
