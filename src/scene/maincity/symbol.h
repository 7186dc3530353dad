// The symbol of an entry of the city moves while something waits behind it. The layout's still picture
// ("icon") holds its place until the skeleton is there.
#pragma once

#include "common/spine.h"

SP& addSymbol(const Node& entry, std::string_view skeleton, std::string_view animation);
void playSymbol(SP& symbol, std::string_view animation); // over and over; what plays already goes on
