// May something be paid?
//
//   if (!afford(OBJID::GOLD, price))
//       return;   the player has read what is missing
//
// afford(OBJID::GOLD, price, GoldShort::Box) opens a box about gold as well.
#pragma once

#include "data/datadefine.h"

enum class GoldShort { Toast, Box };

// Where there is too little, says so: a box that leads to the recharge page for diamonds, a toast for all else.
bool afford(const Value& item, double price, GoldShort gold = GoldShort::Toast);
