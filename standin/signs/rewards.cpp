/*
 * Supplies the painters for these signs as a table that connects the start of a picture's name
 * with a size and a function. Where one function serves several pictures, the number in the
 * request chooses the variant. The small signs are designed in a space of about 100 units and
 * scaled to their box, while the plate has fixed sizes and takes only its middle from the box.
 */
#include "standin/controls/controls.h"
#include "standin/pictures.h"
#include "standin/signs/signs.h"
#include "standin/things/items.h"

#include <algorithm>
#include <cmath>

// Paints signs for expeditions and achievements.

namespace standin {

using namespace material;

namespace {

// Paints a mark for obstacles of an expedition. The picture with the number 88 is a tick, for obstacles that are
// overcome. The others are an arrow, for heroes who can overcome an obstacle.
void obstacleMark(Brush& b, const Box& box, const PictureRequest& request)
{
    drawCentred(b, box, [&] {
        const bool done = request.number == 88;
        roundButton(b, 0, 0, 48, done ? Colour(0x49b83f) : Colour(0xf0952b));
        if (done)
            b.move(-22, 0).line(-6, 17).line(24, -18).outline({1, 1, 1}, 14);
        else
            b.polygon({{-26, 6}, {0, -26}, {26, 6}, {10, 6}, {10, 26}, {-10, 26}, {-10, 6}}).fill({1, 1, 1});
    });
}

// Paints the symbol for a kind of expedition: 1 to attack, 2 to protect, 3 to bring something home.
void expeditionSymbol(Brush& b, const Box& box, const PictureRequest& request)
{
    drawCentred(b, box, [&] {
        constexpr Colour grounds[] = {Colour(0xc0453f), Colour(0x3f7fc8), Colour(0x3f9a5a)};
        // Numbers outside 1 to 3 become the nearest kind, which keeps the index into `grounds`
        // valid.
        const int kind = std::clamp(request.number, 1, 3);
        medal(b, 0, 0, 46, grounds[kind - 1]);
        // A symbol of 100 units shrinks to 60, so starting at -30 puts its middle on the middle of
        // the medal.
        b.drawTransformed(-30, -30, 0.6, [&] {
            if (kind == 1)
                emblem(b, "blades", material::white);
            else if (kind == 2)
                emblem(b, "shield", material::white);
            else
                paintItem(b, "sack", 2);
        });
    });
}

// Paints one of the three chests of an expedition.
void expeditionChest(Brush& b, const Box& box, const PictureRequest& request)
{
    // The make of the chest for each tier. The makes are not consecutive, so the tier itself
    // cannot be passed on.
    constexpr int makes[] = {0, 2, 3};
    const int tier = std::clamp(request.number, 1, 3);
    b.halo(box.width / 2, box.height / 2, box.width * 0.5, tier == 3 ? Colour(0xffd870) : Colour(0xfff0c0),
        0.25 + 0.15 * tier);
    // 100 units become 92 percent of the width, which leaves 4 percent on each side: in a box of
    // 180, a margin of 7.2.
    b.drawTransformed(box.width * 0.04, box.height * 0.04, box.width * 0.0092,
        [&] { paintItem(b, "chest", Colour(), makes[tier - 1]); });
}

void hourglass(Brush& b, const Box& box) { b.drawTransformed(0, 0, box.width / 100, [&] { systemSymbol(b, "online"); }); }

void fallenMark(Brush& b, const Box& box)
{
    drawCentred(b, box, [&] {
        roundButton(b, 0, 0, 48, Colour(0x5a3a5e));
        b.drawTransformed(-32, -32, 0.64, [&] { emblem(b, "skull", material::white); });
    });
}

// Paints the plate that announces an achievement: silver for the third grade, gold for the fourth.
void plate(Brush& b, const Box& box, const PictureRequest& request)
{
    // Every number below 4 gives silver, not only the third grade.
    const bool great = request.number >= 4;
    const Colour rim = great ? Colour(0xffc23a) : Colour(0xc4cee0), leaf = great ? Colour(0xf0a828) : Colour(0x8fb0d8);
    const double middle = box.width / 2, high = box.height / 2;
    // A `side` of -1 mirrors the whole branch, so its shape is written once, for the right. The
    // branches come first, so that the plate covers whatever reaches behind it.
    for (const double side : {-1.0, 1.0})
        b.drawTransformed(middle + side * 236, high + 62, side, 1, 0, [&] {
            stroke(b, [](Brush& p) { p.move(0, 0).curve(40, -8, 82, -50, 84, -116); }, darker(leaf, 0.2), 6, 2.5);
            constexpr Point places[] = {{26, -6}, {56, -28}, {74, -58}, {84, -90}};
            for (int at = 0; at < 4; ++at)
                for (const double turn : {-1.0, 1.0}) {
                    // The two leaves of a pair stand 1.2 radians apart, and each pair turns 0.32
                    // further, as the twig bends upwards.
                    const double angle = (turn < 0 ? -1.1 : 0.1) - at * 0.32;
                    b.drawTransformed(places[at].first, places[at].second, 1, turn, angle, [&] {
                        b.move(0, 0).curve(10, -15, 28, -15, 40, -2).curve(28, 10, 10, 9, 0, 0).close()
                            .shadeRounded(turn < 0 ? lighter(leaf, 0.25) : leaf, 3, 4);
                    });
                }
        });
    const Path shape = [&](Brush& p) {
        p.polygon({{middle - 262, high}, {middle - 226, high - 56}, {middle + 226, high - 56}, {middle + 262, high},
            {middle + 226, high + 56}, {middle - 226, high + 56}});
    };
    metal(b, shape, rim, 5);
    b.polygon({{middle - 246, high}, {middle - 218, high - 45}, {middle + 218, high - 45}, {middle + 246, high},
            {middle + 218, high + 45}, {middle - 218, high + 45}})
        .fillDown(
            {{0, great ? Colour(0x7a2f52) : Colour(0x3a4488)}, {1, great ? Colour(0x451a3a) : Colour(0x20244e)}}, true);
    b.outline(palette::ink, 3);
    // The halo's radius of 170 is far larger than the plate is high. The clip ends 1 unit inside
    // the panel's upper and lower edges, so no light spills onto the rim.
    b.rectangle(middle - 200, high - 44, 400, 88).drawClipped([&] {
        b.halo(middle, high - 20, 170, great ? Colour(0xffb860) : Colour(0x9ab4ff), 0.35);
    });
}

} // namespace

PicturePainters rewardsPictures()
{
    static constexpr PicturePainter all[] = {
        {"ui/dailytask/", 64, 64, obstacleMark},
        {"expedition/kind-", 100, 100, expeditionSymbol},
        {"expedition/chest-", 180, 180, expeditionChest},
        {"expedition/glass", 80, 80, painterFrom<hourglass>},
        {"expedition/fallen", 80, 80, painterFrom<fallenMark>},
        {"ui/achievement/get", 700, 180, plate},
    };
    return all;
}

} // namespace standin
