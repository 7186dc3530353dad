// Animated symbols for the entries of the main city. A symbol moves while something waits for the player in its system.
// The still picture "icon" of the layout is shown until the skeleton is loaded.
#pragma once

#include "common/spine.h"

SP& addSymbol(const Node& entry, std::string_view skeleton, std::string_view animation);
void playSymbol(SP& symbol, std::string_view animation); // loops the animation; does nothing if it is already playing
