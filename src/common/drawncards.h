// What drawn cards are compared with when they are turned over.
//
//   beforeDraw();                                                         then the request that draws
//   screens::show("open_callbook", Value::record({{"look", packs::Violet}, {"list", reply["props"]}}));
#pragma once

#include "common/listoperation.h"

inline ServerList roletemptab, lifetemptab; // heroes and creatures from before the draw: whoever is not among them is new
inline double dustBeforeDraw = 0;
void beforeDraw();

bool newbieCardsDue(); // the gift at the end of the first evening waits to be opened
