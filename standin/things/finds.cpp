/*
 * Draws items as layered shapes, with coordinates that run from about 0 to 100, and lists them by
 * name in finds(). The painters in that list share one signature, because the table stores them as
 * ItemKind entries. None of them uses the Colour it is given, and only mote and gift look at the
 * grade. cog is a helper for gears and is not in the table. Parts are painted from back to front,
 * so joints are hidden by whatever comes next.
 */
#include "standin/things/items.h"

#include <cmath>

// Paints items that players find while travelling or buy in markets: food, gifts, parts and tools.

namespace standin {

using namespace material;

namespace {

void mushroom(Brush& b, Colour, int)
{
    solid(b, [](Brush& p) {
        p.move(38, 50).curve(40, 66, 32, 78, 34, 88)
            .curve(40, 96, 60, 96, 66, 88).curve(68, 78, 60, 66, 62, 50).close();
    }, Colour(0xf6e6c8), 3.8, 7);
    // The cap follows the stalk and hides its upper end, which starts at 50, above the cap's lower
    // edge.
    solid(b, [](Brush& p) {
        p.move(6, 50).curve(2, 22, 26, 6, 50, 6).curve(74, 6, 98, 22, 94, 50).curve(88, 60, 12, 60, 6, 50).close();
    }, Colour(0xb8703a), 3.8, 8);
    // The spots are flattened to 0.8 of their width: a radius of 8 across becomes 6.4 down.
    for (const auto& [x, y, r] : {std::array{30.0, 32.0, 8.0}, {56.0, 20.0, 6.0}, {70.0, 40.0, 8.5}, {48.0, 44.0, 4.5}})
        b.ellipse(x, y, r, r * 0.8).fill({1, 0.93, 0.8, 0.9});
}

void pepper(Brush& b, Colour, int)
{
    solid(b, [](Brush& p) {
        p.move(60, 26).curve(86, 24, 92, 48, 78, 66).curve(62, 88, 34, 96, 8, 90).curve(34, 80, 46, 66, 46, 46)
            .curve(46, 34, 50, 28, 60, 26).close();
    }, palette::red, 3.8, 8);
    b.move(58, 40).curve(62, 56, 52, 70, 40, 80).outline({1, 1, 1, 0.6}, 4);
    // The green cap goes over the top of the pepper, and the stalk after it grows out of the cap.
    solid(b, [](Brush& p) {
        p.move(46, 34).curve(48, 20, 76, 16, 84, 30).curve(76, 32, 72, 38, 66, 33).curve(60, 40, 54, 32, 46, 34)
            .close();
    }, Colour(0x4fae4a), 3.2, 4);
    stroke(b, [](Brush& p) { p.move(66, 22).curve(66, 14, 72, 8, 80, 6); }, Colour(0x4fae4a), 6, 2.8);
}

// Paints a heap of salt in a wooden bowl.
void salt(Brush& b, Colour, int)
{
    solid(b, [](Brush& p) { p.move(14, 56).curve(24, 40, 36, 20, 50, 18).curve(64, 20, 76, 40, 86, 56).close(); },
        Colour(0xeef2fa), 3.6, 7);
    for (const auto& [x, y] : {Point{40, 40}, {54, 32}, {62, 46}, {50, 50}, {32, 50}})
        b.roundedRectangle(x, y, 5, 5, 1).fill(Colour(0xb8c4dc));
    // The bowl's rim is at 54 and the heap ends at 56, so the bowl has to be painted after the
    // salt to hide its lower edge.
    solid(b, [](Brush& p) {
        p.move(6, 54).line(94, 54).curve(92, 78, 76, 92, 50, 92).curve(24, 92, 8, 78, 6, 54).close();
    }, wood, 3.8, 8);
    b.move(18, 66).curve(34, 72, 66, 72, 82, 66).outline(shaded(wood, 0.35), 2.6);
    glint(b, 58, 24, 10);
}

void fish(Brush& b, Colour, int)
{
    // The fish is drawn level around the point (0, 0) with its head to the left. The whole drawing
    // is then tilted by about 20 degrees.
    b.drawTransformed(50, 50, 1, 1, -0.35, [&] {
        const Colour scales(0x5aa8d8);
        // Tail and fin come before the body, which covers the places where they join: the tail
        // starts at x = 22 and the body ends at 30.
        solid(b, poly({{22, 0}, {48, -22}, {42, 0}, {48, 22}}), shaded(scales, 0.2), 3.6, 5);
        solid(b, [](Brush& p) { p.move(-10, -18).curve(0, -34, 14, -30, 16, -14).close(); },
            shaded(scales, 0.2), 3.2, 4);
        solid(b, [](Brush& p) { p.move(-46, 2).curve(-34, -26, 6, -26, 30, 0).curve(6, 28, -34, 26, -46, 2).close(); },
            scales, 3.8, 8);
        b.move(-22, -16).curve(-14, -6, -14, 8, -22, 16).outline(shaded(scales, 0.45), 3);
        for (const auto& [x, y] : {Point{-4, -7}, {-4, 7}, {8, 0}, {18, -1}})
            b.arc(x, y, 5, -1.2, 1.2).outline(shaded(scales, 0.4), 2.4);
        // The white of the eye keeps its path for the outline. The pupil sits one unit to the
        // left, so the fish looks ahead.
        b.ellipse(-32, -4, 5.5, 5.5).fill({1, 1, 1}, true);
        b.outline(palette::ink, 2.2);
        b.ellipse(-33, -4, 2.4, 2.4).fill(palette::ink);
    });
}

// Paints a hanging vine with leaves.
void vine(Brush& b, Colour, int)
{
    const Colour leaf(0x2f9a72);
    stroke(b, [](Brush& p) { p.move(66, 4).curve(30, 24, 74, 46, 44, 66).curve(30, 76, 36, 92, 50, 96); },
        shaded(leaf, 0.2), 5, 2.8);
    // The third number turns a leaf that is drawn pointing right from its stem. Turns of 2.5 and
    // 2.9 radians point it left, and 0.3 and 0.6 leave it on the right, so the sides alternate
    // down the vine.
    for (const auto& [x, y, turn] :
        {std::array{52.0, 22.0, 2.5}, {60.0, 40.0, 0.3}, {46.0, 62.0, 2.9}, {42.0, 82.0, 0.6}})
        b.drawTransformed(x, y, 1, 1, turn, [&] {
            solid(b, [](Brush& p) { p.move(0, 0).curve(6, -18, 24, -20, 36, -4).curve(28, 14, 8, 14, 0, 0).close(); },
                leaf, 3.2, 5);
            b.move(4, 0).line(28, -3).outline(shaded(leaf, 0.4), 2.2);
        });
}

// Paints a ball of light. `grade` % 3 selects its colour: 0 is blue for magic, 1 grey for armour, 2 red for health.
void mote(Brush& b, Colour, int grade)
{
    // The remainder lets grades go on past 2: grade 4 is grey again. It keeps the sign of the
    // grade, so the grade must not be negative.
    constexpr std::uint32_t lights[] = {0x6a9aff, 0xc8ccd8, 0xff6a6a};
    const Colour c(lights[grade % 3]);
    b.halo(50, 50, 50, c, 0.9);
    for (const auto& [x, y, r] :
        {std::array{50.0, 50.0, 24.0}, {20.0, 26.0, 9.0}, {80.0, 70.0, 11.0}, {76.0, 22.0, 7.0}}) {
        glass(b, disc(x, y, r, r), c, r > 20 ? 3.8 : 3);
        // The highlight moves and grows with the ball. For the big one, r = 24, it lies 7.2 to the
        // left of the centre and 8.4 above it.
        b.ellipse(x - r * 0.3, y - r * 0.35, r * 0.3, r * 0.22, -0.6).fill({1, 1, 1, 0.9});
    }
    b.star(50, 50, 13, 0.35, 4).fill({1, 1, 1, 0.95});
}

// Paints a gear wheel with eight teeth of outer radius r around (x, y).
void cog(Brush& b, double x, double y, double r, Colour c)
{
    b.drawTransformed(x, y, 1, [&] {
        metal(b, [=](Brush& p) {
            constexpr int teeth = 8;
            // Four corners per tooth make 32 points, M_PI / 16 apart, which is one full turn.
            for (int at = 0; at < teeth * 4; ++at) {
                // Two corners lie on the outer radius and the next two at 0.76 of it, which gives
                // a tooth and then a gap. With r = 35 the gaps are at 26.6.
                const double turn = (at + 0.5) * M_PI / (teeth * 2), far = at % 4 < 2 ? r : r * 0.76;
                // The first corner has to start the path with move(); the others continue it.
                at == 0 ? p.move(std::cos(turn) * far, std::sin(turn) * far)
                        : p.line(std::cos(turn) * far, std::sin(turn) * far);
            }
            p.close();
        }, c, 3.6);
        b.ellipse(0, 0, r * 0.34, r * 0.34).fill(Colour(0x2c2a45), true);
        b.outline(palette::ink, 3);
    });
}

void gears(Brush& b, Colour, int)
{
    // The centres are about 42 apart but the radii add up to 61, so the wheels overlap. The small
    // one is painted first and lies behind.
    cog(b, 66, 30, 26, Colour(0xc88a4a));
    cog(b, 38, 62, 35, steel);
}

// Paints a pink bottle with a rubber ball.
void perfume(Brush& b, Colour, int)
{
    const Colour rose(0xf07ab0);
    // The tube is painted first, because its ends disappear under the rubber ball and under the
    // metal neck, which comes last.
    stroke(b, [](Brush& p) { p.move(50, 24).curve(70, 14, 78, 20, 82, 30); }, gold, 4, 2.6);
    solid(b, disc(84, 40, 11, 13), rose, 3.2, 5);
    glass(b, [](Brush& p) {
        p.move(36, 42).curve(6, 52, 10, 94, 32, 94).line(62, 94).curve(84, 94, 84, 56, 58, 42).close();
    }, rose, 3.8);
    b.move(24, 66).curve(20, 76, 24, 84, 30, 88).outline({1, 1, 1, 0.85}, 4.5);
    metal(b, block(34, 30, 26, 13, 4), gold, 3);
    metal(b, block(39, 12, 16, 19, 4), lighter(gold, 0.2), 3);
    glint(b, 62, 62, 10);
}

void doll(Brush& b, Colour, int)
{
    const Colour fur(0xd8a066);
    // Ears, arms and feet are painted in mirrored pairs before body and head, which cover their
    // inner edges. The head follows the body, so it overlaps the neck.
    for (const double s : {-1.0, 1.0}) {
        solid(b, disc(50 + s * 24, 14, 11, 11), fur, 3.4, 4);
        solid(b, disc(50 + s * 30, 64, 10, 14, s * 0.6), fur, 3.4, 4);
        solid(b, disc(50 + s * 17, 88, 13, 9), shaded(fur, 0.1), 3.4, 4);
    }
    solid(b, disc(50, 70, 25, 22), fur, 3.6, 6);
    solid(b, disc(50, 32, 31, 27), fur, 3.8, 7);
    b.ellipse(50, 42, 12, 9).fill(lighter(fur, 0.6));
    // Eyes and nose are three ellipses in one path, filled together.
    b.ellipse(38, 30, 3.6, 4.6).ellipse(62, 30, 3.6, 4.6).ellipse(50, 38, 4.4, 3).fill(palette::ink);
    solid(b, [](Brush& p) {
        p.move(50, 84).curve(28, 70, 34, 58, 44, 60).curve(48, 61, 50, 64, 50, 66).curve(50, 64, 52, 61, 56, 60)
            .curve(66, 58, 72, 70, 50, 84).close();
    }, palette::red, 2.8, 3);
}

// Paints a box with a ribbon. The best gift is red and has a heart.
void gift(Brush& b, Colour, int grade)
{
    // Even grades, including 0, give the red gift; odd ones give a purple gift with a yellow
    // ribbon and no heart.
    const bool best = grade % 2 == 0;
    const Colour c(best ? 0xe8486a : 0x9a5ae0), ribbon = best ? lighter(gold, 0.2) : Colour(0xffd25a);
    b.halo(50, 50, 48, lighter(c, 0.3), 0.5);
    solid(b, block(12, 46, 76, 48, 5), c, 3.8, 8);
    solid(b, block(6, 32, 88, 20, 5), lighter(c, 0.12), 3.8, 5);
    solid(b, block(42, 32, 16, 62, 1), ribbon, 2.8, 3);
    // The two loops of the bow are mirrored by the sign of s and meet at (50, 32), where the knot
    // painted next covers the joint.
    for (const double s : {-1.0, 1.0})
        solid(b, [=](Brush& p) {
            p.move(50, 32).curve(50 + s * 8, 4, 50 + s * 40, 0, 50 + s * 34, 20)
                .curve(50 + s * 30, 30, 50 + s * 14, 32, 50, 32).close();
        }, ribbon, 3.2, 5);
    solid(b, disc(50, 29, 8, 7), ribbon, 3, 3);
    if (best)
        solid(b, [](Brush& p) {
            p.move(50, 90).curve(26, 74, 32, 58, 44, 61).curve(48, 62, 50, 65, 50, 68)
                .curve(50, 65, 52, 62, 56, 61).curve(68, 58, 74, 74, 50, 90).close();
        }, Colour(0xfff0f4), 3, 3);
}

void shovel(Brush& b, Colour, int)
{
    // The shovel is drawn upright around its middle and then turned by 0.7 radians, about 40
    // degrees.
    b.drawTransformed(50, 50, 1, 1, 0.7, [&] {
        stroke(b, [](Brush& p) { p.move(0, 10).line(0, -44); }, wood, 8);
        stroke(b, [](Brush& p) { p.move(-14, -46).line(14, -46); }, wood, 8);
        metal(b, [](Brush& p) {
            p.move(-20, 6).line(20, 6).curve(24, 34, 12, 50, 0, 58).curve(-12, 50, -24, 34, -20, 6).close();
        }, steel, 3.8);
        b.move(0, 14).line(0, 44).outline(shaded(steel, 0.35), 3);
        // The gold socket is last, as it hides the place where the shaft, ending at 10, meets the
        // blade, starting at 6.
        metal(b, block(-7, -4, 14, 16, 3), gold, 3);
    });
}

// Paints a king's seal, which stands on the red wax that it has stamped.
void seal(Brush& b, Colour, int)
{
    solid(b, disc(50, 84, 40, 12), shaded(palette::red, 0.1), 3.6, 5);
    solid(b, block(22, 56, 56, 24, 5), Colour(0x4a8a72), 3.8, 6);
    solid(b, [](Brush& p) {
        p.move(30, 58).curve(28, 44, 38, 40, 38, 30).curve(34, 10, 66, 10, 62, 30).curve(62, 40, 72, 44, 70, 58)
            .close();
    }, Colour(0x6ab898), 3.8, 7);
    // This band, from 52 to 61, covers the seam between the handle, which ends at 58, and the
    // base, which starts at 56.
    metal(b, block(20, 52, 60, 9, 4), gold, 3);
    jewel(b, 50, 28, 8, palette::red);
}

// Paints a pot of dye that has run over.
void dye(Brush& b, Colour, int)
{
    const Colour white(0xf6f4ee);
    solid(b, [](Brush& p) { p.move(14, 34).line(86, 34).line(80, 90).curve(66, 97, 34, 97, 20, 90).close(); },
        Colour(0x8a92a8), 3.8, 8);
    solid(b, disc(50, 34, 37, 13), white, 3.6, 3);
    // The drip starts at 42, inside the white surface that reaches down to 47, so the dye seems to
    // flow over the rim.
    solid(b, [](Brush& p) {
        p.move(24, 42).curve(30, 46, 34, 46, 40, 47).curve(42, 62, 40, 72, 35, 72).curve(29, 72, 30, 60, 24, 56)
            .close();
    }, white, 3, 3);
    stroke(b, [](Brush& p) { p.move(62, 32).line(86, 4); }, wood, 6, 2.8);
}

// Paints a small sun.
void ray(Brush& b, Colour, int)
{
    b.halo(50, 50, 50, Colour(0xffe07a), 1);
    // Eight rays, 45 degrees apart, take turns at 47 and 40 units, with the long ones pointing up,
    // down, left and right. They start at 27, just outside the disc of radius 24.
    for (int at = 0; at < 8; ++at)
        b.drawTransformed(50, 50, 1, 1, at * M_PI / 4,
            [&] { solid(b, poly({{-7, -27}, {0, at % 2 ? -40.0 : -47.0}, {7, -27}}), Colour(0xffb43a), 3, 2); });
    glass(b, disc(50, 50, 24, 24), Colour(0xffc83a), 3.8);
    b.ellipse(42, 40, 7, 5, -0.6).fill({1, 1, 1, 0.95});
}

} // namespace

std::span<const ItemKind> finds()
{
    // A new item needs a painter with the same three parameters and an entry here. The table is
    // static because the returned span only refers to it.
    static constexpr ItemKind all[] = {{"mushroom", mushroom}, {"pepper", pepper}, {"salt", salt}, {"fish", fish},
        {"vine", vine}, {"mote", mote}, {"gears", gears}, {"perfume", perfume}, {"doll", doll}, {"gift", gift},
        {"shovel", shovel}, {"seal", seal}, {"dye", dye}, {"ray", ray}};
    return all;
}

} // namespace standin
