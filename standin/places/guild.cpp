/*
 * Draws pictures from plain shapes on a Brush whose coordinates grow to the right and downwards.
 * Each painter works from back to front, so the order of its statements decides what covers what.
 * Where a fill is given true as its last argument, the next statement outlines that same shape, so
 * nothing may come between the two. The table at the end links picture names to sizes and
 * painters, and small lambdas there turn the number or a word of the request into a painter's
 * arguments. Painters keep no state between calls.
 */
#include "standin/pictures.h"
#include "standin/places/places.h"
#include "standin/signs/signs.h"
#include "standin/things/cards.h"
#include "standin/things/items.h"

#include <algorithm>
#include <cmath>

// Paints the guild's screens: the lane with the guilds' houses, the donations, the games of dice, and the auctions.

namespace standin {

using namespace material;

namespace {

// Paints the lane in which guilds have their houses, at dusk. Each house has a light, and one door is open. Panels
// cover the right two thirds, so everything important is at the left.
void lane(Brush& b)
{
    b.rectangle(0, 0, 1280, 720)
        .fillDown({{0, Colour(0x2c2f6c)}, {0.3, Colour(0x6a4f94)}, {0.52, Colour(0xe08a78)}, {0.62, Colour(0xffc98a)},
            {1, Colour(0xffc98a)}});
    // The seeds come from the loop index alone, with offsets that separate place from size. Both
    // radii use the seed i + 9, which keeps a star round.
    for (int i = 0; i < 40; ++i)
        b.ellipse(stableRandom(i) * 1280, stableRandom(i + 50) * 200, 1.2 + stableRandom(i + 9),
             1.2 + stableRandom(i + 9))
            .fill({1, 1, 0.9, 0.7});
    streaks(b, 3, 9, 150, 330, Colour(0xffb0a0, 0.35));
    b.drawHazed(Colour(0xc07a90), 0.62, [&] { // the castle at the end of the lane
        tower(b, 268, 440, 40, 210, Colour(0xb8b4d0), Colour(0x4a5ab0), 70);
        tower(b, 318, 440, 54, 270, Colour(0xb8b4d0), Colour(0x4a5ab0), 92);
        tower(b, 366, 440, 38, 190, Colour(0xb8b4d0), Colour(0x4a5ab0), 66);
    });
    // The haze is weaker than for the castle, 0.34 against 0.62, which makes these houses look
    // nearer. The ground is painted afterwards from y = 448 down, so it hides whatever the houses
    // paint below that line.
    b.drawHazed(Colour(0x9a6a94), 0.34, [&] {
        timberHouse(b, 196, 452, 0.86, Colour(0x7a5ac0));
        timberHouse(b, 416, 456, 0.94, Colour(0xc05a4a));
        for (const double x : {640.0, 850.0, 1060.0, 1260.0})
            timberHouse(b, x, 458, 0.98, x == 850 ? Colour(0x4a8a6a) : Colour(0x5a6ac0));
    });
    b.rectangle(0, 448, 1280, 272).fillDown({{0, Colour(0xb87a78)}, {0.3, Colour(0x8a5a78)}, {1, Colour(0x3a2c56)}});
    paving(b, 1280, 452, 720, Colour(0x4a2c56), 0.5);
    // Light from the open door.
    b.drawTransformed(250, 566, 1, 0.3, 0, [&] { b.halo(0, 0, 330, Colour(0xffc070), 0.75); });
    // The house of the player's guild, with a stone base, timber, and an open door with warm light.
    b.rectangle(-20, 60, 132, 470).fillAcross({{0, Colour(0xd8b08a)}, {1, Colour(0xa87a74)}}, true);
    b.outline(palette::ink, 4.4);
    for (const double y : {60.0, 214.0, 352.0})
        b.rectangle(-20, y, 136, 16).shade(Colour(0x7a4a34), 3.4);
    b.polygon({{96, 60}, {112, 60}, {112, 530}, {96, 530}}).shade(Colour(0x7a4a34), 3.4);
    // The brace is drawn twice along the same line. The dark stroke of 18 shows (18 - 12) / 2 = 3
    // on each side of the brown one, so the dark one must come first.
    b.move(-10, 344).line(92, 232).outline(palette::ink, 18);
    b.move(-10, 344).line(92, 232).outline(Colour(0x7a4a34), 12);
    window(b, 40, 200, 56, 92);
    b.halo(40, 160, 90, Colour(0xffc060), 0.5);
    b.move(-20, 530).line(-20, 404).curve(10, 372, 62, 380, 76, 430).line(76, 530).close()
        .fillDown({{0, Colour(0xfff2b8)}, {1, Colour(0xffb04a)}}, true);
    b.outline(palette::ink, 5);
    b.halo(30, 470, 150, Colour(0xffd080), 0.7);
    b.polygon({{-30, 66}, {-30, -20}, {96, -20}, {152, 66}}).shade(Colour(0x4a4a9a), 4.4);
    // The roof's right edge runs 56 to the right over a height of 86, which is 13 for each row of
    // 20. So the lines end just before the edge: row 0 stops at 104 where the edge is at about
    // 106, row 3 at 143 where it is at about 145. The loop only collects the lines, and the
    // outline after it strokes them together.
    for (int row = 0; row < 4; ++row)
        b.move(-30, -4 + row * 20).line(104 + row * 13, -4 + row * 20);
    b.outline(Colour(0x2a2a66, 0.6), 2.6);
    // The last two layers tint everything painted before, so new scenery has to go above them.
    // This one darkens the top and the foot and leaves the middle clear.
    b.rectangle(0, 0, 1280, 720)
        .fillDown({{0, Colour(0x14143a, 0.25)}, {0.3, Colour(0x14143a, 0)}, {0.72, Colour(0x14143a, 0)},
            {1, Colour(0x14102e, 0.85)}});
    // The shade starts clear at x = 440 and has half its strength at 440 + 0.2 * 840 = 608, so the
    // house at the left keeps its light.
    b.rectangle(440, 0, 840, 720)
        .fillAcross({{0, Colour(0x1c1740, 0)}, {0.2, Colour(0x1c1740, 0.5)}, {1, Colour(0x1c1740, 0.7)}});
}

// Paints the rope that hangs across the lane with the guilds' houses. Banners hang on the rope.
void rope(Brush& b, const Box& box)
{
    // Builds the curve anew for each of the two outlines. Its ends lie 4 outside the picture, so
    // that no rope end shows. The lowest point is a quarter of 5 plus three quarters of 1.1 *
    // height: at a height of 30 that is 26, which leaves room for half the stroke.
    const auto hang = [&]() -> Brush& {
        return b.move(-4, 5)
            .curve(box.width * 0.3, box.height * 1.1, box.width * 0.7, box.height * 1.1, box.width + 4, 5);
    };
    hang().outline(palette::ink, 7);
    hang().outline(Colour(0xc89a5a), 3.4);
}

// Paints what members donate for the guild's fire: 1 oil for a small lamp, 2 the lantern at the door, 3 the beacon that
// the whole town sees.
void offering(Brush& b, const Box& box, int size)
{
    // `foot` is the line on which things stand, and nearly all heights below are measured up from
    // it. The shadow grows with the size: its half width is 72 for size 1 and 82 for size 2.
    const double x = box.width / 2, foot = box.height - 14;
    b.ellipse(x, foot, 62 + size * 10, 13).fill({0.04, 0.02, 0.1, 0.45});
    if (size == 1) {
        b.halo(x + 30, foot - 66, 84, Colour(0xffb450), 0.8);
        // Painted before the lamp's body, so that the body covers the part of the flame that lies
        // behind it.
        flame(b, x + 46, foot - 40, 34);
        solid(b, [=](Brush& p) {
            p.move(x - 44, foot - 46).line(x + 62, foot - 46)
                .curve(x + 46, foot - 34, x + 36, foot - 6, x + 16, foot - 4).line(x - 18, foot - 4)
                .curve(x - 40, foot - 8, x - 46, foot - 30, x - 44, foot - 46).close();
        }, Colour(0xc0704a), 4.4, 7);
        // The handle is an arc from 1.4 to 5.0 radians. The middle of that range is close to pi,
        // so the arc bulges to the left and its gap faces the lamp.
        stroke(b, [=](Brush& p) { p.arc(x - 46, foot - 30, 15, 1.4, 5.0); }, Colour(0xc0704a), 7, 3.6);
        b.move(x - 34, foot - 30).line(x + 40, foot - 30).dashed(Colour(0xffdc9a), 3.4, 9, 7);
        b.drawTransformed(x - 84, foot - 50, 0.56, [&] { paintItem(b, "coins", 48); });
    } else if (size == 2) {
        b.halo(x, foot - 76, 100, Colour(0xffc860), 0.7);
        b.drawTransformed(x, foot - 84, 1.3, [&] { lamp(b, Colour(0xffd060), gold); });
        // An item is placed by its upper left corner. Taking away 100 * s puts the lower edge at
        // foot + 8 whatever the scale: with 0.5 the top is at foot - 42, and 50 units follow. The
        // first element names std::pair because the compiler takes the list's type from it.
        for (const auto& [offset, s] : {std::pair{-74.0, 0.5}, {30.0, 0.42}})
            b.drawTransformed(x + offset, foot - 100 * s + 8, s, [&] { paintItem(b, "gem", Colour(0x3aa7f0), 3); });
    } else {
        // Each size other than 1 and 2 ends up here, as there is no check of the range.
        b.halo(x, foot - 96, 84, Colour(0xff9a3a), 0.95);
        // The tall middle flame comes last and stands in front of the other two. They are placed
        // at foot - 72, which is 8 below the rim of the bowl, and the bowl is painted over them,
        // so they seem to rise from inside it.
        for (const auto& [offset, s] : {std::pair{-26.0, 44.0}, {28.0, 42.0}, {0.0, 66.0}})
            flame(b, x + offset, foot - 72, s);
        // The legs start at foot - 44, inside the outline of the bowl that is painted next, so
        // their upper ends are hidden.
        stroke(b, [=](Brush& p) {
            p.move(x - 24, foot - 44).line(x - 44, foot - 2).move(x + 24, foot - 44).line(x + 44, foot - 2);
        }, Colour(0x8a7a9a), 9, 4);
        solid(b, [=](Brush& p) {
            p.move(x - 64, foot - 80).line(x + 64, foot - 80)
                .curve(x + 54, foot - 46, x + 34, foot - 34, x, foot - 34)
                .curve(x - 34, foot - 34, x - 54, foot - 46, x - 64, foot - 80).close();
        }, gold, 4.6, 9);
        b.move(x - 50, foot - 68).line(x + 50, foot - 68).dashed(Colour(0x8a5a2b), 4, 10, 8);
        for (const auto& [offset, s] : {std::pair{-96.0, 0.52}, {44.0, 0.52}, {-62.0, 0.44}, {20.0, 0.4}, {-22.0, 0.5}})
            b.drawTransformed(x + offset, foot - 100 * s + 9, s, [&] { paintItem(b, "gem", Colour(0x3aa7f0), 3); });
    }
}

// Paints the round table for games of dice. It has felt, a worn edge, and a lamp above it.
void gamingTable(Brush& b, const Box& box)
{
    const double x = box.width / 2, y = box.height * 0.46, wide = x - 8, high = y - 8;
    b.ellipse(x, box.height * 0.6, wide * 0.98, high * 0.92).fill({0.04, 0.02, 0.1, 0.5});
    // The side of the table is 34 deep. A curve with both control points at the same depth reaches
    // three quarters of it, so 1.36 * high becomes 1.02 * high, and the lower edge runs nearly
    // parallel to the table top. The top is painted over it next.
    b.move(x - wide, y).line(x - wide, y + 34)
        .curve(x - wide, y + high * 1.36 + 34, x + wide, y + high * 1.36 + 34, x + wide, y + 34).line(x + wide, y)
        .close().fillAcross({{0, Colour(0x8a5434)}, {0.4, Colour(0x6a3c2a)}, {1, Colour(0x3a2030)}}, true);
    b.outline(palette::ink, 6);
    b.ellipse(x, y, wide, high)
        .fillSlanted({{0, Colour(0xd8945a)}, {0.5, Colour(0xa8683e)}, {1, Colour(0x6a3c30)}}, true);
    b.outline(palette::ink, 6);
    for (int plank = 0; plank < 30; ++plank) { // the grain of the wooden edge
        // 30 steps of 12 degrees go round once. The sine is scaled by `high` and the cosine by
        // `wide`, which keeps the lines on the ellipse instead of a circle.
        const double angle = plank * M_PI / 15;
        b.move(x + std::cos(angle) * wide * 0.995, y + std::sin(angle) * high * 0.995)
            .line(x + std::cos(angle) * wide * 0.9, y + std::sin(angle) * high * 0.9);
    }
    b.outline(Colour(0x5a3024, 0.5), 3);
    b.ellipse(x, y, wide * 0.9, high * 0.88)
        .glow(x, y - high * 0.2, wide * 0.9,
            {{0, Colour(0x3f9a86)}, {0.6, Colour(0x246a6c)}, {1, Colour(0x16404e)}}, true);
    b.outline(palette::ink, 6);
    b.ellipse(x, y, wide * 0.84, high * 0.8).outline(Colour(0xf2d08a, 0.75), 3.4);
    b.ellipse(x, y, wide * 0.81, high * 0.765).dashed(Colour(0xf2d08a, 0.5), 2.6, 14, 10);
    // The star is made for a round table and then flattened by high / wide, about 0.5 at 1080 x
    // 600, so it lies on the felt in the same perspective.
    b.drawTransformed(x, y, 1, high / wide, 0,
        [&] { b.star(0, 0, wide * 0.46, 0.42, 8).outline(Colour(0xf2d08a, 0.2), 5); });
}

// Paints a chip for a stake: 1 the guild's own chip, which costs nothing, 2 gold, 3 a diamond.
void chip(Brush& b, const Box& box, int stake)
{
    constexpr Colour colours[] = {Colour(0x3f9a5a), Colour(0xe09a2a), Colour(0x3f7fe0)};
    // Stakes count from 1 and the array from 0, so stake 2 takes colours[1]. The clamp keeps the
    // index inside the three colours.
    const Colour c = colours[std::clamp(stake, 1, 3) - 1];
    // The middle is raised by 4 to make room for the edge and the shadow below. In a picture of
    // 180, r is 84 and y is 86, so the shadow ends at 86 + 13 + 80.6 = 179.6, just inside.
    const double r = box.width / 2 - 6, x = box.width / 2, y = box.height / 2 - 4;
    b.ellipse(x + 3, y + 13, r, r * 0.96).fill({0.04, 0.02, 0.1, 0.5});
    // The same ellipse, darker and 8 lower, gives the chip its thickness once the upper side
    // covers most of it.
    b.ellipse(x, y + 8, r, r * 0.96).shade(darker(c, 0.45), 5);
    b.ellipse(x, y, r, r * 0.96).shadeRounded(c, 5, 6);
    for (int notch = 0; notch < 8; ++notch)
        b.drawTransformed(x, y, 1, 0.96, notch * M_PI / 4, [&] {
            b.polygon({{-r * 0.17, -r + 3}, {r * 0.17, -r + 3}, {r * 0.12, -r * 0.74}, {-r * 0.12, -r * 0.74}})
                .fill(Colour(0xfff6de, 0.9));
        });
    b.ellipse(x, y, r * 0.7, r * 0.67).fillDown({{0, darker(c, 0.5)}, {1, darker(c, 0.25)}}, true);
    b.outline(palette::ink, 4);
    b.ellipse(x, y, r * 0.62, r * 0.59).outline(Colour(0xffe6a6, 0.8), 2.4);
    // The scale for items of 100 units: with r = 84 it is 0.88, so an item is about 88 wide and
    // fits into the inner ring, which is 104 wide. The lamp is placed by its middle, but the items
    // by their corner, hence the shift by about half their size.
    const double s = r * 0.0105;
    if (stake == 1)
        b.drawTransformed(x, y + 2, s * 0.84, [&] { lamp(b, Colour(0xc8ff7a), gold); });
    else
        b.drawTransformed(x - 50 * s, y - 52 * s, s,
            [&] { stake == 2 ? paintItem(b, "coins", 48) : paintItem(b, "gem", Colour(0x3aa7f0), 3); });
}

// Paints a die that lies on the table and has `pips` points on its upper side. One point or four points are red.
void dieFace(Brush& b, const Box& box, int pips)
{
    const double w = box.width, in = w * 0.07, side = w * 0.8;
    b.roundedRectangle(in + 6, in + 13, side + 2, side + 6, side * 0.2).fill({0.04, 0.02, 0.1, 0.45});
    b.roundedRectangle(in, in + 8, side, side, side * 0.2).shade(Colour(0xb8a07a), 5);
    b.roundedRectangle(in, in, side, side, side * 0.2).shadeRounded(Colour(0xfff4da), 5, 7);
    // Pips sit on a grid of three by three around the middle m, with d as the distance between
    // neighbours. In a picture of 140, side is 112 and d is 29. A single pip is larger than the
    // others.
    const double m = in + side / 2, d = side * 0.26, r = pips == 1 ? side * 0.15 : side * 0.092;
    const auto pip = [&](double x, double y) {
        b.ellipse(m + x * d, m + y * d, r, r).fill(pips == 1 || pips == 4 ? Colour(0xc83a34) : Colour(0x3a2c52));
        b.arc(m + x * d, m + y * d, r * 0.8, 0.4, 2.4).outline({1, 1, 1, 0.5}, 2);
    };
    // The conditions add up to the right count. For 5, the odd number gives the middle pip, and
    // two pairs of corners follow; for 6, there is no middle pip, but a third pair joins the two
    // pairs.
    if (pips % 2)
        pip(0, 0);
    if (pips > 1)
        pip(-1, -1), pip(1, 1);
    if (pips > 3)
        pip(1, -1), pip(-1, 1);
    if (pips > 5)
        pip(-1, 0), pip(1, 0);
}

// Paints the leather cup for shaking the dice. It is upside down on the table.
void diceCup(Brush& b, const Box& box)
{
    const double x = box.width / 2;
    b.ellipse(x, box.height - 22, 74, 15).fill({0.04, 0.02, 0.1, 0.45});
    solid(b, [=](Brush& p) {
        p.move(x - 50, 26).curve(x - 40, 10, x + 40, 10, x + 50, 26).line(x + 70, 168)
            .curve(x + 50, 190, x - 50, 190, x - 70, 168).close();
    }, Colour(0x9a5a38), 5, 10);
    for (const double y : {52.0, 134.0}) {
        // Follows the slanted side of the cup, which widens by about 0.14 for each unit down. The
        // half width is 55 at y = 52 and about 66 at y = 134, so both bands reach slightly beyond
        // the leather.
        const double half = 55 + (y - 52) * 0.13;
        b.move(x - half, y).curve(x - half * 0.6, y + 17, x + half * 0.6, y + 17, x + half, y)
            .outline(palette::ink, 15);
        b.move(x - half, y).curve(x - half * 0.6, y + 17, x + half * 0.6, y + 17, x + half, y).outline(gold, 9);
    }
    b.drawTransformed(x - 28, 70, 0.56, [&] { emblem(b, "fire"); });
}

// Paints the room in which the guild's loot is auctioned. The only light is a lamp on the desk at the left.
void auctionRoom(Brush& b, const Box& box)
{
    const double w = box.width, h = box.height;
    b.rectangle(0, 0, w, h).fillDown({{0, Colour(0x2a1436)}, {0.6, Colour(0x4a2244)}, {1, Colour(0x1c1230)}});
    for (int fold = 0; fold < 19; ++fold) {
        // The folds start w / 18 apart, 71 at a width of 1280, while their widths go through 58,
        // 68 and 78. So some leave a dark gap and others overlap the next one, which avoids a
        // regular pattern.
        const double x = fold * w / 18 - 30, wide = 58 + fold % 3 * 10;
        b.move(x, 0).curve(x + 16, h * 0.3, x - 12, h * 0.6, x + 6, h * 0.83).line(x + wide, h * 0.83)
            .curve(x + wide - 16, h * 0.6, x + wide + 8, h * 0.3, x + wide, 0).close();
        b.fillAcross({{0, Colour(0xa83a4a, 0.75)}, {0.35, Colour(0x7a2440, 0.75)}, {1, Colour(0x3a1434, 0.8)}});
    }
    for (int swag = 0; swag < 9; ++swag) { // the gathered upper edge of the curtains
        // Starting half a swag to the left needs nine swags of w / 8 to reach the right edge: at a
        // width of 1280 they run from -80 to 1360. The tassel of each swag hides the seam with the
        // one before.
        const double x = swag * w / 8 - 80;
        b.move(x, 0).line(x + w / 8, 0).line(x + w / 8, 40).curve(x + w / 8 - 30, 108, x + 30, 108, x, 40).close()
            .shadeRounded(Colour(0x9a3044), 4, 7);
        b.move(x, 44).curve(x + 30, 112, x + w / 8 - 30, 112, x + w / 8, 44).outline(gold, 5);
        b.ellipse(x, 48, 9, 14).shadeRounded(gold, 3, 3);
    }
    // The floor starts at 0.82 of the height and the folds end at 0.83, so the floor must come
    // after them to cover their lower ends.
    b.rectangle(0, h * 0.82, w, h * 0.18).fillDown({{0, Colour(0x8a5440)}, {1, Colour(0x2c1830)}});
    // The joints are 70 apart at the back and 150 apart in front, which gives the floor its depth.
    // Only plank 0, at a fifth of the width, runs straight down.
    for (int plank = -14; plank < 28; ++plank)
        b.move(w * 0.2 + plank * 70, h * 0.82).line(w * 0.2 + plank * 150, h);
    b.outline(Colour(0x2c1830, 0.5), 3);
    b.polygon({{150, 0}, {230, 0}, {420, h * 0.9}, {-40, h * 0.9}})
        .fillDown({{0, Colour(0xffe0a0, 0.5)}, {1, Colour(0xffe0a0, 0.06)}});
    // The pool of light is a round halo flattened to 0.26. Its middle, 190, is also the middle of
    // the light cone at both ends.
    b.drawTransformed(190, h * 0.9, 1, 0.26, 0, [&] { b.halo(0, 0, 260, Colour(0xffd080), 0.8); });
    // This shade has most of its strength a tenth of the way in, at 425 for a width of 1280, right
    // beside the foot of the light cone at 420.
    b.rectangle(330, 0, w - 330, h)
        .fillAcross({{0, Colour(0x1a1030, 0)}, {0.1, Colour(0x1a1030, 0.45)}, {1, Colour(0x1a1030, 0.6)}});
}

// Paints the auctioneer's desk, which hides the auctioneer below the belt.
void desk(Brush& b, const Box& box)
{
    const double w = box.width, x = w / 2;
    b.ellipse(x, box.height - 14, x - 6, 13).fill({0.04, 0.02, 0.1, 0.5});
    solid(b, [=](Brush& p) { p.polygon({{30, 50}, {w - 30, 50}, {w - 46, 212}, {46, 212}}); }, Colour(0x8a5236), 5, 10);
    b.polygon({{54, 72}, {w - 54, 72}, {w - 64, 192}, {64, 192}})
        .fillDown({{0, Colour(0x5e3426)}, {1, Colour(0x7a4830)}}, true);
    b.outline(palette::ink, 3.6);
    b.drawTransformed(x, 130, 1.02, [&] { lamp(b, Colour(0xffd060), gold); });
    // The top board and the foot board come after the front, because they overlap its upper and
    // lower edges.
    solid(b, block(10, 30, w - 20, 26, 8), Colour(0xb87244), 5, 6);
    solid(b, block(26, 204, w - 52, 20, 6), Colour(0x9a5c3a), 5, 5);
    // The block that the auctioneer hits with the hammer.
    solid(b, [=](Brush& p) { p.ellipse(w * 0.76, 26, 34, 10); }, Colour(0x9a6238), 4, 4);
}

// Paints a small tag for an auction. `number` is 127 if the player has the highest bid, 128 if another player has it,
// 132 if the item is sold, 133 if there was no bid.
void bidTag(Brush& b, const Box& box, int number)
{
    // Any number without a case of its own gets the look for no bid. The same goes for the word
    // below, and the two chains have to keep the same cases so that colour and word agree.
    const Colour c = number == 127 ? Colour(0x3f9a4a)
        : number == 128 ? Colour(0x4a5a9a)
        : number == 132 ? Colour(0xc8702a)
        : Colour(0x6a6c80);
    const char* const word = number == 127 ? "我领先"
        : number == 128 ? "领先"
        : number == 132 ? "成交"
        : "流拍";
    b.roundedRectangle(3, 3, box.width - 6, box.height - 7, 9).shadeRounded(c, 3.4, 4);
    // The text is half as high as the tag, 20 for a height of 40. Three characters then take about
    // 60, which is why the tag for 127 is wider in the table than that for 128.
    b.label(box.width / 2, box.height * 0.66, box.height * 0.5, word, palette::warmWhite, 0.5, 3.4);
}

// Paints a member's row in the information about a guild: orange for the strongest member, violet for the player, dark
// blue for others.
void memberRow(Brush& b, const Box& box, const PictureRequest& request)
{
    // The words are tested in this order, so a name that contains both becomes orange.
    const Colour c = request.nameContains("cheng") ? Colour(0xb8702c)
        : request.nameContains("zi") ? Colour(0x7a4ab0)
        : Colour(0x3c4274);
    b.roundedRectangle(3, 3, box.width - 6, box.height - 6, 12)
        .fillAcross({{0, lighter(c, 0.12)}, {1, shaded(c, 0.35)}}, true);
    b.outline(palette::ink, 3.4);
    b.roundedRectangle(5, 5, box.width - 10, box.height - 10, 10).outline(lighter(c, 0.45).alpha(0.6), 1.8);
}

// Paints a large word for the result of a game of dice: 平 (draw) or 败 (lost). If the player wins, an animation is shown
// instead.
void throwWord(Brush& b, const Box& box, std::string_view word, Colour colour)
{
    const double x = box.width / 2, y = box.height / 2;
    b.star(x, y, box.width * 0.47, 0.8, 12).shadeRounded(darker(colour, 0.35), 5, 6);
    b.ellipse(x, y, box.width * 0.33, box.width * 0.33).fillDown({{0, lighter(colour, 0.15)}, {1, colour}}, true);
    b.outline(palette::ink, 4);
    // The baseline lies about a third of the text size below the middle, which centres the
    // character by eye: at a width of 160, the size is 67 and the shift is 23.
    b.label(x, y + box.width * 0.145, box.width * 0.42, word, palette::warmWhite, 0.5, 7);
}

// Paints the guild's entrance. The door is open if everybody may join. Otherwise it is closed, and a guard looks
// through the hatch. The picture is 300 x 280.
void entrance(Brush& b, const Box& box, bool open)
{
    const double x = box.width / 2, foot = box.height - 26;
    if (open)
        b.halo(x, foot - 90, 148, Colour(0xffc060), 0.9);
    // Builds the path of an arch, and the caller decides whether to fill, outline or clip it. The
    // top is 0.9 * wide above the straight part, since the curve reaches three quarters of its
    // control points: 112 + 101 = 213 for the stone frame, 112 + 68 = 180 for the doorway.
    const auto arch = [=](Brush& p, double wide, double high) -> Brush& {
        return p.move(x - wide, foot)
            .line(x - wide, foot - high)
            .curve(x - wide, foot - high - wide * 1.2, x + wide, foot - high - wide * 1.2, x + wide, foot - high)
            .line(x + wide, foot).close();
    };
    arch(b, 112, 112).shadeRounded(Colour(0x8a86a8), 5, 10);
    for (int stone = 0; stone < 7; ++stone) {
        // Steps of 30 degrees from pi to 2 pi run over the upper half, as y grows downwards. Stone
        // 3 points straight up, and its joint goes from foot - 186 to foot - 210, between the
        // doorway's top and the frame's top.
        const double angle = M_PI + stone * M_PI / 6;
        b.move(x + 78 * std::cos(angle), foot - 116 + 70 * std::sin(angle))
            .line(x + 108 * std::cos(angle), foot - 114 + 96 * std::sin(angle)).outline(Colour(0x4a4668), 3);
    }
    arch(b, 76, 112).fillDown({{0, Colour(0xfff2b8)}, {0.6, Colour(0xffb04a)}, {1, Colour(0xd8703a)}}, true);
    b.outline(palette::ink, 5);
    if (open) {
        // `side` mirrors one leaf of the door to the other. The outer edge is 170 high and the
        // hinge edge 132, so the leaves seem to swing towards the viewer.
        for (const double side : {-1.0, 1.0}) {
            solid(b,
                poly({{x + side * 76, foot}, {x + side * 76, foot - 132}, {x + side * 122, foot - 154},
                    {x + side * 122, foot + 16}}),
                Colour(0x9a6238), 4.6, 6);
            for (const double y : {-116.0, -36.0})
                b.move(x + side * 78, foot + y).line(x + side * 120, foot + y * 1.1).outline(Colour(0x5a566c), 9);
        }
        b.drawTransformed(x - 24, foot - 118, 0.48, [&] { emblem(b, "fire"); }); // a lamp burns inside
        solid(b, poly({{x - 62, foot - 2}, {x + 62, foot - 2}, {x + 84, foot + 20}, {x - 84, foot + 20}}),
            Colour(0xc8483c), 4, 4);
        b.polygon({{x - 50, foot + 3}, {x + 50, foot + 3}, {x + 64, foot + 14}, {x - 64, foot + 14}}).outline(gold, 3);
        return;
    }
    // The planks are taller than the doorway, and the clip cuts them to the arch. They are 30 wide
    // but 31 apart, so a thin line of the bright filling from above shows between them.
    arch(b, 76, 112).drawClipped([&] {
        for (int plank = 0; plank < 5; ++plank)
            b.rectangle(x - 77 + plank * 31, foot - 220, 30, 220)
                .fillAcross({{0, Colour(0xa86c40)}, {1, Colour(0x7a4a2e)}});
        for (const double y : {-150.0, -40.0}) {
            b.rectangle(x - 80, foot + y, 160, 17).shadeRounded(Colour(0x6a6680), 4, 4);
            for (const double rivet : {-52.0, 0.0, 52.0})
                b.ellipse(x + rivet, foot + y + 8, 4, 4).fill(Colour(0xc8c4d8));
        }
    });
    // Drawn again because the planks have covered the inner half of the first outline.
    arch(b, 76, 112).outline(palette::ink, 5);
    b.roundedRectangle(x - 42, foot - 124, 84, 40, 8).fill(Colour(0x2a1a34), true); // the hatch, with a guard behind it
    b.outline(palette::ink, 5);
    b.halo(x, foot - 104, 40, Colour(0xffb050), 0.7);
    for (const double side : {-1.0, 1.0}) {
        b.ellipse(x + side * 17, foot - 103, 11, 12).shadeRounded(white, 3, 2);
        // The shift of 3 is not multiplied by `side`, so both pupils move the same way and the
        // guard looks to one side.
        b.ellipse(x + side * 17 + 3, foot - 101, 5.5, 6.5).fill(palette::ink);
        // The brows are 6 lower at their inner ends, which gives the guard a stern look.
        b.move(x + side * 30, foot - 121).line(x + side * 7, foot - 115).outline(Colour(0xe8b040), 6);
    }
    b.ellipse(x + 52, foot - 66, 11, 11).outline(palette::ink, 10),
        b.ellipse(x + 52, foot - 66, 11, 11).outline(gold, 5);
}

} // namespace

// Lists the name, width, height and painter of each picture. Functions that need no request are
// wrapped by painterFrom, and the others get the request itself or values that a lambda takes from
// it. The row that ends in 13 serves both 132 and 133 of bidTag. For dice, the last digit counts:
// 64 gives four pips, and the clamp turns 60 into one pip and 69 into six.
PicturePainters guildPictures()
{
    // Being static, the table outlives the call, so a result that refers to it stays valid.
    static constexpr PicturePainter all[] = {
        {"ui/union/lane", 1280, 720, painterFrom<lane>},
        {"ui/union/door-", 300, 280, [](Brush& b, const Box& box, const PictureRequest& request) { entrance(b, box, request.nameContains("open")); }},
        {"ui/union/rope", 420, 30, painterFrom<rope>},
        {"ui/union/offering-", 230, 196, [](Brush& b, const Box& box, const PictureRequest& request) { offering(b, box, request.number); }},
        {"ui/union/table", 1080, 600, painterFrom<gamingTable>},
        {"ui/union/chip-", 180, 180, [](Brush& b, const Box& box, const PictureRequest& request) { chip(b, box, request.number); }},
        {"ui/union/cup", 180, 200, painterFrom<diceCup>},
        {"ui/union/ditu_tantiaodikuang", 100, 60, memberRow},
        {"ui/union/89", 64, 64, [](Brush& b, const Box&, const PictureRequest&) { b.drawTransformed(2, 2, 0.6, [&] { paintItem(b, "crown", 1); }); }},
        {"ui/union/170", 64, 64, [](Brush& b, const Box&, const PictureRequest&) { b.star(32, 34, 27, 0.5, 5).shadeRounded(Colour(0xffd23a), 4, 5); }},
        {"ui/union/auction", 1280, 720, painterFrom<auctionRoom>},
        {"ui/union/desk", 300, 236, painterFrom<desk>},
        {"ui/union/127", 86, 40, [](Brush& b, const Box& box, const PictureRequest& request) { bidTag(b, box, request.number); }},
        {"ui/union/128", 66, 40, [](Brush& b, const Box& box, const PictureRequest& request) { bidTag(b, box, request.number); }},
        {"ui/union/13", 84, 44, [](Brush& b, const Box& box, const PictureRequest& request) { bidTag(b, box, request.number); }},
        {"ui/union/6", 140, 140, [](Brush& b, const Box& box, const PictureRequest& request) { dieFace(b, box, std::clamp(request.number % 10, 1, 6)); }},
        {"ui/union/win", 160, 160, [](Brush& b, const Box& box, const PictureRequest&) { throwWord(b, box, "胜", Colour(0xf0952b)); }},
        {"ui/union/ping", 160, 160, [](Brush& b, const Box& box, const PictureRequest&) { throwWord(b, box, "平", Colour(0x3f8be0)); }},
        {"ui/union/bai", 160, 160, [](Brush& b, const Box& box, const PictureRequest&) { throwWord(b, box, "败", Colour(0x7a7f96)); }},
    };
    return all;
}

} // namespace standin
