/*
 * Runs one battle of a stage in one of three variants: a floor of the dragon temple, an encounter
 * with an eventUid, or else a plain mission. The constructor loads the mission row and starts the
 * battle, and the overridden hooks adjust both teams to the variant. report() sends the result in
 * the variant's own packet, and receive() passes the server's answer to the matching handler,
 * which completes the reply and gives it to missionEnd_. The health of an encounter's enemies is
 * kept in the role parameter "qiyuhpLeft": written after a defeat, read at the next try and
 * removed after a win.
 */
#include "scene/battle/sdtbattle/sdtbattle.h"

#include "common/glocal.h"
#include "common/screens.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "net/gnet.h"
#include "progress/task.h"
#include "rules/commands.h"
#include "rules/gameconfigdata.h"
#include "scene/battle/battleloading/battlemodule.h"
#include "scene/scenefun.h"

namespace {

Value temple() { return gROLEDATA["DataBuff"]["LongMianShenDian"]; }

} // namespace

const screens::Registered<sdtBattle> registered(battleMode::stage);

sdtBattle::sdtBattle(const Value& setUp)
    : waveBattle(setUp, cfg("mission", setUp["missionId"]), "enemyWave",
          cfg("mission", setUp["missionId"])["mapId"].id(), BATTLE_TYPE::SINGLE_DT)
{
    setName("sdtBattle");
    if (const auto clue = static_cast<int>(setUp["taskType"].integer());
        clue == gCon.TaskClueType_Trunk || clue == gCon.TaskClueType_Branch) {
        const Value task = gTask.getCurrentStaticTaskInfo(clue, setUp["taskId"]);
        pMap->plantCollectObj(task["caiJiItems"]);
        chufajiaoben = task["chuFaJiaoBen"];
    }
    // Comes after the task's objects and chufajiaoben are set, so that the battle starts with both
    // in place.
    begin();
    if (battle::pictures && !hmission["describe"].text().empty())
        showTitle();
}

void sdtBattle::showTitle()
{
    constexpr double readSeconds = 4.5;
    constexpr std::string_view stop = "。";
    Node& title = getChildByName("stage");
    child<Label>(childNode(title, "ribbon"), "name").setText(hmission["name"].text());
    std::string hint = hmission["describe"].text(); // a line break is added after the first sentence
    // Positions count bytes, hence stop.size() instead of 1. A hint whose first full stop is its
    // last character stays as it is, since a break there would only add an empty line.
    if (const auto end = hint.find(stop); end != hint.npos && end + stop.size() < hint.size())
        hint.insert(end + stop.size(), "\n");
    child<Label>(title, "hint").setText(hint);
    title.setVisible(true);
    title.setOpacity(0);
    // The title takes 0.3 + 0.3 + 4.5 + 0.4 = 5.5 seconds in all and then removes itself, so
    // showTitle() can run only once per scene.
    title.run(sequence({delay(0.3), fadeIn(0.3), delay(readSeconds), fadeOut(0.4), removeSelf()}));
}

// Gives the player's team the buffs that the player has chosen in the dragon temple.
void sdtBattle::beforeMarch()
{
    if (!outInfo["dragonTemple"].boolean())
        return;
    for (const Value& buff : temple()["SkillBuff"].items())
        for (const auto& role : redTeamList)
            role->addBuff(buff.id(), -1, 0, role.get());
}

// --- encounters: enemies keep their remaining health for the next try ---

double sdtBattle::initialHealthShare(const roleBase& enemy)
{
    if (outInfo["eventUid"].isNull())
        return 1;
    // This query also adds up the total that saveQiYuHP() divides by, so it must run once for each
    // enemy. A second call for the same enemy would make the saved percentage too low.
    fullEnemyHealth_ += enemy.fullhp;
    const Value left = gLocal.getRoleParam({"qiyuhpLeft"})[outInfo["eventUid"].toText()];
    // Without a saved record the enemy starts with full health. With a record that has no entry
    // for this index, the result is -1, which is outside the range of a real share.
    return left.isRecord() ? left[std::to_string(enemy.index)].number(-1) : 1;
}

void sdtBattle::saveQiYuHP() const
{
    // Starts from the stored record, so the entries of other encounters survive when this one is
    // replaced below.
    const Value stored = gLocal.getRoleParam({"qiyuhpLeft"}), all = stored.isRecord() ? stored : Value::record();
    const Value left = Value::record();
    double health = 0;
    for (const auto& enemy : blueTeamList)
        if (enemy->index != 0) {
            left.set(std::to_string(enemy->index), enemy->getHPrate());
            health += enemy->hp;
        }
    // Rounded down: 1000 health left of 3000 gives 33. The check avoids a division by zero when no
    // full health was added up.
    left.set("percent", fullEnemyHealth_ > 0 ? std::floor(health / fullEnemyHealth_ * 100) : 0);
    all.set(outInfo["eventUid"].toText(), left);
    gLocal.setRoleParam(all, {"qiyuhpLeft"});
}

// --- the end ---

const char* sdtBattle::leavingWarning() const
{
    if (outInfo["dragonTemple"].boolean())
        return "离开算挑战失败，会少一次挑战次数哦～";
    return outInfo["eventUid"].isNull() ? nullptr : "离开的话，副本次数不退，伤害也不算哦～";
}

// Tests the variants in the same order as leavingWarning(). The fields "win" and "die" both carry
// 1 for a victory, and handleEncounterReply() reads "die" back in that sense.
void sdtBattle::report(bool won)
{
    if (outInfo["dragonTemple"].boolean()) {
        gNet.SendPack(Value::record({{"cmd", CLI_LMSD_END}, {"win", won ? 1 : 0}, {"flag", temple()["ZhanDouFlag"]}}));
    } else if (!outInfo["eventUid"].isNull()) {
        if (!won)
            saveQiYuHP();
        gNet.SendPack(Value::record({{"cmd", CLI_QIYU_ZHANDOU}, {"key", outInfo["eventUid"]}, {"die", won ? 1 : 0}}));
    } else {
        missionEnd_.sendBattleEndMessage();
    }
}

void sdtBattle::receive(const Value& packet)
{
    switch (packet["cmd"].integer()) {
    case CLI_LMSD_END: return handleTempleReply(packet);
    case CLI_LMSD_START: return retryTempleFloor(packet);
    case CLI_QIYU_ZHANDOU: return handleEncounterReply(packet);
    default:
        if (!missionEnd_.receive(packet))
            AnalyPack(packet);
    }
}

void sdtBattle::handleTempleReply(const Value& reply)
{
    // Only a victory depends on the server's consent. A defeat skips the rewards and goes straight
    // to missionEnd_.
    const bool won = battleResult == BATTLE_RESULT::VICTORY;
    if (won && !isSuccess(reply))
        return showMessageAndLeave("游戏异常,点击退出战斗。"); // the server has not accepted the victory, so no rewards are shown
    if (won) {
        const Value floor = cfg("dragonTemple", temple()["CurrLayer"]), rewards = Value::list();
        // Columns with an id of 0 are left out, so a floor with only propID1 and propID3 filled
        // gives two rewards.
        for (int at = 1; at <= 4; ++at)
            if (const Value id = floor[format("propID%d", at)]; id.id())
                rewards.push(Value::record({{"id", id}, {"count", floor[format("propNum%d", at)]}}));
        if (reply["items"].isRecord())
            rewards.push(reply["items"]);
        reply.set("dropPropList", rewards);
    }
    missionEnd_.backBattleEndMessage(reply);
}

// On the defeat screen, the player has requested another try at this floor of the dragon temple. Starts it when the
// server has allowed it.
void sdtBattle::retryTempleFloor(const Value& reply)
{
    if (!isSuccess(reply))
        return sceneFun.toast("龙眠神殿战斗开始失败!");
    // The mission comes from the row after CurrLayer, while the rewards of a victory come from the
    // row of CurrLayer itself. With CurrLayer at 6, a retry starts the mission of row 7.
    const Value mission = cfg("dragonTemple", temple()["CurrLayer"].integer() + 1)["missionID"];
    gBattleModule.begin(battleMode::stage,
        Value::record({{"missionId", mission}, {"mercenaryList", sDTEmbattle}, {"dragonTemple", true}}),
        gBattleModule.prepareSTDBattle(mission), BattleModule::Instead);
}

void sdtBattle::handleEncounterReply(const Value& reply)
{
    if (!isSuccess(reply))
        return showMessageAndLeave("奇遇战斗结束失败!");
    const Value encounters = gROLEDATA["DataBuff"]["KaoGu"]["QiYu"];
    const std::string key = reply["key"].toText();
    if (reply["die"].integer() == 1) {
        reply.set("dropPropList", reply["props"]);
        if (const Value left = gLocal.getRoleParam({"qiyuhpLeft"}); left.isRecord()) {
            // A beaten encounter no longer needs its saved health; the entries of other encounters
            // stay.
            left.remove(outInfo["eventUid"].toText());
            gLocal.setRoleParam(left, {"qiyuhpLeft"});
        }
        if (encounters[key].isRecord())
            encounters[key].set("Die", 1);
    }
    // Independent of the outcome: the server can also have an encounter removed after a defeat.
    if (reply["remove"].integer() == 1 && encounters.isRecord())
        encounters.remove(key);
    missionEnd_.backBattleEndMessage(reply);
}

// Handles the event that the player has new dungeon runs: bought ones, regenerated ones, or those of a new day.
void sdtBattle::dispatchEvent(std::string_view name, const Value&)
{
    // The name is compared letter for letter, so its spelling can change only together with the
    // sender's.
    if (name == "dungenonTimeAdd")
        missionEnd_.handleNewRuns();
}
