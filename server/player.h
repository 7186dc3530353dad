// A role that is being played, as commands see it: its record, and the pushes that tell the client
// of every change. Change the record only through these functions where there is one, so that the
// client always learns of it.
#pragma once

#include "server/clock.h"
#include "server/tables.h"

#include "base/random.h"
#include "net/commands.h"

#include <functional>

namespace server {

class Accounts;

// What a role owns besides the things in its bag. The positive ones are also items, as tables name them.
enum Currency : std::int64_t {
    Dust = 17, Experience = 45, Stamina = 47, Gold = 48, Diamonds = 49, RoleExperience = 50, DragonCoins = 51, Fragments = 52, EvolveStones = 53,
    Relics = 72, Insight = 91, Honour = 95, DungeonRuns = 98,
    Essence = -1, Reputation = -2, FestivalPoints = -3,
};

class Player {
public:
    Player(Accounts& accounts, Tables& tables, const Clock& clock, Value account, Value record);

    Value record;          // a whole role: AccountID, UserID, RoleData, DataBuff
    Value account;
    Tables& tables;
    const Clock& clock;
    Accounts& accounts;
    base::Random random;
    std::function<void(const Value&)> send; // to the client, if it is there

    Value role() const { return record["RoleData"]; }
    Value buff() const { return record["DataBuff"]; }
    void push(Command command, const Value& fields);

    // --- what a role owns: items and currencies, both by their ids ---
    double has(std::int64_t id) const;
    bool take(std::int64_t id, double count); // nothing is taken when there are too few
    void give(std::int64_t id, double count);
    void giveAll(const Value& things);        // [[id, count], ...] or [{id, count}, ...]
    bool takeAll(const Value& things);        // all of them or none

    void growBack() const; // stamina and dungeon runs, with the time
    // Of the main role, worn from now on. Gives the time until which it stays.
    double addOutfit(std::int64_t rarity, double days);

    // --- growth ---
    std::int64_t level() const { return role()["Lev"].integer(); }
    void addExp(double amount);                               // of the main role
    void addHeroExp(std::string_view uid, double amount);     // never above the main role's level
    Value hero(std::string_view uid) const { return role()["MercenaryData"][uid]; }
    Value addHero(std::int64_t roleId);                       // its record; dust for one who is there already
    Value addLife(std::int64_t roleId);

private:
    Value itemEntry(std::int64_t id) const;
    Value currencyRecord(std::int64_t id, const char*& field) const;
    void changeItem(std::int64_t id, double count);
    std::int64_t levelOf(double exp, const char* column) const;
};

Value untrained(const Value& row); // what a fresh main role and a fresh hero of this row have in common

// A counter that grows by `each` every so many seconds while it is below its most. `time` names the moment
// from which the next one is counted.
void refill(const Value& record, const char* count, const char* time, double most, double seconds, double now, double each = 1);

} // namespace server
