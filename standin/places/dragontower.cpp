/*
 * Builds the dragon temple's pictures from vector shapes, and ends in a table that pairs picture
 * names with a size and a painter. Later shapes cover earlier ones, so the order of calls decides
 * what lies in front. The tower picture depends on this most: the bends and the neck come first,
 * then the wall that hides their ends, then the coils across its front, and the head last. Some
 * painters are shared: the coil also serves as the tail on the gold, and the lit door appears
 * again on the sign for starting over. Scattered details use fixed seeds with a loop index.
 */
#include "standin/controls/controls.h"
#include "standin/pictures.h"
#include "standin/places/places.h"
#include "standin/things/items.h"

#include <cmath>

// Paints the dragon temple: a tower around which a sleeping dragon lies.

namespace standin {

using namespace material;

namespace {

// These colours are shared between pictures. A new `hide` changes the body, neck and head at the
// tower, the tail on the gold and the eye behind the stair window together. `stone` colours the
// tower as well as the door frames and the stairs.
constexpr Colour hide{0x2f8f86}, belly{0xf0d8a0}, fin{0xe87a4a}, stone{0x8a90b8};

// Paints the night sky high above the clouds.
void towerSky(Brush& b)
{
    b.rectangle(0, 0, 1280, 720)
        .fillDown({{0, Colour(0x12153c)}, {0.5, Colour(0x2f3f80)}, {0.8, Colour(0x7a6ab0)}, {1, Colour(0xd89ab0)}});
    for (int i = 0; i < 80; ++i)
        b.ellipse(stableRandom(101, i) * 1280, stableRandom(102, i) * 430, 1.6, 1.6).fill({1, 1, 1, 0.75});
    b.halo(180, 130, 210, Colour(0xd8e4ff), 0.6);
    b.ellipse(180, 130, 62, 62).fillSlanted({{0, Colour(0xfffbe8)}, {1, Colour(0xc8c8e8)}});
    // Craters. They need no clipping, because they lie well inside the moon's radius of 62: the
    // one at (204, 148) is 30 from the moon's centre and 16 in radius, so it reaches 46.
    for (const auto& [x, y, r] : {std::tuple{160.0, 112.0, 12.0}, {204.0, 148.0, 16.0}, {176.0, 164.0, 8.0}})
        b.ellipse(x, y, r, r).fill(Colour(0xa8a8d0, 0.5));
    // Each peak is 270 wide but the step is 220, so neighbours overlap by 50 at the foot. The
    // first spans -150 to 120 and the last ends at 1440, which leaves no gap at either edge.
    for (int i = 0; i < 7; ++i) // peaks that reach through the clouds
        b.polygon({{i * 220.0 - 150, 720}, {i * 220.0 - 30, 470 + stableRandom(103, i) * 90}, {i * 220.0 + 120, 720}})
            .fillDown({{0, Colour(0x8a86c0)}, {1, Colour(0x5a5aa0)}});
    // Three banks of cloud, from back to front. Each lies 56 lower than the one before, covers its
    // lower part and is mixed with more white: 0, 0.3 and 0.6. The row is added to the seeds, so
    // the banks don't repeat one another.
    for (int row = 0; row < 3; ++row)
        for (int i = 0; i < 11; ++i) {
            const double r = 80 + stableRandom(104 + row, i) * 60;
            b.ellipse((i + stableRandom(107 + row, i)) * 128 - 60, 600 + row * 56, r, r * 0.46)
                .fillDown({{0, mixed(Colour(0xb8a8e0), {1, 1, 1}, row * 0.3)}, {1, Colour(0x8a78c0)}});
        }
}

// Paints a part of the dragon's body in front of the tower: scales at the top, plates at the bottom, and fins along the
// back.
void coil(Brush& b, Point from, Point to, double sag, double thick)
{
    // A point on the body for t from 0 to 1: a straight line plus a parabola that is zero at both
    // ends and equals `sag` in the middle. From y 592 to 556 with a sag of 8, the middle is at 574
    // + 8 = 582. A negative sag lifts the middle instead, because y grows downwards.
    const auto along = [=](double t) {
        return Point{from.first + (to.first - from.first) * t,
            from.second + (to.second - from.second) * t + sag * 4 * t * (1 - t)};
    };
    // Puts the body's curve into the brush as 24 straight pieces, moved down by `shift`. It paints
    // nothing itself; the caller has to finish it with an outline. The shift is vertical, not at
    // right angles to the curve, so the stripes keep their width only while the body lies fairly
    // flat.
    const auto line = [&](double shift) -> Brush& {
        b.move(along(0).first, along(0).second + shift);
        for (int i = 1; i <= 24; ++i)
            b.line(along(i / 24.0).first, along(i / 24.0).second + shift);
        return b;
    };
    // The fins come before the body, so that the body covers their feet. With a thickness of 40 a
    // fin stands 16.8 above the middle line and its tip is at 40.8, while the body with its ink
    // reaches about 25. The range leaves both ends of the coil without a fin.
    for (int i = 1; i < 9; ++i) {
        const auto [x, y] = along(i / 9.0);
        b.polygon({{x - 15, y - thick * 0.42}, {x + 4, y - thick * 0.42 - 24}, {x + 15, y - thick * 0.42}})
            .shadeRounded(fin, 3.4, 3);
    }
    // Four strokes along the same curve, from wide to narrow: ink, hide, belly and a light stripe
    // on the back. The ink is 10 wider than the hide, which leaves a rim of 5 on both sides.
    // Another order would bury the narrow stripes.
    line(0).outline(palette::ink, thick + 10);
    line(0).outline(hide, thick);
    line(thick * 0.3).outline(belly, thick * 0.32);
    line(-thick * 0.34).outline(lighter(hide, 0.35), thick * 0.14);
    // The short lines run from 0.14 to 0.46 of the thickness below the middle. This is exactly the
    // belly stripe, which is centred on 0.3 and 0.32 wide, so a change to the stripe needs the
    // same change here.
    for (int i = 1; i < 22; ++i) {
        const auto [x, y] = along(i / 22.0);
        b.move(x, y + thick * 0.14).line(x - 3, y + thick * 0.46).outline(shaded(belly, 0.4), 2.4);
        // Scales appear at odd steps only, which gives them half the density of the belly plates.
        if (i % 2)
            b.move(x - 8, y - thick * 0.1)
                .curve(x - 4, y + thick * 0.06, x + 4, y + thick * 0.06, x + 8, y - thick * 0.1)
                .outline(shaded(hide, 0.4), 2.6);
    }
}

// Paints the dragon's sleeping head, which lies on a balcony.
void sleepingHead(Brush& b, double x, double y)
{
    // Coordinates from here on are relative to the point that the caller passes, so the whole head
    // moves with it.
    b.drawTransformed(x, y, 1, [&] {
        // The two horns are painted before the skull, which covers their roots. A `lift` of 1
        // moves the second horn right and up, and it overlaps the first.
        for (const double lift : {0.0, 1.0})
            b.move(-40 + lift * 26, -62 - lift * 8)
                .curve(-70 + lift * 24, -96, -112 + lift * 22, -108 - lift * 10, -128 + lift * 26, -84 - lift * 34)
                .curve(-104 + lift * 20, -86 - lift * 12, -76 + lift * 20, -66, -62 + lift * 24, -42 - lift * 8).close()
                .shadeRounded(Colour(0xf5e6c4), 4, 5);
        for (int i = 0; i < 3; ++i)
            b.polygon({{-66.0 - i * 8, -46.0 + i * 22}, {-112.0 - i * 2, -44.0 + i * 26},
                    {-64.0 - i * 6, -20.0 + i * 20}})
                .shadeRounded(fin, 3.6, 4);
        b.move(-72, -20).curve(-78, -76, -20, -92, 24, -78).curve(60, -70, 118, -58, 140, -36)
            .curve(150, -20, 146, 4, 126, 8).line(-30, 14).curve(-60, 12, -72, 4, -72, -20).close()
            .shadeRounded(hide, 5, 11);
        // The lower jaw comes after the skull, because its pale shape has to cover the skull's
        // lower edge. The teeth follow later and hang over the jaw.
        b.move(-34, 12).curve(20, -4, 80, -2, 134, 4).curve(132, 20, 110, 26, 80, 26).line(-10, 26)
            .curve(-26, 26, -34, 20, -34, 12).close().shadeRounded(belly, 4, 6);
        b.ellipse(124, -32, 7, 5).fill(palette::ink), b.ellipse(104, -40, 6, 4).fill(shaded(hide, 0.5));
        b.move(-10, -38).curve(4, -24, 30, -24, 42, -40).outline(palette::ink, 6); // the closed eye
        // The comparison counts as 0 or 1, so the outer lashes start at y -31 and the middle one
        // at -29. This follows the eyelid, which is lowest in the middle. The tips are 16 apart
        // and the roots 13, so the lashes spread.
        for (int lash = 0; lash < 3; ++lash)
            b.move(4 + lash * 13, -29 + (lash != 1) * -2).line(2 + lash * 16, -20).outline(palette::ink, 3.4);
        b.move(-18, -56).curve(6, -66, 34, -62, 52, -52).outline(shaded(hide, 0.45), 8);
        for (const double tooth : {40.0, 70.0, 104.0})
            b.polygon({{tooth, 2}, {tooth + 12, 3}, {tooth + 6, 15}}).shadeRounded({1, 1, 0.94}, 2.6, 2);
        // Breath.
        for (const auto& [px, py, r] : {std::tuple{162.0, -44.0, 13.0}, {184.0, -66.0, 18.0}, {208.0, -96.0, 24.0}})
            b.halo(px, py, r * 1.5, Colour(0xf0f4ff), 0.8);
    });
}

// Paints the part of the dragon's body that bends around the edge of the tower and continues behind it. `side` is -1
// for the left edge, 1 for the right one.
void bend(Brush& b, double x, double y, double side, double thick)
{
    // The path starts and ends inside the tower's edge, where the wall painted later hides both
    // ends. `out` moves the lower end and the bulge but not the upper end, so the belly stripe
    // narrows towards the back. The control points are 52 outside the edge, yet the curve itself
    // gets only about 31 beyond it.
    const auto line = [&](double out) -> Brush& {
        return b.move(x - side * 24, y + out)
            .curve(x + side * (52 + out), y + out, x + side * (52 + out), y - 54, x - side * 40, y - 50);
    };
    line(0).outline(palette::ink, thick + 10);
    // The right bend is mixed with more dark violet than the left one, which matches the wall's
    // shading from light at the left to dark at the right.
    line(0).outline(mixed(hide, Colour(0x2b1a4a), side > 0 ? 0.25 : 0.08), thick);
    line(thick * 0.3).outline(mixed(belly, Colour(0x2b1a4a), side > 0 ? 0.25 : 0.05), thick * 0.26);
}

// Paints the tower of the dragon temple. The picture is 760 x 720. The lowest of its five floors is at y 676, and each
// of the others is 131 higher. The doors are at x 270.
void dragonTower(Brush& b)
{
    // The wall spans x 128 to 412. Nearly everything below is placed relative to these two
    // numbers.
    constexpr double x = 270, half = 142;
    b.halo(x, 340, 268, Colour(0xffd08a), 0.4);
    // The heights 592, 556 and 330 are also the ends of the coils painted further down, and the
    // neck starts at 296, where the upper coil ends. They have to change together, or the body
    // breaks at the tower's edge.
    bend(b, x - half, 592, -1, 40), bend(b, x + half, 556, 1, 40), bend(b, x - half, 330, -1, 38);
    const auto neck = [&]() -> Brush& {
        return b.move(x + half - 20, 296).curve(x + half + 66, 290, x + half + 34, 200, x + half + 84, 184);
    };
    neck().outline(palette::ink, 52), neck().outline(hide, 42);
    // The wall goes from y -60 to 740, past the top and bottom of the picture even after the table
    // has moved it down by 50. Its upper and lower edges therefore stay out of sight. The final
    // `true` keeps the path for the ink outline that follows.
    b.rectangle(x - half, -60, half * 2, 800)
        .fillAcross(
            {{0, lighter(stone, 0.25)}, {0.3, stone}, {0.75, shaded(stone, 0.35)}, {1, shaded(stone, 0.55)}}, true);
    b.outline(palette::ink, 5);
    // About two bricks in five are painted, as lighter or darker patches on the wall. The added 20
    // keeps the random index above zero for the rows above the picture: row -2, brick 0 gives -12
    // + 20 = 8.
    for (int row = -2; row < 30; ++row)
        for (int brick = 0; brick < 6; ++brick)
            if (stableRandom(111, row * 6 + brick + 20) > 0.62) {
                const bool isLight = stableRandom(112, row * 6 + brick + 20) > 0.5;
                b.roundedRectangle(x - half + 8 + brick * 47 + row % 2 * 12, row * 25 + 4, 34, 17, 4)
                    .fill(isLight ? Colour(0xffffff, 0.13) : Colour(0x2a2050, 0.2));
            }
    // Floors run from y 676 for the lowest up to 152 for the fifth. The torches are 92 from the
    // middle, which leaves room for a door 96 wide between them.
    for (int floor = 0; floor < 5; ++floor) {
        const double y = 676 - floor * 131;
        solid(b, block(x - half - 16, y, half * 2 + 32, 18, 5), lighter(stone, 0.2), 4, 5);
        for (int tooth = 0; tooth < 9; ++tooth)
            b.rectangle(x - half - 8 + tooth * 35, y + 18, 14, 9).shadeRounded(stone, 2.6, 2);
        for (const double side : {-1.0, 1.0})
            torch(b, x + side * 92, y - 52, 20, Colour(0xffb04a));
    }
    // The coils extend 4 beyond both edges of the wall, and the clip cuts them off there, so they
    // meet the bends without visible stroke ends. They come after the floors and torches because
    // the dragon lies in front of them.
    b.rectangle(x - half, 0, half * 2, 720).drawClipped([&] {
        coil(b, {x - half - 4, 592}, {x + half + 4, 556}, 8, 40);
        coil(b, {x - half - 4, 330}, {x + half + 4, 296}, 8, 38);
    });
    // The balcony on which the dragon's head lies.
    b.polygon({{x + half, 222}, {x + half + 226, 222}, {x + half + 190, 246}, {x + half, 282}})
        .shadeRounded(shaded(stone, 0.15), 4.5, 6);
    // The slab hides the top edge of the bracket. The head comes after it, because the jaw reaches
    // y 214 and rests over the slab's upper edge at 208, and because the head has to cover the end
    // of the neck.
    solid(b, block(x + half - 4, 208, 244, 20, 5), lighter(stone, 0.2), 4, 5);
    sleepingHead(b, x + half + 96, 188);
}

// Paints the door of one floor of the dragon temple. `state` is "done", "now" for the current floor, "last" for the
// floor with the dragon's gold, or anything else for a dark floor. The picture is 96 x 104.
void towerDoor(Brush& b, std::string_view state)
{
    const bool last = state == "last", now = state == "now", done = state == "done";
    // An unknown state matches none of the three tests, so it gets the dull light here and the
    // grille below.
    const Colour light = done ? Colour(0xffc47a) : now ? Colour(0xfff0a0) : last ? Colour(0xffd050) : Colour(0x4a4a86);
    if (now)
        b.halo(48, 60, 48, Colour(0xffe08a), 1);
    b.move(12, 102).line(12, 44).curve(12, 4, 84, 4, 84, 44).line(84, 102).close()
        .shadeRounded(last ? gold : lighter(stone, 0.3), 4, 5);
    // This path serves both the glow and the outline: the `true` in the glow keeps it for the ink
    // line.
    b.move(23, 102).line(23, 48).curve(23, 17, 73, 17, 73, 48).line(73, 102).close();
    b.glow(48, 78, 62, {{0, lighter(light, 0.6)}, {0.5, light}, {1, shaded(light, 0.55)}}, true);
    b.outline(palette::ink, 3.4);
    if (last)
        b.drawTransformed(22, 46, 0.52, [&] { paintItem(b, "crown", gold, 3); });
    else if (done)
        tick(b, 48, 70, 1.3);
    else if (!now) { // a grille
        // The current floor gets no symbol and no grille. Its bright opening and the halo behind
        // the frame mark it.
        for (int bar = 0; bar < 4; ++bar)
            b.rectangle(29 + bar * 12, 26, 4, 76).fill(Colour(0x20204c));
        b.rectangle(24, 58, 48, 5).fill(Colour(0x20204c));
    }
}

// Paints one of the dragon's scales, on which the player chooses a bonus for the next floors. Its lower part is dark,
// because the bonus is described there. The picture is 250 x 340.
void dragonScale(Brush& b, std::string_view kind)
{
    const Colour c = kind == "heart" ? Colour(0xc83a4a) : kind == "wind" ? Colour(0x3f9a6a) : Colour(0xd8782a);
    b.halo(125, 160, 124, lighter(c, 0.2), 0.7);
    // Returns a function that draws the scale's path, inset by `in`, because `metal` wants a path
    // function while the other calls need the path in the brush. The inner function copies `in`,
    // since it is used after the outer call has ended. An inset of 13 moves the top from y 12 to
    // 25 and the bottom from 330 to 317.
    const auto scale = [](double in) {
        return [in](Brush& p) {
            p.move(125, 12 + in).curve(190, 34 + in, 230 - in, 70, 232 - in, 130)
                .curve(232 - in, 230, 180, 300 - in, 125, 330 - in).curve(70, 300 - in, 18 + in, 230, 18 + in, 130)
                .curve(20 + in, 70, 60, 34 + in, 125, 12 + in).close();
        };
    };
    metal(b, scale(0), gold, 6);
    scale(13)(b), b.fillDown({{0, lighter(c, 0.3)}, {0.5, c}, {1, shaded(c, 0.6)}}, true), b.outline(palette::ink, 4);
    // The outline has used up the path, so it is built again for the clip.
    scale(13)(b), b.drawClipped([&] {
        // `rib - 2.5` runs from -2.5 to 2.5, which spreads six ribs evenly around the middle. They
        // share the foot at (125, 330) and end at x 10 to 240.
        for (int rib = 0; rib < 6; ++rib)
            b.move(125, 330).curve(125 + (rib - 2.5) * 60, 240, 125 + (rib - 2.5) * 70, 120, 125 + (rib - 2.5) * 46, 10)
                .outline(lighter(c, 0.45).alpha(0.28), 4);
        b.ellipse(86, 80, 80, 44, -0.5).fill({1, 1, 1, 0.13});
        b.rectangle(0, 196, 250, 140)
            .fillDown({{0, Colour(0x180c2c, 0)}, {0.4, Colour(0x180c2c, 0.5)}, {1, Colour(0x180c2c, 0.6)}});
    });
}

// Paints the background of the shop in the dragon temple: a large amount of gold, with the dragon's tail on it.
void hoard(Brush& b)
{
    b.rectangle(0, 0, 1280, 720).fillDown({{0, Colour(0x241a44)}, {0.6, Colour(0x54386a)}, {1, Colour(0x3a2440)}});
    b.halo(640, 560, 620, Colour(0xffb04a), 0.6);
    // Three waves of gold from back to front, at y 560, 620 and 680. The mix of 0, 0.5 and 1 makes
    // the nearest one the brightest.
    for (int row = 0; row < 3; ++row) {
        const double y = 560 + row * 60;
        b.move(0, 720).line(0, y).curve(200, y - 70 + row * 20, 420, y + 30, 640, y - 20)
            .curve(900, y - 70, 1060, y + 40, 1280, y - 50 + row * 16).line(1280, 720).close()
            .fillDown({{0, mixed(Colour(0xb8783a), Colour(0xf0b840), row * 0.5)}, {1, Colour(0x8a5030)}});
        for (int i = 0; i < 90; ++i)
            b.ellipse(stableRandom(121 + row, i) * 1280, y + 10 + stableRandom(124 + row, i) * 70, 9, 4.5)
                .fill(i % 3 ? Colour(0xffe08a, 0.75) : Colour(0x8a5030, 0.5));
    }
    // The tail enters from beyond the left edge, so its start is not seen. The negative sag arches
    // it upwards: its middle is at 655 - 40 = 615.
    coil(b, {-60, 620}, {470, 690}, -40, 62);
}

// Paints the inside of the dragon temple: winding stairs and windows. The dragon's eye is behind one of the windows.
void stairs(Brush& b)
{
    b.rectangle(0, 0, 1280, 720).fillAcross({{0, Colour(0x2c2c5c)}, {0.45, Colour(0x6a6aa4)}, {1, Colour(0x24244c)}});
    for (int row = 0; row < 15; ++row)
        for (int brick = 0; brick < 11; ++brick)
            if (stableRandom(131, row * 11 + brick) > 0.5)
                b.roundedRectangle(brick * 122 - row % 2 * 60.0, row * 50, 112, 42, 8)
                    .fill(stableRandom(132, row * 11 + brick) > 0.5 ? Colour(0xffffff, 0.07) : Colour(0x14143c, 0.2));
    // Paints a window and, clipped to its opening, whatever `outside` paints. That function works
    // in the window's own coordinates: x -110 to 110, the top of the arch at 0 and the sill at
    // 230. With a scale of 1.25 and a top of 96, the sill ends up at y 383.5.
    const auto window = [&](double x, double top, double s, const std::function<void()>& outside) {
        b.drawTransformed(x, top, s, [&] {
            const auto hole = [&](double out) -> Brush& {
                return b.move(-110 - out, 230 + out).line(-110 - out, 90)
                    .curve(-110 - out, -30 - out, 110 + out, -30 - out, 110 + out, 90)
                    .line(110 + out, 230 + out).close();
            };
            hole(18).shadeRounded(lighter(stone, 0.2), 5, 8);
            hole(0).fillDown({{0, Colour(0x1a1c4c)}, {1, Colour(0x5a5aa8)}}, true), b.outline(palette::ink, 5);
            hole(0).drawClipped(outside);
        });
    };
    window(360, 96, 1.25, [&] { // the dragon's closed eye, which is larger than a person
        // Larger than the opening on every side, so none of the window's night sky shows through
        // behind the dragon.
        b.rectangle(-120, -60, 240, 300).fillDown({{0, lighter(hide, 0.15)}, {1, shaded(hide, 0.35)}});
        for (int row = 0; row < 7; ++row)
            for (int scale = 0; scale < 7; ++scale) {
                // Odd rows move by half a scale. Seven scales of 40 cover -130 to 150, or -110 to
                // 170 when moved, so both kinds of row fill the opening.
                const int left = -130 + scale * 40 + row % 2 * 20, top = -30 + row * 40;
                b.move(left, top).curve(left + 10, top + 28, left + 30, top + 28, left + 40, top)
                    .outline(shaded(hide, 0.45).alpha(0.6), 3.4);
            }
        b.move(-96, 96).curve(-60, 40, 60, 40, 96, 96).curve(60, 150, -60, 150, -96, 96).close()
            .shadeRounded(lighter(hide, 0.2), 5, 10);
        b.move(-94, 98).curve(-54, 146, 54, 146, 94, 98).outline(palette::ink, 9);
        // The roots follow the closed lid: the middle lash starts at y 134, the lowest point of
        // that curve, and the outer ones at 116.
        for (int lash = -2; lash <= 2; ++lash)
            b.move(lash * 32, 134 - std::abs(lash) * 9).line(lash * 40, 158 - std::abs(lash) * 9)
                .outline(palette::ink, 6);
        b.move(-106, 40).curve(-60, -8, 50, -12, 104, 26).outline(shaded(hide, 0.5), 15);
    });
    window(930, 20, 0.8, [&] {
        for (int i = 0; i < 14; ++i)
            b.star(-96 + stableRandom(133, i) * 190, -10 + stableRandom(134, i) * 190, 5, 0.3, 4).fill({1, 1, 0.9});
        // The second disc has the colour of the sky and covers part of the first, which leaves a
        // crescent.
        b.ellipse(36, 50, 32, 32).fill(Colour(0xfff8e0)), b.ellipse(50, 42, 28, 28).fill(Colour(0x2c2e66));
    });
    for (const auto& [x, y] : {Point{120, 330}, {640, 190}, {1150, 70}})
        torch(b, x, y, 40, Colour(0xffb04a));
    // Each step is a block that runs far past the right and bottom edges, and the next one covers
    // it from 146 further right. What stays visible is a strip per step, rising 54 at a time from
    // y 640 to 154. Painted from right to left, the first block would hide the others.
    for (int step = 0; step < 10; ++step) {
        const double x = -40 + step * 146, y = 640 - step * 54;
        b.rectangle(x, y, 1280, 720)
            .fillDown({{0, shaded(stone, 0.1)}, {0.4, shaded(stone, 0.5)}, {1, Colour(0x1c1c40)}}, true),
            b.outline(palette::ink, 5);
        b.polygon({{x - 8, y}, {x + 24, y - 26}, {x + 176, y - 26}, {x + 146, y}})
            .shadeRounded(lighter(stone, 0.3), 4, 5);
    }
    // Darkens the edges of the finished picture, so it has to stay last.
    b.rectangle(0, 0, 1280, 720)
        .glow(600, 330, 760, {{0, {0, 0, 0, 0}}, {0.6, {0, 0, 0, 0.05}}, {1, {0.03, 0.02, 0.1, 0.75}}});
}

// Paints the sign for skipping floors of the dragon temple that the player has beaten before. With `again`, it paints
// the sign for starting again on the lowest floor.
void jumpSign(Brush& b, bool again)
{
    if (again) {
        // Two arrows that chase each other: the second pass turns the first by half a circle. The
        // arc covers 2.3 of the 3.14 radians available, which leaves a gap between them. The
        // arrowhead sits at angle 0.25, just before the arc's start at 0.3.
        for (const double half : {0.0, M_PI})
            b.drawTransformed(60, 60, 1, 1, half, [&] {
                stroke(b, [](Brush& p) { p.arc(0, 0, 42, 0.3, 2.6); }, Colour(0x5ab0f0), 11, 4);
                b.drawTransformed(42 * std::cos(0.25), 42 * std::sin(0.25), 1, 1, -0.1,
                    [&] { b.polygon({{-17, 7}, {17, 7}, {0, -19}}).shadeRounded(Colour(0x5ab0f0), 4, 3); });
            });
        // Returns here, so the lines and boots below belong to the other sign only.
        return b.drawTransformed(36, 32, 0.5, [&] { towerDoor(b, "now"); });
    }
    for (int line = 0; line < 3; ++line)
        stroke(b, [line](Brush& p) { p.move(6 + line * 5, 44 + line * 22).line(34 + line * 3, 44 + line * 22); },
            Colour(0xdce8ff), 7, 3);
    b.drawTransformed(26, 14, 0.92, [&] { paintItem(b, "boots", Colour(0xf0b040), 4); });
}

// Paints the dragon's coin: red gold with a claw.
void dragonCoin(Brush& b, const Box& box)
{
    drawCentred(b, box, [&] {
        metal(b, disc(0, 0, 45, 45), Colour(0xe8783a), 5);
        b.ellipse(0, 0, 33, 33).fillDown({{0, Colour(0xc8402f)}, {1, Colour(0x7a2030)}}, true),
            b.outline(palette::ink, 3);
        // Three claw marks, 15 apart at the foot and 13 apart at the tips, so they draw together
        // slightly towards the top.
        for (int claw = -1; claw <= 1; ++claw)
            b.move(claw * 15 - 3, 20).curve(claw * 17 - 12, 0, claw * 15 - 4, -16, claw * 13 + 9, -24)
                .curve(claw * 13 + 6, -8, claw * 15 + 6, 8, claw * 15 - 3, 20).close()
                .shadeRounded(Colour(0xffe0a0), 2.6, 2);
    });
}

} // namespace

PicturePainters dragontowerPictures()
{
    // The table is static because the caller uses it after this function has returned. Where a
    // name ends in a hyphen, the last word of the request selects the variant, such as "now" for a
    // door. The tower's picture is 770 high, not 720: its content moves down by 50, which shows
    // the part of the wall above y 0.
    static constexpr PicturePainter all[] = {
        {"ui/dragontemple/sky", 1280, 720, painterFrom<towerSky>},
        {"ui/dragontemple/tower", 760, 770, [](Brush& b, const Box&, const PictureRequest&) { b.drawTransformed(0, 50, 1, [&] { dragonTower(b); }); }},
        {"ui/dragontemple/door-", 96, 104, [](Brush& b, const Box&, const PictureRequest& request) { towerDoor(b, request.lastWord()); }},
        {"ui/dragontemple/scale-", 250, 340, [](Brush& b, const Box&, const PictureRequest& request) { dragonScale(b, request.lastWord()); }},
        {"ui/dragontemple/stairs", 1280, 720, painterFrom<stairs>},
        {"ui/dragontemple/sweep", 120, 120, [](Brush& b, const Box&, const PictureRequest&) { jumpSign(b, false); }},
        {"ui/dragontemple/reset", 120, 120, [](Brush& b, const Box&, const PictureRequest&) { jumpSign(b, true); }},
        {"currency/longbi", 64, 64, painterFrom<dragonCoin>},
        {"ui/dragontemple/hoard", 1280, 720, painterFrom<hoard>},
    };
    return all;
}

} // namespace standin
