/*
 * Once a second, lets refill() update the stamina in the role's data, from which the remaining
 * waiting time is also calculated.
 */
#include "timeupdate/power_timer_module.h"

#include "common/userdata.h"
#include "data/cfgloader.h"
#include "rules/regeneration.h"
#include "timeupdate/timeupdate.h"

namespace {

Value stamina() { return gROLEDATA.ensureRecord("DataBuff").ensureRecord("ShiLian"); }
double period() { return rule("power_re_time") * 60; }

} // namespace

void PowerTimer::begin()
{
    gTime.registerMornitorFun("checkPowerPointsTime", [this](double) { checkPowerPointsTime(); }, 1);
}

void PowerTimer::checkPowerPointsTime()
{
    const double limit = cfg("roleLevel", gPLAYER.getRoleLevel())["TrialsNumber"].number();
    refill(stamina(), "TiaoZhanCount", "LastTime", limit, period(), gTime.getServerTime(), rule("power_re_value"));
}

// With a rule of 5 minutes, period() is 300; if `LastTime` was 100 seconds ago, 200 seconds
// remain.
double PowerTimer::getRecoverTime() const { return period() - (gTime.getServerTime() - stamina()["LastTime"].number()); }
