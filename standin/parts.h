// Shapes that recur in many pictures, each drawn into a box of its own size.
#pragma once

#include "standin/brush.h"

#include <vector>

namespace standin {

struct Box {
    double x, y, width, height;
    double right() const { return x + width; }
    double bottom() const { return y + height; }
};

// --- frames and controls ---
void dialog(Brush& brush, const Box& box);                 // night blue, gold rim, a gem in each corner
void innerPanel(Brush& brush, const Box& box, Colour from = palette::nightLight, Colour to = palette::nightDark);
void parchment(Brush& brush, const Box& box);
void button(Brush& brush, const Box& box, Colour colour);  // glossy upper half, darker lip below
void roundButton(Brush& brush, double x, double y, double radius, Colour colour);
void ribbon(Brush& brush, const Box& box, Colour colour);
void bar(Brush& brush, const Box& box, double part, Colour colour);
void cell(Brush& brush, const Box& box, Colour colour);    // the ground and rim of an icon
void rim(Brush& brush, const Box& box, Colour colour);     // the rim alone
void skillCell(Brush& brush, const Box& box, Colour school);
void gemKnob(Brush& brush, double x, double y, double size);

// --- symbols in a box of 100 x 100, its upper left corner at the brush's origin ---
using Symbol = void (*)(Brush&, Colour);
Symbol itemSymbol(std::string_view kind);  // "potion", "sword" ...; a pouch for unknown ones
Symbol skillSymbol(std::string_view kind); // "fire", "frost" ...; a star for unknown ones
std::vector<std::string_view> itemKinds();
std::vector<std::string_view> skillKinds();

} // namespace standin
