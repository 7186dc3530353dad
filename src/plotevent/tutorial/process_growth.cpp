#include "plotevent/tutorial/process_growth.h"

#include "common/ploteventfunc.h"
#include "common/userdata.h"
#include "plotevent/element/elementfun.h"
#include "plotevent/ploteventcomm.h"
#include "scene/rolegrow/growfunctions.h"
#include "scene/rolegrow/upstar.h"
#include "tools/formulatools.h"

const KnownScript<HeroAdvance> advance("plotevent/tutorial/process_HeroAdvance");
const KnownScript<HeroSkillUpgrade> skill("plotevent/tutorial/process_HeroSkillUpgrade");
const KnownScript<ExpPotion> potion("plotevent/tutorial/process_ExpPotion");

plotEventBase::Steps growthGuide::teach(const Lesson& lesson)
{
    if (elementFun::isTaskFinish(1, lesson.task) == PLOTEVENT_STATUS::FINISH)
        return untilHandedIn(lesson.task, {}, true);
    Steps steps;
    for (const char* text : lesson.lines)
        steps.push_back(line(text, steps.empty() ? DIRECT : UITOUCH_TRGGER));
    if (lesson.taps.empty()) {
        steps.push_back(told(lesson.task));
        return untilHandedIn(lesson.task, std::move(steps), true);
    }
    steps.push_back({[this] {
                         hideDialogueLayer();
                         pEComm::enter_equip(*this);
                     },
        UITOUCH_TRGGER, 0.1});
    steps.push_back({pEComm::blank, UITOUCH_MASKUI});
    int type = SCENE_ENTER;
    for (const auto& [control, text, delay] : lesson.taps) {
        steps.push_back({[this, control = std::string(control), text = std::string(text)] {
                             pointAt(control);
                             if (!text.empty())
                                 tell(text);
                         },
            std::exchange(type, UITOUCH_MASKUI), delay});
    }
    steps.push_back({[task = lesson.task] { elementFun::sendJuQingTaskFinish(1, task); }, UITOUCH_MASKUI});
    if (lesson.endsWithBox) {
        steps.push_back({[this] { createGuildUI().setRectangleArea(0, 0, 1280, 720); }, OPERATION_OVER});
        steps.push_back({pEComm::close_equip, UITOUCH_MASKUI, 0.5});
    } else {
        steps.push_back({pEComm::close_equip, DIRECT, 1});
    }
    steps.push_back({pEComm::blank, UITOUCH_MASKUI});
    return pEComm::handIn(std::move(steps), pEComm::open_task_interface_without_remove, SCENE_ENTER, 0.5, true);
}

plotEventBase::Steps HeroAdvance::getStepList()
{
    Lesson lesson{.task = 6, .lines = {"箱子里那种刻着字的石头，\n叫进阶石。别拿去垫桌脚。", "攒够了就能进阶，\n打得更狠，也更经打。"}};
    const GrowRole own{gROLEDATA["RoleData"]};
    const Advance next = nextAdvance(own);
    if (next.exists() && next.canPay() && own.data["Lev"].number() >= next.level) {
        lesson.taps = {{"ListViewFun/ButtonUpStage", "进阶在这一页。"}, {"ButtonUpStar", "石头够了，点吧。"}};
        lesson.endsWithBox = true;
    }
    return teach(lesson);
}

plotEventBase::Steps HeroSkillUpgrade::getStepList()
{
    Lesson lesson{.task = 8, .lines = {"招式要练。打赢一仗就多懂一点，\n懂的那一点叫智慧能量。"}};
    const GrowRole own{gROLEDATA["RoleData"]};
    if (isCanUpSkill(own))
        lesson.taps = {{"ListViewFun/ButtonSkill", "技能在这一页。"}, {"ButtonUplevel", "智慧能量够了，练一级。"}};
    else
        lesson.taps = {{"ListViewFun/ButtonSkill", "技能在这一页。"}, {"Skill_1", "每升五级，\n每个技能就能再练一级。"}};
    return teach(lesson);
}

plotEventBase::Steps ExpPotion::getStepList()
{
    Lesson lesson{.task = 115, .lines = {"前面那个领班不好惹。\n背包里的药水，喝下去才算数。"}};
    constexpr int smallOne = 1311001;
    constexpr double drinks = 2.5;
    const double potions = getHavePropNum(smallOne);
    bool all = potions > 0 && !sMercenaryData.value().empty();
    for (const Value& hero : sMercenaryData.value().items())
        all = all && isCanUpLevel({hero});
    if (all)
        lesson.taps = {{"ListView/Item_2", "先选一位同伴。"}, {"ListViewFun/ButtonUpLevel", "再到升级这一页。"}, {"Prop_2/Panel_touch", "喝一口长一截，\n喝到和你一样高。"}};
    if (all && potions > 1 && sMercenaryData.getItemsNum() > 1) {
        lesson.taps.push_back({"ListView/Item_3", "别偏心，\n这位也渴了。", drinks});
        lesson.taps.push_back({"Prop_2/Panel_touch", "也来一瓶。", 1.3});
    }
    return teach(lesson);
}
