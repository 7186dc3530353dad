#include "timeupdate/power_timer_module.h"

#include "common/userdata.h"
#include "data/cfgloader.h"
#include "timeupdate/timeupdate.h"

#include <cmath>

void PowerTimer::begin()
{
    left_ = rule("power_re_time") * 60 - std::floor(gTime.getServerTime() - gROLEDATA["DataBuff"]["ShiLian"]["LastTime"].number());
    gTime.registerMornitorFun("checkPowerPointsTime", [this] { checkPowerPointsTime(); }, 1);
}

void PowerTimer::checkPowerPointsTime()
{
    const double most = cfg("roleLevel", gPLAYER.getRoleLevel())["TrialsNumber"].number(), stamina = gPLAYER.getPowerPoint(), period = rule("power_re_time") * 60;
    if (left_ <= 0 || stamina >= most) {
        left_ = period;
        return;
    }
    if (--left_ > 0)
        return;
    const double grown = stamina + rule("power_re_value");
    gPLAYER.setPowerPoint(grown);
    left_ = grown < most ? period : 0;
}
