/*
 * Collects the `rolelist` ids of a battle's fighters and hands them, with the mode and the set-up
 * record, to a new loading screen. Each prepare function turns one kind of record into a list of
 * ids. begin() copies that list, adds the player's team, registers the event with all the data and
 * then shows the screen. Nothing is stored in BattleModule between these calls.
 */
#include "scene/battle/battleloading/battlemodule.h"

#include "common/userdata.h"
#include "data/cfgloader.h"
#include "progress/battlehelpers.h"
#include "scene/battle/battleloading/battleloadingscene.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"

namespace {

// Looks at three waves of five slots, so the list has at most 15 ids. Waves and slots with the id
// 0 are skipped, and an enemy that appears twice is listed twice.
Value enemiesOf(const Value& mission, std::string_view waves)
{
    const Value enemies = Value::list();
    for (int wave = 1; wave <= 3; ++wave)
        if (const Value id = mission[format("wave%d", wave)]; id.id())
            for (int slot = 1; slot <= 5; ++slot)
                if (const Value enemy = cfg(waves, id)[format("enemy%d", slot)]; enemy.id())
                    enemies.push(enemy);
    return enemies;
}

} // namespace

Value BattleModule::prepareSTDBattle(const Value& missionId) const
{
    return enemiesOf(cfg("mission", missionId), "enemyWave");
}
Value BattleModule::prepareUnionBattle(const Value& guildMissionId) const
{
    return enemiesOf(cfg("guildmission", guildMissionId), "waveconfig");
}
Value BattleModule::prepareWordBoss(const Value& record) const { return Value::list({record["bossId"]}); }

Value BattleModule::preparePVPBattle(const Value& heroes, const Value& opponent) const
{
    const Value roles = Value::list({gPLAYER.getRoleID()});
    for (const Value& uid : heroes.items())
        roles.push(sMercenaryData.getItemByKey(uid)["id"]);
    roles.push(opponent["RoleType"]);
    for (const Value& hero : opponent["PVPEmabattleData"].items())
        roles.push(hero["RoleType"]);
    return roles;
}

Value BattleModule::prepareDreamLandBattle(const Value& missionId, const Value& monsters) const
{
    // A stage takes precedence: `monsters` is read only if `missionId` is 0.
    if (missionId.id())
        return prepareSTDBattle(missionId);
    const Value roles = Value::list();
    for (const Value& one : monsters.items())
        roles.push(one["monsterId"]);
    return roles;
}

void BattleModule::begin(std::string_view mode, const Value& setUp, const Value& roles, Place place) const
{
    // Clones the list, so that the pushes below do not change the caller's list. Anything that is
    // not a list counts as empty.
    const Value all = roles.isList() ? roles.clone() : Value::list();
    // The main role is loaded again, because its skeleton may have been unloaded since the line-up screen.
    all.push(gPLAYER.getRoleID());
    for (const Value& uid : setUp["mercenaryList"].items())
        all.push(sMercenaryData.getItemByKey(uid)["id"]);
    gBattle.openLoadingbar(true);
    // The screen's constructor takes no arguments, so this event is what brings it the battle's
    // mode and data.
    gTime.registerEvent("dstScene", "battleLoadingScene", {},
        Value::record({{"str", mode}, {"data", setUp}, {"roleList", all}}));
    const auto loading = make<battleLoadingScene>();
    if (place == Above)
        sceneFun.pushScene(loading);
    else
        sceneFun.replaceScene(loading);
    gBattle.openLoadingbar(false);
}
