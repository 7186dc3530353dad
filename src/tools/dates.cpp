/*
 * Turns moments in seconds into day counts, calendar dates, weekdays and week numbers. Most
 * functions are short wrappers around `TimeUtil` that choose between the server's clock and the
 * device's.
 */
#include "tools/dates.h"

#include "rules/timeutil.h"
#include "timeupdate/timeupdate.h"
#include "tools/texts.h"

#include "base/clock.h"
#include "native/device.h"

double getTimeFromOpenServerTimeToNow() { return gTime.getServerTime() - gTime.getOpenServerTime(); }
double getTimeFromOpenServerTimeOclockToNow() { return gTime.getServerTime() - gTime.getOpenServerTimeFromZeroClock(); }
int daySumFromTimeToNowForServer(double time)
{
    // A started day counts as a whole one: 1.5 days give 2, exactly 1 day gives 1. A time in the
    // future gives 0 or less.
    return static_cast<int>(std::ceil((gTime.getServerTime() - time) / TimeUtil::day));
}
int daySumFromTimeToNow(double time)
{
    return static_cast<int>(std::ceil((std::floor(clock::wall()) - time) / TimeUtil::day));
}

std::string formatDateToYMD(double time)
{
    const TimeUtil::Date date = TimeUtil::dateOf(time > 0 ? time : clock::wall());
    return format("%d/%02d/%02d", date.year, date.month, date.day);
}

// Splits the formatted text, so month and day keep their leading zero.
std::vector<std::string> formatDateToArray(double time) { return split(formatDateToYMD(time), "/"); }

int getWeekDay(double time) { return TimeUtil::dateOf(time > 0 ? time : gTime.getServerTime()).wday; }
int getCurrWeek(double time) { return TimeUtil::weekOfYear(time > 0 ? time : gTime.getServerTime()) + 1; }

bool isGuoQing()
{
    const TimeUtil::Date today = TimeUtil::dateOf(gTime.getServerTime());
    return today.year == 2016 && ((today.month == 9 && today.day == 30) || (today.month == 10 && today.day <= 7));
}

double GetTimeByDate(std::string_view text) { return native::convert_string_to_time_t(text, TimeUtil::zoneHours); }

double createUnique()
{
    static double last = 0;
    // Steps past the last number if the clock has not moved on: two calls in second 1000 return
    // 1000 and 1001. The numbers are unique only within one run of the program.
    return last = std::max(std::floor(clock::wall()), last + 1);
}
