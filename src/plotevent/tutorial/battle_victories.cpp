// Tutorials that explain the rewards on the result screen of the first two battles. Each tutorial has two scripts,
// because a battle shows its result screen only after the script that it has started has ended:
// - The battle starts a VictoryTutorialStarter. This script ends at once, and starts the second one.
// - The second script, a VictoryTutorial, waits for the result screen, and then explains the rewards.
#include "common/ploteventfunc.h"
#include "data/datadefine.h"
#include "plotevent/ploteventcomm.h"
#include "scene/battle/battlebase.h"

namespace {

class VictoryTutorialStarter : public plotEventBase {
public:
    explicit VictoryTutorialStarter(int next) : next_(next) {}
    void dispose() override
    {
        plotEventBase::dispose();
        if (std::exchange(decided_, false))
            gFun.plotEvent->execPlotScriptByID(next_, [] {});
    }

private:
    Steps getStepList() override
    {
        return {{[this] { // sets the battle's result now, because the server confirms it only later
                     const bool lost = battle<BattleBase>().getState() == GAME_STATE::LOSE;
                     plotEventFunc.setBattleResult(lost ? BATTLE_RESULT::FAILURE : BATTLE_RESULT::VICTORY);
                     decided_ = true;
                 },
            BATTLE_RUNACTION}};
    }
    int next_;
    bool decided_ = false;
};

class VictoryTutorial : public plotEventBase {
public:
    explicit VictoryTutorial(const char* text) : text_(text) { createGuildUI(); }

private:
    Steps getStepList() override
    {
        if (plotEventFunc.getBattleResult() == BATTLE_RESULT::FAILURE)
            return {};
        return {{[this] { pointAt("Button_Settlement"); }, OPERATION_OVER},
            {[this] {
                 constexpr Vec2 besideTheSpoils{1150, 18};
                 createGuildUI().setRectangleArea(0, 0, 1280, 720);
                 elvesModelDialogueModel& fairy = createJingling();
                 fairy.setText(text_);
                 fairy.setIsFlip(true);
                 fairy.setPosition(besideTheSpoils);
             },
                UITOUCH_MASKUI, 1.5},
            {.callFun = pEComm::blank, .type = UITOUCH_MASKUI, .isLock = false}};
    }
    const char* text_;
};

template <class Script, class Argument> void add(std::string_view name, Argument argument)
{
    PlotEventFunc::addScript("plotevent/tutorial/" + std::string(name),
        [argument] { return Ref<plotEventBase>(make<Script>(argument)); });
}

struct RegisteredVictories {
    RegisteredVictories()
    {
        add<VictoryTutorialStarter>("battle_win_1_1", 1049);
        add<VictoryTutorialStarter>("battle_win_1_2", 1099);
        add<VictoryTutorial>("battle_win_1_1_next", "一个人都没倒下，\n就是三颗星。");
        add<VictoryTutorial>("battle_win_1_2_next", "打赢了，英雄也长经验。");
    }
} const known;

} // namespace
