// People and monsters, built from parts. The portrait, the card and the figure in battle are
// drawn from the same parts, so they are one person. The same facts always give the same look.
//
// Figures stand with their feet at (0, 0) and look to the right; y points down. People are about
// 200 high.
#pragma once

#include "standin/parts.h"

#include <string>

namespace standin {

// What a role's row says of its looks; 0 where it says nothing.
struct RoleFacts {
    int id = 0;
    int job = 0;     // 1 warrior ... 11 druid
    int race = 0;    // 1 to 13
    int camp = 0;    // 1 horde, 2 alliance
    int sex = 0;     // 1 male, 2 female
    int species = 0; // 2 animal
    int living = 0;  // kind of creature
    bool boss = false;
    std::string name;
};

struct FigurePart {
    std::string name; // also of its bone
    std::string parent;
    Point joint;      // what it turns around
    Box area;         // all that it draws lies in here
    std::function<void(Brush&)> draw;
    std::function<void(Brush&)> drawHurt = {}; // with shut eyes, where that differs
};

struct Figure {
    std::vector<FigurePart> parts; // from the back to the front
    Box head;                      // what a portrait shows
    double height = 200;
    double scale = 1;              // bosses are larger
    bool walksUpright = true;      // people's motions, else an animal's
    bool flies = false;
};

Figure figureOf(const RoleFacts& role);
void paintFigure(Brush& brush, const Figure& figure, double x, double y, double scale, bool shadow = true);
// The head and shoulders, filling the box.
void paintPortrait(Brush& brush, const Figure& figure, const Box& box);

Figure monsterFigure(const RoleFacts& role); // for figureOf()

// A number from a role's id that stays the same for ever; another for each trait.
unsigned trait(int id, std::string_view name, unsigned choices);

} // namespace standin
