// Animated icons for the buttons of the main city. An icon moves while the player can do or claim something on the
// screen that its button opens. The layout's picture "icon" is shown until the animation is loaded.
#pragma once

#include "common/spine.h"

SP& addSymbol(const Node& entry, std::string_view skeleton, std::string_view animation);
void playSymbol(SP& symbol, std::string_view animation); // loops the animation; does nothing if it is already playing
