// What the player has and may take.
#pragma once

#include "house.h"

double getHavePropNum(const Value& id); // of an item or a currency
double getTheSumById(const Value& id);  // of a currency by its item; 0 for everything else
std::string getGoblinCurrencyid(const Value& propId);
std::size_t getBagSum(); // entries, not items
bool hasFreeRefresh(std::string_view shop); // by its record in DataBuff, for shops whose goods change

struct PropState {
    enum { None, Held, Craftable, HeldAndCraftable } state = None;
    double count = 0, cost = 0; // gold to make one
};
PropState GetPropState(const Value& id);
double goldToMake(const std::vector<Value>& items); // one after the other from what is in the bag; what can no longer be made costs nothing

// The gift of the first seven days.
bool isCanGetSevenDayReward();
bool isReawardSevenDayReward();
bool isReawardByid(int index);

void addNewRoleData(const Value& uid, const Value& roleId); // a hero who has just come
double getPvezhanli();
double getPvpZhanli();
Value getRoleInfoById(const Value& id);
double dateStringToTime(std::string_view text);
constexpr int randomPlusmn() { return -1; }
