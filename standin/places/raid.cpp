/*
 * Every painter here works from back to front: backdrop and light first, then ground, building and
 * foreground, so a later shape hides the rough edges of an earlier one. The table at the end joins
 * picture names and sizes to painters, and the number in a request picks the fortress or the cave.
 * The same keep and bell are drawn in the small gate views and on the big maps at different
 * scales, which ties each raid's two pictures together. Scattered details take their variety from
 * stableRandom, fed with loop indices and fixed offsets instead of kept state.
 */
#include "standin/pictures.h"
#include "standin/places/places.h"
#include "standin/signs/signs.h"
#include "standin/things/items.h"

#include <cmath>

// Paints the guild's two raids: a burning fortress, and a cave with an old bell. Each raid has two pictures: the view
// through its gate, and the whole map.

namespace standin {

using namespace material;

namespace {

// Gate view and map share these, so a change to soot or ember alters the fortress in both
// pictures.
constexpr Colour soot{0x5a4a60}, ember{0xff7a30}, emberLight{0xffd070}, bronze{0x6f9a86}, deep{0x2f8a9a};

// Scatters small lights over `box`, each a white dot inside a halo of five times its size. Callers
// draw sparks after the scenery so that they float in front. Different seeds give different
// patterns.
void sparks(Brush& b, const Box& box, int seed, int count, Colour light)
{
    // The offset 90 keeps the numbers for heights apart from those for x as long as `count` is at
    // most 90. The offset 5 does overlap: the size of spark 0 comes from the same number as the x
    // of spark 5.
    for (int i = 0; i < count; ++i) {
        const double x = box.x + stableRandom(seed + i) * box.width;
        const double y = box.y + stableRandom(seed + i + 90) * box.height, size = 1.4 + stableRandom(seed + i + 5) * 2;
        b.halo(x, y, size * 5, light, 0.7);
        b.ellipse(x, y, size, size).fill(white);
    }
}

// Paints the main tower of the burning fortress, which is one of the guild raids: black stone with fire behind every
// window. It is 240 wide, and the middle of its foot is at (x, y).
void keep(Brush& b, double x, double y, double scale)
{
    // Inside the transform the foot is the origin and up is negative, so callers place the keep by
    // its foot and its parts keep their proportions at any scale.
    b.drawTransformed(x, y, scale, [&] {
        b.halo(0, -110, 190, ember, 0.7);
        for (const double side : {-1.0, 1.0})
            b.drawTransformed(side * 82, 0, 1, [&] {
                tower(b, 0, 0, 54, 112, soot, Colour(0x8a3a40), 66);
                flame(b, 0, -176, 15);
            });
        wall(b, -66, -96, 132, 96, soot, 3.4);
        merlons(b, -66, -108, 132, 15, soot);
        tower(b, 0, -70, 78, 106, soot, Colour(0x8a3a40), 96);
        b.move(-28, 0).line(-28, -40).curve(-26, -74, 26, -74, 28, -40).line(28, 0).close()
            .fillDown({{0, emberLight}, {1, ember}}, true);
        // The `true` on the fill above keeps the path, so this outlines the same doorway. An
        // outline without `true` uses the path up, and the bars below start a new one.
        b.outline(palette::ink, 4);
        for (int bar = -1; bar < 2; ++bar)
            b.move(bar * 14, 0).line(bar * 14, -56);
        // The three bars are gathered into one path and drawn with one outline.
        b.outline(Colour(0x2a1f33), 4.4);
    });
}

// Paints the old bell of the cave, which is green and cracked. It is 200 wide, and the middle of its lower edge is at
// (x, y).
void bell(Brush& b, double x, double y, double scale)
{
    b.drawTransformed(x, y, scale, [&] {
        // The chain reaches up to -420 so that it leaves the picture at the top. On the map the
        // bell stands at y 318 with scale 1.06, which puts the chain's end at 318 - 445 = -127.
        stroke(b, [](Brush& p) { p.move(0, -216).line(0, -420); }, Colour(0x7a8498), 13, 4);
        // Links alternate between 12 and 5 in half width, as if seen from the front and from the
        // side. Each is 38 high but they are 32 apart, so neighbours interlock.
        for (int link = 0; link < 7; ++link)
            stroke(b, [link](Brush& p) { p.ellipse(0, -226 - link * 32.0, link % 2 ? 5 : 12, 19); }, Colour(0x93a0b4), 6, 3);
        stroke(b, [](Brush& p) { p.arc(0, -196, 22, M_PI, 2 * M_PI); }, bronze, 12, 4);
        // The outline is a function because it is needed twice: for the metal, and again as the
        // clip for the decoration.
        const Path body = [](Brush& p) {
            p.move(-100, -4).curve(-84, -40, -72, -90, -68, -130).curve(-62, -184, -30, -196, 0, -196)
                .curve(30, -196, 62, -184, 68, -130).curve(72, -90, 84, -40, 100, -4)
                .curve(60, 16, -60, 16, -100, -4).close();
        };
        metal(b, body, bronze, 5);
        // The bands are 220 wide and the bell only 200, so the clip trims them to its curved
        // sides.
        body(b), b.drawClipped([&] {
            b.rectangle(-110, -54, 220, 12).fill(Colour(0xe8c06a, 0.85));
            b.rectangle(-110, -140, 220, 8).fill(Colour(0xe8c06a, 0.7));
            b.rectangle(-110, -30, 220, 50).fillDown({{0, {0.04, 0.1, 0.2, 0}}, {1, {0.04, 0.1, 0.2, 0.55}}});
            for (int rune = -2; rune <= 2; ++rune)
                b.star(rune * 32, -96, 11, 0.36, 4).fill(Colour(0x9affe0, 0.85));
        });
        // The crack is drawn twice along the same points. The dark line is 5 wide and the light
        // one 2, which leaves 1.5 of dark on either side.
        b.move(46, 4).line(36, -34).line(50, -60).line(38, -92).outline(palette::ink, 5);
        b.move(46, 4).line(36, -34).line(50, -60).line(38, -92).outline(Colour(0x9affe0), 2);
    });
}

// Paints a row of stones hanging from the top edge. Each gets an equal slot of the width but is
// 1.24 slots wide, so neighbours overlap and the row runs past both sides without gaps. With width
// 340 and count 6, a slot is 56.7 and a stone 70.3 wide.
void hangingStones(Brush& b, double width, int count, double reach, Colour stone)
{
    for (int i = 0; i < count; ++i) {
        const double x = (i + 0.5) * width / count, half = width / count * 0.62;
        // For random values from 0 to 1 a tip hangs between 0.35 of `reach` and all of it, so no
        // stone vanishes.
        const double tip = reach * (0.35 + 0.65 * stableRandom(i * 3 + 2));
        b.polygon({{x - half, -10}, {x - half * 0.3, tip * 0.6}, {x, tip}, {x + half * 0.36, tip * 0.5},
                {x + half, -10}})
            .shade(shaded(stone, 0.2 + 0.2 * stableRandom(i)), 4);
    }
}

// Paints what is visible through the gate to a guild raid: 1 is the fortress, 2 is the cave. The picture is 340 x 420.
void viewThroughDoor(Brush& b, const Box& box, int number)
{
    // Most positions are fractions of the box because this view is painted both at 340 x 420
    // behind an arch and at 440 x 544 on its own. The scales of keep and bell are fixed and do not
    // grow with it.
    const double w = box.width, h = box.height;
    // Any number other than 1 gives the cave.
    if (number == 1) {
        b.rectangle(0, 0, w, h)
            .fillDown({{0, Colour(0x3a1a44)}, {0.36, Colour(0xa83c44)}, {0.62, Colour(0xff9a4a)},
                {1, Colour(0x5a2434)}});
        b.halo(w / 2, h * 0.5, 190, Colour(0xffd88a), 0.8);
        // The hills are 130 wide at 90 apart, so they overlap. Their feet lie at 0.66 of the
        // height, and the ground, painted next from 0.64, covers them.
        for (int i = 0; i < 5; ++i) {
            const double x = i * 90.0, top = h * (0.34 + 0.1 * stableRandom(i));
            b.polygon({{x - 70, h * 0.66}, {x - 10, top}, {x + 60, h * 0.66}}).fill(Colour(0x8a3448, 0.7));
        }
        b.rectangle(0, h * 0.64, w, h * 0.36).fillDown({{0, Colour(0x7a3440)}, {1, Colour(0x2e1830)}});
        // A road of embers.
        b.polygon({{w * 0.46, h * 0.65}, {w * 0.54, h * 0.65}, {w * 0.86, h}, {w * 0.14, h}})
            .fillDown({{0, emberLight}, {0.4, ember}, {1, Colour(0xb8382a)}}, true);
        b.outline(palette::ink, 4);
        // The keep stands at 0.67 of the height and the road begins at 0.65, so painting the keep
        // second hides the road's blunt end and the road seems to come out of its gate.
        keep(b, w / 2, h * 0.67, 0.96);
        // The first entry sets the type for the whole list. Keep its 40.0 a double: with a plain
        // 40, x would become an int and the other entries would lose their fractions.
        for (const auto& [x, y, s] :
            {std::tuple{40.0, h - 40, 46.0}, {w - 36.0, h - 54, 52.0}, {w - 88.0, h - 16, 30.0}})
            rock(b, x, y, s * 1.5, s, soot, int(x));
        sparks(b, {0, 0, w, h}, 4, 22, ember);
    } else {
        b.rectangle(0, 0, w, h)
            .fillDown({{0, Colour(0x0e1a3c)}, {0.4, Colour(0x1f5a7a)}, {0.66, Colour(0x4fb8b0)},
                {1, Colour(0x123048)}});
        for (const double x : {0.28, 0.5, 0.72}) // light that falls from far above
            b.polygon({{w * x - 12, 0}, {w * x + 12, 0}, {w * (x + 0.14), h * 0.8}, {w * (x - 0.14), h * 0.8}})
                .fillDown({{0, Colour(0xb0fff0, 0.36)}, {1, Colour(0xb0fff0, 0)}});
        b.halo(w / 2, h * 0.52, 180, Colour(0xa8fff0), 0.55);
        hangingStones(b, w, 6, 110, Colour(0x3a5a7a));
        // The water starts exactly at the bell's foot and is painted after it. The rim bulges 11 x
        // 1.14 = 12.5 below that line, so it shows dimly through the surface.
        bell(b, w / 2, h * 0.7, 1.14);
        b.rectangle(0, h * 0.7, w, h * 0.3).fillDown({{0, Colour(0x5ad0c8, 0.72)}, {1, Colour(0x16405a, 0.96)}});
        // Centre and half height both grow by 8 per ring, so all rings touch at the top, 11 above
        // 0.72 of the height, and spread towards the viewer.
        for (int ring = 0; ring < 4; ++ring)
            b.ellipse(w / 2, h * 0.72 + ring * 8, 124 + ring * 34, 11 + ring * 8)
                .outline(Colour(0xc8fff4, 0.6 - ring * 0.12), 3);
        for (const auto& [x, s] : {std::pair{24.0, 74.0}, {w - 20.0, 88.0}})
            rock(b, x, h, s * 1.3, s, Colour(0x3a5a74), int(x));
        sparks(b, {0, h * 0.1, w, h * 0.8}, 40, 16, Colour(0x8affe8));
    }
}

// Paints the view through the gate to a guild raid, cut to the shape of the gate's arch.
void doorway(Brush& b, const Box& box, int number)
{
    const double w = box.width, h = box.height;
    // The control points lie above the picture, but the curve does not: its highest point is at
    // 0.25 x 0.42 - 0.75 x 0.1 = 0.03 of the height. The path serves as the clip, so the corners
    // outside the arch stay unpainted.
    b.move(0, h).line(0, h * 0.42).curve(0, -h * 0.1, w, -h * 0.1, w, h * 0.42).line(w, h).close()
        .drawClipped([&] { viewThroughDoor(b, box, number); });
}

// Paints a gate of old stone with the guild's lamp. Its opening is 300 wide and 372 high, and the foot of the opening
// is at y 452.
void gate(Brush& b, const Box& box)
{
    const double x = box.width / 2;
    const Colour stone(0x7f7aa0);
    b.ellipse(x, box.height - 22, 218, 20).fill({0.04, 0.02, 0.1, 0.5});
    // Sets the path of the opening anew for each outline, fill and cut below. The return type is
    // spelled out because a lambda would otherwise return a copy of the brush instead of the brush
    // itself.
    const auto opening = [&]() -> Brush& {
        return b.move(x - 150, 460).line(x - 150, 232).curve(x - 150, 46, x + 150, 46, x + 150, 232)
            .line(x + 150, 460).close();
    };
    b.move(x - 218, 470).line(x - 218, 226).curve(x - 218, -38, x + 218, -38, x + 218, 226).line(x + 218, 470).close()
        .fillSlanted({{0, lighter(stone, 0.35)}, {0.45, stone}, {1, shaded(stone, 0.6)}}, true);
    b.outline(palette::ink, 5);
    // Thirteen joints, 15 degrees apart, run from an inner to an outer ellipse around (x, 226).
    // Joint 0 is level on the left, from x - 150 to x - 216; joint 6 is upright, from y 90 to y
    // 30.
    for (int joint = 0; joint < 13; ++joint) { // the stones of the arch
        const double angle = M_PI + joint * M_PI / 12;
        b.move(x + std::cos(angle) * 150, 226 + std::sin(angle) * 136)
            .line(x + std::cos(angle) * 216, 226 + std::sin(angle) * 196);
    }
    for (const double y : {290.0, 350.0, 410.0})
        b.move(x - 216, y).line(x - 150, y).move(x + 150, y).line(x + 216, y);
    // Strokes the joints of the arch and those of the sides together, since both loops only add to
    // the path.
    b.outline(shaded(stone, 0.6).alpha(0.8), 4);
    opening().outline(palette::ink, 22);
    opening().outline(gold, 12);
    opening().outline(Colour(0xffe6a6), 3);
    // The outlines straddle the edge of the opening, so this cut removes their inner halves. Of
    // the widths 22 and 12, 11 of dark and 6 of gold remain outside. The thin outline that follows
    // gives the cut a clean dark edge.
    b.erase([&] { opening().fill({0, 0, 0}); });
    opening().outline(palette::ink, 5);
    // This must come after the cut: the pillar bases reach in to 188 - 40 = 148 from the middle,
    // while the opening is 150 wide on each side, so a later cut would nick them.
    for (const double side : {-1.0, 1.0}) { // pillars in front of the gate, with fire on them
        const double px = x + side * 188;
        solid(b, block(px - 30, 262, 60, 212, 5), lighter(stone, 0.1), 4.6, 8);
        solid(b, block(px - 38, 250, 76, 24, 6), lighter(stone, 0.2), 4.6, 5);
        solid(b, block(px - 40, 456, 80, 34, 6), lighter(stone, 0.06), 4.6, 7);
        // The shift is 50 times the scale, 20 for 0.4 here and 29 for 0.58 on the keystone, so the
        // emblem's x of 50 falls on the centre line. Change both together.
        b.drawTransformed(px - 20, 330, 0.4, [&] { emblem(b, "blades"); });
        flame(b, px, 252, 44);
    }
    solid(b, block(x - 176, 466, 352, 26, 6), lighter(stone, 0.16), 4.6, 6); // the sill
    // The keystone.
    solid(b, [x](Brush& p) { p.polygon({{x - 40, 2}, {x + 40, 2}, {x + 30, 92}, {x - 30, 92}}); }, gold, 5, 7);
    b.drawTransformed(x - 29, 16, 0.58, [&] { emblem(b, "skull"); });
}

// Paints the rocky hall with the gates to the guild's two raids.
void raidHall(Brush& b, const Box& box)
{
    const double w = box.width, h = box.height;
    b.rectangle(0, 0, w, h)
        .fillDown({{0, Colour(0x16142e)}, {0.5, Colour(0x3a2f5e)}, {0.78, Colour(0x5a4678)}, {1, Colour(0x1c1634)}});
    for (int i = 0; i < 46; ++i)
        b.roundedRectangle(stableRandom(i) * w - 60, stableRandom(i + 60) * h * 0.74, 80 + stableRandom(i + 3) * 60,
             40 + stableRandom(i + 9) * 24, 12)
            .fill(Colour(i % 2 ? 0x7a6aa0 : 0x100c26, 0.16));
    // The two glows mark the sides of the raids, at x 345.6 and 934.4 in a hall 1280 wide. The
    // gate is a picture of its own and is not painted here.
    b.halo(w * 0.27, h * 0.5, 420, ember, 0.42);
    b.halo(w * 0.73, h * 0.5, 420, deep, 0.5);
    // The floor comes after the blocks of rock because some of them reach below its upper edge.
    b.rectangle(0, h * 0.74, w, h * 0.26).fillDown({{0, Colour(0x4f4070)}, {1, Colour(0x16122c)}});
    paving(b, w, h * 0.745, h, Colour(0x1a1434), 0.4);
    hangingStones(b, w, 17, 96, Colour(0x3a3060));
}

// --- the maps; they are 1600 x 720, and only wide screens show their sides ---

// Paints a round terrace of the fortress: its upper side, and the wall below.
void terrace(Brush& b, double x, double y, double wide, double high, double walls, Colour top)
{
    // A curve with its control points 1.33 times `high` down sinks 0.75 x 1.33, or almost exactly
    // 1 times `high`. The foot of the wall thus follows the front of the ellipse painted on top
    // later, which also hides the wall's straight upper edge.
    b.move(x - wide, y).line(x - wide, y + walls)
        .curve(x - wide, y + walls + high * 1.33, x + wide, y + walls + high * 1.33, x + wide, y + walls)
        .line(x + wide, y).close()
        .fillAcross({{0, lighter(soot, 0.2)}, {0.4, soot}, {1, shaded(soot, 0.65)}}, true);
    b.outline(palette::ink, 5);
    for (int i = 1; i < 24; ++i) { // glowing cracks
        // The angles run along the front rim from left to right; i = 12 is the middle, at (x, y +
        // high).
        const double angle = i * M_PI / 24, px = x - std::cos(angle) * wide, py = y + std::sin(angle) * high;
        // Adding the width to the seed gives terraces of different widths different cracks.
        if (stableRandom(i + int(wide)) > 0.45)
            b.move(px, py + 14).line(px + 7, py + walls * 0.4).line(px - 4, py + walls * 0.62)
                .line(px + 3, py + walls * 0.92);
    }
    b.outline(ember, 3.4);
    b.ellipse(x, y, wide, high).fillSlanted({{0, lighter(top, 0.25)}, {0.5, top}, {1, shaded(top, 0.45)}}, true);
    b.outline(palette::ink, 5);
    for (int i = 0; i < 34; ++i) { // battlements along the front
        const double angle = (i + 0.5) * M_PI / 34, px = x - std::cos(angle) * (wide - 5);
        const double py = y + std::sin(angle) * (high - 3);
        // Only odd steps get a battlement, which makes 17 with gaps between them. Their width
        // grows with the terrace, but their height stays 19.
        if (i % 2)
            b.roundedRectangle(px - wide * 0.024, py - 13, wide * 0.048, 19, 3).shade(lighter(soot, 0.16), 3);
    }
}

// Paints a stair of seven slabs from (x, y) to (toX, toY). The slabs shrink to 0.76 of `wide` at
// the far end, so a width of 74 ends at 56.2.
void steps(Brush& b, double x, double y, double toX, double toY, double wide)
{
    constexpr int count = 7;
    for (int i = 0; i < count; ++i) {
        // Dividing by count - 1 puts the last slab exactly on the target; `count` must therefore
        // stay above 1.
        const double t = double(i) / (count - 1), s = wide * (1 - 0.24 * t);
        b.roundedRectangle(x + (toX - x) * t - s / 2, y + (toY - y) * t - 6, s, 15, 3).shade(Colour(0xb0a0a8), 3);
    }
}

// Paints the whole map of the fortress. Apart from the middle and the backgrounds, most
// coordinates are fixed for 1600 x 720, so terraces, stairs and torches have to be moved together.
void emberMap(Brush& b, const Box& box)
{
    const double w = box.width, h = box.height, x = w / 2;
    b.rectangle(0, 0, w, h)
        .fillDown({{0, Colour(0x2c1838)}, {0.24, Colour(0x8a3048)}, {0.42, Colour(0xe0703c)}, {0.5, Colour(0xb8443a)},
            {1, Colour(0x4a1c30)}});
    for (int i = 0; i < 14; ++i)
        b.polygon({{i * 130.0 - 110, 330}, {i * 130.0 - 20, 130 + 90 * stableRandom(i)}, {i * 130.0 + 110, 330}})
            .fill(Colour(0x6a2840, 0.75));
    // A lake of fire around the fortress.
    b.rectangle(0, 300, w, h - 300).fillDown({{0, Colour(0xff8a3a)}, {0.3, Colour(0xe0502a)}, {1, Colour(0x9a2a2a)}});
    for (int i = 0; i < 60; ++i)
        b.ellipse(stableRandom(i) * w, 320 + stableRandom(i + 70) * 400, 30 + stableRandom(i + 7) * 70,
             5 + stableRandom(i + 8) * 9)
            .fill(i % 3 ? Colour(0xffc050, 0.5) : Colour(0x7a2028, 0.5));
    // Rocks alternate between the two sides and are placed within 200 of the edge, for random
    // values from 0 to 1, which leaves the middle to the fortress.
    for (int i = 0; i < 16; ++i) {
        const double rx = i % 2 ? stableRandom(i) * 200 : w - stableRandom(i) * 200;
        const double ry = 380 + stableRandom(i + 20) * 330;
        rock(b, rx, ry, 70 + stableRandom(i + 4) * 60, 40 + stableRandom(i + 5) * 40, soot, i);
    }
    b.ellipse(x, 520, 650, 214).fill(Colour(0x5a1a24, 0.6));
    // Terraces go from the lowest to the highest, each covering the back of the one below. A stair
    // follows the terrace it climbs to, because it lies across that terrace's wall.
    terrace(b, x, 455, 600, 190, 62, Colour(0x9a7478));
    terrace(b, x, 350, 400, 120, 82, Colour(0xa87c7a));
    steps(b, 1176, 506, 1102, 410, 74);
    terrace(b, x, 235, 206, 64, 82, Colour(0xb88a80));
    steps(b, 628, 356, 682, 272, 64);
    keep(b, x, 214, 0.74);
    for (const auto& [fx, fy] : {Point{360, 402}, {1240, 478}, {560, 300}, {1040, 300}, {800, 652}, {246, 520}})
        torch(b, fx, fy, 30, ember);
    sparks(b, {0, 40, w, h - 60}, 11, 46, ember);
    // Darkens the top and bottom fifth over everything, sparks included. Between y 144 and 576 the
    // layer is fully transparent.
    b.rectangle(0, 0, w, h)
        .fillDown({{0, {0.08, 0.03, 0.14, 0.6}}, {0.2, {0.08, 0.03, 0.14, 0}}, {0.8, {0.08, 0.03, 0.14, 0}},
            {1, {0.08, 0.03, 0.14, 0.66}}});
}

// Paints the whole map of the cave. The shore is not a shape of its own: it is what remains of the
// pale rock after the lake is painted over it.
void bellMap(Brush& b, const Box& box)
{
    const double w = box.width, h = box.height, x = w / 2;
    b.rectangle(0, 0, w, h)
        .fillDown({{0, Colour(0x0c1230)}, {0.3, Colour(0x1c4a6a)}, {0.6, Colour(0x2f6f80)}, {1, Colour(0x12283e)}});
    for (int i = 0; i < 50; ++i)
        b.ellipse(stableRandom(i) * w, stableRandom(i + 60) * h, 50 + stableRandom(i + 3) * 110,
             18 + stableRandom(i + 9) * 26)
            .fill(Colour(i % 2 ? 0x7ac0c8 : 0x0a1630, 0.12));
    // The shore of the cave's lake is a ring of pale rock. The path through the raid runs on it.
    b.ellipse(x, 440, 640, 250).fill(Colour(0x0a1a30, 0.6));
    b.ellipse(x, 424, 626, 240)
        .fillSlanted({{0, Colour(0x9ac0c0)}, {0.5, Colour(0x5f8a98)}, {1, Colour(0x2f4a66)}}, true);
    b.outline(palette::ink, 5);
    // Flecks may reach inside the shore, since the lake painted next covers those parts.
    for (int i = 0; i < 70; ++i) {
        const double angle = stableRandom(i) * 2 * M_PI, reach = 0.78 + stableRandom(i + 5) * 0.2;
        b.ellipse(x + std::cos(angle) * 626 * reach, 424 + std::sin(angle) * 240 * reach, 10 + stableRandom(i + 2) * 24,
             4 + stableRandom(i + 3) * 7)
            .fill(i % 2 ? Colour(0xe0fff8, 0.2) : Colour(0x16304a, 0.25));
    }
    // The lake's centre is 26 higher than the rock's, so the shore is 58 deep at the back and 110
    // at the front.
    b.ellipse(x, 398, 460, 156).fillDown({{0, Colour(0x5ad8cc)}, {0.5, Colour(0x2a90a4)}, {1, Colour(0x164a74)}}, true);
    b.outline(palette::ink, 5);
    for (int ring = 0; ring < 5; ++ring)
        b.ellipse(x, 402, 190 + ring * 56, 62 + ring * 20).outline(Colour(0xc8fff4, 0.5 - ring * 0.08), 3);
    for (const double at : {0.4, 0.5, 0.6}) // the only daylight in the cave
        b.polygon({{w * at - 16, 0}, {w * at + 16, 0}, {w * (at + 0.06), 420}, {w * (at - 0.06), 420}})
            .fillDown({{0, Colour(0xc8fff4, 0.36)}, {1, Colour(0xc8fff4, 0)}});
    // The stair comes after the lake, to cross the water, and before the island, which covers its
    // last slab.
    steps(b, 1230, 330, 964, 388, 70);
    b.ellipse(x, 424, 150, 48).fillSlanted({{0, Colour(0xb8d8d0)}, {1, Colour(0x4a7488)}}, true);
    b.outline(palette::ink, 5);
    b.halo(x, 250, 200, Colour(0xa8fff0), 0.5);
    hangingStones(b, w, 21, 130, Colour(0x2c4a6c));
    bell(b, x, 318, 1.06);
    for (int i = 0; i < 18; ++i) {
        const double side = i % 2 ? 1 : -1, rx = x + side * (660 + stableRandom(i) * 140);
        const double ry = 250 + stableRandom(i + 20) * 460;
        rock(b, rx, ry, 80 + stableRandom(i + 4) * 70, 60 + stableRandom(i + 5) * 60, Colour(0x44688a), i);
    }
    for (const auto& [fx, fy] : {Point{340, 262}, {560, 640}, {1040, 640}, {1250, 262}}) { // mushrooms that glow
        b.halo(fx, fy - 20, 54, Colour(0x7affe0), 0.8);
        // The copies `fx = fx` and `fy = fy` are there because C++17 does not let a lambda capture
        // names from a structured binding directly.
        stroke(b, [=, fx = fx, fy = fy](Brush& p) { p.move(fx, fy).line(fx, fy - 20); }, Colour(0xd8f0e0), 7, 3);
        b.move(fx - 22, fy - 16).curve(fx - 18, fy - 46, fx + 18, fy - 46, fx + 22, fy - 16).close()
            .shadeRounded(Colour(0x52d8c0), 4, 4);
    }
    sparks(b, {0, 60, w, h - 100}, 70, 34, Colour(0x8affe8));
    b.rectangle(0, 0, w, h)
        .fillDown({{0, {0.02, 0.04, 0.14, 0.6}}, {0.2, {0.02, 0.04, 0.14, 0}}, {0.8, {0.02, 0.04, 0.14, 0}},
            {1, {0.02, 0.04, 0.14, 0.66}}});
}

// Paints the frame behind a boss's head on the map of a raid. Lesser bosses have iron horns, great ones have gold and
// fire.
void bossSeat(Brush& b, const Box& box, bool great)
{
    const double x = box.width / 2, y = box.height / 2;
    if (great)
        b.halo(x, y, x, ember, 0.9);
    // The horn is described once, and a horizontal scale of -1 mirrors it to the left. The plate
    // painted afterwards covers both roots.
    for (const double side : {-1.0, 1.0})
        b.drawTransformed(x, y, side, 1, 0, [&] {
            b.move(34, -40).curve(52, -56, 62, -70, 58, -88 + (great ? 0 : 14)).curve(78, -66, 74, -34, 52, -18).close()
                .shadeRounded(great ? gold : Colour(0xb0a8c0), 4, 5);
        });
    b.roundedRectangle(x - 60, y - 54, 120, 116, 22).shadeRounded(great ? Colour(0xc8862e) : Colour(0x6a6684), 4.6, 7);
    b.ellipse(x, y + 60, 13, 13).shadeRounded(great ? ember : Colour(0x8a86a8), 4, 3);
}

// Paints the stamp for raids that the guild has won.
void clearedStamp(Brush& b, const Box& box)
{
    // Turned by 0.2, the 176 x 68 plate needs at most about 186 x 102, so it still fits the 200 x
    // 120 picture with its outline.
    b.drawTransformed(box.width / 2, box.height / 2, 1, 1, -0.2, [&] {
        b.roundedRectangle(-88, -34, 176, 68, 12).fill(Colour(0x1c3a2a, 0.75), true);
        b.outline(Colour(0x8af07a), 6);
        b.roundedRectangle(-78, -24, 156, 48, 7).outline(Colour(0x8af07a), 2.4);
        b.text(0, 16, 42, "已通关", 0.5).fill(Colour(0xb8ff9a));
    });
}

// Paints small headings for rewards: those for the first victory, for every victory, and for the last blow.
void rewardWord(Brush& b, const Box& box, std::string_view words, Colour colour)
{
    // The ends fade to the same colour with no opacity, so the ribbon has no visible edge and its
    // hue does not shift.
    b.roundedRectangle(4, 8, box.width - 8, box.height - 16, 10)
        .fillAcross({{0, colour.alpha(0)}, {0.2, colour.alpha(0.85)}, {0.8, colour.alpha(0.85)}, {1, colour.alpha(0)}});
    b.label(box.width / 2, box.height / 2 + 10, 28, words, Colour(0xffe9b8), 0.5, 5);
}

} // namespace

PicturePainters raidPictures()
{
    // The table is static, so a result that merely refers to it stays valid after the return. The
    // map entry tests for 1 just as viewThroughDoor does; keep both alike, or a gate would show
    // another raid than its map.
    static constexpr PicturePainter all[] = {
        {"ui/union/guilddungeonsmap_", 340, 420, [](Brush& b, const Box& box, const PictureRequest& request) { doorway(b, box, request.number); }},
        {"ui/union/raid-beyond-", 440, 544, [](Brush& b, const Box& box, const PictureRequest& request) { viewThroughDoor(b, box, request.number); }},
        {"ui/union/raid-gate", 540, 520, painterFrom<gate>},
        {"ui/union/raid-hall", 1280, 720, painterFrom<raidHall>},
        {"ui/union/raid-map-", 1600, 720, [](Brush& b, const Box& box, const PictureRequest& request) { request.number == 1 ? emberMap(b, box) : bellMap(b, box); }},
        {"ui/union/raid-cleared", 200, 120, painterFrom<clearedStamp>},
        {"ui/union/stjl", 200, 48, [](Brush& b, const Box& box, const PictureRequest&) { rewardWord(b, box, "首通奖励", Colour(0xa8572a)); }},
        {"ui/union/tgjl", 200, 48, [](Brush& b, const Box& box, const PictureRequest&) { rewardWord(b, box, "通关奖励", Colour(0x2f6a8a)); }},
        {"ui/union/jsjl", 200, 48, [](Brush& b, const Box& box, const PictureRequest&) { rewardWord(b, box, "击杀奖励", Colour(0x9a2f3a)); }},
        {"ui/union/112", 160, 190, [](Brush& b, const Box& box, const PictureRequest&) { bossSeat(b, box, false); }},
        {"ui/union/113", 160, 190, [](Brush& b, const Box& box, const PictureRequest&) { bossSeat(b, box, true); }},
    };
    return all;
}

} // namespace standin
