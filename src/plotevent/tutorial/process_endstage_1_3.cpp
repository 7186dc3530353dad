#include "common/ploteventfunc.h"
#include "data/datadefine.h"
#include "plotevent/element/elementfun.h"
#include "plotevent/ploteventcomm.h"
#include "plotevent/tutorial/process_endstage_1_1.h"
#include "plotevent/tutorial/process_welcome.h"
#include "scene/rolegrow/rolegrowmainui.h"
#include "scene/rolegrow/upstar.h"
#include "scene/task/task_data.h"

// The tutorial after a difficult stage, which is easier with a stronger team. If a hero can get the next grade, the
// tutorial shows how. At its end, it leads the player to the task's reward or, after a defeat, back into the battle.

namespace {

// Returns the position in the growth screen, from 1, of the first hero who can get the next grade, or 0.
int nextToAdvance()
{
    const std::vector<GrowRole> roles = growRoles();
    for (std::size_t at = 0; at < roles.size(); ++at)
        if (const NextStage next = nextStage(roles[at]);
            next.exists() && next.canPay() && roles[at].data["Lev"].number() >= next.level)
            return static_cast<int>(at) + 1;
    return 0;
}

class EndStage_1_3 : public FairyTutorial {
    Steps getStepList() override
    {
        const bool won = plotEventFunc.getBattleResult() != BATTLE_RESULT::FAILURE;
        if (!won && nextToAdvance() == 0)
            return EndStage_1_1::retrySteps();
        Steps steps = {
            won ? PlotStepRecord{pEComm::battle_finished, DIRECT, PLOTEVENT_DELAY::t_battle_finished}
                : PlotStepRecord{[this] { pointAt("PanelBase/quit"); }, DIRECT, 0.15},
            {pEComm::blank, UITOUCH_MASKUI},
            {[this] {
                 task_data.closeTaskUI(); // the list of tasks would cover the buttons that the tutorial points at
                 const char* text = nextToAdvance() > 0 ? "这一仗不轻松吧？\n队伍还得再强一点。"
                                                        : "这一仗不轻松吧？\n攒够进阶石，再去进阶一次。";
                 createDialogueLayer().setLeftText(text, key);
             },
                SCENE_ENTER, 0.5},
        };
        if (nextToAdvance() > 0)
            advance(steps);
        if (!won) // the button of the unfinished task leads back into the battle
            return pEComm::withHandIn(std::move(steps), pEComm::open_task_interface_without_remove,
                SCENE_ENTER, 0.5, false);
        return pEComm::withHandIn(std::move(steps), pEComm::open_task_interface,
            nextToAdvance() > 0 ? SCENE_ENTER : UITOUCH_TRGGER, 0.5, true, true);
    }

    void advance(Steps& steps)
    {
        const auto addStep = [&steps](StepFun function, int type, double delay = 0) {
            steps.push_back({std::move(function), type, delay});
        };
        addStep(pEComm::show_icon, UITOUCH_TRGGER);
        addStep([this] {
            task_data.closeTaskUI();
            pEComm::enter_equip(*this);
        }, DIRECT, 1.5);
        addStep(pEComm::blank, UITOUCH_MASKUI);
        addStep([this] {
            const int hero = nextToAdvance();
            pointAt(format("ListView/Item_%d", hero));
            const GrowRole role = growRoles().at(static_cast<std::size_t>(hero) - 1);
            showHint(role.isMain() ? "先选你自己。" : format("先选%s。", role.row()["name"]));
        }, SCENE_ENTER, 0.3);
        addStep([this] {
            pointAt("ListViewFun/ButtonUpStage");
            showHint("进阶在这一页。");
        }, UITOUCH_MASKUI, 1.3);
        addStep([this] {
            pointAt("ButtonUpStar");
            showHint("进阶以后，\n名字也会跟着变。");
        }, UITOUCH_MASKUI, 0.7);
        addStep(pEComm::blank, UITOUCH_MASKUI);
        addStep([this] {
            createGuildUI().setRectangleArea(0, 0, 1280, 720);
            showHint("看完了，\n点哪儿都能关掉。");
        }, OPERATION_OVER);
        addStep(pEComm::close_equip, UITOUCH_MASKUI, 0.5);
        addStep(pEComm::blank, UITOUCH_MASKUI);
    }
};

const RegisteredScript<EndStage_1_3> registered("plotevent/tutorial/process_EndStage_1_3");

} // namespace
