// Skeletons for the stand-in figures and effects, as texts in the engine's own format.
#pragma once

#include "standin/figure.h"

#include <optional>
#include <string>

namespace standin {

// How much larger than shown the parts are painted, so that they stay sharp in large windows.
constexpr double partScale = 1.25;

// The pictures are named "figure/<id>/<part>.png", and "<part>-hurt.png" for shut eyes.
std::string figureRig(const Figure& figure, int id);
std::optional<engine::Image> partPicture(const Figure& figure, std::string_view part);

// An effect of a dozen kinds, told by its name; pictures "effect/<kind>-<number>.png".
std::string effectRig(std::string_view name);
void paintEffect(Brush& brush, const Box& box, std::string_view kind, Colour colour);
std::string_view effectKind(std::string_view name);

} // namespace standin
