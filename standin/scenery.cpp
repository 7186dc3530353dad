/*
 * Paints everything that lies behind the figures, and also houses, a chapter map and the crest
 * with the title. A landscape consists of four layers, painted from the sky forwards, and each one
 * covers the lower part of those before it. One table supplies the colours of a land, and the same
 * helper draws all wavy ridges. Heights are shares of the box, so the horizon stays in place at
 * any size. Places and shapes follow from the variation number alone, so the same arguments give
 * the same picture.
 */
#include "standin/scenery.h"

#include <cmath>

namespace standin {

namespace {

// The colours of one land, written as 0xRRGGBB, from the top of the sky down to the stones on the
// ground. The rows below are filled by position, so a field that moves here has to move in each
// row too.
struct Mood {
    std::uint32_t skyTop, skyMiddle, skyLow, light, far, near, meadow, groundTop, groundLow, stone;
};

// The rows follow the order of Land, because moodOf() uses the value of the enum as the index. A
// new land needs a row at the same position and a higher `lands`.
constexpr Mood moods[] = {
    {0x2f4a86, 0xf2a977, 0xffd9a0, 0xfffbe0, 0x8d6f9e, 0x5d6a9a, 0x6f9a5b, 0xb98d5f, 0x6d4a3d, 0x593828}, // dusk
    {0x4f9ad0, 0xa8dcea, 0xe6f6d0, 0xffffe6, 0x7fb0a8, 0x5a9a86, 0x5f9f4a, 0x8aa35a, 0x4d6a3a, 0x3a5230}, // forest
    {0x4a9ac8, 0xf6d9a0, 0xffedc4, 0xffffff, 0xd8a878, 0xc98d5a, 0xd8b070, 0xe6c48a, 0xa87a4a, 0x8a5f3a}, // desert
    {0x5a8ac0, 0xc0dcf2, 0xf2f8ff, 0xffffff, 0xa8bcdc, 0x8aa3cc, 0xdfeaf6, 0xeef5fc, 0xa3b8d4, 0x8298b8}, // snow
    {0x3a1f38, 0xa83a30, 0xf28a3a, 0xffd070, 0x6a3040, 0x4a2434, 0x5a3234, 0x6a4440, 0x33202a, 0xf07a2a}, // volcano
    {0x26304f, 0x56688a, 0x93a3a8, 0xeaf3e6, 0x4d5a78, 0x3b4762, 0x52624f, 0x6a6a62, 0x3a3a44, 0x2c2c38}, // graveyard
    {0x3a8ad0, 0x9ad8f2, 0xe6faf6, 0xffffff, 0x6fb0cc, 0x4f98b8, 0x7ab48a, 0xf0dcaa, 0xc09a62, 0x9a7a4c}, // sea
    {0x1d2138, 0x363f66, 0x5a5f8a, 0xa8e6ff, 0x3a4068, 0x2e3252, 0x44496a, 0x5a5f7a, 0x2b2d42, 0x1f2032}, // cave
};

// The remainder wraps a value beyond the last land around to the start: 9 gives the row of the
// forest.
const Mood& moodOf(Land land) { return moods[static_cast<int>(land) % lands]; }

// Fills a ridge from its wavy edge down to the bottom of the box. The three sines add up to at
// most 1.75, so the edge stays within 1.75 times `high` of `base`: for the far hills, between
// about 0.37 and 0.63 of the height.
void hills(Brush& b, const Box& box, double base, double high, Colour colour, double turns, double phase, int variation)
{
    b.move(box.x, box.bottom());
    // Whole turns over the width, so that the left and right edges meet.
    for (int i = 0; i <= 160; ++i) {
        const double t = i / 160.0, angle = t * 2 * M_PI;
        // The sines make 2, 5 and 9 waves for the far hills, where `turns` is 2. With a fraction
        // in `turns` they would no longer be whole, and a step would show where two copies join.
        const double y = std::sin(angle * turns + phase) + 0.5 * std::sin(angle * (turns * 2 + 1) + 1 + variation) + 0.25 * std::sin(angle * (turns * 4 + 1) + phase);
        b.line(box.x + t * box.width, box.y + base - high * y);
    }
    b.line(box.right(), box.bottom()).close().fillDown({{0, lighter(colour, 0.18)}, {0.6, colour}, {1, darker(colour, 0.35)}});
}

// Draws around the foot of the plant: negative heights rise from the ground, and `s` scales
// everything from that point. The trunks reach 2 units below zero, so that they are rooted in the
// ground.
void tree(Brush& b, double x, double y, double s, Land land, int kind)
{
    b.within(x, y, s, [&] {
        switch (land) {
        case Land::Forest:
            b.rounded(-7, -50, 14, 52, 4).fill(Colour(0x6b4a34));
            for (const auto& [tx, ty] : {Point{-22, -62}, {22, -60}, {0, -84}})
                b.ellipse(tx, ty, 32, 28).fillDown({{0, Colour(0x86c45a)}, {1, Colour(0x3f7f4a)}});
            break;
        case Land::Desert:
            b.rounded(-9, -74, 18, 76, 9).rounded(-34, -56, 14, 30, 7).rounded(-34, -34, 30, 12, 6).rounded(20, -66, 14, 34, 7).rounded(4, -40, 30, 12, 6);
            b.fill(Colour(0x5f9a5a));
            break;
        case Land::Volcano:
        case Land::Graveyard:
            // Only the graveyard reads `kind`. Odd numbers give a gravestone, and even ones go on
            // to the bare tree that it shares with the volcano.
            if (land == Land::Graveyard && kind % 2) {
                b.move(-18, 0).line(-18, -34).curve(-18, -54, 18, -54, 18, -34).line(18, 0).close().fillDown({{0, Colour(0x9aa0ac)}, {1, Colour(0x555c6a)}});
                b.rounded(-3, -38, 6, 22, 2).rounded(-9, -32, 18, 6, 2).fill(Colour(0x3f4552));
                break;
            }
            b.move(0, 2).curve(-4, -40, 6, -60, 0, -92).move(0, -44).curve(-20, -58, -26, -70, -28, -86).move(2, -56).curve(18, -68, 24, -78, 30, -92).outline(Colour(0x2a2030), 7);
            break;
        case Land::Sea:
            b.move(0, 2).curve(8, -40, 14, -70, 26, -92).outline(Colour(0x8a6238), 9);
            // Each leaf is turned by another 1.05 radians, nearly a sixth of a circle, so six of
            // them make a full crown.
            for (int leaf = 0; leaf < 6; ++leaf)
                b.within(26, -92, 1, 1, leaf * 1.05, [&] { b.move(0, 0).curve(16, -16, 40, -12, 52, 8).curve(34, 2, 16, 4, 0, 0).close().fill(leaf % 2 ? Colour(0x5fae5a) : Colour(0x3f8f52)); });
            break;
        case Land::Cave:
            b.polygon({{-20, 2}, {-4, -66}, {8, -40}, {22, 2}}).fillDown({{0, Colour(0x8fe0ff)}, {1, Colour(0x3a5a9a)}});
            b.polygon({{14, 2}, {24, -34}, {38, 2}}).fillDown({{0, Colour(0xb09aff)}, {1, Colour(0x4a4a8a)}});
            break;
        default:
            b.rounded(-6, -22, 12, 24, 3).fill(Colour(0x3c2b3f));
            // The lower edges of the tiers lie at -18, -46 and -74, but the tips of the first two
            // reach up to -78 and -104. The tiers therefore overlap, and no sky shows between
            // them.
            for (int tier = 0; tier < 3; ++tier) {
                b.polygon({{-44.0 + tier * 9, -18.0 - tier * 28}, {0, -78.0 - tier * 26}, {44.0 - tier * 9, -18.0 - tier * 28}});
                if (land == Land::Snow)
                    b.fillDown({{0, Colour(0xffffff)}, {1, Colour(0x7f9fc0)}});
                else
                    b.fillAcross({{0, Colour(0x4d7f6a)}, {1, Colour(0x29505a)}});
            }
        }
    });
}

} // namespace

// Does not clip, so clouds, trees and stones can reach past the sides of the box. A layer number
// other than 0, 1 or 2 paints the ground.
void landscapeLayer(Brush& b, const Box& box, Land land, int layer, int variation)
{
    const Mood& m = moodOf(land);
    const double w = box.width, h = box.height;
    if (layer == 0) {
        b.rectangle(box.x, box.y, w, h).fillDown({{0, Colour(m.skyTop)}, {0.45, Colour(m.skyMiddle)}, {0.66, Colour(m.skyLow)}});
        // Puts the light at one of ten places between 0.2 and about 0.7 of the width. Variation 1
        // gives 37 % 10 = 7 and so 0.2 + 0.55 * 0.7 = 0.585.
        const double x = box.x + w * (0.2 + 0.55 * ((variation * 37 % 10) / 10.0)), radius = h * 0.09;
        b.halo(x, box.y + h * 0.32, radius * 3, Colour(m.light), 0.45);
        b.ellipse(x, box.y + h * 0.32, radius, radius).fill(Colour(m.light, 0.95));
        for (int i = 0; i < 5; ++i) { // clouds
            const double cx = box.x + std::fmod(i * 0.23 * w + variation * 97, w), cy = box.y + h * (0.1 + 0.07 * (i * 3 % 4)), s = h * 0.05;
            b.ellipse(cx, cy, s * 2.6, s * 0.7).ellipse(cx - s, cy - s * 0.4, s, s * 0.8).ellipse(cx + s * 0.6, cy - s * 0.5, s * 1.2, s).fill({1, 1, 1, 0.22});
        }
    } else if (layer == 1) {
        hills(b, box, h * 0.5, h * 0.075, Colour(m.far), 2, variation, variation);
        hills(b, box, h * 0.6, h * 0.055, Colour(m.near), 3, 2 + variation, variation + 1);
    } else if (layer == 2) {
        // The trees have to come before the meadow, whose ridge then hides the feet that stand
        // lower than its edge.
        for (int i = 0; i < 7; ++i)
            tree(b, box.x + std::fmod(w * (0.07 + i * 0.143) + variation * 41, w), box.y + h * (0.70 + 0.015 * std::sin(i * 2.1)), h / 560 * (0.85 + 0.1 * (i % 3)), land, i + variation);
        hills(b, box, h * 0.7, h * 0.018, Colour(m.meadow), 4, 1, variation);
    } else {
        // The meadow's edge dips to 0.7 + 1.75 * 0.018, about 0.73 of the height, so ground that
        // begins at 0.735 stays just below it.
        b.rectangle(box.x, box.y + h * 0.735, w, h * 0.27).fillDown({{0, Colour(m.groundTop)}, {1, Colour(m.groundLow)}});
        for (int i = 0; i < 40; ++i)
            b.ellipse(box.x + std::fmod(i * 137.5 + variation * 53, w), box.y + h * (0.76 + 0.2 * std::fmod(i * 0.618, 1)), 10 + i % 5 * 3, 3 + i % 3).fill(Colour(m.stone, 0.35));
    }
}

void landscape(Brush& b, const Box& box, Land land, int variation)
{
    b.rectangle(box.x, box.y, box.width, box.height).clipped([&] {
        for (int layer = 0; layer < 4; ++layer)
            landscapeLayer(b, box, land, layer, variation);
    });
}

void house(Brush& b, double x, double y, double scale, Colour wall, Colour roof, int kind)
{
    // The outline has no path of its own. It follows the rectangle that was just filled, which the
    // last argument of fill() keeps.
    const auto window = [&b](double wx, double wy, double w, double h) {
        b.rounded(wx, wy, w, h, 5).fill(Colour(0xffdc7a), true);
        b.outline(palette::ink, 3);
    };
    b.within(x, y, scale, [&] {
        b.rounded(-60, -90, 120, 90, 4).shade(wall, 3.5);
        // The tower comes before the main roof, which then covers it between -138 and -84, so that
        // it seems to rise from behind the ridge.
        if (kind == 1) {
            b.rounded(-26, -190, 52, 120, 4).shade(lighter(wall, 0.05), 3.5);
            b.polygon({{-40, -186}, {0, -258}, {40, -186}}).shade(roof, 3.5);
            window(-8, -160, 16, 26);
        }
        b.polygon({{-78, -84}, {-46, -138}, {46, -138}, {78, -84}}).shade(roof, 3.5);
        if (kind == 2)
            for (int i = 0; i < 4; ++i)
                b.rounded(-66 + i * 33, -60, 33, 20, 4).shade(i % 2 ? Colour(0xf6efe0) : roof, 2.5);
        b.rounded(-16, -44, 32, 44, 12).shade(Colour(0x6b4028));
        for (const double side : {-38.0, 38.0})
            window(side - 11, -66, 22, 24);
    });
}

void chapterMap(Brush& b, const Box& box, int variation)
{
    b.rectangle(box.x, box.y, box.width, box.height).fillDown({{0, Colour(0xe9d5a4)}, {1, Colour(0xd1b077)}});
    // Each variation starts 7 points later in the same sequence, so neighbouring variations share
    // 27 of their 34 places. What stands there differs, because it depends on `i` and not on the
    // place.
    for (int i = 0; i < 34; ++i) {
        // Spread evenly, yet in no pattern that the eye finds.
        const double x = box.x + 40 + std::fmod((i + variation * 7) * 0.7549, 1) * (box.width - 80);
        const double y = box.y + 40 + std::fmod((i + variation * 7) * 0.5698, 1) * (box.height - 80);
        if (i % 3 == 0) {
            b.polygon({{x - 34, y + 20}, {x, y - 30}, {x + 34, y + 20}}).shade(Colour(0xb59a84), 2.5);
            b.polygon({{x - 10, y - 14}, {x, y - 30}, {x + 10, y - 14}}).fill({1, 1, 1, 0.8});
        } else {
            b.ellipse(x, y, 16, 14).shade(Colour(0x8fb06a), 2.5);
            b.ellipse(x + 14, y + 6, 12, 10).shade(Colour(0x7da060), 2.5);
        }
    }
}

void logo(Brush& b, const Box& box)
{
    // The crest is designed for 560 by 300 units. The smaller of the two scales makes it fit into
    // a box of any proportions.
    b.within(box.x + box.width / 2, box.y + box.height / 2, std::min(box.width / 560, box.height / 300), [&] {
        b.within(0, -20, 1.4, 0.68, 0, [&] { b.halo(0, 0, 190, Colour(0xffd98a), 0.5); }); // as high as the picture
        for (const double side : {-1.0, 1.0}) // wings of the crest
            for (int i = 0; i < 4; ++i)
                b.within(side * 92, -28 + i * 10, side, 1, side * (-0.5 + i * 0.24), [&] { b.move(0, -12).curve(60, -30, 120 - i * 14, -16, 160 - i * 20, 4).curve(110, 14, 50, 16, 0, 12).close().shade(i % 2 ? Colour(0xe8b75a) : Colour(0xf6e3b0), 4); });
        b.polygon({{0, -138}, {92, -104}, {84, 20}, {0, 104}, {-84, 20}, {-92, -104}}).shade(Colour(0x3e5fb0), 7);
        b.polygon({{0, -122}, {78, -93}, {71, 14}, {0, 85}, {-71, 14}, {-78, -93}}).outline(palette::goldLight, 4);
        b.within(-62, -112, 1.24, [&] { itemSymbol("sword")(b, Colour(0xe8b75a)); });
        // The negative width mirrors the second sword about the middle of the crest.
        b.within(62, -112, -1.24, 1.24, 0, [&] { itemSymbol("sword")(b, Colour(0xe8b75a)); });
        ribbon(b, {-250, 18, 500, 96}, palette::red);
        b.label(0, 82, 62, "曙光远征", Colour(0xffe9a8), 0.5, 6);
    });
}

} // namespace standin
