/*
 * Answers from the player's stored data and the server's time, without sending a request, so the
 * mall can ask again each second.
 */
#include "scene/mall/mallmodule.h"

#include "common/userdata.h"
#include "rules/timeutil.h"
#include "timeupdate/timeupdate.h"

namespace {

Value buff(std::string_view field) { return gROLEDATA["DataBuff"][field]; }

} // namespace

// An entry that is not a record is skipped and so does not count as free.
bool mallModule::checkTuijianFreeTime()
{
    const Value packs = buff("tuiJian");
    for (const int free : {0, 1})
        if (packs[free].isRecord() && packs[free]["LengQueTime"].number() < gTime.getServerTime())
            return true;
    return false;
}

// Level 0 has a gift, too, so the loop starts there and includes the player's own level.
bool mallModule::checkFanli()
{
    const Value vip = buff("Vip"), packs = vip["liBaoList"];
    for (std::int64_t level = 0; level <= vip["Lev"].integer(); ++level)
        if (packs[std::to_string(level)].isNull())
            return true;
    return !vip["EveryDay"].isNull() && !TimeUtil::isSameDay(vip["EveryDay"].number(), gTime.getServerTime());
}

bool mallModule::checkMonthWeek()
{
    // A claim is stored as a day number, so it blocks another one until that number changes.
    const auto canClaim = [](std::string_view claimDayField) {
        return buff(claimDayField).isNull() || buff(claimDayField).integer() != gTime.getDayNum();
    };
    const Value month = buff("MonthCard");
    return (buff("ZhongShenCard").integer() == -1 && canClaim("ZhongShenCardLingQuTime")) ||
        (!month.isNull() && gTime.getServerTime() <= month.number() && canClaim("MonthCardLingQuTime"));
}

bool mallModule::checkMainSceneShow()
{
    return checkTuijianFreeTime() || checkFanli() || checkMonthWeek();
}
