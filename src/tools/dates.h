// Dates and days, on the server's clock where nothing else is said.
#pragma once

#include "house.h"

double getTimeFromOpenServerTimeToNow();
double getTimeFromOpenServerTimeOclockToNow(); // from the opening day's midnight
int daySumFromTimeToNowForServer(double time);
int daySumFromTimeToNow(double time); // on the device's
std::string formatDateToYMD(double time = 0); // "2016/10/01"; 0: now
std::vector<std::string> formatDateToArray(double time = 0); // the same as year, month and day
int getWeekDay(double time = 0); // 1 Monday to 7 Sunday; 0: now
int getCurrWeek(double time = 0);
bool isGuoQing(); // the holiday week of 2016
double GetTimeByDate(std::string_view text); // "2016-10-01 08:00:00" in the server's zone
double createUnique(); // a new number, about the time now
