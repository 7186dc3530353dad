#include "server/commands.h"
#include "server/fights.h"

#include <algorithm>
#include <cmath>

// Fights beside the stages: encounters of the diggings, and the bosses of a guild.

namespace server {

namespace {

constexpr int attemptsUsedUp = 5;

// --- encounters: beaten ones lie there until they are woken for a price ---

Value encounter(Player& player, const Value& key)
{
    const Value found = player.buff()["KaoGu"]["QiYu"][key.shown()];
    return found.isRecord() && found["Die"].integer() != 1 ? found : (refuse(), Value());
}

void beginEncounter(Player& player, const Value& request, const Value&)
{
    player.needs(OPEN_SYSTEM_LEVEL_TYPE::KAOGU);
    encounter(player, request["key"]);
    if (player.has(DungeonRuns) < 1)
        refuse();
    player.quietly([&] { player.take(DungeonRuns, 1); }); // the client has counted it
    beginFight(player, "encounter", Value::record(), request["key"].shown());
}

void endEncounter(Player& player, const Value& request, const Value& reply)
{
    endFight(player, "encounter", request["key"].shown());
    const Value found = encounter(player, request["key"]), event = player.row("archaeologyEvent", found["id"]), row = player.tables("archaeologyBattleEvent", event["eventClassID"]);
    reply.set("key", request["key"]);
    reply.set("die", request["die"].integer() == 1 ? 1 : 0);
    reply.set("remove", 0);
    if (request["die"].integer() != 1)
        return;
    found.set("Die", 1);
    const Value props = Value::list();
    for (int at = 1; at <= 4; ++at)
        if (const Value id = row[base::format("prop%d", at)]; id.id() != 0 && player.random.whole(1, 100) <= row[base::format("weight%d", at)].integer())
            props.push(Value::record({{"id", id}, {"count", player.random.whole(row[base::format("minNum%d", at)].integer(), row[base::format("maxNum%d", at)].integer())}}));
    player.give(props);
    reply.set("props", props);
}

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
    const double damage = std::clamp(request["ShangHai"].number(), 0.0, promise["Hp"].number());
    const bool lastBlow = boss.hurt(damage);
    const double full = player.tables("monsterattribute", row["bosshp"])["attribute100"].number() * player.tables("monsterattribute", row["bosshp"])["BossExtraHP"].number(1);
    const Value props = player.drop(lastBlow ? row["jishaconfigid"] : row["dropconfigid"]);
    if (const double gold = std::floor(row["battlegold"].number() * (full > 0 ? damage / full : 0)); gold > 0)
        props.push(Value::record({{"id", Gold}, {"count", gold}}));
    player.give(props);
    reply.set("props", props);
    reply.set("ShouTong", 0);
}

const Feature sideFights([] {
    answer(CLI_QIYU_ZHANDOU_START, beginEncounter);
    answer(CLI_QIYU_ZHANDOU, endEncounter);
    answer(CLI_GONGHUI_MISSION_START, beginRaid);
    answer(CLI_GONGHUI_MISSION_END, endRaid);
});

} // namespace

} // namespace server
