/*
 * Paints one large scene and the small pieces that go with it, and lists them with names and sizes
 * in kitchenPictures, the one function that can be called from outside. The scene grows from back
 * to front: wall, fireplace, fire, cauldron, mantelpiece, table and at last a dark veil, and many
 * steps rely on a later one to cover their loose ends. The fireplace and the things around it
 * stand at fixed places that suit the listed size of 1600 by 960, while the wall and the table
 * follow the box.
 */
#include "standin/pictures.h"
#include "standin/places/places.h"
#include "standin/things/items.h"

#include <array>
#include <cmath>

// Paints the kitchen in which players cook: a fire, a cauldron, and many tools.

namespace standin {

using namespace material;

namespace {

// The pan hangs around y: its string starts at y - 60 * size, and its disc ends at y + 86 * size.
// The string is painted outside the transformation, so its width stays 5 at every size.
void pan(Brush& b, double x, double y, double size, Colour colour)
{
    b.move(x, y - 60 * size).line(x, y - 34 * size).outline(palette::ink, 5);
    b.drawTransformed(x, y, size, [&] {
        stroke(b, [](Brush& p) { p.move(0, -38).line(0, 12); }, Colour(0x6a4a34), 9, 4);
        metal(b, disc(0, 46, 40, 40), colour, 4.4);
        b.ellipse(0, 46, 29, 29).outline(shaded(colour, 0.4), 3);
    });
}

// y is the foot of the jar, so the top of a shelf can be passed directly. The lid comes last and
// covers the upper edge of the body by 2.
void jar(Brush& b, double x, double y, double size, Colour inside)
{
    b.drawTransformed(x, y, size, [&] {
        solid(b, block(-24, -58, 48, 58, 9), inside, 4, 5);
        b.roundedRectangle(-18, -50, 9, 40, 4).fill({1, 1, 1, 0.4});
        solid(b, block(-20, -72, 40, 16, 5), Colour(0xb8845a), 4, 4);
    });
}

// Paints the kitchen. All things are around the fire at the right. The left side is dark, because the recipes are shown
// there.
void kitchen(Brush& b, const Box& box)
{
    // x is the middle of the fireplace, from which the things around the fire are placed. hearth
    // and table are y values: the fire stands near the first, and the table begins at the second
    // and hides what lies lower.
    const double w = box.width, h = box.height, x = 1036, hearth = 640, table = 668;
    b.rectangle(0, 0, w, h)
        .glow(x, 470, w * 0.72, {{0, Colour(0xc87a4a)}, {0.4, Colour(0x7a4040)}, {1, Colour(0x2a1830)}});
    // Odd rows are shifted by 52, half of a brick with its gap. Counting starts at -1, because
    // these rows would otherwise be bare up to x 52. Only bricks with a value above 0.62 are
    // painted, which keeps the pattern irregular.
    for (int row = 0; row < 17; ++row)
        for (int brick = -1; brick < 17; ++brick)
            if (stableRandom(row, brick + 3) > 0.62)
                b.roundedRectangle(brick * 104 + row % 2 * 52, row * 44, 96, 36, 6)
                    .fill(Colour(0xffc890, 0.05 + 0.05 * stableRandom(row + 9, brick + 3)));
    // the fireplace
    solid(b, block(x - 330, 180, 660, 500, 14), Colour(0x8a7a84), 5, 10);
    // Even stones go to the left and odd ones to the right. stone / 2 is an integer division, so
    // stones 6 and 7 share a height: 206 + 3 * 42 = 332.
    for (int stone = 0; stone < 22; ++stone) {
        const bool left = stone % 2 == 0;
        const double y = 206 + stone / 2 * 42.0;
        b.roundedRectangle(left ? x - 320 : x + 236, y, 84, 36, 9)
            .shadeRounded(mixed(Colour(0x9a8a92), Colour(0x6a5a74), stableRandom(70, stone)), 3, 4);
    }
    // The opening goes down to y 680, where the table hides its lower edge. The last argument of
    // glow keeps the path, so that the next statement can outline the same shape.
    b.move(x - 226, hearth + 40).line(x - 226, 420).curve(x - 226, 236, x + 226, 236, x + 226, 420)
        .line(x + 226, hearth + 40).close()
        .glow(x, hearth - 30, 330,
            {{0, Colour(0xffb84a)}, {0.35, Colour(0xb8401f)}, {0.8, Colour(0x3a1424)}, {1, Colour(0x1c0c1c)}}, true);
    b.outline(palette::ink, 6);
    // The flames start at y 670, behind the edge of the table. They come before the cauldron,
    // which therefore hangs in front of them.
    for (int tongue = 0; tongue < 9; ++tongue)
        flame(b, x - 176 + tongue * 44, hearth + 30, 96 + 46 * stableRandom(80, tongue));
    for (const double side : {-1.0, 1.0}) // the cauldron on its chain
        b.move(x + side * 96, 436).line(x, 320).outline(palette::ink, 9);
    b.move(x, 250).line(x, 326).outline(palette::ink, 9);
    // Light dashes on the solid dark line look like the links of a chain.
    b.move(x, 250).line(x, 326).dashed(iron, 4.4, 10, 4);
    b.ellipse(x, 430, 150, 30).fill(palette::ink);
    solid(b, [x](Brush& p) {
        p.move(x - 150, 430).curve(x - 196, 560, x - 110, 628, x, 628)
            .curve(x + 110, 628, x + 196, 560, x + 150, 430).close();
    }, Colour(0x4a4660), 6, 14);
    b.move(x - 150, 470).curve(x - 168, 530, x - 130, 590, x - 84, 606).outline({1, 1, 1, 0.22}, 12);
    b.ellipse(x, 430, 152, 32).shadeRounded(Colour(0x5c5874), 5, 6);
    b.ellipse(x, 432, 130, 23)
        .glow(x, 430, 130, {{0, Colour(0xfff0a0)}, {0.5, Colour(0xf0a03a)}, {1, Colour(0xb85a24)}}, true);
    b.outline(palette::ink, 4);
    // bx counts from the middle of the cauldron, but by is a y in the whole picture.
    for (const auto& [bx, by, r] :
        {std::array{-70.0, 428.0, 13.0}, {-20.0, 438.0, 9.0}, {40.0, 426.0, 15.0}, {86.0, 434.0, 8.0}})
        b.ellipse(x + bx, by, r, r * 0.7).shadeRounded(Colour(0xffd87a), 2.6, 2);
    // The spoon.
    b.drawTransformed(x + 92, 424, 1, 1, 0.5,
        [&] { stroke(b, [](Brush& p) { p.move(0, 10).line(0, -130); }, wood, 13, 4.4); });
    // steam % 3 is worked out first, so the wisps start at y 400, 366 or 332, and the higher ones
    // are a little denser. The mantelpiece is painted later and covers them where they reach it.
    for (int steam = 0; steam < 7; ++steam) {
        const double sx = x - 84 + steam * 26, sy = 400 - steam % 3 * 34;
        b.move(sx, sy).curve(sx - 34, sy - 60, sx + 36, sy - 110, sx - 6, sy - 190)
            .outline({1, 0.96, 0.88, 0.10 + 0.03 * (steam % 3)}, 30);
    }
    // The mantelpiece, and things that hang on the walls.
    solid(b, block(x - 372, 158, 744, 34, 6), Colour(0x9a623c), 5, 7);
    constexpr std::uint32_t spices[] = {0xd8503a, 0x6aa84a, 0xe8b03a, 0x8a5ac0};
    // The right group takes the colours backwards, so that the groups mirror each other: colour 0
    // stands outermost on both sides.
    for (int spice = 0; spice < 4; ++spice) {
        jar(b, x - 330 + spice * 58, 158, 0.92, Colour(spices[spice]));
        jar(b, x + 160 + spice * 58, 158, 0.92, Colour(spices[3 - spice]));
    }
    for (const auto& [px, py, size] : {std::array{586.0, 236.0, 1.0}, {1478.0, 220.0, 1.15}, {1574.0, 236.0, 0.9}})
        pan(b, px, py, size, px < 1500 ? Colour(0xd8844a) : iron);
    // The five leaves turn about the same point, by angles from -0.68 to 0.68.
    for (int herb = 0; herb < 5; ++herb) // a bunch of leaves
        b.drawTransformed(1530, 396, 1, 1, (herb - 2) * 0.34, [&] {
            b.move(0, 0).curve(20, 30, 16, 70, 0, 92).curve(-16, 70, -20, 30, 0, 0).close()
                .shadeRounded(herb % 2 ? Colour(0x5a9a4a) : Colour(0x7fb85a), 3.4, 4);
        });
    // the table
    b.rectangle(0, table, w, h - table)
        .fillDown({{0, Colour(0xb87848)}, {0.16, Colour(0x9a5f3a)}, {0.17, Colour(0x6a3c2c)}, {1, Colour(0x2c1824)}});
    b.rectangle(0, table, w, 5).fill(Colour(0xffd8a0, 0.7));
    b.rectangle(0, table - 4, w, 4).fill(palette::ink);
    // The veil comes last, so it also darkens the table and the pan at 586. It is nearly even up
    // to x 546 and then fades out until 700, just before the fireplace begins at 706.
    b.rectangle(0, 0, 700, h)
        .fillAcross({{0, Colour(0x1a1028, 0.9)}, {0.78, Colour(0x1a1028, 0.82)}, {1, Colour(0x1a1028, 0)}});
}

// Paints the background of a recipe in the list of recipes. It is longer for the selected recipe, because it also shows
// how well the player cooks this recipe.
void recipeBoard(Brush& b, const Box& box, bool chosen)
{
    // All measures come from the box, so that one painter serves both listed sizes, 414 by 85 and
    // 440 by 150.
    solid(b, block(4, 4, box.width - 8, box.height - 8, 9), chosen ? Colour(0xd8843a) : Colour(0x5a3c3a), 4.4, 6);
    b.roundedRectangle(13, 12, box.width - 26, box.height - 26, 5)
        .outline(chosen ? Colour(0xffe0a0) : Colour(0x8a6250, 0.8), 2.2);
}

// The following functions paint the parts of boiling soup: a bubble, a drop, and steam.
void bubble(Brush& b, const Box&)
{
    b.move(4, 34).curve(4, -2, 44, -2, 44, 34).curve(36, 40, 12, 40, 4, 34).close()
        .shadeRounded(Colour(0xffd87a), 3, 4);
    b.ellipse(16, 17, 5, 7, 0.4).fill({1, 1, 1, 0.75});
}
void drop(Brush& b, const Box&) { b.ellipse(12, 12, 8, 8).shadeRounded(Colour(0xffc860), 2.6, 2); }
void steam(Brush& b, const Box&)
{
    // The halos stay inside the picture of 124 by 112, so that no soft edge is cut off: the first
    // reaches down to 110, and the second to 122 on the right.
    for (const auto& [x, y, r] : {std::array{60.0, 64.0, 46.0}, {88.0, 54.0, 34.0}, {36.0, 46.0, 30.0}})
        b.halo(x, y, r, Colour(0xfff2e0), 0.6);
}

} // namespace

// painterFrom fits painters that do not look at the request to the form of the table. The two
// boards use lambdas instead, because they must also say whether the recipe is chosen.
PicturePainters kitchenPictures()
{
    static constexpr PicturePainter all[] = {
        {"mastery/kitchen", 1600, 960, painterFrom<kitchen>},
        {"mastery/bubble", 48, 42, painterFrom<bubble>},
        {"mastery/drop", 24, 24, painterFrom<drop>},
        {"mastery/steam", 124, 112, painterFrom<steam>},
        {"mastery/board", 414, 85, [](Brush& b, const Box& box, const PictureRequest&) { recipeBoard(b, box, false); }},
        {"mastery/board-on", 440, 150, [](Brush& b, const Box& box, const PictureRequest&) { recipeBoard(b, box, true); }},
    };
    return all;
}

} // namespace standin
