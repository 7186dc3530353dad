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

    // --- what a role owns. An item's id may also mean a currency: gold, dust, experience ... ---
    double has(std::int64_t id) const;
    bool take(std::int64_t id, double count); // nothing is taken when there are too few
    void give(std::int64_t id, double count);
    void giveAll(const Value& things);        // [[id, count], ...] or [{id, count}, ...]
    bool takeAll(const Value& things);        // all of them or none

    void addGold(double amount) { addNumber("Gold", CLI_CHANGE_GOLD, amount); }
    void addKeJin(double amount); // premium currency
    void addNumber(const char* field, Command command, double amount); // of RoleData
    double power() const;         // stamina, with what has grown back by now
    void addPower(double amount);

    // --- growth ---
    std::int64_t level() const { return role()["Lev"].integer(); }
    void addExp(double amount);                               // of the main role
    void addHeroExp(std::string_view uid, double amount);     // never above the main role's level
    Value hero(std::string_view uid) const { return role()["MercenaryData"][uid]; }
    Value addHero(std::int64_t roleId);                       // its record; dust for one who is there already
    Value addLife(std::int64_t roleId);

private:
    Value itemEntry(std::int64_t id) const;
    void changeItem(std::int64_t id, double count);
    std::int64_t levelOf(double exp, const char* column) const;
};

Value untrained(const Value& row); // what a fresh main role and a fresh hero of this row have in common

// A counter that fills up by one each so many seconds, up to its most. `time` names the moment
// from which the next one is counted.
void refill(const Value& record, const char* count, const char* time, double most, double seconds, double now);

} // namespace server
