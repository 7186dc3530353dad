#include "plotevent/tutorial/process_endstage_1_1.h"

#include "common/ploteventfunc.h"
#include "data/datadefine.h"
#include "plotevent/ploteventcomm.h"
#include "rules/dungeon.h"
#include "scene/common/items/gotpropsui.h"
#include "scene/scenefun.h"

const RegisteredScript<EndStage_1_1> registered("plotevent/tutorial/process_EndStage_1_1");
const RegisteredScript<EndStage_1_3_2> registeredWithChest("plotevent/tutorial/process_EndStage_1_3_2");

namespace {

struct RegisteredStages {
    RegisteredStages()
    {
        for (const auto& [name, options] :
            {std::pair("process_EndStage_1_2", EndStageOptions{.withoutAnimation = true}), {"process_EndStage_1_4", {}},
                {"process_EndStage_1_5", {.reportsVictory = false, .advises = true}}})
            PlotEventFunc::addScript("plotevent/tutorial/" + std::string(name),
                [options = options] { return Ref<plotEventBase>(make<EndStage_1_1>(options)); });
    }
} const others;

void loseWithAdvice(plotEventBase& script)
{
    pEComm::battle_lose(script);
    script.showHint("英雄的核心技能攒满就放，\n这一关就过得去。", {{"核心技能", {255, 240, 0}}});
}

} // namespace

plotEventBase::Steps EndStage_1_1::retrySteps(bool advises)
{
    return {
        {advises ? loseWithAdvice : pEComm::battle_lose, DIRECT},
        {pEComm::stage_introduce, UITOUCH_MASKUI, 1},
        {pEComm::enter_battle, UITOUCH_MASKUI, 0.3},
        {.callFun = pEComm::blank, .type = UITOUCH_MASKUI, .isLock = false},
    };
}

plotEventBase::Steps EndStage_1_1::getStepList()
{
    if (plotEventFunc.getBattleResult() == BATTLE_RESULT::FAILURE)
        return retrySteps(options_.advises);
    const Steps leave = {
        {options_.reportsVictory ? pEComm::battle_finished_false : pEComm::battle_finished, DIRECT, PLOTEVENT_DELAY::t_battle_finished},
        {pEComm::blank, UITOUCH_MASKUI},
    };
    Steps steps = pEComm::withHandIn(leave, pEComm::open_task_interface_without_remove, SCENE_ENTER, 0.5, true,
        options_.showsNewSystemsAtOnce);
    // The third step from the end runs when the player has claimed the task's reward. The reward brings a new level,
    // which can unlock features. mute_function_effect() makes their buttons appear without an animation.
    if (options_.withoutAnimation)
        steps[steps.size() - 3].callFun = pEComm::mute_function_effect;
    return steps;
}

plotEventBase::Steps EndStage_1_3_2::getStepList()
{
    constexpr std::int64_t stage = 10103;
    // False if the player has started the battle with the task's button instead of on the map.
    const bool onMap = sceneFun.getSceneNameByIndex(sceneFun.getLastSceneIndex() - 1) == "pveDungeonScene";
    if (plotEventFunc.getBattleResult() == BATTLE_RESULT::FAILURE || dungeon::getMissionChestState(stage) != Claimable)
        return EndStage_1_1::getStepList();
    Steps steps = {
        {[this, onMap] {
             pEComm::battle_chance_cost(*this);
             pointAt(onMap ? "Panel_Chest/ButtonBack" : "ButtonGoMain|back");
             showHint(onMap ? "先别急着回镇上。\n路边好像有个箱子。" : "先别急着交差。\n路边好像有个箱子，我们回头看看。");
         },
            DIRECT, PLOTEVENT_DELAY::t_battle_finished},
        {pEComm::blank, UITOUCH_MASKUI},
    };
    if (!onMap)
        steps.insert(steps.end(), {
            {pEComm::enter_dungeon, SCENE_ENTER, 0.5},
            {pEComm::select_normal_dungeon, UITOUCH_MASKUI, 0.3},
            {pEComm::blank, UITOUCH_MASKUI},
            {pEComm::select_dungeon_1, SCENE_ENTER, 0.5},
        });
    steps.insert(steps.end(), {
        {[this] {
             pointAt("Node_box_1/Panel_main");
             showHint("每三关就有一个，\n走过路过别错过。");
         },
            onMap ? SCENE_ENTER : UITOUCH_MASKUI, 1.5},
        {pEComm::battle_open_mapchest, UITOUCH_MASKUI, 0.5},
        {pEComm::battle_open_mapchest2, UITOUCH_MASKUI, 1},
        {pEComm::battle_close_map, UITOUCH_MASKUI, 0.6},
        {pEComm::battle_back2_false, UITOUCH_MASKUI, 0.8},
        {pEComm::blank, UITOUCH_MASKUI},
    });
    return pEComm::withHandIn(steps, pEComm::open_task_interface_without_remove, SCENE_ENTER, 0.5, true);
}
