/*
 * Builds the steps that take the player from the main city through the normal dungeons to the
 * first battle. getStepList only assembles the list; the other methods run later as its steps and
 * prepare the screen for the next tap. If the task is already finished, the list only hands it in.
 */
#include "plotevent/tutorial/process_enterstage_1_1.h"

#include "common/ploteventfunc.h"
#include "plotevent/element/elementfun.h"
#include "plotevent/ploteventcomm.h"

namespace {

constexpr Colour wanted(216, 100, 26);

} // namespace

const RegisteredScript<EnterStage_1_1> registered("plotevent/tutorial/process_EnterStage_1_1");

plotEventBase::Steps EnterStage_1_1::getStepList()
{
    constexpr std::int64_t task = 3;
    if (elementFun::isTaskFinish(1, task) == PLOTEVENT_STATUS::FINISH)
        return pEComm::withHandIn({}, pEComm::open_task_interface, DIRECT, 0, true);
    // The first blank step takes the tap on the normal dungeons, so that select_dungeon can wait
    // for SCENE_ENTER and point into the new screen.
    return {
        {&EnterStage_1_1::show_dungeon_entrance, DIRECT},
        {pEComm::enter_dungeon, DIRECT, 1.5},
        {&EnterStage_1_1::select_normal_dungeon, UITOUCH_MASKUI, 0.3},
        {pEComm::blank, UITOUCH_MASKUI},
        {&EnterStage_1_1::select_dungeon, SCENE_ENTER, 0.5},
        {&EnterStage_1_1::select_stage, UITOUCH_MASKUI, 1.3},
        {pEComm::stage_introduce, UITOUCH_MASKUI, PLOTEVENT_DELAY::t_stage_introduce},
        {pEComm::enter_battle, UITOUCH_MASKUI, 0.3},
        {pEComm::blank, UITOUCH_MASKUI},
    };
}

void EnterStage_1_1::show_dungeon_entrance()
{
    createGuildUI();
    elementFun::showFunOpenEffect();
}

void EnterStage_1_1::select_normal_dungeon()
{
    pEComm::select_normal_dungeon(*this);
    showHint("下面就是地下城。\n先走普通地下城。", {{"普通地下城", wanted}});
}

void EnterStage_1_1::select_dungeon()
{
    pEComm::select_dungeon_1(*this);
    showHint("灯是从矿洞开始灭的，\n我们先去看看。", {{"矿洞", wanted}});
}

void EnterStage_1_1::select_stage()
{
    pointAt("NodeNewEffect/..");
    showHint("第一盏灯就在路口。", {{"第一盏灯", wanted}});
}
