// Stores which heroes and creatures the player has before a card pack is opened. The screen that shows the cards from
// the pack can then mark the new ones.
//
//   storeOwnedCards(); // then send the request that opens the pack, and show the cards from its reply:
//   screens::show("open_callbook", Value::record({{"look", packs::Violet}, {"list", reply["props"]}}));
#pragma once

#include "common/listoperation.h"

inline ServerList roletemptab, lifetemptab; // the heroes and creatures that the player had before opening the pack
inline double dustBeforeDraw = 0; // the player's dust before opening the pack
void storeOwnedCards();

// Returns whether the player has done the first tasks, but not yet opened the card pack for new players.
bool hasUnopenedNewbiePack();
