#include "standin/pictures.h"
#include "standin/shine.h"
#include "standin/signs/signs.h"
#include "standin/things/items.h"

#include <cmath>

// Paints trophies and rewards that a guild wins in its raids.

namespace standin {

using namespace material;

namespace {

// Paints a weapon whose tip is stuck in the ground or in a shield. `angle` is in radians, and 0 is upright.
void stuckWeapon(Brush& b, double x, double y, double size, double angle, std::string_view weapon, int number)
{
    b.drawTransformed(x, y, size / 100, size / 100, angle, [&] {
        b.polygon({{-17, 1}, {-6, -6}, {7, -5}, {18, 2}, {7, 5}, {-5, 6}}).fill(palette::ink);
        b.rectangle(-90, -180, 180, 181).drawClipped([&] {
            b.drawTransformed(0, -28, 1, 1, M_PI * 0.75,
                [&] { b.drawTransformed(-50, -50, 1, [&] { paintItem(b, weapon, number); }); });
        });
    });
}

// Paints the shield of a defeated boss as a trophy. It is covered with marks from the fight. The picture is 400 x 500.
void trophy(Brush& b, const Box& box)
{
    const double x = box.width / 2, y = 270, r = 158;
    b.halo(x, y, box.width / 2, Colour(0xff9a4a), 0.55);
    for (const double side : {-1.0, 1.0}) { // the boss's horns
        const Path horn = [=](Brush& p) {
            p.move(x + side * 62, y - 132)
                .curve(x + side * 120, y - 150, x + side * 150, y - 196, x + side * 128, y - 252)
                .curve(x + side * 188, y - 190, x + side * 178, y - 120, x + side * 104, y - 96).close();
        };
        solid(b, horn, bone, 5, 9);
        for (int ring = 0; ring < 3; ++ring)
            b.move(x + side * (92 + ring * 22), y - 144 - ring * 20)
                .line(x + side * (116 + ring * 22), y - 112 - ring * 20).outline(shaded(bone, 0.5).alpha(0.7), 4);
    }
    solid(b, disc(x, y, r, r), Colour(0x6a6478), 6, 12);
    b.ellipse(x, y, r - 25, r - 25).fill(palette::ink);
    b.ellipse(x, y, r - 29, r - 29).drawClipped([&] {
        for (int plank = 0; plank < 7; ++plank) {
            const Colour red = plank % 2 ? Colour(0x9a3a34) : Colour(0x8a2f34);
            b.rectangle(x - r + 4 + plank * 45, y - r, 44, 2 * r)
                .fillDown({{0, lighter(red, 0.16)}, {1, shaded(red, 0.4)}});
        }
        for (const double side : {-1.0, 1.0}) // the chevrons of the horde's fortress
            b.move(x - r, y + side * 96).line(x, y + side * 40).line(x + r, y + side * 96)
                .outline(Colour(0xe0a050, 0.5), 15);
        for (const auto& [cx, cy, angle, long_] :
            {std::tuple{x - 78, y + 66, 0.7, 74.0}, {x + 64, y + 92, -0.5, 62.0}, {x + 92, y - 40, 0.25, 56.0}})
            b.drawTransformed(cx, cy, 1, 1, angle, [&, reach = long_] {
                b.polygon({{-reach / 2, 0}, {0, -6}, {reach / 2, 0}, {0, 6}}).fill(Colour(0x2a1020));
                b.move(-reach / 2, 3).line(0, 9).line(reach / 2, 3).outline(Colour(0xf0c08a, 0.8), 2.5);
            });
    });
    for (int rivet = 0; rivet < 12; ++rivet)
        b.ellipse(x + (r - 13) * std::cos(rivet * 0.5236 + 0.26), y + (r - 13) * std::sin(rivet * 0.5236 + 0.26), 7, 7)
            .shadeRounded(Colour(0xb8b0c8), 3, 2.5);
    solid(b, disc(x, y, 60, 60), Colour(0x7a7488), 5, 9);
    b.drawTransformed(x - 49, y - 51, 0.98, [&] { emblem(b, "skull"); });
    // A crack from the last blow.
    b.move(x + 8, y - 52).line(x + 16, y - 30).line(x + 6, y - 18).line(x + 14, y - 4).outline(palette::ink, 3.4);

    stuckWeapon(b, x - 50, y - 58, 186, -0.16, "sword", 3);
    stuckWeapon(b, x + 56, y - 60, 178, 0.2, "axe", 5);
    for (const auto& [ax, ay, angle, feather] : {std::tuple{x + 70, y + 44, 0.95, 0x4aa0f0},
             {x + 98, y + 14, 1.15, 0xf0f0ff}, {x - 84, y + 16, -1.2, 0x6ac85a}})
        b.drawTransformed(ax, ay, 1, 1, angle, [&, vane = feather] {
            b.polygon({{-9, 1}, {0, -6}, {9, 1}, {0, 5}}).fill(palette::ink);
            stroke(b, [](Brush& p) { p.move(0, 0).line(0, -88); }, Colour(0xd8b07a), 4.5, 3);
            for (const double side : {-1.0, 1.0})
                solid(b, poly({{side * 2, -62}, {side * 13, -74}, {side * 13, -104}, {side * 2, -92}}), Colour(vane), 3, 3);
        });
}

// Paints the loot of a raid, which is auctioned in the guild: a chest, a hammer, and items with lot numbers. The
// picture is 260 x 210.
void lots(Brush& b, const Box& box)
{
    const double w = box.width, foot = box.height - 14;
    b.halo(w / 2, foot - 80, 118, Colour(0xffc050), 0.8);
    b.ellipse(w / 2, foot - 2, w * 0.45, 12).fill({0.04, 0.02, 0.1, 0.45});
    b.drawTransformed(24, 8, 1.82, [&] { paintItem(b, "chest", Colour(0xa8622e), 3); });
    b.drawTransformed(164, 64, 1.05, 1.05, 0.5, [&] { paintItem(b, "hammer", 3); });
    for (const auto& [x, y, lean, lot] : {std::tuple{40.0, foot - 20, -0.2, "7"}, {80.0, foot - 6, 0.12, "12"}})
        b.drawTransformed(x, y, 1, 1, lean, [&, number = lot] {
            b.move(14, -14).curve(24, -34, 40, -36, 48, -52).outline(palette::ink, 5.4, true);
            b.outline(Colour(0xe8c88a), 2.6);
            solid(b, poly({{-22, -15}, {12, -15}, {22, 0}, {12, 15}, {-22, 15}}), paper, 3.4, 4);
            b.ellipse(13, 0, 3, 3).fill(palette::ink);
            b.text(-6, 7, 20, number, 0.5).fill(Colour(0xa83a1a));
        });
    glint(b, 190, 34, 12);
    glint(b, 56, 52, 9);
}

// Paints the last blow against a boss: a sword has cut through a large helmet. The picture is 260 x 210.
void lastBlow(Brush& b, const Box& box)
{
    const double x = box.width / 2, foot = box.height - 18;
    b.halo(x, foot - 90, 120, Colour(0xff7040), 0.8);
    b.star(x, foot - 96, 112, 0.42, 12).fill(Colour(0xffb060, 0.28));
    b.ellipse(x, foot, 104, 13).fill({0.04, 0.02, 0.1, 0.45});
    for (const double side : {-1.0, 1.0}) // both halves of the helmet lean away from the sword
        b.drawTransformed(x + side * 4, foot, side * 0.86, 0.86, 0, [&] {
            b.drawTransformed(0, 0, 1, 1, 0.14, [&] {
                solid(b, [](Brush& p) {
                    p.move(58, -62).curve(96, -66, 112, -98, 98, -134).curve(130, -98, 124, -50, 72, -34).close();
                }, bone, 4.4, 6);
                solid(b, [](Brush& p) {
                    p.move(2, -112).curve(50, -112, 76, -76, 74, -36).line(70, 0).line(36, 0).line(30, -30)
                        .line(2, -38).line(8, -56).line(0, -74).line(9, -92).close();
                }, Colour(0x7a7690), 4.6, 8);
                b.move(10, -58).line(50, -50).line(44, -32).line(16, -40).close().fill(palette::ink);
                b.ellipse(31, -44, 6, 5).fill(Colour(0xff8a3a));
                b.move(66, -58).curve(44, -66, 24, -72, 4, -73).outline(gold, 6);
                b.ellipse(58, -14, 4.4, 4.4).fill(Colour(0xd8d0e4));
            });
        });
    stuckWeapon(b, x, foot - 28, 156, 0.05, "sword", 4);
    for (const auto& [sx, sy, size] : {std::tuple{x - 96, 44.0, 9.0}, {x + 100, 30.0, 11.0}, {x + 62, 74.0, 7.0}})
        glint(b, sx, sy, size);
}

// Paints the background for a row of rewards. It is strongly coloured at the left, where a picture is, and fades out
// towards the rewards at the right.
void spoilRow(Brush& b, const Box& box, Colour colour)
{
    b.roundedRectangle(2, 2, box.width - 4, box.height - 4, 14)
        .fillAcross({{0, colour.alpha(0.85)}, {0.5, colour.alpha(0.4)}, {1, colour.alpha(0.12)}}, true);
    b.outline(lighter(colour, 0.35).alpha(0.8), 2.4);
}

} // namespace

PicturePainters spoilsPictures()
{
    static constexpr PicturePainter all[] = {
        {"ui/union/trophy", 400, 460, painterFrom<trophy>},
        {"ui/union/lots", 260, 210, painterFrom<lots>},
        {"ui/union/last-blow", 260, 210, painterFrom<lastBlow>},
        {"ui/union/spoil-row-", 908, 224, [](Brush& b, const Box& box, const PictureRequest& request) { spoilRow(b, box, request.nameContains("red") ? Colour(0x9a2f3a) : Colour(0x9a6a34)); }},
    };
    return all;
}

} // namespace standin
