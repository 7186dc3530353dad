#include "common/ploteventfunc.h"
#include "common/userdata.h"
#include "data/datadefine.h"
#include "plotevent/element/elementfun.h"
#include "plotevent/ploteventcomm.h"
#include "plotevent/tutorial/process_welcome.h"
#include "scene/embattle/lineup.h"

#include <algorithm>

// The way from the city into each of the next stages, until somebody finds it alone.

namespace {

struct StageLesson {
    const char* modulePath;
    std::int64_t task;
    std::vector<const char*> lines;
    bool goesAlong = true; // false: the player knows the way by now
};

const std::vector<StageLesson>& lessons()
{
    static const std::vector<StageLesson> all{
        {"process_EnterStage_1_2", 66, {"多了一个人，胆子也大一点。\n矿道的门还开着，我们进去。"}},
        {"process_EnterStage_1_3_2", 101, {"队伍总算像个队伍了。\n矿车后面有东西，去看看。"}},
        {"process_EnterStage_1_3", 88, {"又来了一位帮手。\n带上一起走。"}},
        {"process_EnterStage_1_4", 7, {}},
        {"process_EnterStage_1_5", 110, {"招式练熟了，打得更疼。\n去让领班尝尝。"}},
        {"process_EnterStage_1_6_2", 130, {"前面岔路多，水也多。\n这一段，你自己走走看。", "打不过就回来，\n灯一直亮着。"}, false},
    };
    return all;
}

// Somebody who could come along stays at home.
bool hasRoom()
{
    const int owned = static_cast<int>(sMercenaryData.getItemsNum()), along = static_cast<int>(sPVEEmbattle.size());
    return along < std::min(owned, LineUp::places() - 1);
}

// A few words on the way, and the spirit lets go.
class lastGuide : public welcomeGuide {
protected:
    Steps farewell(int type)
    {
        const auto say = [this](const char* text) {
            return [this, text] {
                hideMaskUI();
                createDialogueLayer().setLeftText(text, key);
            };
        };
        return {{say("难走的一段，你走过来了。"), type, 0.5}, {say("我能教的差不多就这些。\n剩下的路，比我高。"), UITOUCH_TRGGER}, {say("有新地方开门，我再来叫你。"), UITOUCH_TRGGER}};
    }
};

class enterStage : public lastGuide {
public:
    explicit enterStage(const StageLesson& lesson) : lesson_(lesson) {}

private:
    Steps getStepList() override
    {
        const bool won = elementFun::isTaskFinish(1, lesson_.task) == PLOTEVENT_STATUS::FINISH;
        if (won && !lesson_.goesAlong)
            return pEComm::handIn(farewell(DIRECT), pEComm::open_task_interface, UITOUCH_TRGGER, 0.1, true);
        if (won)
            return pEComm::handIn({}, pEComm::open_task_interface, DIRECT, 0, true);
        Steps steps;
        for (const char* text : lesson_.lines)
            steps.push_back(line(text, steps.empty() ? DIRECT : UITOUCH_TRGGER));
        if (steps.empty())
            return steps;
        if (!lesson_.goesAlong) {
            steps.push_back({pEComm::remove_dialogueLayer, UITOUCH_TRGGER});
            return steps;
        }
        const auto follow = [&steps](StepFun does, int type, double delay) { steps.push_back({std::move(does), type, delay}); };
        follow([this] {
            hideDialogueLayer();
            pEComm::enter_dungeon(*this);
        }, UITOUCH_TRGGER, 0.1);
        follow(pEComm::select_normal_dungeon, UITOUCH_MASKUI, 0.3);
        follow(pEComm::blank, UITOUCH_MASKUI, 0);
        follow(pEComm::select_dungeon_1, SCENE_ENTER, 0.5);
        follow([this] { pointAt("NodeNewEffect/.."); }, UITOUCH_MASKUI, 1.3);
        follow(pEComm::stage_introduce, UITOUCH_MASKUI, PLOTEVENT_DELAY::t_stage_introduce);
        const int choice = static_cast<int>(steps.size()) + 1, fight = choice + 2;
        steps.push_back({.callFun = [this, fight] {
            if (!hasRoom()) {
                pEComm::enter_battle(*this);
                return jump(fight);
            }
            pointAt(format("PanelRoleList/ListView/row_1/img%d", static_cast<int>(sPVEEmbattle.size()) + 2)); // the next free place
            tell("这儿空着，\n点一下就有人站。");
            next();
        }, .type = UITOUCH_MASKUI, .delayTime = 0.5, .doNext = false});
        follow(pEComm::enter_battle, UITOUCH_MASKUI, 0.3);
        steps.push_back({.callFun = pEComm::blank, .type = UITOUCH_MASKUI, .isLock = false});
        return steps;
    }
    const StageLesson& lesson_;
};

// After the last stage that was guided.
class EndStage_1_6_2 : public lastGuide {
    Steps getStepList() override
    {
        if (plotEventFunc.getBattleResult() == BATTLE_RESULT::FAILURE)
            return {{[this] {
                         pEComm::battle_lose(*this);
                         tell("英雄的核心技能攒满就放，\n这一关就过得去。", key);
                     },
                        DIRECT},
                {pEComm::stage_introduce, UITOUCH_MASKUI, 1}, {pEComm::enter_battle, UITOUCH_MASKUI, 0.3},
                {.callFun = pEComm::blank, .type = UITOUCH_MASKUI, .isLock = false}};
        Steps steps = farewell(SCENE_ENTER);
        steps.insert(steps.begin(), {{pEComm::battle_finished, DIRECT, 0.3}, {pEComm::blank, UITOUCH_MASKUI}});
        return pEComm::handIn(std::move(steps), pEComm::open_task_interface, UITOUCH_TRGGER, 0.1, true);
    }
};

const KnownScript<EndStage_1_6_2> last("plotevent/tutorial/process_EndStage_1_6_2");

struct KnownStages {
    KnownStages()
    {
        for (const StageLesson& lesson : lessons())
            PlotEventFunc::addScript("plotevent/tutorial/" + std::string(lesson.modulePath), [&lesson] { return Ref<plotEventBase>(make<enterStage>(lesson)); });
    }
} const known;

} // namespace
