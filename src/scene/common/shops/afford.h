// Checks whether the player can pay a price:
//
//   if (!afford(OBJID::GOLD, price))
//       return;   // the player has been told what is missing
//
// With GoldMessage::Box, too little gold opens a box instead of a toast.
#pragma once

#include "data/datadefine.h"

enum class GoldMessage { Toast, Box };

// Returns whether the player has at least `price` of the item. If not, tells the player: for diamonds in a box with a
// link to the recharge page, for everything else in a toast.
bool afford(const Value& item, double price, GoldMessage goldMessage = GoldMessage::Toast);
