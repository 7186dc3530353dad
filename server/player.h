// A role, as commands see it: its record, and functions that change it and tell its client.
//
// Each feature answers its commands in a file of its own below features/. A whole one:
//
//   #include "server/commands.h"
//
//   namespace server {
//
//   const Feature meals([] {
//       eachDay("DataBuff.TiLi.LingQu", 0);
//       answer(CLI_EAT, [](Player& player, const Value& request, const Value& reply) {
//           player.needs(OPEN_SYSTEM_LEVEL_TYPE::RESTAURANT_CHEN); // refuses below its level
//           const Value meal = player.row("food", request["id"]);   // refuses what is no row
//           const auto times = player.count(request["count"], 10);  // refuses what is no whole number from 1 to 10
//           player.useUp("DataBuff.TiLi.LingQu", 4, times);         // refuses what goes beyond 4 a day
//           player.pay(meal["costtype"], meal["cost"].number() * times);
//           player.give(meal["retype"], meal["renum"].number() * times);
//           player.did(Deed::Eat, times);                           // for achievements and daily goals
//           reply.set("id", meal["id"]);
//       });
//   });
//
//   } // namespace server
//
// Write it in the order in which you think of it: whatever refuses ends the command there, and undoes all that it
// has changed and told. refuse(3) gives a result of the command's own; any exception refuses, too. What was
// changed is written before the reply and the pushes go out, so it outlives a killed server; a power cut may take the
// last second. A request that is sent again counts once.
//
// Change currencies, things and levels through these functions, everything else in the record itself: role() and
// buff() are what the client calls RoleData and DataBuff. Where the client books something itself when it gets the
// reply (see src/net/packprocess/receive/ and the screen), use quietly(). Other players, and records that belong to
// nobody alone, are reached through player.realm; a row of a table is shared: clone() what a record is to keep.
// Saved roles have a version: when the form of a field changes, mendRole() in commands.h brings them along.
//
// tests/server/playing.h asks commands without a client.
#pragma once

#include "server/clock.h"
#include "server/tables.h"

#include "base/random.h"
#include "rules/itemid.h"
#include "rules/prices.h"
#include "rules/results.h"

#include <functional>

enum Command : int; // rules/commands.h

namespace server {

class Accounts;
class Realm;

enum Result : int { DONE = 0, REFUSED = 1, NOT_KEPT = notKept, UNKNOWN_COMMAND = 9999 };
struct Refusal {
    int result;
};
[[noreturn]] void refuse(int result = REFUSED); // by an exception

// What a role owns besides the things in its bag. The positive ones are also items, as tables name them.
enum Currency : std::int64_t {
    Dust = ItemId::Dust, Experience = ItemId::HeroExperience, Stamina = ItemId::Stamina, Gold = ItemId::Gold, Diamonds = ItemId::Diamonds,
    RoleExperience = ItemId::RoleExperience, DragonCoins = ItemId::DragonCoins, Fragments = ItemId::Fragments, EvolveStones = ItemId::EvolveStones,
    Essence = ItemId::Essence, Relics = ItemId::Relics, Insight = ItemId::Insight, Honour = ItemId::Honour, DungeonRuns = ItemId::DungeonRuns,
    Reputation = -2, FestivalPoints = -3,
};

// What achievements, tasks, activities and the like count. Each feature says what was done in it (did), and whoever
// counts listens (onDeed, commands.h). `what` is the id of the stage, monster, item, hero ... that it was done with.
enum class Deed {
    ClearStage, KillMonster, ChallengeArena, Forge, DrawCards, EnchantCloak, SendGift, Eat, EnterDreamland, BuyStamina, BuyDungeonRuns, Dig, UseGoldenHand, FinishTask,
    LongFight, CleanVictory, SmallParty, // five minutes; nobody fell; a boss beaten by two
    KeepFriend, // the same one came along on ten expeditions
    Advance, // somebody's quality, or its next stage
    GetItem, GetHero, ReachLevel, Pay, Spend, // these tell themselves
};

class Player {
public:
    Player(Realm& realm, Value account, std::int64_t userId = 0);
    ~Player();
    Player(const Player&) = delete;
    Player& operator=(const Player&) = delete;

    Value record;  // a whole role: AccountID, UserID, RoleData, DataBuff
    Value account; // with all its roles
    Realm& realm;  // other players, and what is shared
    Tables& tables;
    const Clock& clock;
    Accounts& accounts;
    base::Random random;
    std::function<void(const Value&)> send; // to the client, if it is there

    Value role() const { return record["RoleData"]; }
    Value buff() const { return record["DataBuff"]; }
    bool select(std::int64_t userId); // one of the account's roles

    // --- what a request asks for ---
    Value row(std::string_view table, const Value& id);
    std::int64_t count(const Value& asked, std::int64_t most = prices::mostAtOnce);
    double vip(std::string_view column); // of the role's level in the table VIP: limits and switches
    void needs(int system);              // refuses until the role's level opens it: OPEN_SYSTEM_LEVEL_TYPE::ARENA

    // --- what a role owns: items and currencies, both by their ids ---
    double has(const Value& id) const;
    bool take(const Value& id, double count); // nothing is taken when there are too few
    void pay(const Value& id, double count);  // refuses when there are too few
    void pay(const Value& things);            // [[id, count], ...] or [{id, count}, ...]
    void give(const Value& id, double count);
    void give(const Value& things);
    Value giveSet(const Value& propsSet);     // gives [{id, count}, ...], as many replies show it
    Value drop(const Value& dropList);        // what it drops this time, in the same form: not given yet

    // --- limits ---
    // Adds to a counter of the record; refuses what goes beyond the most.
    void useUp(std::string_view path, double most, double times = 1);
    void growBack() const; // stamina, dungeon runs and digs, with the time
    void addDigs(double count);

    // --- growth ---
    std::int64_t level() const { return role()["Lev"].integer(); }
    void addExp(double amount, bool told = true);         // of the main role; untold when the client adds it itself
    void addHeroExp(std::string_view uid, double amount); // never above the main role's level
    Value hero(const Value& uid) const;                   // "" is the main role; refuses a uid that is not there
    Value heroOf(std::int64_t roleId) const;              // who joined as this row of `rolelist`; missing where nobody did
    Value freshHero(const Value& row);                    // as his card brings him, without a uid
    Value addHero(std::int64_t roleId);                   // its record; shards and dust in place of one who is there already
    Value addLife(std::int64_t roleId);                   // a creature; dust in place of one that is there already
    double addOutfit(std::int64_t rarity, double days);   // worn from now on; the time until which it stays

    void did(Deed deed, double times = 1, const Value& what = {});
    void push(Command command, const Value& fields);
    void pushOnce(Command command, const Value& fields); // one for each `id`: its records are told as they are in the end
    void quietly(const std::function<void()>& change); // without telling the client

private:
    Value itemEntry(std::int64_t id) const;
    void changeItem(std::int64_t id, double count);
    std::int64_t levelOf(double exp, const char* column) const;
    bool quiet_ = false;
};

Value untrained(const Value& row); // what a fresh main role and a fresh hero of this row have in common

// A field somewhere in a record: "DataBuff.ShuaBen.VipBuyCount" is the last name in the record of the others.
struct Field {
    Value record;
    std::string name;
};
Field fieldOf(const Value& record, std::string_view path);

// Days and amounts, [[time, sum], ...]: what was spent or paid in a day is one entry.
void bookToday(const Value& days, double amount, double now);

} // namespace server
