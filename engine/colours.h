// Reads colours that are written as text in files.
#pragma once

#include "engine/geometry.h"

#include <string_view>

namespace engine {

// Reads "#rrggbb" or "#rrggbbaa", also without the "#". Returns `fallback` for any other text.
Colour readColour(std::string_view text, Colour fallback = {});

} // namespace engine
