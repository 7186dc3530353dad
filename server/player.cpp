/*
 * Holds the state of one player's selected role and carries out the changes that requests and
 * events make to it. Checks call refuse(), which throws, so a change made before a failed check
 * stays until the caller undoes it, as Realm::passTime() does. Nearly all gains and payments go
 * through give(), which finds where an item is kept, changes the saved record and queues a push
 * for the client. Growth is tied to it in both directions: give() calls addExp(), addHero() and
 * addCreature(), and these call give() again for level gifts and duplicates.
 */
#include "server/player.h"

#include "server/realm.h"

#include "base/format.h"
#include "base/log.h"
#include "rules/commands.h"
#include "rules/drops.h"
#include "rules/currencies.h"
#include "rules/regeneration.h"

#include <algorithm>
#include <cmath>

namespace server {

namespace {

constexpr int cardType = 16; // the `type` of items that give a hero or a creature

} // namespace

void refuse(int result) { throw Refusal{result}; }

// The realm keeps a plain pointer to this player from here until the destructor. `record` is empty
// afterwards if the account has no role with this id.
Player::Player(Realm& gameRealm, Value playerAccount, std::int64_t userId)
    : account(std::move(playerAccount)), realm(gameRealm), tables(realm.tables), clock(realm.clock),
      accounts(realm.accounts),
      random(static_cast<std::uint64_t>(clock.now() * 1000) ^ static_cast<std::uint64_t>(userId))
{
    select(userId);
    realm.players_.push_back(this);
}

Player::~Player()
{
    std::erase(realm.players_, this);
    // Queued pushes hold a pointer to their player, so they must go with it.
    std::erase_if(realm.pushes_, [this](const Realm::Push& push) { return push.to == this; });
}

// Clears the earlier role first, so a failed search leaves no role selected. The id 0 selects
// none.
bool Player::select(std::int64_t userId)
{
    record = {};
    for (const Value& candidate : account["roles"].items())
        if (userId != 0 && candidate["UserID"].id() == userId)
            record = candidate;
    return record.isRecord();
}

// Writes `cmd` and a default `result` of 0 into the caller's `fields`, also when the push is then
// dropped.
void Player::push(Command command, const Value& fields)
{
    fields.set("cmd", command);
    if (!fields.has("result"))
        fields.set("result", 0);
    if (!dropsPushes_)
        realm.pushes_.push_back({this, fields});
}

// Compares only the command and the `id`. If such a push is already queued for this player, it
// keeps its fields and the new ones are discarded.
void Player::pushOnce(Command command, const Value& fields)
{
    const bool isQueued = std::ranges::any_of(realm.pushes_, [&](const Realm::Push& queued) {
        return queued.to == this && queued.packet["cmd"].integer() == command && queued.packet["id"] == fields["id"];
    });
    if (!isQueued)
        push(command, fields);
}

void Player::withoutPushes(const std::function<void()>& change)
{
    // Restoring the outer value, instead of setting false, keeps pushes off when calls are nested.
    // The handler below does the same for a refusal, which would otherwise leave them off.
    const bool outerValue = std::exchange(dropsPushes_, true);
    try {
        change();
    } catch (...) {
        dropsPushes_ = outerValue;
        throw;
    }
    dropsPushes_ = outerValue;
}

// --- checks of a request ---

Value Player::row(std::string_view table, const Value& id)
{
    const Value found = tables(table, id);
    // refuse() throws, so the `Value()` after the comma is never returned. It only gives both
    // branches the same type.
    return found.isRecord() ? found : (refuse(), Value());
}

// Accepts whole numbers from 1 to `max`. The check is made on the double before the conversion, so
// 2.5 is refused and not cut to 2. NaN is refused too, since it differs from its own floor.
std::int64_t Player::count(const Value& requested, std::int64_t max)
{
    const double number = requested.number();
    if (number < 1 || number > static_cast<double>(max) || number != std::floor(number))
        refuse();
    return requested.integer();
}

double Player::vip(std::string_view column) { return tables("VIP", buff()["Vip"]["Lev"].integer())[column].number(); }

void Player::requireSystem(int system)
{
    if (level() < row("systemFunction", system)["clickLevel"].integer())
        refuse();
}

// Counts the places from the first one and stops at the first that needs a higher level, so a
// later place can't count before an earlier one.
std::size_t Player::lineUpSize()
{
    std::size_t places = 0;
    while (places < 4 && level() >= tables.rule(base::format("heroPos%d", places + 1)))
        ++places;
    return places;
}

// For "A.B.C" this creates the records A and A.B if they are missing, and returns A.B with the
// name "C". A path without a dot returns `record` itself.
Field resolveField(const Value& record, std::string_view path)
{
    Value parent = record;
    for (auto point = path.find('.'); point != path.npos; point = path.find('.')) {
        parent = parent.ensureRecord(path.substr(0, point));
        path.remove_prefix(point + 1);
    }
    return {parent, std::string(path)};
}

// Adds first and then checks the new total. With `max` = 3 and 2 already used, one more gives 3
// and passes, and the next gives 4 and is refused. The refused use stays in the record until the
// caller undoes it.
void Player::useUp(std::string_view path, double max, double times)
{
    const auto [parent, name] = resolveField(record, path);
    if (parent.add(name, times) > max)
        refuse();
}

// --- items ---

namespace {

// The shops of the goblin have their own currencies, which are not items in the bag. If an item stands for such a
// currency, this returns the currency's key in `goblin_currency`, otherwise "".
std::string goblinCurrency(Tables& tables, std::int64_t item)
{
    for (const auto& [key, row] : tables("goblin_currency").fields())
        if (row["prop_id"].id() == item)
            return key.toText();
    return "";
}

} // namespace

// The bag is keyed by uid and not by item id, so this has to search. Returns a missing value if
// the role doesn't have the item.
Value Player::itemEntry(std::int64_t id) const
{
    for (const Value& entry : role()["PropData"].items())
        if (entry["id"].id() == id)
            return entry;
    return {};
}

// Brings the counters that grow with time up to date. Their saved values are only correct after
// this call, so it must come before they are read or changed. The limits depend on the role's
// level and VIP level and are looked up each time.
void Player::regenerate() const
{
    const auto rule = [this](const char* name) { return tables.rule(name); };
    refill(buff().ensureRecord("ShiLian"), "TiaoZhanCount", "LastTime",
        tables("roleLevel", level())["TrialsNumber"].number(), rule("power_re_time") * 60, clock.now(),
        rule("power_re_value"));
    refill(buff().ensureRecord("ShuaBen"), "ShuaXinCount", "ShuaXinCountTime", rule("shuaBenCountMax"),
        rule("pvecd") * 60, clock.now());
    refill(buff().ensureRecord("KaoGu"), "Count", "LastTime",
        tables("VIP", buff()["Vip"]["Lev"].integer())["archaeologyMaxCount"].number(),
        rule("archaeologyCountAddTime") * 60, clock.now());
    if (const Value guild = buff()["GongHui"]; guild["id"].id() != 0) // attempts at the guild's raids
        refill(guild, "TiaoZhanCount", "LastTiaoZhanTime",
            tables("VIP", buff()["Vip"]["Lev"].integer())["guildcopymax"].number(),
            tables("gilde")["gildepvecountcd"]["value"].number(), clock.now());
}

// Looks in the same order as give(): currencies, goblin currencies, then the bag. Both must agree,
// because tryPay() checks the amount here and takes it there.
double Player::amountOf(const Value& item) const
{
    const auto id = item.id();
    if (const CurrencyField* currency = currencyFieldOf(id)) {
        regenerate();
        return currencyRecord(record, *currency)[currency->field].number();
    }
    if (const std::string currency = goblinCurrency(tables, id); !currency.empty())
        return buff()["Goblin"][currency].number();
    return itemEntry(id)["count"].number();
}

// An entry exists only while its count is above 0: it is created with a new uid and removed when
// used up. The push has the difference and not the new total.
void Player::changeItem(std::int64_t id, double count)
{
    const Value bag = role().ensureRecord("PropData");
    Value entry = itemEntry(id);
    if (entry.missing()) {
        entry = Value::record({{"uid", std::to_string(accounts.nextNumber())}, {"id", id}, {"count", 0}});
        bag.set(entry["uid"].view(), entry);
    }
    if (entry.add("count", count) <= 0)
        bag.remove(entry["uid"].view());
    push(CLI_CHANGE_ITEMS, Value::record({{"uid", entry["uid"]}, {"id", id}, {"count", count}}));
}

// Gives the item, or takes it if `count` is negative, as tryPay() does. The kinds are tested in
// turn, and what matches none of them goes into the bag. Outfits and cards are only turned into
// their contents when the count is positive.
void Player::give(const Value& item, double count)
{
    const auto id = item.id();
    if (count == 0 || id == 0)
        return;
    if (const CurrencyField* currency = currencyFieldOf(id)) {
        // Must be called before the amount changes. If the amount was full until now, this call sets the start of its
        // regeneration to the current time.
        regenerate();
        const Value owner = currencyRecord(record, *currency);
        const Value fields = Value::record({{"num", owner.add(currency->field, count)}});
        if (currency->sinceField)
            // The time from which the next regeneration is counted. If the client kept the old time, it would add the
            // amount that has already regenerated a second time.
            fields.set("time", owner[currency->sinceField]);
        if (id == Diamonds)
            fields.set("changeNum", count);
        if (id == Fragments || id == Relics)
            fields.set("type", id == Relics ? 1 : 0);
        push(currency->push, fields);
        // For give(Diamonds, -50), `changeNum` is -50 and 50 is counted as spent.
        if (id == Diamonds && count < 0)
            countSpending(-count);
        if (id == Gold && count > 0)
            reportDeed(Deed::GetItem, count, item);
        return;
    }
    if (id == Experience || id == RoleExperience)
        return addExp(count);
    if (const std::string currency = goblinCurrency(tables, id); !currency.empty())
        return push(CLI_CHANGE_GOBLIN,
            Value::record({{"key", currency}, {"num", buff().ensureRecord("Goblin").add(currency, count)}}));
    const Value row = tables("object", id);
    // For an outfit, `huanhuaid` has its rarity. The role gets the outfit of this rarity for its own class.
    if (const Value outfit = row["huanhuaid"][0]; count > 0 && outfit.integer() != 0)
        return push(CLI_HUANHUA_CHANGE, Value::record({{"pos", outfit}, {"time", addOutfit(outfit.integer(), 999)}}));
    // A card is used at once and doesn't enter the bag. Two copies of a new hero's card give the
    // hero and then, since it is now owned, its shards and dust.
    if (row["type"].integer() == cardType && count > 0 && row["role_id"].integer() != 0) {
        for (int copy = 0; copy < count; ++copy)
            row["call_type"].integer() == 1 ? addHero(row["role_id"].integer()) : addCreature(row["role_id"].integer());
        return;
    }
    changeItem(id, count);
    if (count > 0)
        reportDeed(Deed::GetItem, count, item);
}

void Player::countSpending(double diamonds)
{
    addToToday(buff().ensureList("meirixiaohao"), diamonds, clock.now());
    reportDeed(Deed::Spend, diamonds);
}

bool Player::tryPay(const Value& id, double count)
{
    // A negative count must fail here, because give() would turn it into a gain. The negated form
    // also rejects NaN. amountOf() regenerates first, so points that have grown since the last
    // call can be spent.
    if (!(count >= 0 && amountOf(id) >= count))
        return false;
    give(id, -count);
    return true;
}

void Player::pay(const Value& id, double count)
{
    if (!tryPay(id, count))
        refuse();
}

namespace {

// An item is either a list [id, count] or a record with `id` and `count`, where a missing count
// means 1.
template <class F> void forEachItem(const Value& items, F function)
{
    for (const Value& item : items.items())
        if (item.isList())
            function(item[0], item[1].number());
        else
            function(item["id"], item["count"].number(1));
}

} // namespace

// Pays one item after the other. If a later one is refused, the earlier ones are already taken,
// and the caller must undo this. An id that occurs twice is checked against what is left: with 5
// owned, two entries of 3 are refused at the second.
void Player::pay(const Value& items)
{
    forEachItem(items, [this](const Value& id, double count) { pay(id, count); });
}

void Player::give(const Value& items)
{
    forEachItem(items, [this](const Value& id, double count) { give(id, count); });
}

// Returns the items as records with `id` and `count`, whichever form the table uses.
Value Player::giveSet(const Value& propsSet)
{
    const Value given = Value::list();
    forEachItem(tables("propsSet", propsSet)["props"],
        [&](const Value& id, double count) { given.push(Value::record({{"id", id}, {"count", count}})); });
    give(given);
    return given;
}

// Only rolls the items. The caller has to give them.
Value Player::drop(const Value& dropList) { return rollDrops(tables("droplist", dropList), tables("baglist"), random); }

// --- growth ---

std::int64_t Player::levelOf(double exp, const char* column) const
{
    // `exp` is the total and not the progress within a level. If level 2 needs 100 and level 3
    // needs 300, then 250 gives level 2. The search also ends at MaxLevel or where the table has
    // no further row.
    std::int64_t level = 1;
    const auto maxLevel = static_cast<std::int64_t>(tables.rule("MaxLevel", 60));
    const auto isReached = [&](const Value& row) { return row.isRecord() && row[column].number() <= exp; };
    while (level < maxLevel && isReached(tables("roleLevel", level + 1)))
        ++level;
    return level;
}

void Player::addDigs(double count)
{
    // Must come first: the client already shows the digs that have regenerated, so the number that is pushed must
    // include them.
    regenerate();
    const Value digs = buff().ensureRecord("KaoGu");
    push(CLI_CHANGE_SUIPIAN,
        Value::record({{"type", 2}, {"num", digs.add("Count", count)}, {"time", digs["LastTime"]}}));
}

// Without `sendPush` only CLI_ADD_EXP is left out; the gifts for new levels still send their own
// pushes.
void Player::addExp(double amount, bool sendPush)
{
    const auto oldLevel = level();
    const double exp = role().add("Exp", amount);
    // The level never falls, even if the table gives a lower one for this experience.
    const auto newLevel = std::max(oldLevel, levelOf(exp, "exp"));
    // Must be set before the gifts, because they call regenerate(), which takes one of its limits
    // from the role's level.
    role().set("Lev", newLevel);
    // Each level passed gives its own gifts: from level 3 to 5, the rows 4 and 5 are used.
    for (auto reached = oldLevel + 1; reached <= newLevel; ++reached) {
        const Value row = tables("roleLevel", reached);
        give(Stamina, row["gainTiLi"].number());
        give(DungeonRuns, row["gainFubenCount"].number());
        if (const double digs = row["gainKaoguCount"].number(); digs > 0)
            addDigs(digs);
    }
    if (sendPush)
        push(CLI_ADD_EXP, Value::record({{"num", exp}, {"lev", newLevel}}));
    if (newLevel > oldLevel)
        reportDeed(Deed::ReachLevel, newLevel - oldLevel, newLevel);
}

// An empty uid means the main role itself. Callers that accept only other heroes must exclude it,
// as checkLineUp() does.
Value Player::hero(const Value& uid) const
{
    const Value found = uid.view().empty() ? role() : role()["MercenaryData"][uid.view()];
    return found.isRecord() ? found : (refuse(), Value());
}

void Player::addHeroExp(std::string_view uid, double amount)
{
    const Value found = hero(uid);
    const auto maxLevel = level();
    double exp = found["Exp"].number() + amount;
    // Stops the experience one point below the next level and drops the rest. For a main role of
    // level 20 and a threshold of 5000 for level 21, the hero keeps 4999 and stays at level 20.
    if (levelOf(exp, "exp2") > maxLevel) // heroes can't be above the main role's level
        if (const Value next = tables("roleLevel", maxLevel + 1); next.isRecord())
            exp = next["exp2"].number() - 1;
    found.set("Exp", exp);
    found.set("Lev", std::min(maxLevel, levelOf(exp, "exp2")));
    push(CLI_ADD_EXP, Value::record({{"uid", uid}, {"num", exp}, {"lev", found["Lev"]}}));
}

namespace {

Value zeros(int count)
{
    const Value list = Value::list();
    for (int at = 0; at < count; ++at)
        list.push(0);
    return list;
}

} // namespace

// The starting fields of a fighter. Columns that the row lacks count as 1. The lists are built
// anew at each call, so fighters don't share them.
Value newFighterFields(const Value& row)
{
    return Value::record({{"Lev", 1}, {"Exp", 0}, {"QualityLv", row["qualityLv"].integer(1)},
        {"Stage", row["stage"].integer(1)}, {"StarStage", 0}, {"Rarity", row["rarity"].integer(1)},
        {"UpStageEquip", zeros(8)}, {"FuMo", zeros(8)}, {"glyphsGroup", Value::list()},
        {"StudiedSkill", Value::record()}, {"StudiedTalent", zeros(7)}, {"StudiedPassiveSkill", Value::list()}});
}

Value Player::findHero(std::int64_t roleId) const
{
    for (const Value& hero : role()["MercenaryData"].items())
        if (hero["id"].id() == roleId)
            return hero;
    return {};
}

Value Player::newHero(const Value& row)
{
    const Value hero = newFighterFields(row);
    hero.set("id", row["id"]);
    hero.set("Star", row["initStar"].integer());
    // Replaces the value that newFighterFields() took from the row's own `qualityLv`.
    hero.set("QualityLv", tables("object", row["stone_id"])["quality"].integer(1));
    return hero;
}

// A role has each hero once. A duplicate becomes shards and dust, and the owned hero is returned
// without CLI_ADD_ROLE or Deed::GetHero. Returns a missing value if the table has no such hero.
Value Player::addHero(std::int64_t roleId)
{
    const Value row = tables("rolelist", roleId);
    if (!row.isRecord()) {
        base::logWarning("the table rolelist has no hero %d", roleId);
        return {};
    }
    const Value card = tables("object", row["stone_id"]);
    if (const Value owned = findHero(roleId); owned.isRecord()) {
        const Value shards = tables("propsSet", card["fenjieid"])["props"][0];
        give(shards[0], shards[1].number());
        give(Dust, card["quantity"].number());
        return owned;
    }
    const std::string uid = std::to_string(100000000 + accounts.nextNumber()); // smaller uids belong to hired heroes
    const Value hero = newHero(row);
    hero.set("uid", uid);
    hero.set("IsNew", 1);
    role().ensureRecord("MercenaryData").set(uid, hero);
    push(CLI_ADD_ROLE, Value::record({{"type", 1}, {"data", hero}}));
    reportDeed(Deed::GetHero, 1, roleId);
    return hero;
}

Value Player::addCreature(std::int64_t roleId)
{
    for (const Value& owned : role()["LifeList"].items())
        if (owned["id"].id() == roleId) {
            // The creature's card is searched by `role_id`, and its `quantity` is the dust that a
            // duplicate gives.
            for (const Value& card : tables("object").items())
                if (card["type"].integer() == cardType && card["role_id"].id() == roleId)
                    give(Dust, card["quantity"].number());
            return owned;
        }
    const std::string uid = std::to_string(accounts.nextNumber());
    const Value creature = Value::record({{"uid", uid}, {"id", roleId}, {"State", 0}, {"IsNew", 1}});
    role().ensureRecord("LifeList").set(uid, creature);
    push(CLI_ADD_ROLE, Value::record({{"type", 2}, {"data", creature}}));
    return creature;
}

// Returns the time at which the outfit expires. Getting the same rarity again replaces the expiry
// and doesn't extend it: 7 days always end 604800 seconds from now. The outfit is also selected at
// once.
double Player::addOutfit(std::int64_t rarity, double days)
{
    constexpr double unlimitedDays = 999;
    const double expiry = days >= unlimitedDays ? 4102444800 : clock.now() + days * 86400; // 1 January 2100
    const Value outfits = role().ensureRecord("HuanHua");
    outfits.ensureRecord("Rarity").set(std::to_string(rarity), expiry);
    outfits.set("Select", rarity);
    // Outfits for 999 days or more have a fixed expiry and need no event.
    if (days < unlimitedDays)
        realm.scheduleAt(expiry, "outfit", record["UserID"]);
    if (rarity != originalOutfit)
        reportDeed(Deed::GetOutfit, 1, rarity);
    return expiry;
}

// `days` is a list of [time, amount] with the newest entry last. A further amount on the same day
// is added to that entry, which keeps the time of the day's first amount. Otherwise a new entry is
// appended, and the earlier days stay in the list.
void addToToday(const Value& days, double amount, double now)
{
    const Value newest = days[days.size() - 1];
    if (newest.isList() && Clock::dayOf(newest[0].number()) == Clock::dayOf(now))
        newest.set(1, newest[1].number() + amount);
    else
        days.push(Value::list({now, amount}));
}

} // namespace server
