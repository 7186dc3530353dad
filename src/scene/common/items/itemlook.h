// What an item looks like, whichever icon shows it. Its quality, 1 to 5, gives the ground, the rim
// and the colour of its name; the best ones have a light that runs round them.
#pragma once

#include "house.h"

#include "engine/label.h"
#include "engine/sprite.h"

#include <vector>

namespace itemlook {

Value rowOf(const Value& itemId); // of `object`; an id that nobody knows is logged
int quality(const Value& row);
bool isShard(const Value& row);
double sizeOf(std::string_view icon); // heads are a little smaller than things

void showGround(Sprite& ground, int quality);
void showCount(Label& label, const Value& count); // a million and more in smaller figures
void showName(Label& label, const Value& row);
void showGlow(Node& panel, Weak<Node>& glow, int quality); // in place of the one before

struct Line {
    std::string text;
    Colour colour;
};
// What equipment gives, line by line; nothing for what is no equipment.
std::vector<Line> attributeLines(const Value& row);

// These write from the label's own top down, and tell the height; nothing has none, and is hidden.
// A line's size is its room. Further lines are copies of the label, which the next call takes away.
double writeText(Label& label, std::string_view text, Size line);
double writeLines(Label& first, const std::vector<Line>& lines, Size line);
double writeAttributes(Label& first, const Value& row, Size line); // of equipment, else whatever the item does

} // namespace itemlook
