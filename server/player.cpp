#include "server/player.h"

#include "server/accounts.h"

#include "base/log.h"

#include <algorithm>
#include <cmath>
#include <map>

namespace server {

namespace {

// Items that are no items, but numbers of the role.
enum Special { Dust = 17, Experience = 45, Gold = 48, Premium = 49, Power = 51, Insight = 91, FirstGoblin = 101, LastGoblin = 110 };
constexpr int heroCard = 16;

} // namespace

Player::Player(Accounts& allAccounts, Tables& allTables, const Clock& time, Value itsAccount, Value itsRecord)
    : record(std::move(itsRecord)), account(std::move(itsAccount)), tables(allTables), clock(time), accounts(allAccounts),
      random(static_cast<std::uint64_t>(time.now() * 1000) ^ static_cast<std::uint64_t>(record["UserID"].integer()))
{
}

void Player::push(Command command, const Value& fields)
{
    fields.set("cmd", command);
    if (!fields.has("result"))
        fields.set("result", 0);
    if (send)
        send(fields);
}

void Player::addNumber(const char* field, Command command, double amount)
{
    push(command, Value::record({{"num", role().add(field, amount)}}));
}

void Player::addKeJin(double amount) { push(CLI_CHANGE_KEJIN, Value::record({{"num", role().add("KeJin", amount)}, {"changeNum", amount}})); }

void Player::addPower(double amount)
{
    power(); // what has grown back comes first
    push(CLI_CHANGE_TILI, Value::record({{"num", buff().needRecord("ShiLian").add("TiaoZhanCount", amount)}}));
}

// --- items ---

namespace {

// The currency behind an item of a goblin's shop.
std::string goblinCurrency(Tables& tables, std::int64_t item)
{
    for (const auto& [key, row] : tables("goblin_currency").fields())
        if (row["prop_id"].id() == item)
            return key.shown();
    return std::to_string(item);
}

} // namespace

Value Player::itemEntry(std::int64_t id) const
{
    for (const Value& entry : role()["PropData"].items())
        if (entry["id"].id() == id)
            return entry;
    return {};
}

double Player::power() const
{
    constexpr double full = 150;
    const Value runs = buff().needRecord("ShiLian");
    refill(runs, "TiaoZhanCount", "LastTime", full, tables.rule("power_re_time", 60), clock.now());
    return runs["TiaoZhanCount"].number();
}

double Player::has(std::int64_t id) const
{
    switch (id) {
    case Dust: return role()["FenChen"].number();
    case Gold: return role()["Gold"].number();
    case Premium: return role()["KeJin"].number();
    case Power: return power();
    case Insight: return buff()["DaZao"]["XinDe"].number();
    default: break;
    }
    if (id >= FirstGoblin && id <= LastGoblin)
        return buff()["Goblin"][goblinCurrency(tables, id)].number();
    return itemEntry(id)["count"].number();
}

void Player::changeItem(std::int64_t id, double count)
{
    const Value bag = role().needRecord("PropData");
    Value entry = itemEntry(id);
    if (entry.missing()) {
        entry = Value::record({{"uid", std::to_string(accounts.nextNumber())}, {"id", id}, {"count", 0}});
        bag.set(entry["uid"].view(), entry);
    }
    if (entry.add("count", count) <= 0)
        bag.remove(entry["uid"].view());
    push(CLI_CHANGE_ITEMS, Value::record({{"uid", entry["uid"]}, {"id", id}, {"count", count}}));
}

void Player::give(std::int64_t id, double count)
{
    if (count == 0 || id == 0)
        return;
    switch (id) {
    case Dust: return addNumber("FenChen", CLI_CHANGE_FEN_CHEN, count);
    case Experience: return addExp(count);
    case Gold: return addGold(count);
    case Premium: return addKeJin(count);
    case Power: return addPower(count);
    case Insight: return push(CLI_CHANGE_XINDE, Value::record({{"num", buff().needRecord("DaZao").add("XinDe", count)}}));
    default: break;
    }
    if (id >= FirstGoblin && id <= LastGoblin) {
        const std::string key = goblinCurrency(tables, id);
        return push(CLI_CHANGE_GOBLIN, Value::record({{"key", key}, {"num", buff().needRecord("Goblin").add(key, count)}}));
    }
    if (const Value row = tables("object", id); row["type"].integer() == heroCard && count > 0 && row["role_id"].integer() != 0) {
        for (int copy = 0; copy < count; ++copy)
            addHero(row["role_id"].integer());
        return;
    }
    changeItem(id, count);
}

bool Player::take(std::int64_t id, double count)
{
    if (count < 0 || has(id) < count)
        return false;
    give(id, -count);
    return true;
}

namespace {

struct Thing {
    std::int64_t id;
    double count;
};
Thing thingOf(const Value& thing)
{
    return thing.isList() ? Thing{thing[0].id(), thing[1].number()} : Thing{thing["id"].id(), thing["count"].number(1)};
}

} // namespace

void Player::giveAll(const Value& things)
{
    for (const Value& one : things.items())
        give(thingOf(one).id, thingOf(one).count);
}

bool Player::takeAll(const Value& things)
{
    std::map<std::int64_t, double> sums;
    for (const Value& one : things.items())
        sums[thingOf(one).id] += std::max(0.0, thingOf(one).count);
    for (const auto& [id, count] : sums)
        if (has(id) < count)
            return false;
    for (const auto& [id, count] : sums)
        take(id, count);
    return true;
}

// --- growth ---

std::int64_t Player::levelOf(double exp, const char* column) const
{
    std::int64_t level = 1;
    const auto most = static_cast<std::int64_t>(tables.rule("MaxLevel", 60));
    for (Value next; level < most && (next = tables("roleLevel", level + 1)).isRecord() && next[column].number() <= exp;)
        ++level;
    return level;
}

void Player::addExp(double amount)
{
    const auto before = level();
    const double exp = role().add("Exp", amount);
    const auto after = std::max(before, levelOf(exp, "exp"));
    role().set("Lev", after);
    for (auto reached = before + 1; reached <= after; ++reached) {
        const Value row = tables("roleLevel", reached);
        if (const double stamina = row["gainTiLi"].number(); stamina > 0)
            addPower(stamina);
        if (const double runs = row["gainFubenCount"].number(); runs > 0)
            push(CLI_CHANGE_FUBEN_SHUAXIN_COUNT, Value::record({{"num", buff().needRecord("ShuaBen").add("ShuaXinCount", runs)}}));
        if (const double digs = row["gainKaoguCount"].number(); digs > 0)
            push(CLI_CHANGE_SUIPIAN, Value::record({{"type", 2}, {"num", buff().needRecord("KaoGu").add("Count", digs)}}));
    }
    push(CLI_ADD_EXP, Value::record({{"num", exp}, {"lev", after}}));
}

void Player::addHeroExp(std::string_view uid, double amount)
{
    const Value one = hero(uid);
    if (!one.isRecord())
        return;
    const auto most = level();
    double exp = one["Exp"].number() + amount;
    if (levelOf(exp, "exp2") > most) // held back just below the next level
        if (const Value next = tables("roleLevel", most + 1); next.isRecord())
            exp = next["exp2"].number() - 1;
    one.set("Exp", exp);
    one.set("Lev", std::min(most, levelOf(exp, "exp2")));
    push(CLI_ADD_EXP, Value::record({{"uid", uid}, {"num", exp}, {"lev", one["Lev"]}}));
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

Value untrained(const Value& row)
{
    return Value::record({{"Lev", 1}, {"Exp", 0}, {"QualityLv", row["qualityLv"].integer(1)}, {"Stage", row["stage"].integer(1)}, {"StarStage", 0},
        {"Rarity", row["rarity"].integer(1)}, {"attriId", row["attribute"]}, {"UpStageEquip", zeros(8)}, {"FuMo", zeros(8)},
        {"glyphsGroup", Value::list()}, {"StudiedSkill", Value::record()}, {"StudiedTalent", zeros(7)}, {"StudiedPassiveSkill", Value::list()}});
}

Value Player::addHero(std::int64_t roleId)
{
    const Value row = tables("rolelist", roleId);
    if (!row.isRecord()) {
        base::logWarning("no hero has the number %d", roleId);
        return {};
    }
    for (const Value& known : role()["MercenaryData"].items())
        if (known["id"].id() == roleId) {
            constexpr double dust[] = {10, 20, 40}; // by rarity
            give(Dust, dust[std::clamp<std::int64_t>(row["rarity"].integer(1), 1, 3) - 1]);
            return known;
        }
    const std::string uid = std::to_string(100000000 + accounts.nextNumber()); // smaller ones are hired
    const Value one = untrained(row);
    one.set("uid", uid);
    one.set("id", roleId);
    one.set("Star", row["initStar"].integer(1));
    one.set("IsNew", 1);
    role().needRecord("MercenaryData").set(uid, one);
    push(CLI_ADD_ROLE, Value::record({{"type", 1}, {"data", one}}));
    return one;
}

Value Player::addLife(std::int64_t roleId)
{
    const std::string uid = std::to_string(accounts.nextNumber());
    const Value one = Value::record({{"uid", uid}, {"id", roleId}, {"state", 0}, {"IsNew", 1}});
    role().needRecord("LifeList").set(uid, one);
    push(CLI_ADD_ROLE, Value::record({{"type", 2}, {"data", one}}));
    return one;
}

void refill(const Value& record, const char* count, const char* time, double most, double seconds, double now)
{
    const double held = record[count].number(), since = record[time].number();
    if (held >= most || since <= 0) {
        record.set(time, now);
        return;
    }
    const double grown = std::floor((now - since) / seconds);
    if (grown <= 0)
        return;
    record.set(count, std::min(most, held + grown));
    record.set(time, held + grown >= most ? now : since + grown * seconds);
}

} // namespace server
