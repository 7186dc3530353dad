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

// What equipment gives, line by line.
struct Line {
    std::string text;
    Colour colour;
};
bool listsAttributes(const Value& row);
std::vector<Line> attributeLines(const Value& row);
// One below the other, in place of earlier ones: the first into the label itself, the others into copies of it.
void writeLines(Label& first, const std::vector<Line>& lines, double lineHeight);

} // namespace itemlook
