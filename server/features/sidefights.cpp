/*
 * Lets guild members fight a boss whose health they share, in two commands. The start checks and
 * charges an attempt, then stores the mission and the boss's current health under a hash. The end
 * trades that hash for the stored record, takes the damage off the shared health and pays rewards.
 */
#include "server/commands.h"
#include "server/fights.h"

#include <algorithm>
#include <cmath>

// The bosses of a guild.

namespace server {

namespace {

constexpr int attemptsUsedUp = 5;

// --- a guild's raid ---

SharedBoss raidBoss(Player& player, const Value& mission)
{
    const Value guild = player.buff()["GongHui"]["id"];
    if (guild.id() == 0)
        refuse();
    return {player, "guild" + guild.shown() + "-" + mission.shown(), player.row("guildmission", mission)["bosshp"]};
}

void beginRaid(Player& player, const Value& request, const Value& reply)
{
    player.needs(OPEN_SYSTEM_LEVEL_TYPE::UNION);
    const SharedBoss boss = raidBoss(player, request["missionId"]);
    const Value guild = player.buff()["GongHui"];
    if (guild["TiaoZhanCount"].integer() < 1)
        refuse(attemptsUsedUp);
    if (boss.left() <= 0)
        refuse();
    // The attempt is charged at the start, after the checks above, so an abandoned fight still
    // costs one.
    guild.add("TiaoZhanCount", -1);
    guild.set("LastTiaoZhanTime", player.clock.now());
    reply.set("LastTiaoZhanTime", player.clock.now());
    reply.set("Hp", boss.left());
    reply.set("zdInfo", "");
    reply.set("hash", beginFight(player, "raid", Value::record({{"mission", request["missionId"]}, {"Hp", boss.left()}})));
}

void endRaid(Player& player, const Value& request, const Value& reply)
{
    const Value promise = endFight(player, "raid", request["hash"]), row = player.tables("guildmission", promise["mission"]);
    SharedBoss boss = raidBoss(player, promise["mission"]);
    // The client reports the damage, so it is limited to the health seen at the start: with 500
    // left, a report of 800 counts as 500.
    const double damage = std::clamp(request["ShangHai"].number(), 0.0, promise["Hp"].number());
    const bool lastBlow = boss.hurt(damage);
    const double full = player.tables("monsterattribute", row["bosshp"])["attribute100"].number() * player.tables("monsterattribute", row["bosshp"])["BossExtraHP"].number(1);
    const Value props = player.drop(lastBlow ? row["jishaconfigid"] : row["dropconfigid"]);
    // Gold follows the share of full health dealt: 250 of 2000 with a battlegold of 1000 gives
    // 125. Zero full health gives none.
    if (const double gold = std::floor(row["battlegold"].number() * (full > 0 ? damage / full : 0)); gold > 0)
        props.push(Value::record({{"id", Gold}, {"count", gold}}));
    player.give(props);
    reply.set("props", props);
    reply.set("ShouTong", 0);
}

const Feature sideFights([] {
    answer(CLI_GONGHUI_MISSION_START, beginRaid);
    answer(CLI_GONGHUI_MISSION_END, endRaid);
});

} // namespace

} // namespace server
