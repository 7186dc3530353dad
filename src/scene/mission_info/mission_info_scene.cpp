/*
 * Shows the details of one mission on a panel that is driven by events. An event with a mission id
 * replaces the panel; one without an id only refreshes what is there. Closing goes back through
 * the scene stack.
 */
#include "scene/mission_info/mission_info_scene.h"

#include "common/screens.h"
#include "scene/pvedungeon/missioninfo.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"

const screens::Registered<mission_info_scene> registered("mission_info_scene");

mission_info_scene::mission_info_scene() : StageHost("ui_mission_info/s_mission_info_scene")
{
    setName("mission_info_scene");
    showCampBg();
}

void mission_info_scene::showMissonInfoUI(const Value& missionId)
{
    if (!missionId.id()) // the player has left a fight, and comes back to the same stage
        return refreshInfo();
    if (info_)
        info_->remove();
    info_ = &add(make<missionInfoUI>(*this, missionId), 2);
    info_->setVisible(true);
    info_->showScaleEffect(&info_->background());
}

void mission_info_scene::closeMissionInfoUI(const Value& missionId)
{
    constexpr int fromTask = 1;
    if (sceneFun.getFromType() == fromTask) {
        // The event is registered before the stack is popped. It carries the mission id, so its
        // receiver knows which mission was left.
        gTime.registerEvent("openTaksUI", "mainScene", {}, missionId);
        return sceneFun.popToSceneStackLevel(1);
    }
    sceneFun.popScene();
}

void mission_info_scene::hideEmbattleUI()
{
    removeLineUp();
    refreshInfo();
}

void mission_info_scene::dispatchEvent(std::string_view name, const Value& data)
{
    StageHost::dispatchEvent(name, data);
    // The line-up of the previous mission goes first, before the panel for the next one is built.
    if (name == "nextMission")
        removeLineUp();
    if (name == "openMissionUI" || name == "againDoMission" || name == "backMission" || name == "nextMission")
        showMissonInfoUI(data);
}
