// Dates and times in the server's time zone, UTC+8. The time zone of the device doesn't matter, because daily resets
// and events happen at the same moment for all players. All times are in seconds since 1970.
#pragma once

#include <string>

namespace TimeUtil {

constexpr double zoneHours = 8;
constexpr double day = 24 * 3600;

struct Date {
    int year, month, day, hour, min, sec;
    int wday; // 1 (Monday) to 7 (Sunday)
    int yday; // days since the last 1 March; only used to calculate the date
};

Date gmTime(double time); // rounds up to whole seconds; for clocks that players see
Date dateOf(double time); // rounds down, so that the date changes exactly at midnight
double midnight(double time); // the start of the same day
double startOfDate(int year, int month, int dayOfMonth);
int dayOfYear(double time);   // 1 January is 0
int weekOfYear(double time);  // week 1 begins on the first Monday; the days before it are in week 0
bool isSameDay(double a, double b);
double secondsUntilMidnight(double time); // whole seconds, 1 to 86400

// Formats a time. `kind` selects the parts: 1 date and time, 2 only the date, 3 only the time, 4 only hours and
// minutes. Returns "" for any other kind.
std::string fmtTime(double time, int kind = 1);
std::string durationText(double seconds); // formats a duration, e.g. "26:03:59"; negative durations count as 0
std::string getNowCountdownStr(double age); // formats how long ago something was, e.g. "5分钟前"; `age` is in seconds

} // namespace TimeUtil

struct HoursMinutesSeconds {
    int hours, minutes, seconds;
};
HoursMinutesSeconds trueTimeToHMS(double time); // splits a duration; there can be more than 23 hours
