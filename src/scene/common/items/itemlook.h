// The look that all icons of items have in common. An item's quality, from 1 to 5, decides the background, the frame
// and the colour of the name. Items of quality 5 have a light that runs around them.
#pragma once

#include "enginenames.h"

#include "engine/label.h"
#include "engine/sprite.h"

#include <vector>

namespace itemlook {

Value rowOf(const Value& itemId); // the row in the table `object`; unknown ids are logged
int quality(const Value& row);
bool isShard(const Value& row);
double iconSize(std::string_view icon); // the icon's size in points; portraits are a little smaller than other pictures

void showBackground(Sprite& ground, int quality);
void showCount(Label& label, const Value& count); // numbers of a million and more get a smaller font
void showName(Label& label, const Value& row);
// Removes the icon's old glow, and adds a new one if the item has quality 5.
void showGlow(Node& panel, Weak<Node>& glow, int quality);

struct Line {
    std::string text;
    Colour colour;
};
// Returns the attributes of equipment and its shards, one in each line. For other items, returns nothing.
std::vector<Line> attributeLines(const Value& row);

// These functions write a text that starts at the top of the label, and return the height of the text. If the text is
// empty, they hide the label and return 0. `line` is the size of one line. All lines after the first are copies of the
// label. The next call removes these copies.
double writeText(Label& label, std::string_view text, Size line);
double writeLines(Label& first, const std::vector<Line>& lines, Size line);
// Writes the attributes of equipment. For other items, writes the description of their effect.
double writeAttributes(Label& first, const Value& row, Size line);

} // namespace itemlook
