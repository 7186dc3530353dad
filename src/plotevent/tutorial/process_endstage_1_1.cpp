#include "plotevent/tutorial/process_endstage_1_1.h"

#include "common/ploteventfunc.h"
#include "data/datadefine.h"
#include "plotevent/ploteventcomm.h"

const KnownScript<EndStage_1_1> known("plotevent/tutorial/process_EndStage_1_1");

plotEventBase::Steps EndStage_1_1::getStepList()
{
    if (plotEventFunc.getBattleResult() == BATTLE_RESULT::FAILURE)
        return {
            {pEComm::battle_lose, DIRECT},
            {pEComm::stage_introduce, UITOUCH_MASKUI, 1},
            {pEComm::enter_battle, UITOUCH_MASKUI, 0.3},
            {.callFun = pEComm::blank, .type = UITOUCH_MASKUI, .isLock = false},
        };
    const Steps leave = {
        {pEComm::battle_finished_false, DIRECT, 0.3}, // the buttons are there already
        {pEComm::blank, UITOUCH_MASKUI},
    };
    return pEComm::handIn(leave, pEComm::open_task_interface_without_remove, SCENE_ENTER, 0.5, true);
}
