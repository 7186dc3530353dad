// What lies behind the figures: calm and lighter than they are.
#pragma once

#include "standin/parts.h"

namespace standin {

enum class Land { Dusk, Forest, Desert, Snow, Volcano, Graveyard, Sea, Cave };
constexpr int lands = 8;

void landscape(Brush& brush, const Box& box, Land land, int variation = 0);
// Its layers alone, for a map that scrolls: 0 sky, 1 far hills, 2 near hills and trees, 3 ground.
void landscapeLayer(Brush& brush, const Box& box, Land land, int layer, int variation = 0);
void house(Brush& brush, double x, double y, double scale, Colour wall, Colour roof, int kind); // stands at x, y
void chapterMap(Brush& brush, const Box& box, int variation);
// The game's name on its crest.
void logo(Brush& brush, const Box& box);

} // namespace standin
