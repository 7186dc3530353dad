// Dates in the server's time zone, UTC+8, whatever the device's is: resets and schedules fall at
// the same moment everywhere.
#pragma once

#include <string>

namespace TimeUtil {

constexpr double zoneHours = 8;
constexpr double day = 24 * 3600;

struct Date {
    int year, month, day, hour, min, sec;
    int wday; // 1 Monday to 7 Sunday
    int yday; // of a year that begins on 1 March, from 0
};

Date gmTime(double time); // rounded up to a whole second, for clocks that are shown
Date dateOf(double time); // rounded down: a day lasts until its last second is over
double midnight(double time); // 00:00 of its day
double dateBegins(int year, int month, int dayOfMonth);
int dayOfYear(double time);   // 1 January is 0
int weekOfYear(double time);  // weeks begin on Monday; days before the first one are in week 0
bool sameDay(double a, double b);
double untilMidnight(double time); // whole seconds, 1 to 86400

// kind 1: date and time, 2: the date, 3: the time, 4: hours and minutes; "" for any other.
std::string fmtTime(double time, int kind = 1);
std::string clockText(double seconds); // of a duration, "26:03:59"; never below 0
std::string getNowCountdownStr(double age); // "5分钟前": how long ago something was

} // namespace TimeUtil

struct HoursMinutesSeconds {
    int hours, minutes, seconds;
};
HoursMinutesSeconds trueTimeToHMS(double time); // of a duration; hours go beyond 23
