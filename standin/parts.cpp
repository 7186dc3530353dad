/*
 * Paints window frames, buttons, bars and tiles at a place and size the caller gives, and a set of
 * small symbols. The frames are built by laying wide dark strokes under narrower bright ones, so
 * the order of calls makes the look. A symbol is a plain function that draws in a square of about
 * 100 by 100 units; two tables pair these functions with names. itemSymbol and skillSymbol search
 * a table and hand back the function, or a stock one for an unknown name, and leave placing,
 * scaling and calling it to the caller.
 */
#include "standin/parts.h"

#include <cmath>

namespace standin {

// A diamond with its corners at size from the centre. For size 13 the stone inside reaches 6.24,
// and the bright triangle covers its upper left quarter.
void gemKnob(Brush& brush, double x, double y, double size)
{
    const auto diamond = [&](double reach) -> Brush& {
        return brush.polygon({{x, y - reach}, {x + reach, y}, {x, y + reach}, {x - reach, y}});
    };
    diamond(size).shade(Colour(0xe8b75a), size / 4);
    diamond(size * 0.48).fill(palette::gem);
    brush.polygon({{x, y - size * 0.48}, {x, y}, {x - size * 0.48, y}}).fill({1, 1, 1, 0.55});
}

// Paints from the outside in: shadow, panel, rims, then the corner stones over the rims. The
// innermost line is 38 narrower and 40 lower than the box, so the box has to be clearly larger
// than that.
void dialog(Brush& brush, const Box& box)
{
    // The panel keeps 10 free at the sides, 8 above and 14 below. The larger gap below is for the
    // shadow: it is moved down by 8 and spreads by up to 6, so it ends right at the bottom of the
    // box.
    const Box in{box.x + 10, box.y + 8, box.width - 20, box.height - 22};
    // Six layers, the widest first, overlap towards the middle. One darkens by 7 percent; where
    // they all lie on each other, it comes to about 35 percent, which gives the soft edge without
    // a blur.
    for (int spread = 6; spread > 0; --spread) // a soft shadow
        brush.rounded(in.x - spread, in.y + 8 - spread, in.width + 2 * spread, in.height + 2 * spread, 18 + spread).fill({0, 0, 0, 0.07});
    brush.rounded(in.x, in.y, in.width, in.height, 18);
    brush.fillDown({{0, palette::nightLight}, {0.14, palette::night}, {1, palette::nightDark}}, true);
    brush.outline(palette::ink, 8);
    brush.rounded(in.x + 1, in.y + 1, in.width - 2, in.height - 2, 17).outline(palette::goldDark, 5);
    brush.rounded(in.x + 1, in.y + 1, in.width - 2, in.height - 2, 17).outline(palette::gold, 3);
    // The same rim once more, moved up by 0.8, so that the thin light lies on the upper side of
    // the gold.
    brush.within(0, -0.8, 1, [&] { brush.rounded(in.x + 1, in.y + 1, in.width - 2, in.height - 2, 17).outline(palette::goldLight.alpha(0.7), 1.2); });
    brush.rounded(in.x + 9, in.y + 9, in.width - 18, in.height - 18, 11).outline({1, 1, 1, 0.08}, 2);
    for (const double x : {in.x + 4, in.right() - 4})
        for (const double y : {in.y + 4, in.bottom() - 4})
            gemKnob(brush, x, y, 13);
}

// The upper colour is darkened by a quarter before use while the lower one is taken as given, so
// passing the same colour twice still gives a gradient that makes the panel look sunken.
void innerPanel(Brush& brush, const Box& box, Colour from, Colour to)
{
    brush.rounded(box.x + 2, box.y + 2, box.width - 4, box.height - 4, 12).fillDown({{0, darker(from, 0.25)}, {1, to}}, true);
    brush.outline(palette::ink, 3);
    brush.rounded(box.x + 4, box.y + 4, box.width - 8, box.height - 8, 10).outline({1, 1, 1, 0.10}, 1.5);
}

void parchment(Brush& brush, const Box& box)
{
    brush.rounded(box.x + 5, box.y + 5, box.width - 10, box.height - 10, 18).fillDown({{0, Colour(0xf0dfb3)}, {1, Colour(0xd8b981)}}, true);
    // The last argument keeps the path, and the 6 wide brown goes over the 10 wide ink on the same
    // line, leaving 2 of ink on either side.
    brush.outline(palette::ink, 10, true);
    brush.outline(Colour(0x8a5a34), 6);
    brush.rounded(box.x + 11, box.y + 11, box.width - 22, box.height - 22, 13).outline({1, 1, 0.9, 0.35}, 2);
}

// A dark slab 5 lower than the face gives the button its thickness. With a box 60 high the face is
// 48 high and the slab ends at 56, which leaves room for its outline.
void button(Brush& brush, const Box& box, Colour colour)
{
    const double x = box.x + 3, y = box.y + 3, width = box.width - 6, height = box.height - 12, radius = height * 0.32;
    brush.rounded(x, y + 5, width, height, radius).fill(darker(colour, 0.7), true);
    brush.outline(palette::ink, 5);
    brush.rounded(x, y, width, height, radius);
    // The stops at 0.5 and 0.51 lie so close that the colour changes almost at once, which reads
    // as the edge of a reflection across the middle.
    brush.fillDown({{0, lighter(colour, 0.35)}, {0.5, colour}, {0.51, darker(colour, 0.08)}, {1, darker(colour, 0.28)}}, true);
    brush.outline(palette::ink, 3);
    brush.rounded(x + 5, y + 4, width - 10, height * 0.36, radius * 0.7).fillDown({{0, {1, 1, 1, 0.5}}, {1, {1, 1, 1, 0.06}}});
}

// Measures and strokes are shares of radius, so the button looks alike at any size. It is not held
// within radius, though: the lower disc and its outline reach 1.12 times as far below the centre,
// or 56 for a radius of 50.
void roundButton(Brush& brush, double x, double y, double radius, Colour colour)
{
    brush.ellipse(x, y + radius * 0.12, radius * 0.92, radius * 0.92).fill(darker(colour, 0.7), true);
    brush.outline(palette::ink, radius * 0.16);
    brush.ellipse(x, y, radius * 0.9, radius * 0.9).fillDown({{0, lighter(colour, 0.35)}, {0.5, colour}, {1, darker(colour, 0.3)}}, true);
    brush.outline(palette::ink, radius * 0.11);
    brush.ellipse(x, y - radius * 0.42, radius * 0.55, radius * 0.26).fill({1, 1, 1, 0.32});
}

// The swallow tails come first and the band goes over their inner ends. With a height of 50, tail
// is 21: the left tail runs from 2 to 35.6 and the band starts at 21, so no gap shows between
// them.
void ribbon(Brush& brush, const Box& box, Colour colour)
{
    const double tail = box.height * 0.42, y = box.y + 4, height = box.height - 14;
    for (const double side : {0.0, 1.0}) {
        // side serves as a flag and picks the outer edge; inward then points from that edge to the
        // middle, so one list of points does for both ends. The last point, 0.6 of tail inwards,
        // is the notch.
        const double edge = side ? box.right() - 2 : box.x + 2, inward = side ? -1 : 1;
        brush.polygon({{edge, y + 8}, {edge + inward * tail * 1.6, y + 8}, {edge + inward * tail * 1.6, y + height + 8},
            {edge, y + height + 8}, {edge + inward * tail * 0.6, y + 8 + height / 2}});
        brush.shade(darker(colour, 0.35), 3);
    }
    const double x = box.x + tail, width = box.width - 2 * tail;
    brush.rounded(x, y, width, height, 10).fillDown({{0, lighter(colour, 0.25)}, {0.5, colour}, {1, darker(colour, 0.3)}}, true);
    brush.outline(palette::ink, 4);
    brush.rounded(x + 5, y + 5, width - 10, height - 10, 6).outline(palette::goldLight.alpha(0.65), 1.6);
}

// part is the filled share, 0 to 1. The dark groove is drawn in full, whatever the share.
void bar(Brush& brush, const Box& box, double part, Colour colour)
{
    const double radius = box.height / 2 - 2;
    brush.rounded(box.x + 2, box.y + 2, box.width - 4, box.height - 4, radius).fill(Colour(0x1a1526), true);
    brush.outline(palette::ink, 4);
    // At zero or below, the empty groove is the finished picture.
    if (part <= 0)
        return;
    // The fill is a plain rectangle cut to the groove's rounded shape, so it has a round start and
    // a straight front. For a width of 200 and part 0.25 it ends at 50. A part above 1 is cut off
    // at the groove's end.
    brush.rounded(box.x + 3, box.y + 3, box.width - 6, box.height - 6, radius - 1).clipped([&] {
        brush.rectangle(box.x, box.y, box.width * part, box.height);
        brush.fillDown({{0, lighter(colour, 0.45)}, {0.5, colour}, {1, darker(colour, 0.35)}});
    });
}

// Strokes and corners follow the shorter side, so a wide cell gets the same border as a square
// one. The light sits a little above the middle, at 0.42 of the height.
void cell(Brush& brush, const Box& box, Colour colour)
{
    const double s = std::min(box.width, box.height), edge = s * 0.045;
    brush.rounded(box.x + edge, box.y + edge, box.width - 2 * edge, box.height - 2 * edge, s * 0.14);
    brush.glow(box.x + box.width * 0.5, box.y + box.height * 0.42, s * 0.8,
        {{0, lighter(colour, 0.15)}, {0.55, darker(colour, 0.35)}, {1, darker(colour, 0.75)}}, true);
    brush.outline(palette::ink, s * 0.075);
    // Comes last because the coloured rim lies partly on the ink. With a shorter side of 100 the
    // ink covers 0.75 to 8.25 from the edge and the rim 2.75 to 8.25, so both end on the same line
    // inside.
    rim(brush, box, colour);
}

// Can be called without cell() to put a frame round something else, as it leaves the middle
// unpainted.
void rim(Brush& brush, const Box& box, Colour colour)
{
    const double s = std::min(box.width, box.height), edge = s * 0.055;
    // Lays the same rounded path afresh for each of the three strokes, so the border can't drift
    // apart when its measures change.
    const auto path = [&]() -> Brush& {
        return brush.rounded(box.x + edge, box.y + edge, box.width - 2 * edge, box.height - 2 * edge, s * 0.13);
    };
    path().outline(darker(colour, 0.45), s * 0.055);
    path().outline(colour, s * 0.04);
    // Cut to the upper half, so the light line runs along the top and fades out of the picture
    // halfway down the sides.
    brush.rounded(box.x + edge, box.y + edge, box.width - 2 * edge, (box.height - 2 * edge) * 0.5, s * 0.13).clipped([&] {
        path().outline(lighter(colour, 0.55), s * 0.022);
    });
}

// Uses the shorter side in both directions, so in an oblong box the tile is a square at the top
// left corner. A box of 120 by 100 leaves 20 free on the right.
void skillCell(Brush& brush, const Box& box, Colour school)
{
    const double s = std::min(box.width, box.height), edge = s * 0.05;
    brush.rounded(box.x + edge, box.y + edge, s - 2 * edge, s - 2 * edge, s * 0.17);
    brush.glow(box.x + s / 2, box.y + s / 2, s * 0.75, {{0, lighter(school, 0.2)}, {0.6, darker(school, 0.35)}, {1, darker(school, 0.8)}}, true);
    brush.outline(palette::ink, s * 0.09, true);
    brush.outline(Colour(0xe6b765), s * 0.035);
}

// --- symbols ---

namespace {

constexpr Colour steel{0xd3deeb}, wood{0x8a5c34}, leather{0x9a6238}, bone{0xf0ead6}, paper{0xf0dfb5}, cork{0xb98a5a};

// The glass is painted first and the liquid over it, inside the glass line. The upper edge of the
// liquid is a wave, and the two pale spots come last, so they shine through neither.
void potion(Brush& b, Colour c)
{
    b.rounded(40, 12, 20, 16, 4).shade(cork);
    b.move(42, 27).line(42, 41).curve(12, 51, 14, 88, 50, 88).curve(86, 88, 88, 51, 58, 41).line(58, 27).close().shade({0.85, 0.93, 1, 0.95});
    b.move(23, 60).curve(36, 54, 62, 66, 77, 58).curve(80, 77, 66, 85, 50, 85).curve(34, 85, 20, 77, 23, 60).close();
    b.fillDown({{0, lighter(c, 0.3)}, {1, darker(c, 0.2)}});
    b.ellipse(35, 62, 5, 9, 0.5).fill({1, 1, 1, 0.7});
    b.ellipse(60, 72, 3, 3).fill({1, 1, 1, 0.5});
}

void sword(Brush& b, Colour c)
{
    // The weapon is sketched upright round 0, 0 and then tilted by 45 degrees about the middle of
    // the square. Edits are easier in upright coordinates: the tip is at -47 and the pommel ends
    // at 49.
    b.within(50, 50, 1, 1, M_PI / 4, [&] {
        b.polygon({{-7, 18}, {-7, -34}, {0, -47}, {7, -34}, {7, 18}}).shade(steel);
        // A see-through shadow on the right half, from the middle line outwards, gives the blade
        // its ridge.
        b.polygon({{0, 18}, {0, -45}, {7, -34}, {7, 18}}).fill({0.3, 0.4, 0.55, 0.35});
        b.rounded(-19, 16, 38, 8, 4).shade(c);
        b.rounded(-4, 24, 8, 16, 3).shade(wood);
        b.ellipse(0, 43, 6, 6).shade(c);
    });
}

void axe(Brush& b, Colour c)
{
    b.within(50, 50, 1, 1, 0.6, [&] {
        b.rounded(-4, -40, 8, 84, 4).shade(wood);
        b.move(2, -36).curve(40, -50, 44, 2, 2, -6).close().shade(steel);
        b.move(-2, -32).curve(-26, -40, -28, -6, -2, -12).close().shade(darker(steel, 0.15));
        b.ellipse(0, -21, 6, 6).shade(c);
    });
}

void bow(Brush& b, Colour c)
{
    // Ink 13 wide under colour 7 wide leaves an edge of 3. The string is a separate thin line
    // between the same two end points, so it has to move with them.
    b.move(30, 12).curve(92, 24, 92, 76, 30, 88).outline(palette::ink, 13);
    b.move(30, 12).curve(92, 24, 92, 76, 30, 88).outline(c, 7);
    b.move(30, 12).line(30, 88).outline({1, 1, 1, 0.9}, 2);
    b.rounded(14, 47, 62, 5, 2).shade(wood, 2);
    b.polygon({{90, 50}, {72, 41}, {76, 50}, {72, 59}}).shade(steel, 2);
}

void staff(Brush& b, Colour c)
{
    b.within(50, 54, 1, 1, 0.5, [&] {
        b.rounded(-4, -22, 8, 66, 4).shade(wood);
        b.move(-4, -14).curve(-22, -20, -22, -40, -8, -46).curve(-14, -36, -10, -26, 0, -24).close().shade(Colour(0xe8b75a));
        b.move(4, -14).curve(22, -20, 22, -40, 8, -46).curve(14, -36, 10, -26, 0, -24).close().shade(Colour(0xe8b75a));
        // The glow keeps its path, which lets the next line put the ink round the same orb. Its
        // centre is up and to the left of the orb's, which makes it look round.
        b.ellipse(0, -34, 11, 11).glow(-4, -38, 15, {{0, {1, 1, 1}}, {0.5, lighter(c, 0.3)}, {1, darker(c, 0.2)}}, true);
        b.outline(palette::ink, 3);
    });
}

void armour(Brush& b, Colour c)
{
    b.move(22, 22).line(38, 16).curve(44, 26, 56, 26, 62, 16).line(78, 22).line(84, 42).line(72, 46).line(72, 82).curve(56, 90, 44, 90, 28, 82);
    // Goes on with the path begun on the line before; the shade call closes and paints the whole
    // coat in one piece, so no seam shows.
    b.line(28, 46).line(16, 42).close().shade(c, 3.5);
    b.move(50, 28).line(50, 86).outline(darker(c, 0.5), 3);
    b.rounded(28, 62, 44, 9, 3).shade(Colour(0xe8b75a));
    b.rounded(44, 60, 12, 13, 3).shade(steel);
}

void helmet(Brush& b, Colour c)
{
    // The plume comes first, so that the shell covers its root.
    b.move(50, 30).curve(60, -4, 92, 8, 86, 38).curve(76, 22, 62, 24, 50, 32).close().shade(Colour(0xc0453f));
    b.move(18, 66).curve(14, 16, 86, 16, 82, 66).line(82, 84).line(64, 84).line(62, 58).line(38, 58).line(36, 84).line(18, 84).close().shade(c, 3.5);
    b.rounded(45, 26, 10, 46, 4).shade(lighter(c, 0.3));
}

void boots(Brush& b, Colour c)
{
    for (const double x : {12.0, 46.0}) {
        b.move(x + 6, 20).line(x + 28, 20).line(x + 28, 58).curve(x + 46, 62, x + 46, 74, x + 44, 80).line(x + 4, 80).close().shade(c);
        b.rounded(x + 3, 18, 28, 10, 4).shade(lighter(c, 0.35));
        b.rounded(x + 3, 78, 42, 7, 3).shade(darker(c, 0.5));
    }
}

void gloves(Brush& b, Colour c)
{
    b.move(30, 88).line(28, 52).curve(20, 40, 14, 34, 20, 28).curve(26, 26, 32, 36, 36, 40).line(36, 20).curve(38, 12, 46, 12, 48, 20);
    b.curve(52, 12, 60, 12, 60, 22).curve(66, 16, 74, 20, 72, 30).line(70, 88).close().shade(c, 3.5);
    b.rounded(26, 66, 48, 12, 4).shade(Colour(0xe8b75a));
}

void ring(Brush& b, Colour c)
{
    // The ring is a stroke, not a filled disc, so the background shows through the hole. Gold 10
    // wide on ink 16 wide leaves 3 of ink inside and outside.
    b.ellipse(50, 60, 28, 28).outline(palette::ink, 16);
    b.ellipse(50, 60, 28, 28).outline(Colour(0xe8b75a), 10);
    b.ellipse(49, 59, 30, 30).outline({1, 1, 0.8, 0.5}, 2);
    b.polygon({{50, 10}, {68, 22}, {60, 40}, {40, 40}, {32, 22}}).shade(c);
    b.polygon({{50, 10}, {32, 22}, {44, 26}}).fill({1, 1, 1, 0.55});
}

void necklace(Brush& b, Colour c)
{
    b.move(16, 14).curve(18, 62, 42, 66, 50, 66).curve(58, 66, 82, 62, 84, 14).outline(palette::ink, 9);
    b.move(16, 14).curve(18, 62, 42, 66, 50, 66).curve(58, 66, 82, 62, 84, 14).outline(Colour(0xe8b75a), 5);
    b.ellipse(50, 72, 16, 18).shade(Colour(0xe8b75a));
    b.ellipse(50, 72, 9, 11).shade(c, 2);
    b.ellipse(47, 67, 3, 4).fill({1, 1, 1, 0.7});
}

void gem(Brush& b, Colour c)
{
    b.polygon({{50, 12}, {80, 32}, {72, 66}, {50, 90}, {28, 66}, {20, 32}}).shade(c);
    b.polygon({{50, 12}, {64, 38}, {50, 90}, {36, 38}}).fill(lighter(c, 0.45));
    b.polygon({{50, 12}, {80, 32}, {64, 38}}).fill({1, 1, 1, 0.35});
    b.polygon({{20, 32}, {36, 38}, {50, 12}}).fill({1, 1, 1, 0.55});
}

void coins(Brush& b, Colour c)
{
    // The coins climb to the upper right, with centres 38, 68, then 49, 54, then 60, 40. Each one
    // covers part of the one before, and the star is set on the last.
    for (int i = 0; i < 3; ++i) {
        b.ellipse(38 + i * 11, 68 - i * 14, 26, 22).shade(c);
        b.ellipse(38 + i * 11, 68 - i * 14, 18, 14.5).outline(darker(c, 0.3), 2.5);
    }
    b.star(60, 41, 9).fill(lighter(c, 0.5));
}

void scroll(Brush& b, Colour c)
{
    b.rounded(24, 20, 52, 60, 4).shade(paper);
    // Collects four lines of writing in one path for the outline below. The last stops at 54
    // instead of 66, like the end of a paragraph.
    for (int i = 0; i < 4; ++i)
        b.move(34, 34 + i * 10).line(i == 3 ? 54 : 66, 34 + i * 10);
    b.outline(Colour(0x9a7a4a), 3);
    b.rounded(16, 11, 68, 14, 7).shade(c);
    b.rounded(16, 75, 68, 14, 7).shade(c);
}

void book(Brush& b, Colour c)
{
    // Back cover, pages, front cover: the offsets between the three leave a strip of paper in view
    // at the right and the bottom.
    b.rounded(20, 14, 62, 74, 6).shade(darker(c, 0.3), 3.5);
    b.rounded(26, 18, 54, 64, 3).shade(paper, 2);
    b.rounded(18, 12, 60, 70, 6).shade(c, 3.5);
    b.rounded(26, 20, 44, 54, 4).outline(palette::goldLight, 2.5);
    b.star(48, 47, 14).shade(Colour(0xffcf3f), 2);
}

void key(Brush& b, Colour c)
{
    b.within(50, 50, 1, 1, -0.8, [&] {
        b.rounded(-4, -12, 8, 54, 3).shade(c);
        b.rounded(2, 26, 16, 7, 2).shade(c);
        b.rounded(2, 36, 12, 7, 2).shade(c);
        b.ellipse(0, -24, 18, 18).shade(c);
        b.ellipse(0, -24, 8, 8).fill(palette::ink);
    });
}

void chest(Brush& b, Colour c)
{
    b.rounded(12, 46, 76, 40, 6).shade(darker(c, 0.12), 4);
    b.move(10, 48).curve(12, 14, 88, 14, 90, 48).close().shade(c, 4);
    for (const double x : {20.0, 71.0})
        b.rounded(x, 22, 9, 64, 3).shade(Colour(0xe6b54a), 2.5);
    b.rounded(40, 40, 20, 22, 5).shade(Colour(0xffcf3f), 3);
    b.ellipse(50, 50, 3.5, 4.5).fill(palette::ink);
}

void ticket(Brush& b, Colour c)
{
    b.within(50, 50, 1, 1, -0.25, [&] {
        b.rounded(-40, -22, 80, 44, 6).shade(c);
        b.rounded(-33, -16, 66, 32, 3).outline({1, 1, 0.9, 0.8}, 2.5);
        b.star(0, 0, 13).shade(Colour(0xffe08a), 2);
    });
}

void shard(Brush& b, Colour c)
{
    b.polygon({{38, 14}, {62, 24}, {58, 50}, {46, 62}, {24, 46}}).shade(c);
    b.polygon({{66, 44}, {84, 56}, {74, 84}, {54, 72}}).shade(lighter(c, 0.15));
    b.polygon({{24, 62}, {40, 72}, {32, 88}, {16, 78}}).shade(darker(c, 0.1));
    b.polygon({{38, 14}, {46, 40}, {24, 46}}).fill({1, 1, 1, 0.45});
    b.polygon({{66, 44}, {70, 62}, {54, 72}}).fill({1, 1, 1, 0.35});
}

void stone(Brush& b, Colour c)
{
    b.move(20, 62).curve(14, 36, 36, 16, 56, 20).curve(82, 20, 90, 46, 82, 66).curve(74, 88, 30, 88, 20, 62).close().shade(c, 3.5);
    b.move(42, 34).line(50, 58).line(60, 40).line(58, 68).move(38, 52).line(46, 66).outline(lighter(c, 0.65), 4);
}

void herb(Brush& b, Colour c)
{
    b.move(50, 90).curve(48, 70, 50, 50, 52, 28).outline(palette::ink, 7);
    b.move(50, 90).curve(48, 70, 50, 50, 52, 28).outline(darker(c, 0.3), 4);
    // Three pairs of leaves, from the bottom up. The height goes 76, 57, 38 and the reach 32, 27,
    // 22, so the plant narrows to the top. side mirrors a leaf about the stem at x 50.
    for (const double side : {-1.0, 1.0})
        for (int i = 0; i < 3; ++i) {
            const double y = 76 - i * 19, reach = 32 - i * 5;
            b.move(50, y).curve(50 + side * reach * 0.5, y - 22, 50 + side * reach, y - 18, 50 + side * reach * 1.1, y - 14);
            b.curve(50 + side * reach * 0.8, y + 2, 50 + side * reach * 0.3, y + 4, 50, y).close().shade(c, 2.5);
        }
    b.ellipse(52, 20, 9, 10).shade(Colour(0xf0654f), 2.5);
}

void food(Brush& b, Colour c)
{
    b.move(60, 56).curve(40, 84, 8, 70, 16, 44).curve(24, 16, 62, 14, 68, 38).close().shade(c, 3.5);
    b.ellipse(36, 40, 12, 8, -0.6).fill({1, 1, 1, 0.3});
    b.within(64, 54, 1, 1, 0.75, [&] {
        b.rounded(-4, -5, 30, 10, 4).shade(bone);
        b.ellipse(28, -6, 7, 7).shade(bone);
        b.ellipse(28, 6, 7, 7).shade(bone);
        // A plain fill over the shaft hides what the two knobs have left across it, so the bone
        // reads as one piece.
        b.rounded(-4, -4, 30, 8, 4).fill(bone);
    });
}

void feather(Brush& b, Colour c)
{
    b.move(22, 86).curve(30, 50, 50, 18, 80, 12).curve(88, 40, 66, 70, 36, 72).close().shade(c);
    b.move(18, 92).curve(34, 60, 54, 36, 78, 16).outline(darker(c, 0.5), 3);
}

void claw(Brush& b, Colour c)
{
    for (int i = 0; i < 3; ++i)
        b.move(20 + i * 20, 20 + i * 4).curve(44 + i * 18, 30, 44 + i * 16, 66, 28 + i * 20, 86).curve(34 + i * 18, 60, 28 + i * 20, 40, 20 + i * 20, 20 + i * 4).close().shade(c);
}

void ingot(Brush& b, Colour c)
{
    // The two lower bars come first and the upper one rests on them. The first entry names its
    // type because the type of the list is deduced from it.
    for (const auto& [x, y] : {Point{16, 58}, {50, 58}, {32, 34}}) {
        b.polygon({{x + 6, y}, {x + 28, y}, {x + 36, y + 22}, {x - 2, y + 22}}).shade(c);
        b.polygon({{x + 6, y}, {x + 28, y}, {x + 26, y + 5}, {x + 8, y + 5}}).fill({1, 1, 1, 0.45});
    }
}

void cloth(Brush& b, Colour c)
{
    // From the bottom up, a layer starts 3 further right and is 6 narrower, which keeps the pile
    // centred on x 50. The lower layers are partly covered by the next.
    for (int i = 0; i < 3; ++i)
        b.rounded(16 + i * 3, 60 - i * 18, 68 - i * 6, 24, 8).shade(i == 1 ? lighter(c, 0.2) : c);
    b.rounded(44, 20, 12, 66, 3).shade(Colour(0xe8b75a), 2.5);
}

void egg(Brush& b, Colour c)
{
    b.move(50, 12).curve(78, 16, 86, 88, 50, 88).curve(14, 88, 22, 16, 50, 12).close().shade(c, 3.5);
    for (const auto& [x, y] : {Point{38, 40}, {60, 54}, {44, 68}, {62, 30}})
        b.ellipse(x, y, 5, 6).fill(darker(c, 0.35));
}

void flag(Brush& b, Colour c)
{
    b.rounded(24, 10, 7, 82, 3).shade(wood);
    b.move(31, 16).curve(50, 8, 62, 28, 84, 18).line(80, 54).curve(60, 62, 50, 44, 31, 52).close().shade(c);
    b.star(56, 35, 11).shade(Colour(0xffe08a), 2);
}

void crown(Brush& b, Colour c)
{
    b.polygon({{14, 30}, {32, 50}, {50, 18}, {68, 50}, {86, 30}, {78, 80}, {22, 80}}).shade(c, 3.5);
    for (const auto& [x, y] : {Point{14, 28}, {50, 16}, {86, 28}})
        b.ellipse(x, y, 6, 6).shade(Colour(0xe0483c), 2.5);
    b.rounded(20, 70, 60, 12, 4).shade(lighter(c, 0.2));
}

// The colour has no name because it is not used, but it must stay in the signature, so that the
// function fits the same table as the rest.
void skull(Brush& b, Colour)
{
    b.rounded(34, 62, 32, 24, 6).shade(bone);
    b.ellipse(50, 44, 34, 30).shade(bone, 3.5);
    for (const double side : {-1.0, 1.0})
        b.ellipse(50 + side * 14, 46, 9, 10).fill(palette::ink);
    b.polygon({{50, 54}, {45, 64}, {55, 64}}).fill(palette::ink);
    for (int i = 0; i < 3; ++i)
        b.move(42 + i * 8, 74).line(42 + i * 8, 84);
    b.outline(palette::ink, 2.5);
}

void pouch(Brush& b, Colour c)
{
    b.move(36, 34).curve(2, 58, 12, 90, 50, 90).curve(88, 90, 98, 58, 64, 34).close().shade(c, 3.5);
    b.polygon({{34, 14}, {44, 20}, {50, 12}, {56, 20}, {66, 14}, {62, 34}, {38, 34}}).shade(lighter(c, 0.1));
    b.rounded(34, 30, 32, 9, 4).shade(Colour(0xe8b75a), 2.5);
    b.star(50, 64, 12).shade(Colour(0xffcf3f), 2);
}

void heart(Brush& b, Colour c)
{
    b.move(50, 86).curve(4, 56, 8, 16, 34, 18).curve(44, 18, 50, 28, 50, 32).curve(50, 28, 56, 18, 66, 18).curve(92, 16, 96, 56, 50, 86).close().shade(c, 3.5);
    b.ellipse(32, 36, 8, 11, 0.6).fill({1, 1, 1, 0.5});
}

// Skill symbols are flat and bright, so that they read on any school's colour.

void fire(Brush& b, Colour)
{
    const Colour layers[] = {Colour(0xff5a1f), Colour(0xffa928), Colour(0xfff3b0)};
    // Three flames of one shape, scaled to 1, 0.73 and 0.46. The scaling goes out from 50, 87, the
    // foot of the flame, so they share a base and their tips are at about 15, 34 and 54.
    for (int i = 0; i < 3; ++i)
        b.within(50, 87, 1 - i * 0.27, [&] {
            b.move(0, 0).curve(-40, -6, -32, -40, -14, -46).curve(-16, -34, -8, -32, -6, -38).curve(-4, -56, 4, -66, 14, -72);
            b.curve(10, -52, 34, -42, 30, -20).curve(28, -6, 14, 0, 0, 0).close().fill(layers[i]);
        });
}

void frost(Brush& b, Colour)
{
    const Colour ice{0.92, 0.99, 1};
    // One arm with its two side twigs, repeated at steps of 60 degrees. Going back with move to 0,
    // -22 starts a twig at the stem without lifting it into a path of its own.
    for (int arm = 0; arm < 6; ++arm)
        b.within(50, 50, 1, 1, arm * M_PI / 3, [&] {
            b.move(0, 0).line(0, -37).move(0, -22).line(-11, -32).move(0, -22).line(11, -32).outline(ice, 5.5);
        });
}

void lightning(Brush& b, Colour) { b.polygon({{58, 10}, {24, 54}, {46, 54}, {36, 90}, {78, 40}, {54, 40}}).shade(Colour(0xfff06a)); }

void shadow(Brush& b, Colour)
{
    b.halo(50, 50, 44, Colour(0xb47aff), 0.7);
    b.ellipse(50, 50, 27, 27).shade(Colour(0x2b1540));
    b.move(28, 50).curve(40, 34, 60, 34, 72, 50).curve(60, 66, 40, 66, 28, 50).close().fill(Colour(0xd9b3ff));
    b.ellipse(50, 50, 6, 12).fill(Colour(0x2b1540));
}

void light(Brush& b, Colour)
{
    // Eight rays at 45 degrees, long and short by turns: 44 for even ones, 36 for odd. The disc is
    // painted after them.
    for (int ray = 0; ray < 8; ++ray)
        b.within(50, 50, 1, 1, ray * M_PI / 4, [&] { b.polygon({{-6, -24}, {0, ray % 2 ? -36 : -44}, {6, -24}}).fill(Colour(0xfff3b0)); });
    b.ellipse(50, 50, 19, 19).glow(45, 44, 24, {{0, {1, 1, 1}}, {1, Colour(0xffd34a)}});
}

void heal(Brush& b, Colour)
{
    b.rounded(41, 18, 18, 64, 6).rounded(18, 41, 64, 18, 6).fill(Colour(0xfdfbe8));
}

void blade(Brush& b, Colour)
{
    // Calls the item's sword with a fixed gold, so changes to that sword show up in this symbol
    // and in blades() as well.
    sword(b, Colour(0xe8b75a));
    b.move(16, 66).curve(20, 30, 46, 14, 74, 16).outline({1, 1, 1, 0.75}, 4);
}

void blades(Brush& b, Colour)
{
    sword(b, Colour(0xe8b75a));
    // The negative x scale with an offset of 100 sends x to 100 - x. The second sword is thus
    // mirrored within the square and crosses the first.
    b.within(100, 0, -1, 1, 0, [&] { sword(b, Colour(0xe8b75a)); });
}

void arrow(Brush& b, Colour)
{
    b.within(50, 50, 1, 1, M_PI / 4, [&] {
        b.rounded(-3.5, -26, 7, 62, 3).fill(Colour(0xf6e3c0));
        b.polygon({{0, -46}, {14, -22}, {0, -28}, {-14, -22}}).fill({1, 1, 1});
        for (int i = 0; i < 2; ++i)
            b.polygon({{0, 24 + i * 10.0}, {12, 34 + i * 10.0}, {12, 42 + i * 10.0}, {0, 32 + i * 10.0}, {-12, 42 + i * 10.0}, {-12, 34 + i * 10.0}}).fill(Colour(0xff8a5a));
    });
}

void arrows(Brush& b, Colour colour)
{
    // At 0.64 the middle of an arrow, 50, comes to 32, and taking off 32 puts that middle where it
    // is wanted: at 30, 42, then 50, 50 and 70, 50. The scale and the two 32s belong together.
    for (const double x : {-20.0, 0.0, 20.0})
        b.within(50 + x - 32, 50 - std::abs(x) * 0.2 - 32 + x * 0.2, 0.64, [&] { arrow(b, colour); });
}

void shield(Brush& b, Colour)
{
    b.polygon({{50, 14}, {82, 26}, {78, 60}, {50, 88}, {22, 60}, {18, 26}}).shade(Colour(0xc9d6e6));
    b.polygon({{50, 14}, {82, 26}, {78, 60}, {50, 88}}).fill({0.2, 0.3, 0.5, 0.3});
    b.star(50, 48, 14).fill(Colour(0xffe08a));
}

void summon(Brush& b, Colour)
{
    b.ellipse(50, 72, 36, 13).outline(Colour(0xc9a2ff), 5);
    b.ellipse(50, 72, 22, 7).outline({1, 1, 1, 0.8}, 3);
    b.halo(50, 52, 26, Colour(0xe2ccff), 0.9);
    b.star(50, 42, 22, 0.38, 4).fill({1, 1, 1});
}

void roar(Brush& b, Colour)
{
    b.move(16, 40).line(34, 40).line(54, 20).line(54, 80).line(34, 60).line(16, 60).close().fill(Colour(0xfff3d0));
    // The waves have radii of 16, 28 and 40 and opacities of 1, 0.78 and 0.56, so the sound fades
    // as it spreads.
    for (int i = 0; i < 3; ++i)
        b.arc(52, 50, 16 + i * 12, -0.7, 0.7).outline({1, 0.95, 0.8, 1 - i * 0.22}, 5);
}

void poison(Brush& b, Colour)
{
    // The drop has the same outline as the one in water(), written out in both places. The dark
    // eyes and mouth are what tells this one apart.
    b.move(50, 12).curve(74, 44, 84, 60, 70, 78).curve(58, 90, 42, 90, 30, 78).curve(16, 60, 26, 44, 50, 12).close().shade(Colour(0x7ddc4a));
    for (const double side : {-1.0, 1.0})
        b.ellipse(50 + side * 10, 58, 6, 7).fill(Colour(0x1f3d14));
    b.rounded(40, 72, 20, 5, 2).fill(Colour(0x1f3d14));
}

void stun(Brush& b, Colour)
{
    b.star(50, 50, 40, 0.55, 8).fill(Colour(0xfff06a));
    b.star(50, 50, 24, 0.55, 8).fill(Colour(0xff8a3a));
    b.ellipse(50, 50, 8, 8).fill({1, 1, 1});
}

void fist(Brush& b, Colour)
{
    const Colour skin{0xf6cfa8};
    b.rounded(26, 36, 50, 40, 12).shade(skin);
    for (int i = 0; i < 4; ++i)
        b.rounded(27 + i * 12, 28, 13, 28, 6).shade(skin);
    b.rounded(20, 50, 28, 14, 7).shade(skin);
    b.rounded(30, 74, 44, 14, 4).shade(Colour(0xc0453f));
}

void wind(Brush& b, Colour)
{
    const Colour air{0.9, 1, 0.96};
    b.move(14, 38).line(60, 38).curve(80, 38, 78, 16, 62, 20).outline(air, 7);
    b.move(14, 54).line(76, 54).curve(96, 56, 88, 82, 70, 74).outline(air, 7);
    b.move(22, 70).line(48, 70).curve(60, 72, 56, 88, 46, 84).outline(air, 6);
}

void speed(Brush& b, Colour)
{
    // The arrowheads grow stronger in the direction of travel, with opacities of 0.55, 0.77 and
    // 0.99. The 22.0 keeps the sums double, as whole numbers with i would not be allowed in the
    // braces.
    for (int i = 0; i < 3; ++i)
        b.polygon({{18 + i * 22.0, 22}, {42 + i * 22.0, 50}, {18 + i * 22.0, 78}, {30 + i * 22.0, 50}}).fill({1, 1, 0.85, 0.55 + i * 0.22});
}

void strengthen(Brush& b, Colour)
{
    b.polygon({{50, 12}, {82, 46}, {64, 46}, {64, 62}, {36, 62}, {36, 46}, {18, 46}}).fill(Colour(0xfff3b0));
    b.rounded(36, 68, 28, 9, 3).rounded(36, 81, 28, 7, 3).fill(Colour(0xffc34a));
}

void weaken(Brush& b, Colour colour)
{
    // Turns strengthen() upside down by sending y to 100 - y: the tip moves from 12 to 88. A
    // change to the arrow there carries over to this one.
    b.within(0, 100, 1, -1, 0, [&] { strengthen(b, colour); });
}

void chain(Brush& b, Colour)
{
    // Ink and metal are drawn link by link, not all the ink first, so the next link's dark edge
    // crosses the one before and they look joined.
    for (int i = 0; i < 3; ++i) {
        b.ellipse(28 + i * 22, 28 + i * 22, 17, 11, M_PI / 4).outline(palette::ink, 11);
        b.ellipse(28 + i * 22, 28 + i * 22, 17, 11, M_PI / 4).outline(Colour(0xd3deeb), 6);
    }
}

void earth(Brush& b, Colour)
{
    b.polygon({{50, 16}, {68, 44}, {62, 84}, {38, 84}, {32, 44}}).shade(Colour(0xc99b6a));
    b.polygon({{22, 44}, {36, 58}, {34, 84}, {14, 84}}).shade(Colour(0xa87b50));
    b.polygon({{78, 40}, {88, 84}, {66, 84}, {66, 56}}).shade(Colour(0xb5895c));
    b.polygon({{50, 16}, {50, 84}, {38, 84}, {32, 44}}).fill({1, 1, 1, 0.2});
}

void beast(Brush& b, Colour)
{
    b.ellipse(50, 64, 20, 16).fill(Colour(0xfff3d0));
    for (const auto& [x, y] : {Point{24, 46}, {40, 30}, {60, 30}, {76, 46}})
        b.ellipse(x, y, 8.5, 11).fill(Colour(0xfff3d0));
}

void drain(Brush& b, Colour)
{
    // Gives the heart a red of its own instead of the caller's colour, then lays two white fangs
    // over it.
    heart(b, Colour(0xd8324a));
    b.polygon({{34, 30}, {42, 64}, {50, 34}}).fill({1, 1, 1});
    b.polygon({{50, 34}, {58, 64}, {66, 30}}).fill({1, 1, 1});
}

void bomb(Brush& b, Colour)
{
    b.ellipse(46, 58, 28, 28).shade(Colour(0x4a4a63), 3.5);
    b.rounded(54, 24, 16, 14, 4).shade(Colour(0x6a6a88));
    b.move(64, 26).curve(68, 10, 80, 12, 84, 20).outline(Colour(0xe8b75a), 4);
    b.star(85, 20, 12, 0.45, 6).fill(Colour(0xffd34a));
    b.ellipse(36, 48, 7, 10, 0.6).fill({1, 1, 1, 0.4});
}

void star(Brush& b, Colour) { b.star(50, 52, 38).shade(Colour(0xffcf3f), 3.5); }

void eye(Brush& b, Colour)
{
    b.move(10, 50).curve(30, 20, 70, 20, 90, 50).curve(70, 80, 30, 80, 10, 50).close().shade({1, 1, 1});
    b.ellipse(50, 50, 18, 18).shade(Colour(0x3a9be0));
    b.ellipse(50, 50, 8, 8).fill(palette::ink);
    b.ellipse(44, 43, 4, 4).fill({1, 1, 1});
}

void holy(Brush& b, Colour)
{
    b.halo(50, 44, 42, Colour(0xffe9a0), 0.8);
    b.within(50, 52, 1, [&] {
        b.rounded(-6, -34, 12, 62, 4).shade(Colour(0xe8b75a));
        b.rounded(-20, -36, 40, 24, 6).shade(Colour(0xf6e3c0));
    });
}

void thorns(Brush& b, Colour)
{
    // The stem is stroked in dark and then light green along one curve. The thorns below sit at
    // points picked by hand near that curve, so they have to be moved if it changes.
    b.move(16, 84).curve(20, 50, 50, 66, 52, 40).curve(54, 18, 78, 22, 86, 14).outline(Colour(0x2f6a34), 10);
    b.move(16, 84).curve(20, 50, 50, 66, 52, 40).curve(54, 18, 78, 22, 86, 14).outline(Colour(0x7ddc4a), 5);
    for (const auto& [x, y] : {Point{26, 62}, {46, 58}, {52, 34}, {68, 22}})
        b.polygon({{x - 6, y + 4}, {x + 2, y - 14}, {x + 7, y + 4}}).fill(Colour(0xd8ffb0));
}

void water(Brush& b, Colour)
{
    b.move(50, 12).curve(74, 44, 84, 60, 70, 78).curve(58, 90, 42, 90, 30, 78).curve(16, 60, 26, 44, 50, 12).close().shade(Colour(0x56b9ff));
    b.ellipse(38, 62, 6, 12, 0.3).fill({1, 1, 1, 0.65});
}

// A row of the lookup tables. As these are constexpr, symbol has to be something known at compile
// time, such as a plain function; a closure with captures would not do.
struct Named {
    std::string_view name;
    Symbol symbol;
};

// Stands after the drawing functions, since they must be declared before they can be listed. The
// order here is the order in which itemKinds() gives the names.
constexpr Named items[] = {{"potion", potion}, {"sword", sword}, {"axe", axe}, {"bow", bow}, {"staff", staff},
    {"armour", armour}, {"helmet", helmet}, {"boots", boots}, {"gloves", gloves}, {"ring", ring}, {"necklace", necklace},
    {"gem", gem}, {"coins", coins}, {"scroll", scroll}, {"book", book}, {"key", key}, {"chest", chest}, {"ticket", ticket},
    {"shard", shard}, {"stone", stone}, {"herb", herb}, {"food", food}, {"feather", feather}, {"claw", claw}, {"ingot", ingot},
    {"cloth", cloth}, {"egg", egg}, {"flag", flag}, {"crown", crown}, {"skull", skull}, {"heart", heart}, {"pouch", pouch},
    {"shield", shield}};

// shield, skull and heart are in both tables and share their drawing. Of the skills, heart is the
// one that paints with the colour it is given; the others bring their own.
constexpr Named skills[] = {{"fire", fire}, {"frost", frost}, {"lightning", lightning}, {"shadow", shadow}, {"light", light},
    {"heal", heal}, {"blade", blade}, {"blades", blades}, {"arrow", arrow}, {"arrows", arrows}, {"shield", shield},
    {"summon", summon}, {"roar", roar}, {"poison", poison}, {"stun", stun}, {"fist", fist}, {"wind", wind}, {"speed", speed},
    {"strengthen", strengthen}, {"weaken", weaken}, {"chain", chain}, {"earth", earth}, {"beast", beast}, {"drain", drain},
    {"bomb", bomb}, {"eye", eye}, {"holy", holy}, {"thorns", thorns}, {"water", water}, {"skull", skull}, {"heart", heart},
    {"star", star}};

// Goes through the table from the front and returns the first exact match, case included. The
// length comes from the array itself, so a new row needs no count to be changed. An unknown or
// empty name gives other.
template <std::size_t N> Symbol named(const Named (&all)[N], std::string_view name, Symbol other)
{
    for (const Named& one : all)
        if (one.name == name)
            return one.symbol;
    return other;
}

// The views point to string literals, which last as long as the program, so the result may be kept
// after the call.
template <std::size_t N> std::vector<std::string_view> names(const Named (&all)[N])
{
    std::vector<std::string_view> found;
    for (const Named& one : all)
        found.push_back(one.name);
    return found;
}

} // namespace

// Makes a new vector at each call, so a caller that needs the names often should hold on to it.
std::vector<std::string_view> itemKinds() { return names(items); }
std::vector<std::string_view> skillKinds() { return names(skills); }

// An unknown kind gives the pouch, the same function that "pouch" gives, so the result alone
// doesn't tell whether the name was found. Compare with itemKinds() for that.
Symbol itemSymbol(std::string_view kind) { return named(items, kind, pouch); }
// Falls back to the star in the same way. The two tables are searched apart: "potion" is an item
// but as a skill gives the star.
Symbol skillSymbol(std::string_view kind) { return named(skills, kind, star); }

} // namespace standin
