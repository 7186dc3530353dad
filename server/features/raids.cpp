/*
 * Keeps the health of a guild's bosses in the guild's record and changes it as members fight.
 * beginRaid checks that the boss is next in its map, takes an attempt and saves the fight; endRaid
 * reads that fight, limits the reported damage and gives the rewards. Real and simulated members
 * both go through RaidBoss::applyDamage. Constructing a RaidBoss revives a boss that is due, so
 * even reading a boss can change the record. endRaidDay pays for the listed damage and removes the
 * list.
 */
#include "server/features/raids.h"

#include "server/commands.h"
#include "server/features/auctions.h"
#include "server/features/guildlife.h"
#include "server/features/mail.h"
#include "server/features/news.h"
#include "server/features/players.h"
#include "server/fights.h"

#include "rules/commands.h"
#include "rules/prices.h"
#include "rules/systems.h"

#include <algorithm>
#include <cmath>

// Raids, in which the members of a guild fight bosses together. server/saved-data.md explains the fields of the guild's
// record.

namespace server {

namespace {

enum { NoAttemptsLeft = 5, EarlierBossAlive = 6 };

Value nameOf(Realm& realm, const Value& row) { return realm.tables("rolelist", row["uiEnemyId"])["name"]; }

double maxHealthOf(Realm& realm, const Value& row)
{
    const Value attribute = realm.tables("monsterattribute", row["bosshp"]);
    // Without `BossExtraHP` the factor is 1. A base of 5000 with a factor of 1.5 gives 7500.
    return attribute["attribute100"].number() * attribute["BossExtraHP"].number(1);
}

// Reads the numbered fields from 1 up to the first gap, so with 1, 2 and 4 the list has two
// missions. Their order is the order in which the bosses have to be fought, and the death of the
// last one clears the map.
std::vector<Value> missionsOf(const Value& map)
{
    std::vector<Value> ids;
    for (int at = 1; map.has(base::format("guildmissionId%d", at)); ++at)
        ids.push_back(map[base::format("guildmissionId%d", at)]);
    return ids;
}

Value mapOf(Realm& realm, const Value& mission)
{
    for (const Value& map : realm.tables("guilddungeonsmap").items())
        for (const Value& id : missionsOf(map))
            if (id.id() == mission.id())
                return map;
    return {};
}

bool isOpen(const Guild& guild, const Value& map)
{
    return map["onoff"].integer() == 1 && guild.level() >= map["unglevel"].integer();
}

void clearMap(const Guild& guild, const Value& map, double time)
{
    const Value cleared = guild.record.ensureRecord("cleared");
    // This must be read before the map is marked as cleared. The first clear puts up `staward2`
    // and pays all members DKP; later ones only put up `tgaward2`.
    const bool isFirstTime = !cleared.has(map["id"].toText());
    cleared.set(map["id"].toText(), 1);
    putUpForAuction(guild, guild.realm.tables("propsSet", map[isFirstTime ? "staward2" : "tgaward2"])["props"], time);
    if (isFirstTime)
        for (const std::int64_t id : guild.members())
            guild.addDkp(id, map["staward1"].number());
    const Value words = Value::record({{"guild", guild.name()}, {"place", map["name"]}});
    guild.comment("raid.cleared", words);
    if (guild.isEventRecent())
        sendNewsLine(guild.realm, "raid", words);
}

// Returns the real members who are fighting this boss.
std::vector<Player*> fightersOf(const Guild& guild, const Value& mission)
{
    // An older fight counts as abandoned. Without this limit, a player who never ends a fight
    // would keep simulated members from killing the boss.
    constexpr double maxFightSeconds = 400;
    std::vector<Player*> players;
    for (const std::int64_t id : guild.members()) {
        Player* const player = Population::isSimulated(id) ? nullptr : guild.realm.find(id);
        const Value fight = player ? player->account["fights"][player->record["UserID"]] : Value();
        if (fight["kind"].view() == "raid" && fight["mission"].id() == mission.id()
            && guild.realm.clock.now() - fight["time"].number() < maxFightSeconds)
            players.push_back(player);
    }
    return players;
}

// Ends the fights of all other members against this boss, which has just been killed. Their clients then report the
// damage.
void endOtherFights(const Guild& guild, const Value& mission, std::int64_t killer)
{
    for (Player* const player : fightersOf(guild, mission))
        if (player->record["UserID"].id() != killer)
            player->push(CLI_GONGHUI_MISSION_OVER, Value::record());
}

} // namespace

RaidBoss::RaidBoss(const Guild& raidingGuild, const Value& mission, double time)
    : guild(raidingGuild), row(raidingGuild.realm.tables("guildmission", mission)),
      record(raidingGuild.record.ensureRecord("bosses").ensureRecord(mission.toText())),
      maxHealth(maxHealthOf(raidingGuild.realm, row))
{
    const bool isNew = record.empty();
    const bool hasReturned = !isNew && record["Hp"].number() <= 0 && record["Time"].number() <= time;
    if (hasReturned)
        guild.comment("bossback", Value::record({{"boss", nameOf(raidingGuild.realm, row)}}));
    if (isNew || hasReturned) {
        record.set("Hp", maxHealth);
        // `Time` is when a dead boss returns, so it means nothing for a living one. But it must not be 0, because
        // clients hide a boss with the time 0.
        record.set("Time", 1);
    }
}

// Returns true only for the hit that kills the boss, so the rewards for a kill are given once for
// each death. Damage to a dead boss is listed for the ranking but does nothing else.
bool RaidBoss::applyDamage(std::int64_t userId, double damage, double time)
{
    constexpr double minute = 60;
    const bool wasDead = healthLeft() <= 0;
    if (damage <= 0)
        return false;
    // The whole damage is listed, even beyond the health left: a hit of 300 on a boss with 100
    // left adds 300. A player who is no longer in the guild isn't listed, but still hurts the
    // boss.
    if (guild.member(userId).isRecord())
        guild.record.ensureRecord("damage").add(std::to_string(userId), damage);
    if (!wasDead)
        record.set("Hp", std::max(0.0, healthLeft() - damage));
    if (wasDead || healthLeft() > 0)
        return false;
    // `cd` is in minutes. With a `cd` of 30, a death at 1000 sets the return to 2800, and the
    // first RaidBoss constructed from then on has full health again.
    record.set("Time", std::floor(time + row["cd"].number() * minute));
    endOtherFights(guild, row["id"], userId);
    const Value map = mapOf(guild.realm, row["id"]);
    const Player* const player = guild.realm.find(userId);
    const Value playerName = player ? player->role()["RoleName"] : Value();
    guild.comment("raid.fell", Value::record({{"boss", nameOf(guild.realm, row)}, {"name", playerName}}), userId);
    if (missionsOf(map).back().id() == row["id"].id())
        clearMap(guild, map, time);
    return true;
}

Value openMission(const Guild& guild, const Value& map, double time)
{
    // Bosses are tried in the map's order, so an earlier boss that has returned becomes the open
    // one again. The result is missing if all are dead.
    for (const Value& id : missionsOf(map))
        if (RaidBoss(guild, id, time).healthLeft() > 0)
            return id;
    return {};
}

void endRaidDay(const Guild& guild)
{
    const Value damage = guild.record["damage"];
    std::vector<std::pair<double, std::int64_t>> members;
    // The sums are negated so that an ascending sort puts the greatest damage first. Sums of 400
    // and 900 become -400 and -900, and 900 gets rank 1. With equal sums, the smaller id ranks
    // first.
    for (const auto& [id, sum] : damage.fields())
        members.emplace_back(-sum.number(), id.id());
    std::ranges::sort(members);
    guild.record.remove("damage");
    std::int64_t rank = 0;
    for (const auto& [sum, id] : members) {
        const Value reward = guild.realm.tables("dailydps", ++rank)["dailyReward"];
        guild.addDkp(id, reward.number());
        if (Player* const player = Population::isSimulated(id) ? nullptr : guild.realm.find(id);
            player && reward.number() > 0)
            sendEventLetter(*player, "guildDamage", Value::record({{"rank", rank}}));
    }
}

void simulateRaid(const Guild& guild, std::int64_t userId, double time, base::Random& random)
{
    constexpr double damagePerStrength = 6; // damage in a fight for each point of strength, measured with strong teams
    // A strength of 1000 gives a usual damage of 6000, so bosses with less than 18000 maximum
    // health count as too easy.
    const double usualDamage = guild.realm.population.strengthOf(userId) * damagePerStrength;
    // Members leave bosses that they could kill in three fights to weaker members, except in the hardest open raid.
    // Otherwise, new players on an old server would find the first raid cleared on most days.
    const auto isTooEasy = [&](const Value& id) { return RaidBoss(guild, id, time).maxHealth < 3 * usualDamage; };
    std::vector<Value> maps, missions;
    for (const Value& map : guild.realm.tables("guilddungeonsmap").items())
        if (isOpen(guild, map))
            maps.push_back(map);
    // The last open map in the table counts as the hardest. Each map adds at most its first living
    // boss, so simulated members keep to the order that beginRaid demands of real ones.
    for (const Value& map : maps)
        if (const Value mission = openMission(guild, map, time);
            !mission.missing() && (map["id"].id() == maps.back()["id"].id() || !isTooEasy(mission)))
            missions.push_back(mission);
    if (missions.empty())
        return;
    // Simulated members mostly fight against the first open boss, as the other members do. They never defeat a boss
    // while a real player is fighting it.
    const Value mission = random.chance(0.6) ? missions[0] : randomElement(random, missions);
    RaidBoss boss(guild, mission, time);
    if (random.chance(0.1))
        guild.commentAs(userId, "raid.call",
            Value::record({{"boss", nameOf(guild.realm, boss.row)}, {"stage", boss.row["name"]}}));
    const double damage = usualDamage * random.between(0.7, 1.2);
    // The damage is limited to the health left, or to one less while a real player fights. With
    // 500 left, a hit of 4000 becomes 500 or 499. With 1 left it can become 0, which applyDamage
    // ignores.
    boss.applyDamage(userId, std::min(damage, boss.healthLeft() - (fightersOf(guild, mission).empty() ? 0 : 1)), time);
}

namespace {

void load(Player& player, const Value&, const Value& reply)
{
    const Guild guild = ownGuild(player);
    const Value bosses = Value::record();
    // Each boss goes through RaidBoss, so that one whose return is due is sent as alive. Bosses
    // that have no record yet aren't sent.
    for (const auto& [id, state] : guild.record["bosses"].fields())
        bosses.set(id, RaidBoss(guild, id, player.clock.now()).record.clone());
    reply.set("MissionData", bosses);
    reply.set("MapData", guild.record["cleared"].isRecord() ? guild.record["cleared"].clone() : Value::record());
}

void beginRaid(Player& player, const Value& request, const Value& reply)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::UNION);
    const Guild guild = ownGuild(player);
    const Value mission = player.row("guildmission", request["missionId"])["id"], map = mapOf(player.realm, mission);
    const Value membership = player.buff()["GongHui"];
    const double now = player.clock.now();
    player.regenerate();
    if (!isOpen(guild, map))
        refuse();
    if (membership["TiaoZhanCount"].number() < 1)
        refuse(NoAttemptsLeft);
    const RaidBoss boss(guild, mission, now);
    if (boss.healthLeft() <= 0)
        refuse();
    if (openMission(guild, map, now).id() != mission.id())
        refuse(EarlierBossAlive);
    membership.add("TiaoZhanCount", -1);
    reply.set("LastTiaoZhanTime", membership["LastTiaoZhanTime"]);
    reply.set("Hp", boss.healthLeft());
    reply.set("zdInfo", "");
    // endRaid later takes the mission, guild, health and start time from here and not from the
    // client. fightersOf reads the mission and the time to see who is still fighting.
    reply.set("hash",
        beginFight(player, "raid",
            Value::record({{"mission", mission}, {"guild", guild.id()}, {"Hp", boss.healthLeft()}, {"time", now}})));
}

// Damage is limited by the boss's health at the start of the fight and by maxDamage: a report of
// 5000 with 3000 health and a maximum of 4000 counts as 3000.
void endRaid(Player& player, const Value& request, const Value& reply)
{
    const Value fightData = endFight(player, "raid", request["hash"]), props = Value::list();
    reply.set("ShouTong", 0);
    reply.set("props", props);
    // This is the guild from the start of the fight, even if the player has left it since.
    const Guild guild = findGuild(player.realm, fightData["guild"]);
    if (guild.record.missing())
        return;
    RaidBoss boss(guild, fightData["mission"], player.clock.now());
    // If other members have hurt or killed the boss meanwhile, this player's damage still counts.
    const double damage = std::clamp(request["ShangHai"].number(), 0.0,
        std::min(fightData["Hp"].number(), maxDamage(player, fightData["time"].number())));
    if (damage <= 0 && boss.healthLeft() <= 0)
        // The player gets the attempt back, because the boss died before the player could hit it.
        reply.set("TiaoZhanCount", player.buff()["GongHui"].add("TiaoZhanCount", 1));
    if (damage <= 0)
        return;
    const Value map = mapOf(player.realm, fightData["mission"]);
    // Must be read before applyDamage, which marks the map as cleared when its last boss dies.
    const bool wasCleared = guild.record["cleared"].has(map["id"].toText());
    const auto addItems = [&props](const Value& items) {
        for (const Value& item : items.items())
            props.push(item);
    };
    addItems(player.drop(boss.row["dropconfigid"]));
    // The gold is the damage's share of the full health: with a `battlegold` of 10000, 2500 damage
    // to a boss of 1000000 gives 25. A share below 1 gives no item.
    if (const double gold = std::floor(boss.row["battlegold"].number() * damage / boss.maxHealth); gold > 0)
        props.push(Value::record({{"id", Gold}, {"count", gold}}));
    if (boss.applyDamage(player.record["UserID"].id(), damage, player.clock.now())) {
        addItems(player.drop(boss.row["jishaconfigid"]));
        if (missionsOf(map).back().id() == fightData["mission"].id()) {
            reply.set("ShouTong", wasCleared ? 1 : 2);
            // Not added to `props`, because the client shows these items separately.
            player.giveSet(map[wasCleared ? "tgaward3" : "staward3"]);
        }
    }
    player.give(props);
}

void sendRanking(Player& player, const Value&, const Value& reply)
{
    const Guild guild = ownGuild(player);
    const Value damage = guild.record["damage"], rows = Value::list();
    for (const auto& [id, sum] : damage.fields())
        if (Player* const member = guild.realm.find(id.id())) {
            const Value brief = briefRecord(*member);
            rows.push(Value::record({{"id", id.id()}, {"PlayerName", brief["RoleName"]},
                {"RoleType", brief["RoleType"]}, {"HuanHua", brief["HuanHua"]["Select"]}, {"Lev", brief["Lev"]},
                {"QualityLv", brief["QualityLv"]}, {"ShangHai", std::floor(sum.number())}}));
        }
    rows.sort([](const Value& a, const Value& b) { return a["ShangHai"].number() > b["ShangHai"].number(); });
    // Ranks start at 1, so an own rank of 0 means that the player isn't in the list.
    int rank = 0, ownRank = 0;
    for (const Value& row : rows.items())
        if (++rank; row["id"].id() == player.record["UserID"].id())
            ownRank = rank;
    reply.set("PaiHang", rows);
    reply.set("MingCi", ownRank);
    reply.set("ShangHai", std::floor(damage[player.record["UserID"].toText()].number()));
}

void buyAttempts(Player& player, const Value&, const Value&)
{
    constexpr int boughtAttempts = 3;
    const Value membership = player.buff()["GongHui"];
    // The price depends on the purchases so far, so it is read before useUp() counts this one.
    const Value price = prices::nextRow(player.tables("gdbuycost"), membership["BuyTiaoZhanCount"].number());
    if (membership["TiaoZhanCount"].number() > 0)
        refuse();
    player.useUp("DataBuff.GongHui.BuyTiaoZhanCount", player.vip("guilddungeonsdailybuycount"));
    player.pay(Diamonds, price["cost"].number());
    membership.add("TiaoZhanCount", boughtAttempts);
}

} // namespace

const Feature raids([] {
    resetDaily("DataBuff.GongHui.BuyTiaoZhanCount", 0);
    onCommand(CLI_GONGHUI_MAP_LOAD, load);
    onCommand(CLI_GONGHUI_MISSION_START, beginRaid);
    onCommand(CLI_GONGHUI_MISSION_END, endRaid);
    onCommand(CLI_GONGHUI_PAIHANG, sendRanking);
    onCommand(CLI_GONGHUI_TIAOZHAN_BUY, buyAttempts);
});

} // namespace server
