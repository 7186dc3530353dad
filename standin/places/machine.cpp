/*
 * Paints four separate pieces of a gate, so that each can be moved on its own: a gear, a stone
 * gateway, the grille inside it, and one half of a door. Gateway and grille have the same size,
 * 260 by 340, and use the same coordinates, so they fit when one is laid on the other.
 * machinePictures lists the pieces with the sizes for which their numbers are made.
 */
#include "standin/pictures.h"
#include "standin/places/places.h"

#include <cmath>

// Paints the gates of the machine dungeon, one of the three dream dungeons: gears lift a grille, and a metal door
// closes over the screen.

namespace standin {

using namespace material;

namespace {

void gear(Brush& b, double x, double y, double reach, Colour colour)
{
    const auto wheel = [&](Brush& p) {
        constexpr int teeth = 12;
        // A tooth takes four points, 7.5 degrees apart: two at the full reach and two at 0.82 of
        // it. The first is moved on by 0.2 steps and the fourth back by 0.2. With a reach of 94,
        // the first tip goes from 1.5 to 7.5 degrees, and the gap after it, at radius 77, from 15
        // to 21 degrees.
        for (int at = 0; at < teeth * 4; ++at) {
            const double angle = (at + (at % 4 == 0 ? 0.2 : at % 4 == 3 ? -0.2 : 0)) * M_PI / (teeth * 2);
            const double far = reach * (at % 4 < 2 ? 1 : 0.82);
            // Point 0 starts the path, and the others continue it.
            at ? p.line(x + std::cos(angle) * far, y + std::sin(angle) * far)
               : p.move(x + std::cos(angle) * far, y + std::sin(angle) * far);
        }
        p.close();
    };
    metal(b, wheel, colour, 4);
    b.ellipse(x, y, reach * 0.6, reach * 0.6).fill(darker(colour, 0.5));
    // Three bars through the centre, 60 degrees apart, look like six spokes. They reach 0.64 of
    // the radius, past the dark disc of 0.6, so that their ends lie on the rim. The hub then
    // covers the crossing.
    for (int spoke = 0; spoke < 3; ++spoke)
        b.drawTransformed(x, y, 1, 1, spoke * M_PI / 3,
            [&] { metal(b, block(-reach * 0.64, -reach * 0.09, reach * 1.28, reach * 0.18, 3), colour, 3); });
    metal(b, disc(x, y, reach * 0.24, reach * 0.24), lighter(colour, 0.2), 3.4);
}

void gateway(Brush& b)
{
    const Colour stone(0x6a6484);
    // A single path goes around the outer arch and back along the inner one, which leaves the
    // opening from x 46 to 214 free.
    b.move(4, 336).line(4, 130).curve(10, 20, 250, 20, 256, 130).line(256, 336).line(214, 336).line(214, 140)
        .curve(206, 66, 54, 66, 46, 140).line(46, 336).close().shade(stone, 4);
    b.rectangle(46, 336 - 200, 168, 200).fillDown({{0, Colour(0x1a1430, 0.9)}, {1, Colour(0x3a2a5a, 0.9)}});
    for (int row = 0; row < 5; ++row)
        for (const double x : {8.0, 218.0})
            b.roundedRectangle(x, 152 + row * 37, 34, 31, 5).outline(darker(stone, 0.45), 2.4);
    metal(b, disc(130, 44, 20, 20), gold, 3.4);
}

void grille(Brush& b)
{
    // The bars go from x 54 to 206 and so stay inside the opening of the gateway. Their points end
    // at y 334.
    for (int bar = 0; bar < 6; ++bar)
        metal(b,
            poly({{54 + bar * 28.0, 120}, {66 + bar * 28.0, 120}, {66 + bar * 28.0, 318}, {60 + bar * 28.0, 334},
                {54 + bar * 28.0, 318}}),
            iron, 3);
    for (const double y : {150.0, 210.0, 270.0})
        metal(b, block(48, y, 164, 13, 4), iron, 3);
}

// Paints the upper half of a metal door, which closes over the screen before the next enemies come. The lower half is
// the same picture upside down.
void doorHalf(Brush& b, const Box& box)
{
    b.rectangle(0, 0, box.width, box.height).fillDown({{0, Colour(0x2a2440)}, {1, Colour(0x5a5078)}});
    for (int plate = 0; plate < 8; ++plate) {
        // Eight plates of 149 with gaps of 10 go from x 10 to 1272, which suits the listed width
        // of 1280. Their number and width do not follow the box, but their height does.
        b.roundedRectangle(10 + plate * 159, 20, 149, box.height - 70, 10)
            .shade(plate % 2 ? Colour(0x544a72) : Colour(0x4c4268), 4);
        for (const double y : {44.0, box.height - 74})
            for (const double x : {30.0, 139.0})
                metal(b, disc(10 + plate * 159 + x - 5, y, 6, 6), iron, 2.4);
    }
    // The beam goes 10 past both sides of the picture, so that the outlines of its ends are not
    // seen.
    metal(b, block(-10, box.height - 42, box.width + 20, 38, 4), gold, 4);
}

} // namespace

PicturePainters machinePictures()
{
    static constexpr PicturePainter all[] = {
        {"effect/gear", 200, 200, [](Brush& b, const Box&, const PictureRequest&) { gear(b, 100, 100, 94, Colour(0xc89a4a)); }},
        {"effect/gateway", 260, 340, painterFrom<gateway>},
        {"effect/grille", 260, 340, painterFrom<grille>},
        {"effect/gatewing", 1280, 500, painterFrom<doorHalf>},
    };
    return all;
}

} // namespace standin
