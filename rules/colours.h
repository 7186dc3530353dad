// The colours that show the quality of items and heroes.
#pragma once

#include "engine/geometry.h" // the rules may include this header of the engine, because it has no dependencies

constexpr engine::Colour objQualityColor[] = {
    {255, 255, 255}, {11, 195, 11}, {0, 175, 254}, {255, 120, 255}, {255, 127, 0}};
// Returns the colour for a quality from 1 to 5. For all other numbers, returns the colour of quality 1.
constexpr engine::Colour qualityColour(std::int64_t quality)
{
    return objQualityColor[quality >= 1 && quality <= 5 ? quality - 1 : 0];
}
