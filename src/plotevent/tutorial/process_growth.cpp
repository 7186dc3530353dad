/*
 * Turns short descriptions of growth lessons into tutorial steps. Each getStepList looks at the
 * player's heroes and, where needed, items, fills a Lesson and passes it to lessonSteps, which
 * adds the story, the taps in the growth screen, the report to the server and the hand-in. With an
 * empty tap list, the growth screen is never opened. The checks run when the list is built, the
 * steps later.
 */
#include "plotevent/tutorial/process_growth.h"

#include "common/ploteventfunc.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "plotevent/element/elementfun.h"
#include "plotevent/ploteventcomm.h"
#include "progress/summoning.h"
#include "rules/cells.h"
#include "scene/rolegrow/growfunctions.h"
#include "scene/rolegrow/passiveskill.h"
#include "scene/rolegrow/rolegrowmainui.h"
#include "scene/rolegrow/upstar.h"
#include "tools/formulatools.h"

#include <algorithm>

const RegisteredScript<HeroAdvance> advance("plotevent/tutorial/process_HeroAdvance");
const RegisteredScript<HeroEvolution> evolution("plotevent/tutorial/process_HeroEvolution");
const RegisteredScript<HeroSkillUpgrade> skill("plotevent/tutorial/process_HeroSkillUpgrade");
const RegisteredScript<PassiveSkill> passive("plotevent/tutorial/process_PassiveSkill");
const RegisteredScript<ExpPotion> potion("plotevent/tutorial/process_ExpPotion");

namespace {

constexpr double readingSeconds = 2.1; // time for reading the new values, before the tutorial darkens the page

} // namespace

plotEventBase::Steps GrowthTutorial::lessonSteps(const Lesson& lesson)
{
    // With reportsStoryFirst, the task is finished before the taps begin. An interrupted lesson
    // must then still show its taps, so a finished task allows the shortcut only if there are
    // none.
    const bool canSkipStory = !lesson.reportsStoryFirst || lesson.taps.empty();
    if (canSkipStory && elementFun::isTaskFinish(1, lesson.task) == PLOTEVENT_STATUS::FINISH)
        return storyWithHandIn(lesson.task, {}, lesson.givesLevel);
    Steps steps;
    for (const char* text : lesson.lines)
        steps.push_back(line(text, steps.empty() ? DIRECT : UITOUCH_TRGGER));
    if (lesson.taps.empty()) {
        steps.push_back(reportStory(lesson.task));
        return storyWithHandIn(lesson.task, std::move(steps), lesson.givesLevel);
    }
    // Copies the task number, because the step runs after this method has returned, when `lesson`
    // may be gone.
    const auto report = [task = lesson.task] { elementFun::sendJuQingTaskFinish(1, task); };
    if (lesson.reportsStoryFirst)
        steps.push_back({report, UITOUCH_TRGGER});
    // Normally waits for the tap on the last line. An early report has already used that tap, so
    // this step then follows directly.
    steps.push_back({[this] {
                         hideDialogueLayer();
                         pEComm::enter_equip(*this);
                     },
        lesson.reportsStoryFirst ? DIRECT : UITOUCH_TRGGER, 0.1});
    steps.push_back({pEComm::blank, UITOUCH_MASKUI});
    // The event for which the next step waits. Two plain taps get SCENE_ENTER and UITOUCH_MASKUI.
    // If the second waits for a result, a blank step takes UITOUCH_MASKUI and the second tap gets
    // OPERATION_OVER.
    int type = SCENE_ENTER;
    for (const Tap& tap : lesson.taps) {
        if (tap.waitsForResult)
            steps.push_back({pEComm::blank, std::exchange(type, OPERATION_OVER)});
        steps.push_back({[this, tap] {
                             pointAt(tap.control);
                             if (!tap.text.empty())
                                 showHint(tap.text);
                         },
            std::exchange(type, UITOUCH_MASKUI), tap.delay});
    }
    // Both branches use up the last tap. Without an early report, the task stays unfinished until
    // then, so an interrupted lesson starts again.
    if (lesson.reportsStoryFirst)
        steps.push_back({pEComm::blank, UITOUCH_MASKUI});
    else
        steps.push_back({report, UITOUCH_MASKUI});
    if (lesson.endsWithBox) {
        steps.push_back({[this] { createGuildUI().setRectangleArea(0, 0, 1280, 720); }, OPERATION_OVER});
        steps.push_back({pEComm::close_equip, UITOUCH_MASKUI, 0.5});
    } else {
        // viewSeconds counts only here, and only without a final animation, whose end arrives as
        // OPERATION_OVER.
        steps.push_back({pEComm::close_equip, lesson.endsWithAnimation ? OPERATION_OVER : DIRECT,
            lesson.endsWithAnimation ? 0.2 : lesson.viewSeconds});
    }
    steps.push_back({pEComm::blank, UITOUCH_MASKUI});
    return pEComm::withHandIn(std::move(steps), pEComm::open_task_interface_without_remove, SCENE_ENTER, 0.5,
        lesson.givesLevel);
}

plotEventBase::Steps HeroAdvance::getStepList()
{
    Lesson lesson{.task = 6, .lines = {"箱子里那种刻着字的石头，\n叫进阶石。别拿去垫桌脚。", "攒够了就能进阶，\n打得更狠，也更经打。"}};
    const GrowRole mainRole{gROLEDATA["RoleData"]};
    const NextStage next = nextStage(mainRole);
    if (next.exists() && next.canPay() && mainRole.data["Lev"].number() >= next.level) {
        lesson.taps = {{"ListViewFun/ButtonUpStage", "进阶在这一页。"}, {"ButtonUpStar", "石头够了，点吧。"}};
        lesson.endsWithBox = true;
    }
    return lessonSteps(lesson);
}

plotEventBase::Steps HeroEvolution::getStepList()
{
    Lesson lesson{.task = 89, .lines = {"路上那些箱子没白开。\n好石头攒了不少。", "别一个人用，\n同伴也该进阶了。"}};
    const std::vector<GrowRole> roles = growRoles();
    if (roles.size() < 2)
        return lessonSteps(lesson);
    const NextStage next = nextStage(roles[1]);
    // Also records whether this hero can advance now. If not, the lesson still shows the page, but
    // leaves out the last button and asks the player to come back with the materials.
    lesson.endsWithBox = next.exists() && next.canPay() && roles[1].data["Lev"].number() >= next.level;
    lesson.taps = {{"ListView/Item_2", format("先选%s。", roles[1].row()["name"])},
        {"ListViewFun/ButtonUpStage", lesson.endsWithBox ? "进阶在这一页。" : "进阶在这一页。\n材料攒齐了再来。", 1.1}};
    if (lesson.endsWithBox)
        lesson.taps.push_back({"ButtonUpStar", "进阶以后，\n力气长一大截。"});
    return lessonSteps(lesson);
}

plotEventBase::Steps HeroSkillUpgrade::getStepList()
{
    Lesson lesson{.task = 8, .lines = {"招式要练。打赢一仗就多懂一点，\n懂的那一点叫智慧能量。"}};
    const GrowRole mainRole{gROLEDATA["RoleData"]};
    constexpr const char* rule = "每升五级，\n每个技能就能再练一级。";
    if (isCanUpSkill(mainRole)) {
        lesson.taps = {{"ListViewFun/ButtonSkill", "技能在这一页。"}, {"ButtonUplevel", "智慧能量够了，练一级。"}};
        lesson.lines.push_back(rule);
        lesson.viewSeconds = readingSeconds;
    } else {
        lesson.taps = {{"ListViewFun/ButtonSkill", "技能在这一页。"}, {"Skill_1", rule}};
    }
    return lessonSteps(lesson);
}

// Explains bonds. A bond is a permanent bonus that can be activated when the player has certain heroes. Shows how to
// summon the heroes for the first bond that the player doesn't have yet, and how to activate it.
plotEventBase::Steps PassiveSkill::getStepList()
{
    constexpr double animationSeconds = 5.1;
    Lesson lesson{.task = 160, .lines = {"有些本事不用出招，\n站在那里就管用。", "这叫加成。\n人齐了，力气就多一分。", "缺谁，就用碎片请谁。\n灯长托我带了一包来。", "走，试一回。"},
        .reportsStoryFirst = true, .viewSeconds = animationSeconds, .givesLevel = false};
    const GrowRole mainRole{gROLEDATA["RoleData"]};
    // If the bond is missing or already active, the tap list stays empty: lessonSteps tells the
    // story or, if the task is finished, only hands it in.
    const Value bond = cfg("talent", mainRole.row()["passiveSkills"][0]);
    if (bond.missing() || bondState(mainRole, bond["id"]) == BondState::Active)
        return lessonSteps(lesson);
    // The server sends the shards when the client reports that the story has been read. If the lesson was interrupted
    // after that, the player may have turned the shards into dust. Then the lesson only hands in its task.
    const bool hasGotShards = elementFun::isTaskFinish(1, lesson.task) == PLOTEVENT_STATUS::FINISH;
    // Before the report, missing shards are normal, because the server sends them during the
    // lesson. After it, one hero who is neither owned nor covered by shards is enough to drop the
    // taps.
    if (hasGotShards && anyOf(bond["studyHero"], [](const Value& hero) {
            return !isOwned(hero) && !shardsOfHero(hero).hasEnough();
        }))
        return lessonSteps(lesson);
    lesson.taps = {{"ListViewFun/ButtonPassiveSkill", "加成在这一页。"}};
    bool hasSummoned = false; // true: the next tap must wait until the celebration for the summoned hero has ended
    // `at` also counts owned heroes, to match the card numbers. If only the first of three is
    // owned, the taps use Card_2 and Card_3, and the one on Card_3 waits for the first
    // celebration.
    for (std::size_t at = 0; at < bond["studyHero"].size(); ++at)
        if (!isOwned(bond["studyHero"][at])) {
            lesson.taps.push_back({format("cards/Card_%d/item", at + 1),
                hasSummoned ? "还有这一位。" : "还差这一位，\n点开看看。", 0.5, hasSummoned});
            lesson.taps.push_back({"zhaohuan_btn", "碎片够了，\n请出来吧。", 0.8});
            hasSummoned = true;
        }
    // Without enough gold, the unlock tap is left out, and lessonSteps waits animationSeconds
    // after the last remaining tap before it points at the back button.
    lesson.endsWithAnimation = gPLAYER.getGold() >= bond["gold"].number();
    if (lesson.endsWithAnimation)
        lesson.taps.push_back({"ButtonUnlock", "人齐了，点亮它。", 0.5, hasSummoned});
    return lessonSteps(lesson);
}

plotEventBase::Steps ExpPotion::getStepList()
{
    Lesson lesson{.task = 115, .lines = {"前面那个领班不好惹。\n背包里的药水，喝下去才算数。"}, .viewSeconds = readingSeconds};
    constexpr int smallPotion = 1311001, mediumPotion = 1311002;
    constexpr double drinkSeconds = 2.5;
    const double potions = getHavePropNum(smallPotion);
    const std::vector<GrowRole> roles = growRoles();
    std::vector<std::size_t> raisable; // positions on the screen, from 1, of the heroes whose level can be raised
    // Leaves out the first hero on the screen. Index 1 is stored as 2, the number in
    // ListView/Item_2.
    for (std::size_t at = 1; at < roles.size(); ++at)
        if (isCanUpLevel(roles[at]))
            raisable.push_back(at + 1);
    if (potions < 1 || raisable.empty())
        return lessonSteps(lesson);
    // A hero who has just joined would die first in a battle, so this hero gets the larger potion.
    const auto level = [&roles](std::size_t number) { return roles[number - 1].data["Lev"].integer(); };
    const auto latest = std::ranges::min_element(raisable, {}, level);
    // The gap must be at least three levels: with the player at level 12, a hero at 9 qualifies
    // (11 < 12), but one at 10 doesn't (12 < 12).
    const bool isFarBehind = getHavePropNum(mediumPotion) > 0 && level(*latest) + 2 < gPLAYER.getRoleLevel();
    // Moves this hero to the front, because the first taps use raisable[0]: {2, 3, 4} with 4 as
    // the latest becomes {4, 3, 2}, and the second potion goes to 3.
    if (isFarBehind)
        std::iter_swap(raisable.begin(), latest);
    lesson.taps = {{format("ListView/Item_%d", raisable[0]), isFarBehind ? "这位刚来，\n还没长个。" : "先选一位同伴。"},
        {"ListViewFun/ButtonUpLevel", "再到升级这一页。"},
        {isFarBehind ? "Prop_3/Panel_touch" : "Prop_2/Panel_touch", "喝一口长一截，\n喝到和你一样高。"}};
    // Asks for two small potions, because the first hero may already have drunk one.
    if (potions > 1 && raisable.size() > 1) {
        lesson.taps.push_back({format("ListView/Item_%d", raisable[1]), "别偏心，\n这位也渴了。", drinkSeconds});
        lesson.taps.push_back({"Prop_2/Panel_touch", "也来一瓶。", 1.3});
    }
    return lessonSteps(lesson);
}
