#include "standin/controls/controls.h"
#include "standin/pictures.h"
#include "standin/places/places.h"
#include "standin/signs/signs.h"
#include "standin/things/items.h"

#include <algorithm>
#include <cmath>

// Paints the excavations: a map on a table with ten holes in the ground, and an old object in each hole.

namespace standin {

using namespace material;

namespace {

struct Site {
    std::string_view find; // kind of the old object that sticks out of the excavated hole
    Colour colour;
    std::uint32_t soil, grass;
};

const Site& siteOf(int number)
{
    static constexpr Site sites[] = {
        {"lantern", Colour(0xd89a4a), 0x7a6a7a, 0x9aa0b4}, {"sword", Colour(0xe0583a), 0x6a4038, 0xb87050}, {"bell", Colour(0x7ab0a0), 0x5a5a48, 0x8fa870},
        {"key", Colour(0x9aa4b8), 0x5c5868, 0x8a86a0}, {"chest", Colour(0x8a6ac0), 0x74503c, 0x8fc070}, {"potion", Colour(0x5ab0e0), 0x7a5a40, 0xc8b070},
        {"crown", Colour(0xf0b840), 0xa87a48, 0xf0cc88}, {"orb", Colour(0x4ac080), 0x6a4a34, 0x5aa058}, {"book", Colour(0x7a5ad0), 0x54486a, 0x8a80b8},
        {"skull", Colour(0xe8e0d0), 0x4a3c54, 0x7a6a94}};
    return sites[(number + 9) % 10];
}

void shovel(Brush& b, double x, double y, double turn)
{
    b.drawTransformed(x, y, 1, 1, turn, [&] {
        stroke(b, [](Brush& p) { p.move(0, 6).line(0, -62); }, wood, 6, 3);
        stroke(b, [](Brush& p) { p.move(-10, -66).line(10, -66); }, wood, 6, 3);
        metal(b, [](Brush& p) {
            p.move(-12, 0).line(12, 0).curve(13, 20, 7, 28, 0, 34).curve(-7, 28, -13, 20, -12, 0).close();
        }, steel, 3.4);
    });
}

// Paints a hole with an edge of grass or sand, layers of soil, and an old object that sticks out. The middle of the
// hole is at (0, 0).
void hole(Brush& b, const Site& site, double wide, double findSize, int seed)
{
    const double high = wide * 0.34;
    const Colour soil(site.soil), grass(site.grass);
    b.ellipse(0, high * 0.1, wide * 1.04, high * 1.04).fill({0.1, 0.04, 0.1, 0.3});
    b.ellipse(0, 0, wide, high).shadeRounded(grass, 4, 6);
    b.ellipse(0, 0, wide * 0.8, high * 0.76)
        .fillDown({{0, shaded(soil, 0.55)}, {0.5, soil}, {1, lighter(soil, 0.2)}}, true);
    b.outline(palette::ink, 3.4);
    for (int layer = 1; layer < 4; ++layer)
        b.ellipse(0, high * 0.05 * layer, wide * (0.8 - layer * 0.11), high * (0.76 - layer * 0.16))
            .outline(layer % 2 ? lighter(soil, 0.25).alpha(0.7) : shaded(soil, 0.4).alpha(0.7), 3);
    b.halo(0, -findSize * 0.3, findSize * 0.9, site.colour, 0.75);
    // The front of the hole hides the lower part of the object.
    b.rectangle(-wide, -findSize * 2, wide * 2, findSize * 2 + high * 0.3).drawClipped([&] {
        b.drawTransformed(0, -findSize * 0.3, findSize / 100, findSize / 100, -0.18,
            [&] { b.drawTransformed(-50, -50, 1, [&] { paintItem(b, site.find, site.colour, 3); }); });
    });
    b.move(-wide * 0.6, high * 0.3).curve(-wide * 0.3, high * 0.02, wide * 0.3, high * 0.02, wide * 0.6, high * 0.3)
        .curve(wide * 0.4, high * 0.66, -wide * 0.4, high * 0.66, -wide * 0.6, high * 0.3).close()
        .shadeRounded(lighter(soil, 0.12), 3, 4);
    for (int i = 0; i < 7; ++i)
        b.ellipse((stableRandom(seed, i) - 0.5) * wide * 0.9, high * (0.22 + stableRandom(seed + 1, i) * 0.26),
             3 + stableRandom(seed + 2, i) * 4, 3)
            .fill(i % 2 ? lighter(soil, 0.4) : shaded(soil, 0.4));
}

// Paints a hole with a shovel and a rope, for the map of the excavations. The picture is 190 x 160.
void digSite(Brush& b, int number)
{
    const Site& site = siteOf(number);
    b.drawTransformed(95, 112, 1, [&] {
        shovel(b, -58, -12, -0.34);
        hole(b, site, 84, 92, number * 5);
        for (const double x : {46.0, 74.0}) // two posts beside the hole, with a rope between them
            solid(b, block(x - 3, -26 + (74 - x) * 0.4, 6, 32, 2), wood, 2.6, 2);
        b.move(46, -8).curve(54, 0, 66, -4, 74, -18).outline(Colour(0xe8d8b0), 3);
    });
}

// Paints the hole in which the player digs, larger than on the map. The object in it is deeper and shines. The picture
// is 460 x 300.
void digPit(Brush& b, int number)
{
    const Site& site = siteOf(number);
    b.halo(230, 150, 150, site.colour, 0.7);
    b.drawTransformed(230, 214, 1, [&] {
        for (int ray = -3; ray <= 3; ++ray)
            b.drawAdditively([&] {
                b.polygon({{ray * 12.0 - 6, -10}, {ray * 12.0 + 6, -10}, {ray * 62.0 + 22, -210},
                              {ray * 62.0 - 22, -210}})
                    .fillDown({{0, lighter(site.colour, 0.4).alpha(0)}, {1, lighter(site.colour, 0.4).alpha(0.3)}});
            });
        hole(b, site, 196, 170, 77);
        // The soil that was dug out.
        for (const auto& [x, y, r] : {std::tuple{-172.0, 6.0, 34.0}, {-140.0, 30.0, 26.0}, {172.0, 14.0, 30.0}})
            b.move(x - r * 1.4, y + r * 0.4).curve(x - r * 0.6, y - r, x + r * 0.6, y - r, x + r * 1.4, y + r * 0.4)
                .close().shadeRounded(lighter(Colour(site.soil), 0.15), 4, 5);
        shovel(b, -164, -20, -0.3);
        b.drawTransformed(176, -20, 0.8, 0.8, 0.5,
            [&] { b.drawTransformed(-50, -50, 1, [&] { systemSymbol(b, "dig"); }); });
    });
}

// Paints the table under the map of the excavations. It fills screens of any shape.
void table(Brush& b)
{
    b.rectangle(0, 0, 1280, 720).fillDown({{0, Colour(0x5a3a34)}, {1, Colour(0x34202c)}});
    for (int plank = 0; plank < 7; ++plank) {
        b.rectangle(0, plank * 104, 1280, 3).fill(Colour(0x2a1824, 0.7));
        for (int grain = 0; grain < 6; ++grain)
            b.move(stableRandom(plank, grain) * 1100, plank * 104 + 20 + grain * 13)
                .curve(300 + grain * 100, plank * 104 + 10 + grain * 14, 600, plank * 104 + 30 + grain * 12,
                    500 + stableRandom(plank + 9, grain) * 780, plank * 104 + 18 + grain * 13)
                .outline(Colour(0x7a5244, 0.25), 2);
    }
    b.halo(180, 120, 420, Colour(0xffb868), 0.5);
}

// Paints the map of the excavations, which is unrolled on a table. Objects lie on its corners.
void excavationMap(Brush& b)
{
    const auto sheet = [](Brush& p) {
        p.move(52, 92).curve(300, 76, 700, 96, 1226, 80).curve(1236, 260, 1220, 480, 1234, 676)
            .curve(900, 690, 400, 668, 48, 684).curve(60, 480, 40, 260, 52, 92).close();
    };
    b.drawTransformed(10, 14, 1, [&] { sheet(b), b.fill({0.08, 0.02, 0.08, 0.5}); });
    sheet(b), b.fillSlanted({{0, Colour(0xfbeecb)}, {0.5, Colour(0xefd9a6)}, {1, Colour(0xcfa878)}}, true),
        b.outline(palette::ink, 5);
    sheet(b), b.drawClipped([&] {
        const Colour inked(0x8a5a3c);
        // Spots of watercolour for hills, wood, water and sand.
        const double washes[][4] = {{250, 520, 260, 0x9a8a98}, {470, 300, 240, 0xc8785a}, {700, 560, 230, 0x8fae78},
            {960, 470, 260, 0xe0b868}, {1120, 240, 230, 0x8a78b0}, {760, 200, 210, 0x78a870},
            {220, 220, 190, 0x6aa0b8}};
        for (const auto& w : washes)
            b.halo(w[0], w[1], w[2], Colour(static_cast<std::uint32_t>(w[3])), 0.62);
        // A river, with a light line along it.
        b.move(40, 300).curve(200, 330, 260, 210, 330, 190).curve(390, 170, 380, 110, 420, 70)
            .outline(Colour(0x5a92b0, 0.75), 16);
        b.move(40, 296).curve(196, 326, 256, 206, 326, 186).curve(386, 166, 376, 106, 416, 66)
            .outline(Colour(0xd8f0f0, 0.7), 4);
        for (int i = 0; i < 34; ++i) { // hills and trees in ink
            const double x = 90 + stableRandom(81, i) * 1110, y = 130 + stableRandom(82, i) * 510;
            const double s = 0.7 + stableRandom(83, i) * 0.6;
            b.drawTransformed(x, y, s, [&] {
                if (i % 3)
                    b.move(-26, 12).line(-4, -22).line(24, 12).move(-4, -22).line(4, 10).outline(inked.alpha(0.45), 3);
                else
                    b.ellipse(0, -10, 11, 13).move(0, 2).line(0, 14).outline(inked.alpha(0.45), 3);
            });
        }
        b.drawTransformed(150, 196, 0.9, [&] { // an arrow that points to the north
            b.ellipse(0, 0, 46, 46).outline(inked.alpha(0.7), 3);
            b.star(0, 0, 58, 0.24, 4).fill(inked.alpha(0.75));
            b.star(0, 0, 36, 0.3, 4).fill(Colour(0xc0453f, 0.6));
        });
        // The road that connects the holes.
        b.move(261, 555).curve(330, 470, 300, 400, 250, 350).curve(200, 300, 330, 260, 420, 250)
            .curve(560, 240, 540, 420, 500, 480).curve(520, 590, 680, 590, 740, 560)
            .curve(780, 460, 700, 400, 690, 330).curve(700, 220, 800, 200, 880, 220).curve(960, 300, 900, 420, 940, 500)
            .curve(1040, 520, 1100, 440, 1110, 330).dashed(Colour(0xa83a2a, 0.85), 6, 16, 13);
    });
    b.drawTransformed(2, 330, 1.1, [&] { paintItem(b, "lantern", Colour(0xf0b040), 3); });
    b.drawTransformed(1186, 400, 0.9, [&] { paintItem(b, "compass", Colour(0xe0a840), 3); });
    b.drawTransformed(20, 622, 0.95, [&] { paintItem(b, "skull", Colour(0xf0e6d0), 2); });
}

// Paints the round orange button for digging or, if `automatic` is true, the blue one for automatic digging.
void digButton(Brush& b, const Box& box, bool automatic)
{
    const double m = box.width / 2;
    b.halo(m, m, m, Colour(automatic ? 0x6ab0ff : 0xffc050), 0.8);
    b.ellipse(m, m + 6, m * 0.82, m * 0.82).fill(palette::ink);
    metal(b, disc(m, m, m * 0.82, m * 0.82), gold, 5);
    b.ellipse(m, m, m * 0.66, m * 0.66)
        .fillDown({{0, Colour(automatic ? 0x6ab0f0 : 0xffb04a)}, {1, Colour(automatic ? 0x2f5ab0 : 0xc8602a)}}, true);
    b.outline(palette::ink, 4);
    b.ellipse(m, m - m * 0.3, m * 0.52, m * 0.3).fill({1, 1, 1, 0.22});
    b.drawTransformed(m - m * 0.56, m - m * 0.56, m * 0.0112, [&] { systemSymbol(b, automatic ? "online" : "dig"); });
}

// Paints the sign for an encounter while digging: 1 a boss, 2 a chest, 3 three chests, 4 a merchant.
void encounter(Brush& b, int kind)
{
    constexpr std::uint32_t grounds[] = {0xb03a34, 0x8a5a2b, 0x6a4ab8, 0x3f8a6a};
    medal(b, 50, 50, 44, Colour(grounds[std::clamp(kind, 1, 4) - 1]));
    b.drawTransformed(20, 18, 0.6, [&] {
        if (kind == 1)
            emblem(b, "skull");
        else if (kind == 2)
            emblem(b, "chest", Colour(0xb87038));
        else if (kind == 3) {
            for (const auto& [x, y] : {Point{-14, 22}, {42, 22}, {14, -10}})
                b.drawTransformed(x, y, 0.68, [&] { emblem(b, "chest", Colour(0xa060d0)); });
        } else
            paintItem(b, "sack", Colour(0xd8a050), 3);
    });
}

// Paints a large chest on a cloth. `state` is "open", "shut", or "bound" for a chest that is held by chains. The
// picture is 260 x 230.
void buriedChest(Brush& b, std::string_view state, Colour colour)
{
    const bool open = state == "open";
    const Colour band = lighter(gold, 0.05);
    b.halo(130, 110, 112, open ? Colour(0xffe08a) : colour, open ? 0.9 : 0.5);
    b.ellipse(130, 204, 118, 20).shadeRounded(Colour(0x8a5a4a), 4, 5);
    b.drawTransformed(130, 200, 1, [&] {
        if (open) { // the lid is open, with its inner side towards the viewer
            b.move(-84, -96).curve(-90, -176, 90, -176, 84, -96).close().shadeRounded(colour, 5, 9);
            b.move(-68, -98).curve(-72, -158, 72, -158, 68, -98).close().shadeRounded(Colour(0xa83a4a), 4, 6);
            b.move(-78, -98).curve(-50, -140, 50, -140, 78, -98).close().shadeRounded(gold, 4, 7);
            for (int i = 0; i < 22; ++i)
                b.ellipse((stableRandom(91, i) * 2 - 1) * 62, -102 - stableRandom(92, i) * 24, 12, 6.5)
                    .shadeRounded(gold, 2.6, 2);
            jewel(b, -26, -120, 12, Colour(0xe0485a)), jewel(b, 28, -112, 11, Colour(0x4fc3e8)), glint(b, 56, -132, 18);
        } else {
            b.move(-84, -94).curve(-92, -172, 92, -172, 84, -94).close().shadeRounded(lighter(colour, 0.08), 5, 10);
            for (const double side : {-1.0, 1.0})
                b.move(side * 42, -94).curve(side * 44, -130, side * 42, -146, side * 38, -152).line(side * 60, -146)
                    .curve(side * 66, -130, side * 66, -112, side * 64, -94).close().shadeRounded(band, 4, 4);
        }
        solid(b, block(-84, -98, 168, 96, 8), colour, 5, 10);
        for (int plank = 1; plank < 3; ++plank)
            b.move(-76, -98 + plank * 32).line(76, -98 + plank * 32).outline(shaded(colour, 0.5), 3);
        for (const double side : {-1.0, 1.0})
            b.rectangle(side * 53 - 11, -98, 22, 96).shadeRounded(band, 4, 4);
        b.rectangle(-90, -102, 180, 14).shadeRounded(band, 4, 4);
        b.roundedRectangle(-19, -112, 38, 44, 8).shadeRounded(band, 4, 5);
        b.ellipse(0, -94, 6, 6).roundedRectangle(-3, -92, 6, 16, 3).fill(palette::ink);
    });
    if (state == "bound")
        for (const double side : {-1.0, 1.0})
            b.drawTransformed(130, 116, 1, 1, side * 0.5, [&] {
                for (int link = -5; link <= 5; ++link)
                    if (link % 2)
                        stroke(b, [link](Brush& p) { p.move(link * 21 - 10, 0).line(link * 21 + 10, 0); },
                            Colour(0x8f98b0), 6, 3);
                    else
                        stroke(b, [link](Brush& p) { p.roundedRectangle(link * 21 - 14, -8, 28, 16, 8); },
                            Colour(0xa8b2c8), 5, 3);
            });
}

} // namespace

PicturePainters digsitesPictures()
{
    static constexpr PicturePainter all[] = {
        {"ui/archeaology/table", 1280, 720, painterFrom<table>},
        {"ui/archeaology/map", 1280, 720, painterFrom<excavationMap>},
        {"ui/archeaology/site-", 190, 160, [](Brush& b, const Box&, const PictureRequest& request) { digSite(b, request.number); }},
        {"ui/archeaology/pit-", 460, 300, [](Brush& b, const Box&, const PictureRequest& request) { digPit(b, request.number); }},
        {"ui/archeaology/dig", 180, 180, [](Brush& b, const Box& box, const PictureRequest&) { digButton(b, box, false); }},
        {"ui/archeaology/auto", 180, 180, [](Brush& b, const Box& box, const PictureRequest&) { digButton(b, box, true); }},
        {"ui/archeaology/chest-", 260, 230, [](Brush& b, const Box&, const PictureRequest& request) {
            const Colour colour = request.nameContains("red") ? Colour(0xc0483a)
                : request.nameContains("blue") ? Colour(0x3f7fd0)
                : Colour(0x9a6238);
            buriedChest(b, request.lastWord(), colour);
        }},
        {"taskicon/taskicon_6", 100, 100, [](Brush& b, const Box&, const PictureRequest&) { encounter(b, 1); }},
        {"taskicon/taskicon_7", 100, 100, [](Brush& b, const Box&, const PictureRequest&) { encounter(b, 2); }},
        {"taskicon/taskicon_8", 100, 100, [](Brush& b, const Box&, const PictureRequest&) { encounter(b, 4); }},
    };
    return all;
}

} // namespace standin
