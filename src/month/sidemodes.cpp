// The simulated player's arena, dreamland, dragon temple, dig site and guild. To add a mode, write a function and call
// it in the list at the end.
#include "month/activities.h"

#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "rules/digging.h"
#include "rules/systems.h"
#include "scene/battle/battleloading/battlemodule.h"
#include "scene/battle/modebattle.h"

namespace {

// --- arena ---

// Fights all arena battles that are allowed on one day, against the opponents that the server chooses.
void playArena(SimulatedPlayer& player, Battles& battles)
{
    const Activity activity(player, "arena");
    while (!player.isSessionOver()) {
        const Value drawn = player.send(CLI_JINGJICHANG_SHUAXIN, {{"money", 0}});
        const Value id = drawn["data"][drawn["rand"].integer() - 1]["UserID"];
        if (!isSuccess(player.send(CLI_JINGJICHANG_PIPEI, {{"id", id}, {"hash", drawn["hash"]}})))
            return;
        const Value opponent = player.send(CLI_GET_PLAYER_INFO, {{"dstId", id}}).clone(), heroes = player.lineUp();
        const Value start = player.send(CLI_JINGJICHANG_START, {{"data", opponent}, {"PVPEmabattleData", heroes}});
        if (!isSuccess(start))
            return;
        player.copyRoleToClient();
        const bool won = battles.winsWithoutFighting() ? player.onServer.random.chance(0.5)
                                                       : battles.fightInArena(heroes, opponent);
        player.send(CLI_JINGJICHANG_END, {{"win", won ? 1 : 0}, {"hash", start["hash"]}});
        ++(won ? player.today.arenaWon : player.today.arenaLost);
        if (player.options.fights)
            std::printf("    arena: %s, %.0f against %.0f\n", won ? "won" : "LOST", gPLAYER.getPVPForceValue(),
                opponent["ZhanDouLi"].number());
    }
}

// --- dreamland and dragon temple ---

// Fights in both parts of the dreamland, until the attempts of the day are used up or a battle is lost.
void fightInDreamland(SimulatedPlayer& player, Battles& battles)
{
    const Activity activity(player, "dreams");
    for (const Value& level : player.buff()["HuanJing"]["id"].clone().items())
        while (battles.fight(cfg("dreamland_level", level)["enemyid"].id(), {{"huanJing", level}}))
            player.count("dreamland battles won");
}

// Fights from floor to floor in the dragon temple. Then resets the temple and starts to sweep it: floors that the
// player has won before are won again without battles, while the player does something else.
void fightInTemple(SimulatedPlayer& player, Battles& battles)
{
    const Activity activity(player, "temple");
    if (!player.isUnlocked(OPEN_SYSTEM_LEVEL_TYPE::DRAGON_TOWER))
        return;
    const auto state = [&player](const char* field) { return player.buff()["LongMianShenDian"][field].integer(); };
    player.sendAndCount("sweeps", CLI_LMSD_SAODANG_END);
    while (!player.isSessionOver()) {
        const std::int64_t floor = state("CurrLayer") + 1;
        const std::int64_t first = cfg("dragonTemple", floor)["baseFloor"].integer();
        const Value buffs = Value::list();
        for (std::int64_t at = first; at < floor; ++at)
            buffs.push(cfg("dragonTemple", at)["buff1"]);
        if (battles.winsWithoutFighting() && floor > player.level())
            break;
        const Value start = player.send(CLI_LMSD_START, {{"SkillBuff", buffs}, {"money", 0}});
        if (!isSuccess(start))
            break;
        if (battles.winsWithoutFighting()) {
            player.sendAndCount("floors", CLI_LMSD_END, {{"win", 1}, {"flag", start["flag"]}});
            continue;
        }
        const Value setUp = battles.setUpFor(cfg("dragonTemple", floor)["missionID"]);
        sDTEmbattle = sPVEEmbattle.clone();
        setUp.set("dragonTemple", true);
        player.count("floors", battles.fightInMode("temple", battleMode::stage, setUp));
    }
    if (state("ChongZhiCount") > 0 && isSuccess(player.send(CLI_LMSD_CHONG_ZHI)))
        player.send(CLI_LMSD_SAODANG_START);
}

// --- dig site ---

// Digs at the last dig site that the player has unlocked. Then deals with everything that was found: opens chests,
// buys from merchants and fights bosses. `foughtBosses` has the keys of all bosses that the player has already fought.
void dig(SimulatedPlayer& player, Battles& battles, const HeroGrowth& growth, std::set<std::int64_t>& foughtBosses)
{
    const Activity activity(player, "digging");
    if (!player.isUnlocked(OPEN_SYSTEM_LEVEL_TYPE::KAOGU))
        return;
    const auto state = [&player] { return player.buff()["KaoGu"]; };
    const Value sites = Value::list();
    for (const Value& id : cfg("archaeology").keysById())
        sites.insert(0, id);
    for (const Value& site : sites.items())
        while (!player.isSessionOver() && player.sendAndCount("digs", CLI_KAOGU_ENTER, {{"id", site}}))
            player.sendAndCount("chests for digging", CLI_KAOGU_BAOXIANG,
                {{"id", digging::nextChest(cfg("archaeologySurprise"), state())["id"]}});
    for (const Value& key : state()["QiYu"].clone().keysById()) {
        const Value event = cfg("archaeologyEvent", state()["QiYu"][key.view()]["id"]);
        switch (event["eventClass"].integer()) {
        case digging::Chest: player.sendAndCount("chests from the ground", CLI_QIYU_BAOXIANG1, {{"key", key}}); break;
        case digging::ThreeChests:
            player.sendAndCount("chests from the ground", CLI_QIYU_BAOXIANG2, {{"key", key}, {"idx", 1}});
            break;
        case digging::Merchant:
            if (growth.needsItem(cfg("archaeologyMarketEvent", event["eventClassID"])["field1"]))
                player.buy("goods of merchants", CLI_QIYU_BUY_ITEM, {{"key", key}}, 1500);
            break;
        case digging::Boss:
            if (!player.isSessionOver() && !battles.winsWithoutFighting() && foughtBosses.insert(key.id()).second
                && isSuccess(player.send(CLI_QIYU_ZHANDOU_START, {{"key", key}}))) {
                const Value setUp = battles.setUpFor(cfg("archaeologyBattleEvent", event["eventClassID"])["missionId"]);
                setUp.set("eventUid", key);
                battles.fightInMode("dig site", battleMode::stage, setUp);
            }
        }
    }
}

// --- guild ---

// Fights in the guild's dungeons until the player has taken part in one raid. One raid in each session is enough,
// because raids take long.
void raid(SimulatedPlayer& player, Battles& battles)
{
    for (const Value& map : cfg("guilddungeonsmap").items())
        for (int at = 1; !player.isSessionOver() && map.has(base::format("guildmissionId%d", at));) {
            const Value mission = map[base::format("guildmissionId%d", at)];
            const Value start = player.send(CLI_GONGHUI_MISSION_START, {{"missionId", mission}, {"mapId", map["id"]}});
            if (!isSuccess(start)) {
                ++at;
                continue;
            }
            const Value setUp = battles.setUpFor(mission);
            for (const char* field : {"hash", "zdInfo", "Hp"})
                setUp.set(field, start[field]);
            battles.fightInMode("raid", battleMode::guildRaid, setUp);
            if (player.countIfSuccessful("raids", battles.endReply()))
                return;
        }
}

// Does everything in the guild: donates, collects the gifts and the winnings at dice, signs up for the war, fights in a
// raid and bids in the auctions.
void playGuild(SimulatedPlayer& player, Battles& battles, const HeroGrowth& growth)
{
    const Activity activity(player, "guild");
    if (!player.isUnlocked(OPEN_SYSTEM_LEVEL_TYPE::UNION))
        return;
    if (player.buff()["GongHui"]["id"].id() == 0)
        for (const Value& guild : player.send(CLI_GONGHUI_LIST)["data"].clone().items())
            if (guild["shenHe"].integer() == 0 && isSuccess(player.send(CLI_GONGHUI_REQUEST, {{"id", guild["id"]}})))
                break;
    player.sendAndCount("guild's gifts", CLI_GONGHUI_JUANZENG, {{"type", 1}});
    player.sendAndCount("guild's gifts", CLI_GONGHUI_MEIRI);
    player.send(CLI_GONGHUI_SHAIZI_LINGQU);
    player.sendAndCount("rewards of guild wars", CLI_UNION_BATTLE_GET_REWARD);
    player.sendAndCount("sign-ups for guild wars", CLI_UNION_BATTLE_MEMBER_SIGN_UP,
        {{"type", 1}, {"data", player.lineUp()}});
    if (!battles.winsWithoutFighting())
        raid(player, battles);
    const Value sale = player.send(CLI_GONGHUI_DKP_SHOP).clone();
    double& points = player.today.guildPoints;
    points = sale["DKP"].number();
    for (const Value& lot : sale["DKPShop"].items())
        if (growth.needsItem(lot["id"]) || points > 2 * lot["yikou"].number())
            if (const Value sold = player.send(CLI_GONGHUI_DKP_JINGPAI, {{"Flag", lot["Flag"]}, {"DKP", lot["yikou"]}});
                player.countIfSuccessful("auctions", sold))
                points = sold["DKP"].number();
}

} // namespace

std::vector<std::function<void()>> sideModes(SimulatedPlayer& player, Battles& battles, const HeroGrowth& growth)
{
    return {
        [&] { playArena(player, battles); },
        [&] { fightInDreamland(player, battles); },
        [&] { fightInTemple(player, battles); },
        [&, foughtBosses = std::set<std::int64_t>()]() mutable { dig(player, battles, growth, foughtBosses); },
        [&] { playGuild(player, battles, growth); },
    };
}
