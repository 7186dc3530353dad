// A Player represents a role in the server's features. It has the role's record, and functions that change the record
// and notify the role's client.
//
// Each feature handles its commands in its own file in features/. A complete example:
//
//   #include "server/commands.h"
//
//   namespace server {
//
//   const Feature meals([] {
//       resetDaily("DataBuff.TiLi.LingQu", 0);
//       onCommand(CLI_EAT, [](Player& player, const Value& request, const Value& reply) {
//           player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::RESTAURANT_CHEN); // refuses if the role's level is too low
//           const Value meal = player.row("food", request["id"]);  // refuses if there is no such row
//           const auto times = player.count(request["count"], 10); // refuses all but whole numbers from 1 to 10
//           player.useUp("DataBuff.TiLi.LingQu", 4, times);        // refuses more than 4 meals a day
//           player.pay(meal["costtype"], meal["cost"].number() * times);
//           player.give(meal["retype"], meal["renum"].number() * times);
//           player.reportDeed(Deed::Eat, times);                   // for achievements and daily goals
//           reply.set("id", meal["id"]);
//       });
//   });
//
//   } // namespace server
//
// Checks and changes can come in any order. When a function refuses, the command ends at once: all its changes are
// undone, and its pushes (packets to clients that are not replies) are not sent. refuse(3) sends the result 3 to the
// client. Any other exception refuses the command, too. Changes are saved before the reply and the pushes are sent, so
// they are not lost if the server is killed. A power cut can lose the last second. If a client repeats a request, it is
// carried out only once.
//
// server/saved-data.md explains the fields of a role's record, many of which have misleading names.
//
// Use the functions of Player to change currencies, items and levels. Change everything else directly in the record:
// role() returns its part RoleData, and buff() its part DataBuff. After some replies, the client makes a change by
// itself (see src/net/packprocess/receive/ and the screen). Use withoutPushes() for such a change, otherwise the client
// makes it twice. player.realm has the other players and the records that all players share. All roles share the rows
// of the tables, so clone() a value from a table before you store it in a record. When the form of saved roles changes,
// add a migration with addRoleMigration() (commands.h).
//
// tests/server/servertest.h calls commands without a client.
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

enum Result : int { DONE = 0, REFUSED = 1, NOT_SAVED = notSaved, UNKNOWN_COMMAND = 9999 };
struct Refusal {
    int result;
};
[[noreturn]] void refuse(int result = REFUSED); // throws a Refusal

// Currencies and other amounts that a role owns outside its bag. The positive numbers are also ids of items, which
// tables use for costs and rewards.
enum Currency : std::int64_t {
    Dust = ItemId::Dust, Experience = ItemId::HeroExperience, Stamina = ItemId::Stamina, Gold = ItemId::Gold,
    Diamonds = ItemId::Diamonds, RoleExperience = ItemId::RoleExperience, DragonCoins = ItemId::DragonCoins,
    Fragments = ItemId::Fragments, EvolveStones = ItemId::EvolveStones, Essence = ItemId::Essence,
    Relics = ItemId::Relics, CraftsmanPoints = ItemId::CraftsmanPoints, Honour = ItemId::Honour,
    DungeonRuns = ItemId::DungeonRuns,
    Reputation = -2, FestivalPoints = -3,
};

constexpr int originalOutfit = 1; // rarity of the outfit that each new role has

// The actions of players that achievements, tasks and activities count. Features report them with Player::reportDeed(),
// and count them with onDeed() (commands.h). The argument `details` of both is the id of the stage, monster, item or
// hero, or the outfit's rarity.
enum class Deed {
    ClearStage, KillMonster, ChallengeArena, Forge, DrawCards, EnchantCloak, SendGift, Eat, EnterDreamland, BuyStamina,
    BuyDungeonRuns, Dig, UseGoldenHand, FinishTask,
    LongFight,                                // a fight of at least five minutes
    CleanVictory,                             // a victory in which no hero fell
    SmallParty,                               // a victory over a boss with at most one hero beside the main role
    TenExpeditionsWithFriend,                 // the tenth expedition with hired heroes of the same friend
    Advance,                                  // a hero or the main role has reached its next quality or stage
    // These are reported by give(), addHero(), addOutfit(), addExp() and payments, not by features.
    GetItem, GetHero, GetOutfit, ReachLevel, Pay, Spend,
};

class Player {
public:
    Player(Realm& realm, Value account, std::int64_t userId = 0);
    ~Player();
    Player(const Player&) = delete;
    Player& operator=(const Player&) = delete;

    Value record;  // the whole role: AccountID, UserID, RoleData, DataBuff; missing if no role is selected
    Value account; // has all roles of the account
    Realm& realm;  // has the other players and the shared records
    Tables& tables;
    const Clock& clock;
    Accounts& accounts;
    base::Random random;
    std::function<void(const Value&)> send; // sends a packet to the client; empty if the player is offline

    Value role() const { return record["RoleData"]; }
    Value buff() const { return record["DataBuff"]; }
    bool select(std::int64_t userId); // selects one of the account's roles; returns false if it has no such role

    // --- checks of a request ---
    // Returns the row with this id. Throws a Refusal if there is none.
    Value row(std::string_view table, const Value& id);
    // Returns a number from the request, such as how many items the player buys. Throws a Refusal if it is not a whole
    // number from 1 to `max`.
    std::int64_t count(const Value& requested, std::int64_t max = prices::maxAtOnce);
    double vip(std::string_view column); // returns a value of the table VIP for the role's VIP level
    // Throws a Refusal, which ends the command with an error, if the role's level is too low for a feature of the game.
    // `system` is the feature, such as OPEN_SYSTEM_LEVEL_TYPE::ARENA.
    void requireSystem(int system);

    // --- what a role owns (`id` is the id of an item or a currency) ---
    double amountOf(const Value& id) const;
    bool tryPay(const Value& id, double count); // returns false and takes nothing if the role has too few
    void pay(const Value& id, double count);    // like tryPay(), but throws a Refusal if the role has too few
    void pay(const Value& items);               // [[id, count], ...] or [{id, count}, ...]
    void give(const Value& id, double count);
    void give(const Value& items);
    // Gives the items of a row of `propsSet`, and returns them as [{id, count}, ...].
    Value giveSet(const Value& propsSet);
    Value drop(const Value& dropList); // draws random items by a row of `droplist`, but does not give them

    // --- limits ---
    // Counts `times` uses of something that is limited, such as 4 meals a day. Adds them to the counter at `path` (see
    // resolveField()), and throws a Refusal if the counter is then above `max`.
    void useUp(std::string_view path, double max, double times = 1);
    void regenerate() const; // adds the stamina, dungeon runs, digs and raid attempts that have regenerated meanwhile
    void addDigs(double count); // adds attempts to dig for treasure

    // --- growth ---
    std::int64_t level() const { return role()["Lev"].integer(); }
    std::size_t lineUpSize(); // returns how many heroes the role can take to a fight at its level
    // Adds experience to the main role. With `sendPush` = false, the client is not notified, because it adds the
    // experience by itself.
    void addExp(double amount, bool sendPush = true);
    void addHeroExp(std::string_view uid, double amount); // a hero's level can't be higher than the main role's
    Value hero(const Value& uid) const; // returns a hero, or the main role if `uid` is ""; refuses unknown uids
    // In the following functions, `roleId` is an id in the table `rolelist`, and `row` is a row of it.
    Value findHero(std::int64_t roleId) const; // returns a missing value if the player doesn't have the hero
    Value newHero(const Value& row); // returns the record of a new hero, without a uid
    Value addHero(std::int64_t roleId); // returns the hero; if the player already has it, gives shards and dust instead
    // Like addHero(), but gives only dust if the player already has the creature.
    Value addCreature(std::int64_t roleId);
    // Gives the outfit of this rarity for the role's class, puts it on, and returns the time when it expires. With 999
    // days or more, it never expires.
    double addOutfit(std::int64_t rarity, double days);

    // Reports what the player has done, so that achievements, tasks and activities can count it. For `details`, see
    // Deed.
    void reportDeed(Deed deed, double times = 1, const Value& details = {});
    // Counts diamonds for the activities that give rewards for spending. pay() calls this by itself.
    void countSpending(double diamonds);
    // Sends a packet to the client after the changes have been saved. `fields` has the packet's fields except `cmd`,
    // which is added.
    void push(Command command, const Value& fields);
    // Like push(), but if it is called several times while a request is handled, it sends only one packet for each
    // command and each value of `fields["id"]`. Records in `fields` are sent with their values at the end of the
    // request.
    void pushOnce(Command command, const Value& fields);
    void withoutPushes(const std::function<void()>& change); // runs `change`, but doesn't send its pushes to the client

private:
    Value itemEntry(std::int64_t id) const;
    void changeItem(std::int64_t id, double count);
    std::int64_t levelOf(double exp, const char* column) const;
    bool dropsPushes_ = false;
};

// Returns the fields that a new main role and a new hero have in common. `row` is the row in `rolelist`.
Value newFighterFields(const Value& row);

// A field in a nested record. For the path "DataBuff.ShuaBen.VipBuyCount", resolveField() returns the record
// DataBuff.ShuaBen and the name "VipBuyCount". It creates the records of the path if needed.
struct Field {
    Value record;
    std::string name;
};
Field resolveField(const Value& record, std::string_view path);

// Adds an amount to the sum of the current day. `days` is [[time, sum], ...], with one entry for each day.
void addToToday(const Value& days, double amount, double now);

} // namespace server
