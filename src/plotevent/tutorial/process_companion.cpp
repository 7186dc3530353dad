#include "plotevent/tutorial/process_companion.h"

#include "common/ploteventfunc.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"

plotEventBase::Steps companion::joins(std::int64_t task, std::int64_t hero, std::initializer_list<const char*> lines)
{
    Steps steps;
    for (const char* text : lines)
        steps.push_back(line(text, steps.empty() ? DIRECT : UITOUCH_TRGGER, hero));
    steps.push_back(told(task));
    const std::string name = cfg("rolelist", hero)["name"].text();
    steps.push_back(line(format("%s入队了！\n下次出战，记得点头像带上。", name), DIRECT));
    return untilHandedIn(task, std::move(steps), true, UITOUCH_TRGGER);
}

const KnownScript<firstCompanion> first("plotevent/tutorial/process_FirstCompanion");
const KnownScript<secondCompanion> second("plotevent/tutorial/process_SecondCompanion");

plotEventBase::Steps firstCompanion::getStepList()
{
    constexpr std::int64_t task = 44, guard = 31001, healer = 31002;
    if (gPLAYER.getRoleID() == PROFESSION::WARRIOR)
        return joins(task, guard, {"路口那盏灯是你点的？\n我守门十二年，头一回见人往外走。", "缺个扛盾的吧。\n盾我自己带。"});
    return joins(task, healer, {"路口那盏灯是你点的？\n灯芯剪得不错，就是手抖。", "我点了一辈子灯，伤口也会补。\n带上我吧，我走得慢，你们别跑。"});
}

plotEventBase::Steps secondCompanion::getStepList()
{
    constexpr std::int64_t task = 77, scout = 31003;
    return joins(task, scout, {"……", "里面还有三十七个。\n一起去。"});
}
