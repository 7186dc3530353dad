#include "plotevent/tutorial/process_companion.h"

#include "common/ploteventfunc.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "plotevent/element/elementfun.h"
#include "plotevent/ploteventcomm.h"
#include "rules/commands.h"
#include "scene/mall/tuijianui.h"
#include "tools/formulatools.h"

plotEventBase::Steps CompanionTutorial::buyPackSteps(std::int64_t task, const PackRoute& route)
{
    constexpr double menuDelay = 1.5, pageDelay = 0.7, closeDelay = 2.15;
    Steps steps{line(route.line, DIRECT), {pEComm::show_icon, UITOUCH_TRGGER},
        {[this] { pointAt("bottom_btn_node/btn_7"); }, DIRECT, menuDelay}, {pEComm::blank, UITOUCH_MASKUI}};
    if (route.pageControl)
        steps.push_back({[this, route] { pointAt(route.pageControl); }, SCENE_ENTER, 0.35});
    steps.push_back({[this, route] {
                         pointAt(route.buy);
                         showHint(route.text);
                     },
        route.pageControl ? UITOUCH_MASKUI : SCENE_ENTER, route.pageControl ? pageDelay : 0.35});
    steps.push_back({pEComm::blank, UITOUCH_MASKUI});
    steps.push_back({.callFun = [task] { elementFun::sendJuQingTaskFinish(1, task); },
        .type = NET_WAIT,
        .netID = CLI_TUIJIAN_BUY});
    // Touches are not blocked, because a tap speeds up the animation of the cards.
    steps.push_back({.callFun = pEComm::open_pack_finished, .type = OPERATION_OVER, .isLock = false});
    steps.push_back({pEComm::close_shop, UITOUCH_MASKUI, closeDelay});
    steps.push_back({pEComm::blank, UITOUCH_MASKUI});
    return steps;
}

plotEventBase::Steps CompanionTutorial::joinSteps(std::int64_t task, std::int64_t hero, Steps steps,
    std::initializer_list<const char*> lines)
{
    const bool hasPackSteps = !steps.empty();
    int type = hasPackSteps ? SCENE_ENTER : DIRECT;
    for (const char* text : lines) {
        steps.push_back(line(text, type, hero));
        type = UITOUCH_TRGGER;
    }
    if (!hasPackSteps)
        steps.push_back(this->reportStory(task));
    const std::string name = cfg("rolelist", hero)["name"].text();
    steps.push_back(line(format("%s入队了！\n下次出战，记得点头像带上。", name), hasPackSteps ? UITOUCH_TRGGER : DIRECT));
    return storyWithHandIn(task, std::move(steps), true, UITOUCH_TRGGER);
}

const RegisteredScript<OpenBlueCardPack> blue("plotevent/tutorial/process_OpenBlueCardPack");
const RegisteredScript<OpenPurpleCardPack> purple("plotevent/tutorial/process_OpenPurpleCardPack");

plotEventBase::Steps OpenBlueCardPack::getStepList()
{
    constexpr std::int64_t task = 44, guard = 31001, healer = 31002;
    Steps pack;
    if (const Value offer = cfg("recommend", tuijianUI::Ticket);
        getHavePropNum(offer["type"]) >= offer["cost"].number())
        pack = buyPackSteps(task, {"下面的路，一个人走不稳。\n去商城开个卡包，看谁愿意来。", "ban1/three/buy", "你有一张召唤券，\n正好换这一包。", "ban1/buy3"});
    if (gPLAYER.getRoleID() == PROFESSION::WARRIOR)
        return joinSteps(task, guard, std::move(pack), {"路口那盏灯是你点的？\n我守门十二年，头一回见人往外走。", "缺个扛盾的吧。\n盾我自己带。"});
    return joinSteps(task, healer, std::move(pack), {"路口那盏灯是你点的？\n灯芯剪得不错，就是手抖。", "我点了一辈子灯，伤口也会补。\n带上我吧，我走得慢，你们别跑。"});
}

plotEventBase::Steps OpenPurpleCardPack::getStepList()
{
    constexpr std::int64_t task = 77, scout = 31003;
    Steps pack;
    if (tuijianUI::isFree(tuijianUI::Violet))
        pack = buyPackSteps(task, {"听说商城进了好药水。\n今天有一包不要钱，快走。", "ban2/one/buy", "这一包里有药水，\n也许还有别的。"});
    return joinSteps(task, scout, std::move(pack), {"……", "里面还有三十七个。\n一起去。"});
}
