#include "standin/shine.h"
#include "standin/things/items.h"

#include <cmath>

// Paints small equipment that heroes hold in their second hand or carry in a pocket, and weapons that only a few
// classes use.

namespace standin {

using namespace material;

namespace {

void hammer(Brush& b, Colour c, int grade)
{
    b.drawTransformed(50, 52, 1, 1, 0.7, [&] {
        stroke(b, [](Brush& p) { p.move(0, 52).line(0, -10); }, wood, 9);
        metal(b, block(-33, -44, 66, 38, 5), steel, 3.8);
        solid(b, block(-9, -48, 18, 46, 3), grade > 1 ? gold : c, 3, 3);
        jewel(b, 0, -25, 7, c);
        solid(b, block(-7, 8, 14, 36, 4), c, 3, 4);
        solid(b, disc(0, 52, 7, 7), gold, 3, 2);
    });
}

void dagger(Brush& b, Colour c, int grade)
{
    b.drawTransformed(50, 50, 1, 1, 0.7, [&] {
        metal(b, [](Brush& p) { p.move(-9, 8).curve(-14, -20, -8, -44, 6, -56).curve(12, -40, 10, -16, 9, 8).close(); },
            steel, 3.6);
        b.move(0, 4).curve(-3, -16, 0, -34, 4, -44).outline({1, 1, 1, 0.7}, 2.4);
        solid(b, block(-22, 6, 44, 9, 4), gold, 3.2, 3);
        solid(b, block(-6, 15, 12, 30, 5), shaded(c, 0.2), 3.2, 4);
        jewel(b, 0, 48, grade % 3 + 6.0, c);
    });
}

void bell(Brush& b, Colour c, int)
{
    solid(b, disc(50, 12, 8, 8), c, 3, 2);
    metal(b, [](Brush& p) {
        p.move(14, 78).curve(27, 68, 23, 20, 50, 16).curve(77, 20, 73, 68, 86, 78).close();
    }, gold, 3.8);
    solid(b, [](Brush& p) {
        p.move(26, 56).curve(40, 62, 60, 62, 74, 56).line(77, 65).curve(60, 71, 40, 71, 23, 65).close();
    }, c, 2.8, 3);
    solid(b, disc(50, 85, 9, 9), shaded(gold, 0.4), 3.2, 3);
}

void lantern(Brush& b, Colour c, int)
{
    b.halo(50, 56, 46, lampGlow, 0.85);
    b.arc(50, 24, 15, M_PI, 2 * M_PI).outline(palette::ink, 9);
    b.arc(50, 24, 15, M_PI, 2 * M_PI).outline(gold, 4);
    glass(b, poly({{26, 40}, {74, 40}, {68, 82}, {32, 82}}), Colour(0xffd870), 3.2);
    flame(b, 50, 78, 30);
    for (const double x : {28.0, 50.0, 72.0})
        b.move(x, 40).line(50 + (x - 50) * 0.82, 82).outline(palette::ink, 4);
    metal(b, poly({{20, 42}, {34, 24}, {66, 24}, {80, 42}}), c, 3.6);
    metal(b, block(26, 80, 48, 12, 4), c, 3.4);
}

void orb(Brush& b, Colour c, int)
{
    b.halo(50, 44, 50, c, 0.8);
    metal(b, [](Brush& p) { p.move(22, 70).curve(34, 84, 66, 84, 78, 70).line(72, 96).line(28, 96).close(); }, gold, 3.4);
    glass(b, disc(50, 46, 36, 36), c, 3.8);
    b.move(30, 52).curve(40, 30, 60, 66, 72, 38).outline({1, 1, 1, 0.7}, 4);
    b.ellipse(37, 30, 9, 6, -0.6).fill({1, 1, 1, 0.9});
}

void dial(Brush& b, Colour c)
{
    metal(b, disc(50, 56, 40, 40), gold, 3.8);
    b.ellipse(50, 56, 30, 30).fillDown({{0, Colour(0xfffdf2)}, {1, lighter(c, 0.7)}}, true);
    b.outline(palette::ink, 2.8);
}

void watch(Brush& b, Colour c, int)
{
    stroke(b, [](Brush& p) { p.move(50, 18).curve(50, 2, 76, 0, 92, 14); }, gold, 5, 2.6);
    dial(b, c);
    for (int hour = 0; hour < 12; ++hour)
        b.drawTransformed(50, 56, 1, 1, hour * M_PI / 6,
            [&] { b.roundedRectangle(-1.4, -28, 2.8, hour % 3 ? 4 : 7, 1).fill(palette::ink); });
    b.move(50, 56).line(50, 36).move(50, 56).line(64, 62).outline(palette::red, 4);
    b.ellipse(50, 56, 3.6, 3.6).fill(palette::ink);
}

void compass(Brush& b, Colour c, int)
{
    solid(b, disc(50, 14, 7, 7), gold, 3, 2);
    dial(b, c);
    b.drawTransformed(50, 56, 1, 1, 0.6, [&] {
        b.polygon({{-7, 0}, {0, -26}, {7, 0}}).shade(palette::red, 2.4);
        b.polygon({{-7, 0}, {0, 26}, {7, 0}}).shade(Colour(0x3f6ac0), 2.4);
    });
}

void die(Brush& b, Colour c, int)
{
    solid(b, poly({{50, 6}, {92, 28}, {50, 50}, {8, 28}}), lighter(c, 0.55), 3.4, 4);
    solid(b, poly({{8, 28}, {50, 50}, {50, 98}, {8, 74}}), lighter(c, 0.2), 3.4, 5);
    solid(b, poly({{92, 28}, {50, 50}, {50, 98}, {92, 74}}), shaded(c, 0.15), 3.4, 5);
    for (const auto& [x, y] : {Point{50, 28}, {22, 46}, {36, 78}, {63, 56}, {78, 48}, {64, 80}, {79, 72}})
        b.ellipse(x, y, 5, 4.6).fill({1, 1, 1});
}

void tooth(Brush& b, Colour c, int)
{
    stroke(b, [](Brush& p) { p.move(4, 12).curve(26, 34, 70, 34, 96, 8); }, leather, 5, 2.8);
    solid(b, [](Brush& p) {
        p.move(28, 34).curve(40, 28, 62, 28, 72, 36)
            .curve(76, 64, 66, 86, 44, 98).curve(48, 78, 30, 60, 28, 34).close();
    }, bone, 3.8, 7);
    metal(b, [](Brush& p) {
        p.move(24, 30).curve(40, 20, 62, 22, 76, 32).line(73, 44).curve(60, 36, 40, 34, 28, 43).close();
    }, gold, 3.2);
    jewel(b, 50, 33, 6, c);
}

void fingerBone(Brush& b, Colour c, int)
{
    b.drawTransformed(50, 50, 1, 1, 0.7, [&] {
        for (const double end : {-38.0, 34.0})
            for (const double side : {-9.0, 9.0})
                solid(b, disc(side, end, 12, 12), bone, 3.6, 4);
        solid(b, block(-9, -36, 18, 70, 6), bone, 3.2, 5);
        b.roundedRectangle(-7, -38, 14, 74, 6).fill(bone);
        metal(b, block(-14, -8, 28, 16, 4), gold, 3);
        jewel(b, 0, 0, 7, c);
    });
}

} // namespace

std::span<const ItemKind> trinkets()
{
    static constexpr ItemKind all[] = {{"hammer", hammer}, {"dagger", dagger}, {"bell", bell}, {"lantern", lantern},
        {"orb", orb}, {"watch", watch}, {"compass", compass}, {"die", die}, {"tooth", tooth}, {"bone", fingerBone}};
    return all;
}

} // namespace standin
