/*
 * Connects the dialog of a stage and the line-up with the server. update hands a waiting packet to
 * receive, which deals with sweeps itself, offers other packets to an open line-up, and leaves the
 * rest to AnalyPack. A sweep takes two exchanges: after the reply to sendShuaBenStart, handleSweep
 * books the results and sends sendShuaBenEnd(false), and the reply to that clears the waiting
 * time.
 */
#include "scene/pvedungeon/stagehost.h"

#include "common/userdata.h"
#include "net/gnet.h"
#include "progress/task.h"
#include "rules/commands.h"
#include "rules/dungeon.h"
#include "rules/killtasks.h"
#include "scene/common/items/new_get_reward_box.h"
#include "scene/pvedungeon/missioninfo.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"

namespace {

constexpr int lineUpZ = 3; // in front of the stage's dialog

// Creates the records if they are missing, so that callers can write to the role's data through
// the result.
Value shuaBen() { return gROLEDATA.ensureRecord("DataBuff").ensureRecord("ShuaBen"); }

} // namespace

void StageHost::showEmbattleUI(const Value& missionId)
{
    // Ensures that there is at most one line-up, because lineUp_ can only track one.
    removeLineUp();
    embattleUI& lineUp = add(make<embattleUI>(*this, EmbattlePurpose{.missionId = missionId}), lineUpZ);
    lineUp.setFramBgByType(dungeon::getTypeByMissionId(missionId.id()));
    lineUp.open();
    lineUp_ = &lineUp;
}

void StageHost::removeLineUp()
{
    if (lineUp_)
        lineUp_->remove();
    lineUp_ = nullptr;
}

void StageHost::refreshInfo(const Value& missionId)
{
    if (info_)
        info_->updateUI(missionId);
}

// --- the server ---

void StageHost::sendShuaBenStart(const Value& missionId, double count)
{
    gNet.SendPack(Value::record({{"cmd", CLI_SHUA_BEN_START}, {"id", missionId}, {"count", count}}));
}

void StageHost::sendShuaBenEnd(bool buy) { gNet.SendPack(Value::record({{"cmd", CLI_SHUA_BEN_END}, {"buy", buy ? 1 : 0}})); }

void StageHost::update(double dt)
{
    baseScene::update(dt);
    if (gNet.pdata.isRecord())
        receive(gNet.pdata);
}

void StageHost::receive(const Value& packet)
{
    switch (packet["cmd"].integer()) {
    case CLI_SHUA_BEN_START: return isSuccess(packet) ? handleSweep(packet) : sceneFun.toast("扫荡失败，请再试一次");
    case CLI_SHUA_BEN_END:
        if (!isSuccess(packet))
            return;
        shuaBen().set("ShuaXinTime", 0);
        // Without a ServerTime in the reply, the clock is set to its own current value.
        gTime.synchronise(packet["ServerTime"].number(gTime.getServerTime()));
        return refreshInfo();
    case CLI_MISSION_START:
        if (!lineUp_)
            return isSuccess(packet) ? sceneFun.recordertMissionStartTime() : void();
        // The line-up sees the reply before it is removed. If the fight was refused, it stays
        // open.
        lineUp_->receive(packet);
        return isSuccess(packet) ? removeLineUp() : void();
    default:
        if (!lineUp_ || !lineUp_->receive(packet))
            AnalyPack(packet);
    }
}

void StageHost::handleSweep(const Value& reply)
{
    // The count comes from the reply, not from the request. After a sweep of 5, a ShuaXinCount of
    // 50 becomes 45, and the stage's `count` rises by 5.
    shuaBen().set("ShuaXinTime", 0);
    shuaBen().add("ShuaXinCount", -reply["count"].number());
    if (const Value mission = sMission.getItemByKey(reply["id"].toText()); mission.isRecord())
        mission.add("count", reply["count"].number());
    // A clueType of 0 means that no task belongs to this stage. Otherwise the defeated enemies in
    // `foes` count for the task, as no battle did this.
    if (const TaskChains::TaskOfStage task = gTask.getMissionTask(reply["id"]); task.clueType != 0)
        countKills(gROLEDATA["RoleData"], task.clueType, gTask.getCurrentStaticTaskInfo(task.clueType, task.id),
            reply["foes"], {}, true);
    // All data must be up to date before this line, because the dialog reads it again here.
    refreshInfo(reply["id"]);
    NewGetPropsUI::open(reply["props"]);
    sendShuaBenEnd(false);
}

void StageHost::dispatchEvent(std::string_view name, const Value& data)
{
    if (name == "dungenonTimeAdd")
        refreshInfo();
    else if (name == "dungenonBossMissionCountAdd")
        refreshInfo(data);
}
