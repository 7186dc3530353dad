/*
 * Draws the scenery, signs and faces of the jewel smithy as fixed sequences of brush calls, in
 * which later shapes cover earlier ones. smithyPictures is the way in: its table ties a name and a
 * size to a painter, and the painters stay private to the unnamed namespace. Most scenes ignore
 * the request, while the embers, the forging signs and the craftsmen take a number from it.
 * Irregular details come from stableRandom with a seed and an index, so no state passes from one
 * picture to the next.
 */
#include "standin/controls/controls.h"
#include "standin/pictures.h"
#include "standin/places/places.h"
#include "standin/things/items.h"

#include <algorithm>
#include <cmath>

// Paints the smithy in which jewels are made: a furnace, an anvil with a cushion, and three craftsmen whose faces show
// their current level.

namespace standin {

using namespace material;

namespace {

// Paints the smithy in the light of the furnace. Finished jewellery hangs on the walls.
void smithy(Brush& b)
{
    b.rectangle(0, 0, 1280, 720).fillDown({{0, Colour(0x2c1e38)}, {0.6, Colour(0x5a3a48)}, {1, Colour(0x2a1a30)}});
    // Row and brick form one index, row * 15 + brick, so the brick count and the factor 15 must
    // change together. Odd rows start 44 to the left, about half the step of 90, and their last
    // brick still ends at 1298, past the right edge. The last row ends at 11 * 46 + 38 = 544, just
    // above the floor.
    for (int row = 0; row < 12; ++row)
        for (int brick = 0; brick < 15; ++brick)
            if (stableRandom(141, row * 15 + brick) > 0.45)
                b.roundedRectangle(brick * 90 - row % 2 * 44.0, row * 46, 82, 38, 6)
                    .fill(stableRandom(142, row * 15 + brick) > 0.5 ? Colour(0xd8a088, 0.1) : Colour(0x140c24, 0.22));
    b.halo(612, 280, 520, Colour(0xff9a3a), 0.75);
    const Colour stone(0x9a8088);
    b.polygon({{470, 0}, {754, 0}, {820, 130}, {404, 130}}).shadeRounded(shaded(stone, 0.25), 5, 9); // hood
    solid(b, block(380, 118, 464, 34, 6), lighter(stone, 0.15), 5, 7);
    b.move(398, 560).line(398, 152).line(826, 152).line(826, 560).close().shadeRounded(stone, 5, 12);
    // The stones cover x 408 to 468 on the left and 758 to 818 on the right, so they stay clear of
    // the mouth, which spans 472 to 752. Stones 0, 3 and 6 are dark and the others light.
    for (int side = 0; side < 2; ++side)
        for (int i = 0; i < 8; ++i)
            b.roundedRectangle(408 + side * 350 + i % 2 * 10, 168 + i * 48, 50, 36, 6)
                .fill(i % 3 ? Colour(0xffffff, 0.1) : Colour(0x2a1838, 0.25));
    // Builds the outline of the opening and returns the brush, so that the caller chooses whether
    // to fill it or to clip with it. A positive inset would narrow the sides and lower the arch
    // but leave the foot at 560.
    const auto mouth = [&](double in) -> Brush& {
        return b.move(472 + in, 560).line(472 + in, 330).curve(472 + in, 176 + in, 752 - in, 176 + in, 752 - in, 330)
            .line(752 - in, 560).close();
    };
    // The true at the end keeps the path, because the outline that follows starts none of its own.
    mouth(0).glow(612, 420, 250,
        {{0, Colour(0xfffbd8)}, {0.35, Colour(0xffd05a)}, {0.72, Colour(0xf0702a)}, {1, Colour(0x8a2a2a)}}, true);
    b.outline(palette::ink, 7);
    // The flames stand at 566, below the foot of the mouth, and the outer ones reach past its
    // sides. The clip cuts them off at the opening.
    mouth(0).drawClipped([&] {
        // Works from back to front: orange flames first, then lower and paler ones that must cover
        // them. With a random value of 0.5 the height is 210 * 0.95 = 199.5 at depth 0 and 98 *
        // 0.95 = 93.1 at depth 2.
        for (int depth = 0; depth < 3; ++depth)
            for (int i = 0; i < 7; ++i) {
                const double x = 470 + i * 48 + depth * 16;
                const double high = (210 - depth * 56) * (0.7 + 0.5 * stableRandom(143 + depth, i));
                const double wide = 44 - depth * 6;
                const Colour colour = depth == 0 ? Colour(0xff8a2a, 0.7)
                    : depth == 1 ? Colour(0xffc04a, 0.75)
                    : Colour(0xfff4b8, 0.85);
                b.move(x - wide, 566)
                    .curve(x - wide * 1.1, 566 - high * 0.5, x - 8, 566 - high * 0.6, x + 8, 566 - high)
                    .curve(x + 14, 566 - high * 0.6, x + wide * 1.1, 566 - high * 0.4, x + wide, 566).close()
                    .fill(colour);
            }
    });
    // Draws the joints of the arch between radius 150 and 182 around the middle of the mouth.
    // Joint 4 points straight up, since 4 * 0.325 = 1.3 cancels the start angle, and the others
    // spread evenly to 1.3 radians on both sides.
    for (int i = 0; i <= 8; ++i)
        b.drawTransformed(612, 330, 1, 1, -M_PI / 2 - 1.3 + i * 0.325,
            [&] { b.move(150, 0).line(182, 0).outline(Colour(0x5a4458, 0.6), 5); });
    // Racks with rings, chains and tools on both sides. They are dim, so that text in front of them is readable.
    const auto rack = [&](double x, double y, std::initializer_list<std::pair<std::string_view, std::uint32_t>> items) {
        solid(b, block(x, y, 300, 16, 4), darkWood, 4, 4);
        // The counter rises inside the callback, so a place is used up when an item is painted.
        // The fourth item starts at x + 226; a fifth would start at x + 298, at the very end of
        // the shelf.
        int at = 0;
        for (const auto& [item, colour] : items)
            b.drawFaded(0.75, [&] {
                b.drawTransformed(x + 10 + at++ * 72, y + 10, 0.66, [&] { paintItem(b, item, Colour(colour), 3); });
            });
    };
    rack(36, 66, {{"necklace", 0x4fc3e8}, {"hammer", 0xa0a8b8}, {"necklace", 0xe0485a}, {"ring", 0x8ad06a}});
    rack(930, 66, {{"ring", 0xe0a030}, {"necklace", 0xb07ae8}, {"dagger", 0xa0a8b8}, {"necklace", 0x7adc9a}});
    // The floor comes after the furnace, because it has to hide the furnace's feet, which reach
    // down to 560.
    b.rectangle(0, 546, 1280, 180).fillDown({{0, Colour(0x8a6258)}, {0.5, Colour(0x5a3c48)}, {1, Colour(0x2a1c34)}});
    // The joints fan out from 76 apart at the wall to 190 apart at the lower edge, and the gaps
    // between the cross lines grow from 26 to 40 and 56. Together they make the floor recede. Both
    // loops add to one path, which a single outline draws afterwards.
    for (int i = -8; i <= 8; ++i)
        b.move(612 + i * 76, 546).line(612 + i * 190, 720);
    for (const double y : {572.0, 612.0, 668.0})
        b.move(0, y).line(1280, y);
    b.outline(Colour(0x2a1830, 0.4), 2.4);
    // Squeezing the height to a quarter turns the round halo into light that lies flat on the
    // floor, 430 wide and 107.5 high from its centre.
    b.drawTransformed(612, 600, 1, 0.25, 0, [&] { b.halo(0, 0, 430, Colour(0xffb050), 0.8); });
    for (int i = 0; i < 40; ++i) { // sparks
        const double x = 400 + stableRandom(144, i) * 430, y = 180 + stableRandom(145, i) * 400;
        b.halo(x, y, 8, Colour(0xffc050), 0.9), b.ellipse(x, y, 2, 2).fill(Colour(0xfff6d0));
    }
}

// Paints the cabinet on the page where players buy jewellery: violet velvet, and a lamp for each shelf.
void cabinet(Brush& b)
{
    b.rectangle(0, 0, 1280, 720).fillDown({{0, Colour(0x3a2030)}, {1, Colour(0x241628)}});
    solid(b, block(70, 40, 1140, 660, 16), Colour(0x7a4a34), 6, 14);
    // The shelves cover y 92 to 360 and 370 to 638. What follows is placed relative to y, so both
    // compartments look the same.
    for (const double y : {92.0, 370.0}) {
        b.roundedRectangle(104, y, 1072, 268, 12)
            .fillDown({{0, Colour(0x2c1440)}, {0.5, Colour(0x5c2c70)}, {1, Colour(0x3a1a50)}}, true);
        b.outline(palette::ink, 5);
        for (int fold = 0; fold < 18; ++fold)
            b.move(120 + fold * 62, y + 4)
                .curve(112 + fold * 62, y + 90, 130 + fold * 62, y + 180, 118 + fold * 62, y + 264)
                .outline(fold % 2 ? Colour(0xffffff, 0.05) : Colour(0x10081c, 0.2), 12);
        for (int lamp = 0; lamp < 4; ++lamp)
            b.halo(250 + lamp * 260, y + 20, 150, Colour(0xffd890), 0.6);
        // The board must follow the velvet: it starts at y + 258 and hides the lower ends of the
        // folds, which run to y + 264.
        metal(b, block(96, y + 258, 1088, 16, 5), gold, 4);
    }
    for (const double x : {88.0, 1192.0})
        for (const double y : {80.0, 360.0, 660.0})
            b.ellipse(x, y, 9, 9).shadeRounded(gold, 3, 3);
}

// Paints an anvil with a violet cushion on top. The screen shows the finished jewel on this cushion. The picture is 380
// x 260.
void anvil(Brush& b)
{
    b.ellipse(190, 244, 150, 14).fill({0.08, 0.02, 0.1, 0.45});
    // A stump.
    solid(b, [](Brush& p) {
        p.move(104, 168).line(276, 168).curve(284, 200, 286, 224, 290, 244).line(90, 244)
            .curve(94, 224, 96, 200, 104, 168).close();
    }, wood, 5, 11);
    // The comma keeps both strokes in the loop, which has no braces. The dark stroke is 12 wide
    // and the iron one 6, which leaves a rim of 3 on both sides. The order matters, as the wide
    // stroke would cover the narrow one.
    for (const double ring : {186.0, 224.0})
        b.move(98, ring).curve(150, ring + 10, 230, ring + 10, 284, ring).outline(palette::ink, 12),
            b.move(98, ring).curve(150, ring + 10, 230, ring + 10, 284, ring).outline(iron, 6);
    // The anvil's foot reaches 176 and the stump begins at 168, so the anvil has to come second to
    // cover the stump's top edge.
    metal(b, [](Brush& p) {
        p.move(20, 66).curve(60, 62, 80, 60, 96, 60).line(330, 60).line(330, 104)
            .curve(290, 106, 252, 116, 246, 140).line(272, 176).line(108, 176).line(138, 140)
            .curve(130, 112, 60, 106, 20, 66).close();
    }, Colour(0x8a94ac), 5.5);
    b.move(40, 69).line(326, 64).outline({1, 1, 1, 0.6}, 4);
    solid(b, [](Brush& p) {
        p.move(104, 58).curve(92, 34, 120, 26, 150, 30).line(262, 30).curve(296, 26, 320, 36, 308, 58).close();
    }, Colour(0x8a3a8a), 4.5, 7);
    for (const double x : {108.0, 304.0})
        b.ellipse(x, 46, 6, 6).shadeRounded(gold, 3, 2);
}

// Paints the hammer that the current craftsman of the smithy swings.
void forgeHammer(Brush& b)
{
    b.drawTransformed(100, 100, 1, 1, 0, [&] {
        stroke(b, [](Brush& p) { p.move(-80, 34).line(36, -6); }, wood, 15, 4);
        // The handle rises 40 over a length of 116, an angle of about -0.33 radians. The head has
        // the same turn, so it sits square on the handle; change both together. It is painted
        // second to cover the handle's end.
        b.drawTransformed(44, -10, 1, 1, -0.33, [&] {
            metal(b, block(-24, -44, 48, 88, 8), steel, 5);
            b.rectangle(-28, -12, 56, 22).shadeRounded(gold, 4, 4);
        });
    });
}

// Paints sparks that rise from the smithy's fire. The picture is 360 x 300.
void embers(Brush& b, int seed)
{
    // Place and size use three neighbouring seeds. Multiplying by 7 keeps the pictures apart: seed
    // 1 uses 7, 8 and 9, and seed 2 uses 14, 15 and 16.
    for (int i = 0; i < 26; ++i) {
        const double x = 20 + stableRandom(seed * 7, i) * 320, y = 20 + stableRandom(seed * 7 + 1, i) * 260;
        const double size = 1.6 + stableRandom(seed * 7 + 2, i) * 2.4;
        b.halo(x, y, size * 4, Colour(0xffb040), 0.9), b.ellipse(x, y, size, size).fill(Colour(0xfff4c8));
    }
}

// Paints the sign for a method of forging, from cheap to expensive: 1 a bellows, 2 a shovel of coal, 3 a heart of fire.
void forgingMode(Brush& b, int mode)
{
    // The mode is used as an index without a check, so it must be 1 to 3. The entry in
    // smithyPictures clamps it before the call.
    constexpr std::uint32_t fires[] = {0xf0a030, 0x3f9af0, 0xb05af0};
    const Colour fire(fires[mode - 1]);
    medal(b, 50, 50, 46, shaded(fire, 0.45));
    b.ellipse(50, 50, 40, 40).drawClipped([&] {
        b.halo(50, 58, 42, fire, 0.9);
        // The middle flame measures 47, 54 or 61 for modes 1 to 3. The two side flames start at
        // mode 2 with 34 and grow to 39 at mode 3.
        flame(b, 50, 84, 40 + mode * 7, fire, lighter(fire, 0.75));
        if (mode > 1)
            for (const double side : {-1.0, 1.0})
                flame(b, 50 + side * 20, 82, 24 + mode * 5, fire, lighter(fire, 0.75));
        if (mode > 2)
            b.drawTransformed(32, 44, 0.36, [&] { paintItem(b, "gem", Colour(0xf0e0ff), 4); });
    });
}

// Paints a craftsman of the smithy. The number in the picture's name is the craftsman's level, from 1 to 5. A craftsman
// sleeps at level 1, and looks happy from level 4.
template <int Role> void craftsman(Brush& b, const Box& box, const PictureRequest& request)
{
    // The level picks the colour from palette::quality, so it is clamped before that lookup: 0
    // becomes 1 and 9 becomes 5.
    const int level = std::clamp(request.number, 1, 5);
    const Colour light = palette::quality[level];
    const double w = box.width, h = box.height;
    b.roundedRectangle(w * 0.045, h * 0.045, w * 0.91, h * 0.91, w * 0.12).drawClipped([&] {
        b.rectangle(0, 0, w, h).fillDown({{0, lighter(light, 0.2)}, {1, shaded(light, 0.55)}});
        // The level test is part of the loop condition, so below level 4 the loop ends before its
        // first ray. Ten steps of a fifth of pi make a full circle.
        for (int ray = 0; ray < 10 && level > 3; ++ray)
            b.drawTransformed(w / 2, h / 2, 1, 1, ray * M_PI / 5, [&] {
                b.polygon({{0, 0}, {-18, -160}, {18, -160}}).fill({1, 1, 0.9, 0.2});
            });
        const Mood mood = level == 1 ? Mood::Shut : level < 4 ? Mood::Rest : Mood::Joy;
        paintPortrait(b, figureOf(request.role(Role)), box, mood);
        if (level == 1)
            b.label(w * 0.82, h * 0.3, w * 0.2, "z", palette::warmWhite, 0.5, 3);
        // Level 4 gives one glint on the left and level 5 adds one on the right. Up to level 3 the
        // limit is zero or negative and nothing is drawn.
        for (int star = 0; star < level - 3; ++star)
            glint(b, w * (star ? 0.86 : 0.16), h * 0.2, w * 0.11);
    });
}

} // namespace

PicturePainters smithyPictures()
{
    // The table is static, so it still exists after the return. The numbered entries use small
    // lambdas to pass the request's number on, and the three heads share one template and differ
    // in the role alone.
    static constexpr PicturePainter all[] = {
        {"ui/jewel/smithy", 1280, 720, painterFrom<smithy>},
        {"ui/jewel/cabinet", 1280, 720, painterFrom<cabinet>},
        {"ui/jewel/anvil", 380, 260, painterFrom<anvil>},
        {"ui/jewel/hammer", 200, 200, painterFrom<forgeHammer>},
        {"ui/jewel/embers-", 360, 300, [](Brush& b, const Box&, const PictureRequest& request) { embers(b, request.number); }},
        {"ui/jewel/mode-", 100, 100, [](Brush& b, const Box&, const PictureRequest& request) { forgingMode(b, std::clamp(request.number, 1, 3)); }},
        {"head/gj_baoji", 160, 160, craftsman<31005>},
        {"head/gj_pinzhi", 160, 160, craftsman<31002>},
        {"head/gj_xingyun", 160, 160, craftsman<31008>},
    };
    return all;
}

} // namespace standin
