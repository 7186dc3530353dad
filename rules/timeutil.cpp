/*
 * Converts between seconds since 1970 and calendar dates by shifting a time into the server's time
 * zone and counting whole days. gmTime() does the full conversion, and dateOf() gives it a time
 * that is already rounded down, so that its rounding up has no effect. midnight() and
 * startOfDate() shift back at the end, so their results are ordinary times again.
 */
#include "rules/timeutil.h"

#include "base/format.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdint>

using base::format;

namespace TimeUtil {

namespace {

double toServerTimeZone(double wholeSeconds) { return wholeSeconds + zoneHours * 3600; }

} // namespace

Date gmTime(double time)
{
    const double seconds = toServerTimeZone(std::ceil(time));
    const auto days = static_cast<std::int64_t>(std::floor(seconds / day));
    const int rest = static_cast<int>(seconds - static_cast<double>(days) * day);
    // Calculates with years that begin on 1 March, so that a leap day is the last day of its year. Every 400 years have
    // the same number of days, so they are handled as a unit.
    const std::int64_t shifted = days + 719468, era = (shifted >= 0 ? shifted : shifted - 146096) / 146097;
    const std::int64_t inEra = shifted - era * 146097;
    // Takes out the leap days before dividing, so that the last day of a leap year doesn't count
    // as a new year. For time 0, inEra is 135080, which gives year 369 of the era and yday 306,
    // and thus 1 January 1970.
    const std::int64_t year = (inEra - inEra / 1460 + inEra / 36524 - inEra / 146096) / 365;
    const int yday = static_cast<int>(inEra - (365 * year + year / 4 - year / 100));
    // Five months from March on have 153 days in total, and this pattern repeats. `march` is 0 for
    // March and 10 for January.
    const int march = (5 * yday + 2) / 153, month = march < 10 ? march + 3 : march - 9;
    // Day 0 was a Thursday. Adding 7 keeps the result from being negative for days before 1970.
    const int wday = static_cast<int>(((4 + days) % 7 + 7) % 7);
    return {static_cast<int>(year + era * 400) + (month <= 2), month, yday - (153 * march + 2) / 5 + 1, rest / 3600,
        rest / 60 % 60, rest % 60, wday == 0 ? 7 : wday, yday};
}

Date dateOf(double time) { return gmTime(std::floor(time)); }

// Time 0 is 08:00 in the server's zone, so its midnight is -28800.
double midnight(double time) { return std::floor(toServerTimeZone(std::floor(time)) / day) * day - zoneHours * 3600; }

double startOfDate(int year, int month, int dayOfMonth)
{
    const auto date = std::chrono::year(year) / std::chrono::month(static_cast<unsigned>(month))
        / std::chrono::day(static_cast<unsigned>(dayOfMonth));
    return static_cast<double>(std::chrono::sys_days(date).time_since_epoch().count()) * day - zoneHours * 3600;
}

int dayOfYear(double time)
{
    constexpr int before[] = {0, 31, 59, 90, 120, 151, 181, 212, 243, 273, 304, 334};
    const Date date = dateOf(time);
    const bool leap = (date.year % 4 == 0 && date.year % 100 != 0) || date.year % 400 == 0;
    return before[date.month - 1] + date.day - 1 + (leap && date.month > 2);
}

// If 1 January is a Tuesday, it gives (0 + 7 - 1) / 7 = 0, and Monday the 7th gives (6 + 7 - 0) /
// 7 = 1.
int weekOfYear(double time) { return (dayOfYear(time) + 7 - (dateOf(time).wday - 1)) / 7; }

bool isSameDay(double a, double b) { return midnight(a) == midnight(b); }

double secondsUntilMidnight(double time) { return midnight(time) + day - std::floor(time); }

std::string fmtTime(double time, int kind)
{
    const Date d = gmTime(time);
    switch (kind) {
    case 1: return format("%04d-%02d-%02d %02d:%02d:%02d", d.year, d.month, d.day, d.hour, d.min, d.sec);
    case 2: return format("%04d-%02d-%02d", d.year, d.month, d.day);
    case 3: return format("%02d:%02d:%02d", d.hour, d.min, d.sec);
    case 4: return format("%02d:%02d", d.hour, d.min);
    default: return {};
    }
}

std::string durationText(double seconds)
{
    const auto [hours, minutes, rest] = trueTimeToHMS(std::max(0.0, seconds));
    return format("%02d:%02d:%02d", hours, minutes, rest);
}

std::string getNowCountdownStr(double age)
{
    const auto minutes = static_cast<std::int64_t>(std::max(0.0, age) / 60);
    // Minutes are rounded down, so 119 seconds still count as "刚刚". 60 minutes give "60分钟前", and
    // 61 minutes give "1小时前".
    if (minutes <= 1)
        return "刚刚";
    if (minutes <= 60)
        return format("%d分钟前", minutes);
    if (minutes < 1440)
        return format("%d小时前", minutes / 60);
    return minutes < 43200 ? format("%d天前", minutes / 1440) : "很久以前";
}

} // namespace TimeUtil

HoursMinutesSeconds trueTimeToHMS(double time)
{
    const int whole = static_cast<int>(std::floor(time));
    return {whole / 3600, whole / 60 % 60, whole % 60};
}
