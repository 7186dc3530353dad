// Small questions that every part of the game asks.
#pragma once

#include "house.h"

// --- JSON files in the folder that the game may write to ---
Value readWriteScript(std::string_view fileName); // missing where there is none
bool saveWriteScript(std::string_view fileName, const Value& value);
void removeScriptFile(std::string_view fileName);

// --- texts ---
std::vector<std::string> split(std::string_view text, std::string_view separator); // a leading and a closing one give nothing
Value formatURL(std::string_view text);                                           // "a=1&b=x%20y" as a record
std::size_t getUtf8Len(std::string_view text);
std::vector<std::string> utf8ToUchar(std::string_view text); // its characters
bool checkSpecialChar(std::string_view text);                // anything but letters, digits and Chinese characters
std::string printTable(const Value& value);                  // for people to read
double GetTimeByDate(std::string_view text);                 // "2016-10-01 08:00:00" in the server's zone
double createUnique();                                       // a new number, about the time now

// --- the game's data ---
// What hero cards show: {jsonData: the role's row, data: the hero or a stub at level 0, isGoBattble}.
Value GET_CALL_ROLE_DATA(const Value& roleId, bool owned = false);
bool isMainRoleById(const Value& roleId);
Value getGlyphsDataByIdAndStage(const Value& idNum, const Value& stage);
double getGoblinCurrencyByType(const Value& type);
bool isCurrPveEmbattle(const Value& uid);
// A text in the lower middle of a screen, letter by letter.
class richText;
richText& createFontForNode(Node& parent, std::string_view text, double interval, std::function<void()> done = {});
void payCallback(const Value& payment);
void disposeGame();

// --- time, on the server's clock ---
double getTimeFromOpenServerTimeToNow();
double getTimeFromOpenServerTimeOclockToNow(); // from the opening day's midnight
int daySumFromTimeToNowForServer(double time);
int daySumFromTimeToNow(double time);                // on the device's
std::string formatDateToYMD(double time = 0);        // "2016/10/01"; 0: now
std::vector<std::string> formatDateToArray(double time = 0); // the same as year, month and day
int getWeekDay(double time = 0); // 1 Monday to 7 Sunday; 0: now
int getCurrWeek(double time = 0);
bool isGuoQing(); // the holiday week of 2016

// Once, after a delay in game time, whatever scene is shown then. A 0 means the next step.
Node::Timer performWithDelayGlobal(std::function<void()> function, double delay = 0);
Node::Timer performWithDelayForever(std::function<void()> function, double interval);
void unscheduleGlobal(Node::Timer timer);
