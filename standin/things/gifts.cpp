/*
 * Ties five picture names, or the beginnings of names, to a size and a painter each, in the table
 * that giftsPictures returns. The painters keep no state between calls: they work from the box
 * and, in dailyCard and purchaseChest, from the request, which picks the variant. They paint from
 * back to front, so the order of the calls decides what covers what. The three large scenes share
 * rays for their light, paint inside a clip with rounded corners, and add the frame after the
 * clip, so that it is not cut off.
 */
#include "standin/controls/controls.h"
#include "standin/motion/pose.h"
#include "standin/pictures.h"
#include "standin/places/places.h"
#include "standin/things/cards.h"
#include "standin/things/items.h"

#include <algorithm>
#include <cmath>

// Paints offers for players who buy diamonds: two subscriptions with a reward every day, the three chests for the first
// purchases, and the golden hand that turns diamonds into gold.

namespace standin {

using namespace material;

namespace {

// Each ray is a wedge with its tip at (x, y), about 8.6 degrees wide. With 18 rays the step is 20
// degrees, which leaves gaps between them. Strong and weak rays take turns, so the count should be
// even: with an odd one, the last and the first ray would both be strong and lie side by side.
void rays(Brush& b, double x, double y, double reach, Colour light, int count = 18)
{
    for (int ray = 0; ray < count; ++ray)
        b.drawTransformed(x, y, 1, 1, ray * 2 * M_PI / count + 0.12, [&] {
            b.polygon({{0, 0}, {-reach * 0.075, -reach}, {reach * 0.075, -reach}})
                .glow(0, 0, reach, {{0, light.alpha(ray % 2 ? 0.3 : 0.5)}, {1, light.alpha(0)}});
        });
}

// Puts count / 2 + 1 gems in the lower row and the others in a row above it: 7 gives 4 and 3, 5
// gives 3 and 2. An odd count therefore puts the upper gems over the gaps of the lower row. The
// upper row comes later in the loop and covers the lower one.
void heap(Brush& b, double x, double y, int count, double size)
{
    for (int at = 0; at < count; ++at) {
        const double row = at < count / 2 + 1 ? 0 : 1, places = row ? count - count / 2 - 1 : count / 2 + 1;
        const double place = row ? at - count / 2 - 1 : at;
        // Places are counted from the middle of the row: four gems stand at -1.5, -0.5, 0.5 and
        // 1.5 steps. This needs `places` as a double, or the halves would be lost.
        b.drawTransformed(x + (place - (places - 1) / 2) * size * 74 - size * 50, y - size * 90 - row * size * 52, size,
            [&] { paintItem(b, "gem", Colour(0x3aa7f0), 1); });
    }
}

// Paints the background of a subscription, which gives a reward every day. The subscription for a month has thirty
// lights around a moon. The one that never expires ("lasting") has a lamp.
void dailyCard(Brush& b, const Box& box, const PictureRequest& request)
{
    const bool lasting = request.nameContains("lasting");
    const double w = box.width, h = box.height, x = w / 2, y = 176;
    const Colour foil(lasting ? 0xe08a2c : 0x5a62d8), deep(lasting ? 0x5c2630 : 0x201f5c);
    const Colour light(lasting ? 0xffe08a : 0xc8d8ff);
    // Seven faint layers make a soft shadow. Near the card all of them overlap and add up to about
    // 0.35 (1 - 0.94^7), while only the widest reaches the rim. That one ends 1 unit inside the
    // picture, so a spread above 8 would be cut off.
    for (int spread = 7; spread > 0; --spread)
        b.roundedRectangle(8 - spread, 10 - spread, w - 16 + 2 * spread, h - 18 + 2 * spread, 22 + spread)
            .fill({0.03, 0.02, 0.1, 0.06});
    b.roundedRectangle(8, 8, w - 16, h - 18, 22).drawClipped([&] {
        b.rectangle(0, 0, w, h)
            .fillDown({{0, mixed(foil, deep, 0.5)}, {0.36, mixed(foil, deep, 0.3)}, {0.6, Colour(0x23224e)},
                {1, Colour(0x15163a)}});
        b.rectangle(0, 0, w, 420)
            .glow(x, y, w * 0.62, {{0, light.alpha(0.85)}, {0.5, foil.alpha(0.5)}, {1, foil.alpha(0)}});
        rays(b, x, y, 400, light);
        // Dims the lower ends of the rays and hides the edge of the glow at 420. At a height of
        // 628, the cover reaches 0.9 at about 326 (250 + 0.2 * 378).
        b.rectangle(0, 250, w, h - 250)
            .fillDown({{0, Colour(0x1a1a40, 0)}, {0.2, Colour(0x1c1c46, 0.9)}, {1, Colour(0x14153a, 0.98)}});
    });
    for (int day = 0; day < 30; ++day) {
        // The lights start at the top and go clockwise in steps of 12 degrees, so day 15 is at the
        // bottom. The first twelve are lit in every such picture; their number does not come from
        // the request.
        const double angle = day * M_PI / 15 - M_PI / 2, reach = 138;
        if (lasting)
            continue;
        b.halo(x + std::cos(angle) * reach, y + std::sin(angle) * reach, 14, light, day < 12 ? 0.9 : 0.2);
        b.ellipse(x + std::cos(angle) * reach, y + std::sin(angle) * reach, 7, 7)
            .shadeRounded(day < 12 ? Colour(0xffe28a) : Colour(0x5a5aa8), 2.6, 2);
    }
    if (lasting) {
        for (const double s : {-1.0, 1.0}) // a laurel around the lamp
            b.drawTransformed(x, y, s, 1, 0, [&] {
                for (int leaf = 0; leaf < 9; ++leaf) {
                    // The leaves climb from near the bottom (leaf 0 at 1.21 radians) to near the
                    // top (leaf 8 at -1.11), so the laurel stays open at both ends. A leaf turned
                    // by its own angle points along the ring; the added 0.5 or -0.4 lets
                    // neighbours lean to different sides.
                    const double angle = M_PI / 2 - 0.36 - leaf * 0.29;
                    const double turn = angle + (leaf % 2 ? 0.5 : -0.4);
                    b.drawTransformed(std::cos(angle) * 140, std::sin(angle) * 140, 1.1, 1.1, turn, [&] {
                        b.move(0, 16).curve(-15, 2, -13, -20, 0, -32).curve(13, -20, 15, 2, 0, 16).close()
                            .shadeRounded(gold, 3.4, 4);
                    });
                }
            });
        b.drawTransformed(x, y - 2, 2.15, [&] { lamp(b, Colour(0xffb83a)); });
    } else {
        b.halo(x, y, 130, Colour(0xfff6d0), 0.8);
        b.move(x + 26, y - 92).curve(x - 70, y - 104, x - 116, y - 20, x - 84, y + 46)
            .curve(x - 50, y + 110, x + 50, y + 112, x + 86, y + 48)
            .curve(x + 30, y + 66, x - 26, y + 40, x - 30, y - 14)
            .curve(x - 32, y - 52, x - 8, y - 80, x + 26, y - 92).close().shadeRounded(Colour(0xffe9a0), 5, 9);
        for (const auto& [sx, sy, r] : {std::array{44.0, -40.0, 25.0}, {4.0, 4.0, 13.0}, {72.0, 2.0, 12.0}})
            b.star(x + sx, y + sy, r).shadeRounded(Colour(0xffd24a), 3.6, 3);
    }
    heap(b, x, 356, lasting ? 7 : 5, 0.72);
    b.roundedRectangle(8, 8, w - 16, h - 18, 22).outline(palette::ink, 5);
    b.roundedRectangle(10, 10, w - 20, h - 22, 20).outline(Colour(0x8a5a2b), 3.4);
    b.roundedRectangle(9.5, 9.5, w - 20, h - 22, 20).outline(lasting ? Colour(0xffd060) : Colour(0xc4cef0), 2.6);
}

// Paints one of the three chests that players get for their first three purchases. The contents are shown behind the
// chest, for example the hero in the first one. If the picture's name ends in "g", the player has claimed the contents,
// and the chest has a tick.
void purchaseChest(Brush& b, const Box& box, const PictureRequest& request)
{
    const double x = box.width / 2;
    // The clamp keeps woods[number - 1] within its three entries, whatever the name has: 0 gives
    // the first chest, 7 the third.
    const int number = std::clamp(request.numberAt(0), 1, 3);
    const bool taken = request.stem.ends_with('g');
    b.ellipse(x + 8, 334, 140, 20).fill({0.06, 0.02, 0.1, 0.45});
    if (!taken) {
        b.halo(x, 190, 176, Colour(0xffd870), 0.8);
        if (number == 1) {
            const Figure figure = figureOf(request.role(31016));
            paintFigure(b, figure, x - 8, 262, 1.02 / figure.scale,
                resolvePose(figure, poseNamed("cheer", figure.hold)), false);
        } else if (number == 2) {
            b.drawTransformed(x - 132, 56, 1.15, [&] { paintItem(b, "potion", 1311002); });
            b.drawTransformed(x + 16, 62, 1.15, [&] { paintItem(b, "scroll", Colour(0x3f8be0), 2); });
            b.drawTransformed(x - 62, 30, 1.3, [&] { paintItem(b, "coins", gold, 0); });
        } else {
            b.drawTransformed(x - 140, 62, 1.2, [&] { paintItem(b, "gem", Colour(0xa65be6), 1); });
            b.drawTransformed(x + 22, 62, 1.2, [&] { paintItem(b, "gem", Colour(0x3aa7f0), 1); });
            b.drawTransformed(x - 76, 6, 1.5, [&] { paintItem(b, "crown", gold, 3); });
        }
    }
    constexpr int woods[] = {1, 2, 4};
    // Painted after the contents, so that it covers their lower parts. An item is 100 units wide,
    // so 2.3 makes 230, and x - 115 centres it.
    b.drawTransformed(x - 115, 128, 2.3, [&] { paintItem(b, "chest", Colour(), woods[number - 1]); });
    if (taken)
        tick(b, x, 236, 2.2);
}

// Paints the treasury in which the chests for the first three purchases stand. Steps lead to the middle chest.
void treasury(Brush& b, const Box& box)
{
    const double w = box.width, h = box.height, x = w / 2;
    for (int spread = 7; spread > 0; --spread)
        b.roundedRectangle(8 - spread, 10 - spread, w - 16 + 2 * spread, h - 18 + 2 * spread, 24 + spread)
            .fill({0.03, 0.02, 0.1, 0.06});
    b.roundedRectangle(8, 8, w - 16, h - 18, 24).drawClipped([&] {
        b.rectangle(0, 0, w, h)
            .fillDown({{0, Colour(0x4a1f3c)}, {0.5, Colour(0x9a3a3a)}, {0.68, Colour(0x5a2438)},
                {1, Colour(0x1a1636)}});
        b.rectangle(0, 0, w, h)
            .glow(x, 190, w * 0.5,
                {{0, Colour(0xffd88a, 0.95)}, {0.5, Colour(0xf0803a, 0.5)}, {1, Colour(0xf0803a, 0)}});
        rays(b, x, 200, 620, Colour(0xffe8a0), 22);
        for (const double s : {-1.0, 1.0})
            for (int column = 0; column < 2; ++column) {
                const double at = x + s * (352 + column * 118);
                b.rectangle(at - 27, 0, 54, 400)
                    .fillAcross({{0, Colour(0xb0607a)}, {0.4, Colour(0x8a4060)}, {1, Colour(0x4a2044)}}, true);
                // Sets no path of its own but traces the column, whose path the `true` in the fill
                // keeps. The steps below do the same.
                b.outline(palette::ink, 4);
                b.roundedRectangle(at - 37, 34, 74, 18, 5).shadeRounded(gold, 3.6, 4);
            }
        // `left` counts from x - 500, so left + wide / 2 has to be 500 for a step in the middle:
        // 60 + 440 and 330 + 170. The narrow upper step comes second because it stands in front of
        // the wide one.
        for (const auto& [left, top, wide] : {std::array{60.0, 376.0, 880.0}, {330.0, 344.0, 340.0}}) { // the steps
            b.roundedRectangle(x - 500 + left, top, wide, 220, 12)
                .fillDown({{0, Colour(0xd8a878)}, {0.12, Colour(0x9a6058)}, {1, Colour(0x4a2c48)}}, true);
            b.outline(palette::ink, 4.4);
            b.rectangle(x - 500 + left + 10, top + 4, wide - 20, 4).fill({1, 0.95, 0.8, 0.6});
        }
        b.rectangle(0, 420, w, h)
            .fillDown({{0, Colour(0x1c1a44, 0)}, {0.10, Colour(0x1c1a44, 0.96)}, {1, Colour(0x15163a)}});
    });
    b.roundedRectangle(8, 8, w - 16, h - 18, 24).outline(palette::ink, 5.4);
    b.roundedRectangle(10, 10, w - 20, h - 22, 22).outline(Colour(0xffd060), 3);
}

// Paints a chain across a chest that cannot be opened yet.
void chain(Brush& b, const Box& box)
{
    for (int link = 0; link < 9; ++link) {
        const double x = 22 + link * (box.width - 44) / 8;
        // Starts a new path for each of the three outlines, which go from wide to narrow so that
        // the wider ones stay visible as edges. The return type has to be stated: without it, the
        // lambda would deduce Brush and return a copy.
        const auto ring = [&]() -> Brush& {
            return link % 2 ? b.roundedRectangle(x - 19, box.height / 2 - 5, 38, 10, 5)
                            : b.ellipse(x, box.height / 2, 19, 12);
        };
        ring().outline(palette::ink, 13);
        ring().outline(Colour(0xb8c4dc), 6.4);
        ring().outline({1, 1, 1, 0.5}, 1.6);
    }
}

// Paints a golden hand that holds a diamond, while coins fall around it.
void goldenHand(Brush& b, const Box& box)
{
    const double w = box.width, h = box.height, x = w / 2;
    b.roundedRectangle(6, 6, w - 12, h - 12, 18).drawClipped([&] {
        b.rectangle(0, 0, w, h).fillDown({{0, Colour(0x3a1f5c)}, {0.7, Colour(0x8a3f58)}, {1, Colour(0x4a2440)}});
        b.rectangle(0, 0, w, h)
            .glow(x, 130, w * 0.5,
                {{0, Colour(0xfff0b0, 0.95)}, {0.4, Colour(0xffb040, 0.6)}, {1, Colour(0xff9030, 0)}});
        rays(b, x, 130, 520, Colour(0xfff0a0), 24);
        const Colour metalGold(0xf6b830);
        for (int coin = 0; coin < 15; ++coin) { // coins fall on both sides; those near the viewer are larger
            // The distance grows with the number of the coin, from 136 for the first to 332 for
            // the last, before the random part is added. The second argument of stableRandom
            // differs for each property, so that distance, size and height do not follow each
            // other.
            const double side = coin % 2 ? 1 : -1, far = 136 + coin * 14 + stableRandom(coin, 9) * 26;
            const double size = 0.28 + stableRandom(coin) * 0.28;
            b.drawTransformed(x + side * far, 44 + stableRandom(coin, 12) * 240, size,
                size * (0.6 + stableRandom(coin, 2) * 0.4), stableRandom(coin, 4) * 2 - 1, [&] {
                    b.ellipse(0, 0, 46, 46).shadeRounded(gold, 7, 8);
                    b.ellipse(0, 0, 32, 32).outline(lighter(gold, 0.5), 5);
                    b.star(0, 1, 22).fill(Colour(0xfff2b0));
                });
        }
        // The raised hand with the diamond.
        const double palm = h - 60;
        // Starts 20 below the picture, so that the clip hides the lower outline of the arm.
        b.move(x - 66, h + 20).line(x - 58, palm).line(x + 58, palm).line(x + 66, h + 20).close()
            .shadeRounded(shaded(metalGold, 0.12), 5, 10);
        for (const auto& [at, turn, length, wide] : {std::array{-52.0, -0.26, 96.0, 32.0}, {-18.0, -0.08, 122.0, 34.0},
                 {18.0, 0.07, 118.0, 34.0}, {52.0, 0.25, 90.0, 31.0}})
            b.drawTransformed(x + at, palm - 104, 1, 1, turn, [&] {
                // The finger turns around a point 104 above `palm` and reaches 44 below that
                // point. The palm is painted later and hides this end and that of the thumb, so
                // the order must stay.
                b.roundedRectangle(-wide / 2, -length, wide, length + 44, wide / 2).shadeRounded(metalGold, 5, 8);
                b.roundedRectangle(-wide / 4, -length + 9, wide / 2, 20, 7).fill({1, 1, 0.9, 0.65});
                for (const double joint : {0.36, 0.66})
                    b.move(-wide / 2 + 6, -length * joint)
                        .curve(-4, -length * joint + 6, 4, -length * joint + 6, wide / 2 - 6, -length * joint)
                        .outline(shaded(metalGold, 0.5), 3);
            });
        b.drawTransformed(x - 62, palm - 34, 1, 1, -0.86, [&] {
            b.roundedRectangle(-18, -100, 37, 122, 18).shadeRounded(lighter(metalGold, 0.06), 5, 7);
            b.roundedRectangle(-8, -90, 16, 20, 7).fill({1, 1, 0.9, 0.65});
        });
        b.move(x - 62, palm + 8).curve(x - 82, palm - 44, x - 82, palm - 100, x - 62, palm - 124)
            .curve(x - 30, palm - 138, x + 30, palm - 138, x + 64, palm - 124)
            .curve(x + 84, palm - 90, x + 80, palm - 34, x + 62, palm + 8)
            .close().shadeRounded(metalGold, 5, 10);
        b.halo(x, palm - 62, 92, Colour(0xbfeaff), 1);
        b.drawTransformed(x - 50, palm - 110, 1.0, [&] { paintItem(b, "gem", Colour(0x3aa7f0), 1); });
        b.roundedRectangle(x - 76, palm + 4, 152, 30, 12).shadeRounded(Colour(0xc8384a), 5, 6); // the cuff
        for (const double at : {-46.0, 0.0, 46.0})
            jewel(b, x + at, palm + 19, 9, at == 0 ? Colour(0x3aa7f0) : Colour(0x5ac060));
    });
    b.roundedRectangle(6, 6, w - 12, h - 12, 18).outline(palette::ink, 5);
    b.roundedRectangle(8, 8, w - 16, h - 16, 16).outline(gold, 2.4);
}

} // namespace

PicturePainters giftsPictures()
{
    // Many coordinates in the painters are fixed, such as 176 and 356 in dailyCard, and fit the
    // sizes listed here. Whoever changes a size has to adapt its painter too. The table is static,
    // so it outlives the call, whatever the result keeps of it.
    static constexpr PicturePainter all[] = {
        {"mall/member-", 516, 628, dailyCard},
        {"gift/treasury", 1040, 656, painterFrom<treasury>},
        {"gift/chain", 300, 44, painterFrom<chain>},
        {"gift/goldhand", 780, 330, painterFrom<goldenHand>},
        {"ui/first_charge/", 360, 360, purchaseChest},
    };
    return all;
}

} // namespace standin
