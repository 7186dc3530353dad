// May something be paid?
//
//   if (!afford(OBJID::GOLD, price))
//       return;   the player has read what is missing
#pragma once

#include "house.h"

// Where there is too little, says so: a box that leads to the recharge page for diamonds, a toast for all else.
bool afford(const Value& item, double price);
