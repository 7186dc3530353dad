// The player's items, currencies and gifts.
#pragma once

#include "enginenames.h"

double getHavePropNum(const Value& id); // returns how many the player has of an item or a currency
double getTheSumById(const Value& id);  // returns the amount of a currency; 0 for items that are no currency
std::string getGoblinCurrencyid(const Value& propId);
std::size_t getBagSum(); // returns the number of entries in the bag; one entry can be many items of the same kind
bool hasFreeRefresh(std::string_view shop); // `shop`: the name of the shop's record in DataBuff

struct PropState {
    enum { None, Held, Craftable, HeldAndCraftable } state = None;
    double count = 0, cost = 0; // `cost`: the gold that is needed to craft one
};
PropState GetPropState(const Value& id);
// Returns the gold that is needed to craft these items one after the other from the material in the bag. Items that
// can't be crafted, because the items before them have used up the material, are not counted.
double craftingCost(const std::vector<Value>& items);

// A new player gets a gift on each of the first seven days.
bool isCanGetSevenDayReward(); // returns whether the player can claim a gift today
// Returns whether the field `reaward` of the record `QiDay` is greater than the number of claimed gifts. Not used.
bool isReawardSevenDayReward();
// Returns whether the field `reaward` of the record `QiDay` is greater than `index`. Not used.
bool isReawardByid(int index);

void addNewRoleData(const Value& uid, const Value& roleId); // adds a hero whom the player has just received
double getPvezhanli();
double getPvpZhanli();
Value getRoleInfoById(const Value& id);
double dateStringToTime(std::string_view text);
constexpr int randomPlusmn() { return -1; }
