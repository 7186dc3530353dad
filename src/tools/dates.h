// Dates and days. They follow the server's clock unless a comment says otherwise.
#pragma once

#include "enginenames.h"

double getTimeFromOpenServerTimeToNow();
double getTimeFromOpenServerTimeOclockToNow(); // seconds since midnight of the day on which the server opened
int daySumFromTimeToNowForServer(double time);
int daySumFromTimeToNow(double time); // days since `time` by the device's clock, rounded up
std::string formatDateToYMD(double time = 0); // "2016/10/01"; 0: today, by the device's clock
std::vector<std::string> formatDateToArray(double time = 0); // {"2016", "10", "01"}; 0: today, by the device's clock
int getWeekDay(double time = 0); // 1: Monday to 7: Sunday; without `time`: today
int getCurrWeek(double time = 0);
bool isGuoQing(); // whether it is the National Day holiday of 2016
// Converts a time such as "2016-10-01 08:00:00", given in the server's time zone.
double GetTimeByDate(std::string_view text);
double createUnique(); // returns a new number at each call, based on the current time
