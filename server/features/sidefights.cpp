#include "server/commands.h"
#include "server/fights.h"

#include <algorithm>
#include <cmath>

// Fights beside the stages: encounters of the diggings, floors of the dragon temple, and
// the bosses of a guild.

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

// --- the dragon temple: who falls has lost one of the day's attempts ---

Value temple(Player& player) { return player.buff().needRecord("LongMianShenDian"); }

bool isOffered(Player& player, const Value& buff)
{
    for (const Value& floor : player.tables("dragonTemple").items())
        for (const char* column : {"buff1", "buff2", "buff3"})
            if (floor[column].id() != 0 && floor[column].id() == buff.id())
                return true;
    return false;
}

void beginFloor(Player& player, const Value& request, const Value& reply)
{
    player.needs(OPEN_SYSTEM_LEVEL_TYPE::DRAGON_TOWER);
    const Value state = temple(player);
    player.row("dragonTemple", state["CurrLayer"].integer() + 1);
    if (request["money"].integer() == 1) {
        const Value price = player.row("dragonTempleBuyChance", state["TiaoZhanBuyCount"].integer() + 1);
        player.pay(price["type"], price["cost"].number());
        state.add("TiaoZhanBuyCount", 1);
        state.add("TiaoZhanCount", 1);
    }
    if (state["TiaoZhanCount"].integer() < 1)
        refuse();
    for (const Value& buff : request["SkillBuff"].items())
        if (!isOffered(player, buff))
            refuse();
    state.set("SkillBuff", request["SkillBuff"].isList() ? request["SkillBuff"] : Value::list());
    state.set("ZhanDouFlag", beginFight(player, "temple", Value::record()));
    reply.set("flag", state["ZhanDouFlag"]);
}

void endFloor(Player& player, const Value& request, const Value& reply)
{
    endFight(player, "temple", request["flag"]);
    const Value state = temple(player);
    state.set("ZhanDouFlag", "");
    if (request["win"].integer() == 1) {
        const auto floor = static_cast<std::int64_t>(state.add("CurrLayer", 1));
        state.set("MaxLayer", std::max(floor, state["MaxLayer"].integer()));
        const Value row = player.tables("dragonTemple", floor);
        for (int at = 1; at <= 4; ++at)
            player.give(row[base::format("propID%d", at)], row[base::format("propNum%d", at)].number());
    } else {
        state.add("TiaoZhanCount", -1);
    }
    reply.set("LMSD", state);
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
    answer(CLI_LMSD_START, beginFloor);
    answer(CLI_LMSD_END, endFloor);
    answer(CLI_GONGHUI_MISSION_START, beginRaid);
    answer(CLI_GONGHUI_MISSION_END, endRaid);
    answer(CLI_UNION_BATTLE_FIGHT_DATA, [](Player&, const Value&, const Value&) {
        constexpr int noSuchFight = 5;
        return noSuchFight;
    });
    onNewDay([](Player& player) {
        temple(player).set("TiaoZhanCount", player.tables.rule("dragonTempleChallenge"));
        temple(player).set("TiaoZhanBuyCount", 0);
    });
});

} // namespace

} // namespace server
