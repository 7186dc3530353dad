// Colours as files name them.
#pragma once

#include "engine/geometry.h"

#include <string_view>

namespace engine {

Colour readColour(std::string_view text, Colour none = {}); // "#rrggbb" or "#rrggbbaa", also without the "#"

} // namespace engine
