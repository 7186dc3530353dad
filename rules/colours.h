// The colours in which qualities are shown.
#pragma once

#include "engine/geometry.h" // which knows nobody

constexpr engine::Colour objQualityColor[] = {{255, 255, 255}, {11, 195, 11}, {0, 175, 254}, {255, 120, 255}, {255, 127, 0}};
// Of a quality from 1 to 5; anything else is shown as the first.
constexpr engine::Colour qualityColour(std::int64_t quality) { return objQualityColor[quality >= 1 && quality <= 5 ? quality - 1 : 0]; }
