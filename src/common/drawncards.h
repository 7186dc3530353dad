// Stores which cards the player has before new cards are drawn, so that the screen with the drawn cards can mark the
// new ones.
//
//   storeOwnedCards(); // then send the request that draws the cards, and show the cards from its reply:
//   screens::show("open_callbook", Value::record({{"look", packs::Violet}, {"list", reply["props"]}}));
#pragma once

#include "common/listoperation.h"

inline ServerList roletemptab, lifetemptab; // the heroes and creatures that the player had before the draw
inline double dustBeforeDraw = 0;
void storeOwnedCards();

// Whether the player has done the first tasks, but not yet opened the card pack for new players.
bool hasUnopenedNewbiePack();
