/*
 * Draws the pictures of the ranking screens from shapes, gradients and glows, and offers them
 * through one table that ties a picture name to a size and a painter. Inside a painter the order
 * of calls is the depth: later shapes cover earlier ones, so glows and bases come first and
 * highlights last. The cup and the crown share the stone base and the axis x 170, and the crown
 * picture reuses the ranking gifts at other scales. The painters keep no state between calls.
 * Where a request carries a number, it is clamped before it selects a drawing.
 */
#include "standin/controls/controls.h"
#include "standin/pictures.h"
#include "standin/places/places.h"
#include "standin/things/items.h"

#include <algorithm>
#include <cmath>

// Paints the hall of fame, which is the screen for rankings.

namespace standin {

using namespace material;

namespace {

// Paints the stone base on which a cup or a crown stands. Its upper side is at y 404. The seven stars on it stand for
// the seven rankings.
void stoneBase(Brush& b)
{
    b.ellipse(170, 566, 150, 18).fill({0.06, 0.03, 0.14, 0.5});
    solid(b, [](Brush& p) { p.move(54, 560).line(74, 424).line(266, 424).line(286, 560).close(); }, Colour(0x7a74a8), 6, 9);
    // This slab reaches from y 404 to 434 and hides the upper edge of the tapered block at y 424.
    // The next slab, from y 548 to 572, hides the lower edge at y 560 in the same way, so both
    // must follow the block.
    solid(b, [](Brush& p) { p.roundedRectangle(52, 404, 236, 30, 8); }, Colour(0x9a94c4), 5.5, 6);
    solid(b, [](Brush& p) { p.roundedRectangle(32, 548, 276, 24, 8); }, Colour(0x8a84b8), 5.5, 6);
    // Star centres run from x 83 to 257 in steps of 29, which puts the fourth one on the axis x
    // 170.
    for (int i = 0; i < 7; ++i)
        b.star(83 + i * 29, 520, 10).shadeRounded(gold, 3, 2);
}

// Paints the golden cup of the hall of fame. It is as tall as a person.
void greatCup(Brush& b)
{
    b.halo(170, 190, 168, Colour(0xffdf8a), 0.85);
    stoneBase(b);
    // Offsets from x 170 are multiplied by side, so one set of numbers gives both handles. The
    // feathers get side as their horizontal scale, which mirrors the shape and its tilt.
    for (const double side : {-1.0, 1.0}) { // handles like wings
        stroke(b, [=](Brush& p) {
            p.move(170 + side * 84, 130).curve(170 + side * 170, 96, 170 + side * 168, 232, 170 + side * 62, 244);
        }, gold, 15, 5);
        // The feathers shrink and turn on the way down: for i = 2 the root is 106 from the axis at
        // y 188, the tip is 38 away and the tilt is 0.
        for (int i = 0; i < 3; ++i)
            b.drawTransformed(170 + side * (122 - i * 8), 128 + i * 30, side, 1, -0.7 + i * 0.35, [&] {
                b.move(0, 6).curve(16, -12, 34, -16, 50 - i * 6, -14).curve(38, 4, 20, 14, 0, 6).close()
                    .shadeRounded(lighter(gold, 0.2), 4, 3);
            });
    }
    // The stem starts at y 280 and the bowl ends at y 292. The bowl is painted after the stem and
    // its knob, so it hides the joint.
    metal(b, [](Brush& p) {
        p.move(152, 280).curve(160, 320, 150, 350, 108, 372).line(232, 372).curve(190, 350, 180, 320, 188, 280).close();
    }, gold, 5.5);
    metal(b, [](Brush& p) { p.roundedRectangle(92, 366, 156, 40, 9); }, Colour(0xd89a34), 5.5);
    metal(b, [](Brush& p) { p.ellipse(170, 300, 30, 13); }, gold, 5);
    metal(b,
        [](Brush& p) { p.move(70, 84).curve(74, 210, 104, 292, 170, 292).curve(236, 292, 266, 210, 270, 84).close(); },
        Colour(0xffc33a), 6.5);
    // The opening lies on the bowl's upper edge at y 84 and is slightly wider, from x 68 to 272,
    // so it covers that edge. The outline call after it names no shape and depends on this
    // ellipse.
    b.ellipse(170, 84, 102, 22).fillDown({{0, Colour(0x8a4a1a)}, {1, Colour(0xf0a830)}}, true);
    b.outline(palette::ink, 6);
    b.ellipse(170, 83, 100, 20).outline(Colour(0xfff0b0), 3);
    // The sine bends the twigs around the star: the leaves stand about 37, 50, 56, 53 and 41 from
    // the axis while they climb from y 240 to 156.
    for (const double side : {-1.0, 1.0}) // laurels around the star
        for (int i = 0; i < 5; ++i)
            b.drawTransformed(170 + side * (20 + 36 * std::sin(0.5 + i * 0.5)), 240 - i * 21, side, 1, -0.5 - i * 0.24,
                [&] {
                    b.move(0, 5).curve(8, -8, 18, -10, 27, -8).curve(20, 5, 10, 10, 0, 5).close()
                        .shadeRounded(Colour(0x58b04e), 3, 2);
                });
    b.star(170, 182, 34).shadeRounded(Colour(0xe8503a), 5, 5);
    glint(b, 106, 128, 26);
    glint(b, 236, 206, 16, 0.8);
}

// Paints the hall of fame: pillars, banners of alliance and horde, and daylight that falls through the roof on the
// golden cup.
void hallOfFame(Brush& b)
{
    b.rectangle(0, 0, 1280, 720)
        .fillDown({{0, Colour(0x2c2f6a)}, {0.55, Colour(0x5a5296)}, {0.72, Colour(0x7a6498)}, {1, Colour(0x2a2450)}});
    b.halo(330, 250, 420, Colour(0xffdca0), 0.5);
    // Pillars stand at x 40, 240 and so on up to 1240, with a banner centred 100 to the right of
    // each. The last banner would start at x 1302, outside the picture, so six banners show.
    for (int i = 0; i < 7; ++i) {
        const double x = 40 + i * 200;
        b.rectangle(x - 34, 0, 68, 540)
            .fillAcross({{0, Colour(0x8a80bc)}, {0.35, Colour(0xa89ccc)}, {1, Colour(0x4a4484)}});
        for (const double flute : {-14.0, 4.0, 20.0})
            b.rectangle(x + flute, 40, 4, 480).fill(Colour(0x3a3470, 0.25));
        b.roundedRectangle(x - 48, 512, 96, 34, 6).fillDown({{0, Colour(0xa89ccc)}, {1, Colour(0x5a5290)}});
        const Colour cloth = i % 2 ? Colour(0x9a4a5c) : Colour(0x4a6ab8);
        b.polygon({{x + 62, 0}, {x + 138, 0}, {x + 138, 250}, {x + 100, 288}, {x + 62, 250}})
            .fillDown({{0, darker(cloth, 0.25)}, {1, cloth}});
        b.star(x + 100, 196, 20).fill(Colour(0xf0cc80, 0.7));
    }
    // The floor follows the pillars because it cuts off the lowest 6 units of their feet, which
    // reach y 546.
    b.rectangle(0, 540, 1280, 180).fillDown({{0, Colour(0x8a78a8)}, {0.3, Colour(0x5c5088)}, {1, Colour(0x231e48)}});
    // The joints are 100 apart at y 540 and 190 apart at y 720. Extended upwards they would meet
    // at (330, 340), so a change to either step moves the vanishing point.
    for (int i = -8; i < 12; ++i)
        b.move(330 + i * 100, 540).line(330 + i * 190, 720).outline(Colour(0x231e48, 0.4), 3);
    for (const double y : {574.0, 626.0})
        b.rectangle(0, y, 1280, 3).fill(Colour(0x231e48, 0.4));
    // The beams add light to what is already there, so pillars, banners and floor must be painted
    // before them. They widen from 110 at the roof to 330 at y 640 and fade to nothing there.
    b.drawAdditively([&] {
        for (const auto& [from, to, strength] : {std::tuple{250.0, 120.0, 0.16}, std::tuple{300.0, 210.0, 0.2}})
            b.polygon({{from, 0}, {from + 110, 0}, {to + 330, 640}, {to, 640}})
                .fillDown({{0, Colour(0xffe2a0, strength)}, {1, Colour(0xffe2a0, 0)}});
    });
    // The vertical scale of 0.16 flattens a round glow of radius 250 to a pool of light about 40
    // above and below y 610.
    b.drawTransformed(330, 610, 1, 0.16, 0, [&] { b.halo(0, 0, 250, Colour(0xffe8b0), 0.8); });
}

// Paints the sign for one of the seven rankings, for example "Lv" for the ranking by level.
void boardSign(Brush& b, const Box& box, const PictureRequest& request)
{
    // Both tables are indexed by board - 1. The second entry of each just holds the place of board
    // 2, which draws a star with a label and returns before the lookup.
    constexpr std::string_view items[] = {"sword", "", "packet", "crown", "shield", "coins", "egg"};
    // The clamp keeps the index within the tables: a request for 0 shows board 1, and one for 9
    // shows board 7.
    const int board = std::clamp(request.number, 1, 7);
    drawCentred(b, box, [&] {
        if (board == 2) {
            b.star(0, 3, 46, 0.5).shadeRounded(Colour(0x4aa8f0), 6, 6);
            return b.label(0, 15, 34, "Lv", {1, 1, 1}, 0.5, 4.5);
        }
        constexpr std::uint32_t colours[] = {0xb8c8e0, 0, 0xd8382f, 0xf0b83a, 0x3f7fd0, 0xf4b234, 0x58b04e};
        // Scaled by 0.96 and moved by -48, the point (50, 50) of the item lands on the centre of
        // the box.
        b.drawTransformed(-48, -48, 0.96, [&] { paintItem(b, items[board - 1], Colour(colours[board - 1]), 3); });
    });
}

// Paints the gift with which a player honours another player in a ranking: 1 a flower, 2 a wreath, 3 a crown of lights.
void offering(Brush& b, int kind)
{
    // A kind other than 1 or 2 takes the crown branch below but gets the gold glow for 3 alone, so
    // callers pass 1 to 3.
    b.halo(80, 76, 74, kind == 3 ? Colour(0xffd870) : kind == 2 ? Colour(0xffb0d0) : Colour(0xbfe0ff), 0.8);
    solid(b, [](Brush& p) { p.ellipse(80, 126, 62, 15); }, Colour(0x7a74a8), 4.5, 5);
    // A cushion.
    solid(b, [](Brush& p) { p.move(28, 112).curve(40, 134, 120, 134, 132, 112).curve(110, 98, 50, 98, 28, 112).close(); },
        Colour(0xc8402f), 4.5, 6);
    for (const double x : {26.0, 134.0})
        b.ellipse(x, 114, 6, 6).shadeRounded(gold, 3, 2);
    // Petals are drawn upwards from the origin and turned in steps of 60 degrees. The gold heart
    // comes last to cover their inner ends. At size 1.35 a petal reaches about 30 from the centre.
    const auto flower = [&](double x, double y, double size, Colour petals) {
        for (int i = 0; i < 6; ++i)
            b.drawTransformed(x, y, size, size, i * M_PI / 3,
                [&] { b.ellipse(0, -11, 7, 11).shadeRounded(petals, 2.6, 2.5); });
        b.ellipse(x, y, 6 * size, 6 * size).shadeRounded(gold, 2.6, 2);
    };
    if (kind == 1) {
        stroke(b, [](Brush& p) { p.move(82, 110).curve(88, 90, 78, 74, 80, 56); }, Colour(0x4a9a4a), 5, 3);
        b.move(83, 90).curve(96, 74, 112, 76, 118, 84).curve(106, 96, 94, 98, 83, 90).close()
            .shadeRounded(Colour(0x58b04e), 3.4, 3);
        flower(80, 48, 1.35, Colour(0x8ac8ff));
    } else if (kind == 2) {
        // The ring has the radii 40 and 38, and the loop below uses the same two for the flower
        // centres. Change them together or the flowers leave the ring.
        stroke(b, [](Brush& p) { p.ellipse(80, 68, 40, 38); }, Colour(0x4a9a4a), 9, 3.4);
        for (int i = 0; i < 8; ++i)
            flower(80 + 40 * std::cos(i * M_PI / 4), 68 + 38 * std::sin(i * M_PI / 4), i % 2 ? 0.66 : 0.86,
                i % 2 ? Colour(0xffe08a) : Colour(0xf27aa8));
    } else {
        b.drawTransformed(26, 6, 1.08, [&] { paintItem(b, "crown", Colour(0xffc23a), 3); });
        for (const double x : {40.0, 80.0, 120.0})
            flame(b, x, x == 80 ? 24 : 40, 15);
    }
}

// Paints the crown that stands for the player's own reputation. Gifts from other players lie in front of it.
void ownCrown(Brush& b)
{
    b.halo(170, 250, 168, Colour(0xffd27a), 0.9);
    stoneBase(b);
    // At scale 1.78 the gift's middle, x 80, lands at about x 170, and its plate reaches y 411,
    // just past the upper side of the base at y 404.
    b.drawTransformed(28, 160, 1.78, [&] { offering(b, 3); });
    for (const auto& [x, y, kind] : {std::tuple{4, 476, 1}, std::tuple{232, 476, 2}})
        b.drawTransformed(x, y, 0.66, [&] { offering(b, kind); });
}

} // namespace

PicturePainters famePictures()
{
    // The sizes are the coordinate ranges the painters draw in, so a new size needs new
    // coordinates too. Names that end in a dash belong to painters that read the number of the
    // request.
    static constexpr PicturePainter all[] = {
        {"ui/rank/cup", 340, 590, painterFrom<greatCup>},
        {"ui/rank/crown", 340, 590, painterFrom<ownCrown>},
        {"ui/rank/hall", 1280, 720, painterFrom<hallOfFame>},
        {"ui/rank/board-", 100, 100, boardSign},
        {"ui/rank/bow-", 160, 150, [](Brush& b, const Box&, const PictureRequest& request) { offering(b, std::clamp(request.number, 1, 3)); }},
    };
    return all;
}

} // namespace standin
