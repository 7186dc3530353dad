#include "common/ploteventfunc.h"
#include "common/userdata.h"
#include "data/datadefine.h"
#include "plotevent/element/elementfun.h"
#include "plotevent/ploteventcomm.h"
#include "plotevent/tutorial/process_endstage_1_1.h"
#include "plotevent/tutorial/process_welcome.h"
#include "plotevent/tutorial/stageparty.h"

#include "engine/screen.h"

#include <algorithm>

// Tutorials that lead the player from the main city to the next stages. EnterStage_1_1 leads to the first one.

namespace {

constexpr std::int64_t guard = 31001, healer = 31002, scout = 31003;
bool isWarrior() { return gPLAYER.getRoleID() == PROFESSION::WARRIOR; }

using Lines = std::vector<const char*>;

// Returns what the tutorial before the second stage says about the first hero who has joined the player. This hero
// depends on the main role's class.
Lines firstCompanion()
{
    constexpr const char* points = "打架时会攒技能点，\n攒多了再放招，分量才足。";
    if (gPLAYER.getRoleID() == PROFESSION::PRIEST)
        return {points, points};
    if (isWarrior())
        return {"阿岚扛盾，你扛剑，\n这下前面站得住了。", "挨打有人分一半，\n你只管往前砍。"};
    return {"老灯会补伤口，\n队伍里有了他，就敢走远一点。", "疼了有人管，\n你只管放招。"};
}

struct StageLesson {
    const char* modulePath;
    std::int64_t task;
    Lines (*lines)();
    double delaySeconds = 0; // seconds before the first line
    // `team`: heroes who are put into the line-up first. The player selects one of `heroesToSelect`.
    StageParty::Heroes team, heroesToSelect;
    const char* call = ""; // text that asks the player to select the hero
    bool leadsToStage = true; // the tutorial leads the player to the stage; false: it only says its lines
    bool withoutEquipment = false; // the selected hero fights without equipment
};

const std::vector<StageLesson>& lessons()
{
    constexpr double pauseSeconds = 1.25;
    static constexpr const char* third = "还有一位在等，点一下就上阵。\n前面那几个不好惹。";
    static const std::vector<StageLesson> all{
        {"process_EnterStage_1_2", 66, firstCompanion, 0, {guard, healer}, {guard, healer}, "带上新同伴吧，点一下就上阵。\n人越强，队伍的战力越高。", true, true},
        {"process_EnterStage_1_3_2", 101, [] { return Lines{"队伍总算像个队伍了。\n矿车后面有东西，去看看。"}; }, pauseSeconds, {healer, guard, scout}, {scout}, third},
        // This tutorial puts no heroes into the line-up, because the player may choose the team for this stage.
        {"process_EnterStage_1_3", 88, [] { return Lines{"前面是蝠群。\n灯蛾挡路，蝙蝠在后头叫。", "同伴怒气满了，\n就点他的头像。"}; }},
        {"process_EnterStage_1_4", 7, [] { return Lines{}; }},
        {"process_EnterStage_1_5", 110, [] { return Lines{"招式练得越熟，打得越疼。\n练到火候，还会多出新门道。", "想变强，练招式最快。\n招式硬了，再硬的头目也扛不住。", "练得怎么样，\n让领班和他的矿工尝尝。"}; }, pauseSeconds, {healer, guard, scout}},
        {"process_EnterStage_1_6_2", 130, [] { return Lines{"最难走的一段到了。", "水滴声盖住了翅膀声，\n蝙蝠在后面放冷箭。拖得越久越疼，快点打完。"}; }, pauseSeconds, {}, {}, "", false},
    };
    return all;
}

// Base class of the last tutorials, which end with the tutorial fairy's farewell.
class FarewellTutorial : public FairyTutorial {
protected:
    // Returns `steps`, followed by the steps with the farewell and the last reward.
    Steps farewell(Steps steps, int type)
    {
        const auto say = [this](const char* text) {
            return [this, text] {
                hideMaskUI();
                createDialogueLayer().setLeftText(text, key);
            };
        };
        steps.push_back({say("难走的一段，你走过来了。"), type, 0.5});
        steps.push_back({say("我能教的差不多就这些。\n剩下的路，比我高。"), UITOUCH_TRGGER});
        steps.push_back({say("有新地方开门，我再来叫你。"), UITOUCH_TRGGER});
        steps = pEComm::withHandIn(std::move(steps), pEComm::open_task_interface, UITOUCH_TRGGER, 0.1, true);
        steps.push_back({[this] {
                             createGuildUI().setRectangleArea(0, 0, 1280, 720);
                             showHint("新手的活都干完了。\n谢礼拿好，是你挣的。");
                             // At this position, the speech bubble does not cover the cards of the gift.
                             constexpr double fairyHeight = 315; // height of the tutorial fairy with her speech bubble
                             const double y = std::min(300.0, screen::visibleBand().height - fairyHeight);
                             getJingling()->setPosition(160, y);
                         },
            DIRECT, 2});
        steps.push_back({.callFun = pEComm::blank, .type = UITOUCH_MASKUI, .isLock = false});
        return steps;
    }
};

class enterStage : public FarewellTutorial {
public:
    explicit enterStage(const StageLesson& lesson) : lesson_(lesson) {}
    void dispose() override
    {
        FairyTutorial::dispose();
        party_.restorePrevious();
    }

private:
    Steps getStepList() override
    {
        const bool won = elementFun::isTaskFinish(1, lesson_.task) == PLOTEVENT_STATUS::FINISH;
        if (won && !lesson_.leadsToStage)
            return farewell({}, DIRECT);
        if (won)
            return pEComm::withHandIn({}, pEComm::open_task_interface, DIRECT, 0, true, true);
        Steps steps;
        for (const char* text : lesson_.lines())
            steps.push_back(line(text, steps.empty() ? DIRECT : UITOUCH_TRGGER));
        if (steps.empty())
            return steps;
        steps.front().delayTime = lesson_.delaySeconds;
        if (!lesson_.leadsToStage) {
            steps.push_back({pEComm::remove_dialogueLayer, UITOUCH_TRGGER});
            return steps;
        }
        const auto addStep = [&steps](StepFun function, int type, double delay) {
            steps.push_back({std::move(function), type, delay});
        };
        addStep([this] {
            hideDialogueLayer();
            pEComm::enter_dungeon(*this);
        }, UITOUCH_TRGGER, 0.1);
        addStep(pEComm::select_normal_dungeon, UITOUCH_MASKUI, 0.3);
        addStep(pEComm::blank, UITOUCH_MASKUI, 0);
        addStep(pEComm::select_dungeon_1, SCENE_ENTER, 0.5);
        addStep([this] {
            pointAt("NodeNewEffect/..");
            party_.selectTeam(lesson_.team, lesson_.heroesToSelect);
            if (lesson_.withoutEquipment)
                party_.takeOffEquipment({party_.heroToSelect()});
        }, UITOUCH_MASKUI, 1.3);
        addStep(pEComm::stage_introduce, UITOUCH_MASKUI, PLOTEVENT_DELAY::t_stage_introduce);
        const int battleStep = static_cast<int>(steps.size()) + 4;
        steps.push_back({.callFun = [this, battleStep] {
            if (party_.heroToSelect() == 0) {
                pEComm::enter_battle(*this);
                return jump(battleStep);
            }
            hideMaskUI();
            createDialogueLayer().setLeftText(lesson_.call, key);
            next();
        }, .type = UITOUCH_MASKUI, .delayTime = PLOTEVENT_DELAY::t_hero_select_dialogue, .doNext = false});
        addStep([this] {
            hideDialogueLayer();
            pointAt(format("ListView/choose_%d", party_.heroToSelect()));
        }, UITOUCH_TRGGER, 0.1);
        addStep(pEComm::enter_battle, UITOUCH_MASKUI, 0.3);
        steps.push_back({.callFun = [this] { party_.keepChanges(); }, .type = UITOUCH_MASKUI, .isLock = false});
        return steps;
    }
    const StageLesson& lesson_;
    StageParty party_;
};

// The last tutorial for new players. It starts after the battle in the last stage that a tutorial leads to.
class EndStage_1_6_2 : public FarewellTutorial {
    Steps getStepList() override
    {
        if (plotEventFunc.getBattleResult() == BATTLE_RESULT::FAILURE)
            return EndStage_1_1::retrySteps(true);
        return farewell(
            {{pEComm::battle_finished, DIRECT, PLOTEVENT_DELAY::t_battle_finished}, {pEComm::blank, UITOUCH_MASKUI}},
            SCENE_ENTER);
    }
};

const RegisteredScript<EndStage_1_6_2> last("plotevent/tutorial/process_EndStage_1_6_2");

const RegisteredLessons<enterStage> registered(lessons());

} // namespace
