/*
 * Paints battle backdrops for three dungeons as stacks of five layers: sky, far, middle, ground
 * and near. The table at the end joins the layer functions into a backdrop under a short name,
 * which the dungeon doors also use to show a piece of the same scenery. Most layers with objects
 * are painted through `drawRepeating`, with x measured along one `layerWidth`. Haze is added to
 * the far and middle layers once their objects are finished, and more strongly to the far ones.
 * Shared shapes such as heaps, waves and wheels take their size and colour from the layer that
 * calls them.
 */
#include "standin/places/places.h"

#include <cmath>

// Paints the backdrops for battles in the three dream dungeons: endless gold, a sea of dust, and a machine without
// people.

namespace standin {

using namespace material;

namespace {

// --- gold ---

void goldSky(Brush& b)
{
    // The last colour is reached at 0.62, which is y 446. That is close to y 440, where the
    // pillars and heaps have their feet, so the brightest part of the sky lies at the horizon.
    strip(b, 0, 720,
        {{0, Colour(0x5a3a5c)}, {0.3, Colour(0xc87a4a)}, {0.5, Colour(0xffd070)}, {0.62, Colour(0xfff4b8)}});
    b.halo(640, 300, 520, Colour(0xfff0a0), 0.9);
    // Fourteen wedges, a seventh of half a turn apart, make a full circle. Their length of 900 is
    // enough for the farthest corner of a 1280 x 720 picture, which is about 750 from the centre.
    for (int ray = 0; ray < 14; ++ray)
        b.drawTransformed(640, 330, 1, 1, ray * M_PI / 7,
            [&] { b.polygon({{0, -14}, {900, -70}, {900, 70}, {0, 14}}).fill(Colour(0xfff6c0, 0.13)); });
}

// Paints a heap of coins with treasures that stick out.
void heap(Brush& b, double x, double foot, double w, double h, int seed, Colour shine)
{
    // `x` is the middle of the heap and `w` is half its width. A heap at 330 with a foot of 440,
    // `w` 200 and `h` 110 spans x 130 to 530 and peaks at y 330.
    b.move(x - w, foot).curve(x - w * 0.5, foot - h * 0.5, x - w * 0.3, foot - h, x, foot - h)
        .curve(x + w * 0.3, foot - h, x + w * 0.6, foot - h * 0.4, x + w, foot).close()
        .fillSlanted({{0, lighter(shine, 0.4)}, {0.5, shine}, {1, shaded(shine, 0.3)}});
    // The number of coins grows with the width: a `w` of 190 gives 47.
    for (int i = 0; i < int(w / 4); ++i) {
        // `t` is the place across the heap, from -1 to 1. The height allowed for a coin shrinks
        // towards the sides, so that coins don't float beside the slope: at t 0.5 it is at most
        // 0.45 of the heap's height. The function uses two seeds, `seed` and the one after it.
        const double t = stableRandom(seed, i) * 2 - 1, up = stableRandom(seed + 1, i) * (1 - std::abs(t)) * 0.9;
        b.ellipse(x + t * w * 0.9, foot - h * up, 8, 3.6)
            .fill(i % 2 ? Colour(0xfff0a8, 0.8) : shaded(shine, 0.35).alpha(0.5));
    }
}

void goldFar(Brush& b)
{
    drawRepeating(b, [&] {
        // Seven pillars at a step of 183 take up 1281, so the spacing carries on evenly where a
        // layer 1280 wide repeats. The beam comes afterwards and lies over their tops.
        for (int i = 0; i < 7; ++i)
            pillar(b, 60 + i * 183, 440, 40, 330, Colour(0xf0c070));
        b.rectangle(0, 84, layerWidth, 30).fillDown({{0, Colour(0xffe8a8)}, {1, Colour(0xd89a58)}});
        heap(b, 330, 440, 200, 110, 221, Colour(0xf4c050)), heap(b, 800, 440, 260, 150, 222, Colour(0xf4c050)),
            heap(b, 1170, 440, 170, 90, 223, Colour(0xf4c050));
    });
    haze(b, 120, Colour(0xfff0b0), 0.7);
}

void goldMiddle(Brush& b)
{
    drawRepeating(b, [&] {
        heap(b, 150, 440, 190, 150, 224, Colour(0xf0b038)), heap(b, 1080, 440, 230, 180, 225, Colour(0xf0b038)),
            heap(b, 560, 440, 150, 70, 226, Colour(0xf0b038));
        // The chests follow the heaps and stand near their peaks, which are at y 290 and 260.
        // Moving or lowering a heap means moving its chest as well.
        for (const auto& [x, y, s] : {std::tuple{150.0, 300.0, 1.0}, {1060.0, 274.0, 1.2}}) // chests
            b.drawTransformed(x, y, s, [&] {
                litShape(b, block(-50, -10, 100, 54, 4), Colour(0x9a5a3a));
                b.move(-52, -10).curve(-52, -60, 52, -60, 52, -10).close()
                    .fillAcross({{0, Colour(0xb87048)}, {1, Colour(0x6a3a34)}});
                b.rectangle(-54, -12, 108, 9).fill(Colour(0xffe08a)),
                    b.roundedRectangle(-11, -18, 22, 26, 4).fill(Colour(0xffe08a));
            });
        // Jewels.
        for (const auto& [x, colour] :
            {std::pair{560.0, 0xe05a6a}, {610.0, 0x5ab0e8}, {1180.0, 0x8ad06a}, {250.0, 0xb07ae8}})
            b.polygon({{x - 16, 376}, {x - 9, 364}, {x + 9, 364}, {x + 16, 376}, {x, 398}})
                .fillSlanted({{0, {1, 1, 1}}, {0.4, Colour(static_cast<std::uint32_t>(colour))},
                    {1, shaded(Colour(static_cast<std::uint32_t>(colour)), 0.4)}});
        // A cup as tall as a person.
        litShape(b, poly({{760, 438}, {750, 300}, {734, 280}, {866, 280}, {850, 300}, {840, 438}}), Colour(0xf6cc60));
        // Both handles are in one path, because the second `move` starts a new piece. They mirror
        // each other around x 800, the middle of the cup.
        b.move(738, 284).curve(690, 290, 700, 350, 752, 352).move(862, 284).curve(910, 290, 900, 350, 848, 352)
            .outline(Colour(0xe0a840), 10);
    });
    haze(b, 36, Colour(0xfff0a8), 0.5);
}

void goldGround(Brush& b)
{
    paintGround(b, {Floor::Cobbles, Colour(0xffe6a0), Colour(0xe0ac5c), Colour(0x8a5844), Colour(0xffdc6a)}, 227);
    drawRepeating(b, [&] {
        // `depth` sets both the height and the size, so that coins closer to the viewer are lower
        // and larger. A depth of 0.5 gives y 572 and a half width of 7.
        for (int i = 0; i < 40; ++i) {
            const double depth = stableRandom(228, i), x = stableRandom(229, i) * layerWidth, y = 452 + depth * 240;
            const double s = 4 + depth * 6;
            b.ellipse(x, y, s, s * 0.42).fill(Colour(0xfff4b0, 0.9)),
                b.ellipse(x, y + s * 0.14, s, s * 0.42).outline(Colour(0xa8702a, 0.5), 1.4);
        }
    });
}
// The foot at 740 is below the picture's bottom edge, so only the top of the heap, from y 640
// down, can be seen. Its middle is on x 0, which puts it across the seam of the repeating layer.
void goldNear(Brush& b) { drawRepeating(b, [&] { heap(b, 0, 740, 190, 100, 230, Colour(0x9a5e2c)); }); }

// --- the sea of dust ---

void dustSky(Brush& b)
{
    strip(b, 0, 720,
        {{0, Colour(0x1f4f6c)}, {0.3, Colour(0x5a9aa0)}, {0.5, Colour(0xe8c88a)}, {0.62, Colour(0xffe0a8)}});
    sun(b, 860, 180, 70, Colour(0xfff0c8));
    b.ellipse(1010, 110, 26, 26).fill(Colour(0xd8f0ea, 0.8));
    streaks(b, 231, 10, 40, 330, Colour(0xf4dcb0, 0.5));
}

// Paints a row of dunes that look like waves.
void waves(Brush& b, double y, double high, int count, Colour crest, Colour trough, double shift)
{
    // One wave is 1.5 steps wide, from 0.2 before its start to 1.3 after it, so neighbours overlap
    // and no gap opens at the foot. The crest is at 0.82 of the step and `high` above `y`, which
    // makes the wave lean to the right. With y 380 and a height of 60, the crests are at 320.
    const double step = layerWidth / count;
    drawRepeating(b, [&] {
        for (int i = 0; i < count; ++i) {
            const double x = i * step + shift;
            b.move(x - step * 0.2, 446)
                .curve(x + step * 0.3, y + high * 0.4, x + step * 0.5, y - high * 0.3, x + step * 0.82, y - high)
                .curve(x + step * 0.7, y - high * 0.3, x + step * 0.86, y + high * 0.5, x + step * 1.3, 446).close()
                .fillDown({{0, crest}, {1, trough}});
        }
    });
}

void dustFar(Brush& b)
{
    waves(b, 380, 60, 6, Colour(0xf0d098), Colour(0xc8a478), 30);
    drawRepeating(b, [&] { // an abandoned lighthouse
        litShape(b, poly({{286, 430}, {298, 170}, {342, 170}, {354, 430}}), Colour(0xd8c0a0));
        // The bands follow the tower's taper: it widens by about 3 on either side over the 66
        // between two bands. New tower corners need new band widths.
        for (int band = 0; band < 3; ++band)
            b.rectangle(294 - band * 3, 210 + band * 66, 52 + band * 6, 26).fill(Colour(0xb86a54, 0.7));
        litShape(b, block(290, 140, 60, 34, 3), Colour(0x7a8a90));
        // The lit window and its halo come after the lamp room, and the roof goes on last, over
        // the upper edge of the room.
        b.rectangle(300, 146, 40, 22).fill(Colour(0xfff0b0)), b.halo(320, 156, 80, Colour(0xfff0b0), 0.6);
        litShape(b, poly({{284, 142}, {320, 108}, {356, 142}}), Colour(0x8a4f48));
    });
    haze(b, 110, Colour(0xffe4b0), 0.7);
}

// Paints the middle backdrop layer of the sea of dust: ships that have sunk in the dust.
void dustMiddle(Brush& b)
{
    // Paints a ship whose origin is on the ground line at y 440. The order is mast, sail, hull,
    // since the hull has to cover the foot of the mast. `lean` is an angle in radians, and the two
    // ships lean in opposite directions.
    const auto ship = [&](double x, double s, double lean) {
        b.drawTransformed(x, 440, s, s, lean, [&] {
            b.rectangle(-5, -250, 10, 200).fill(Colour(0x6a4a40)),
                b.rectangle(-62, -214, 124, 7).fill(Colour(0x6a4a40));
            b.move(-58, -208).curve(-40, -170, -44, -130, -54, -100).line(-20, -110).line(4, -92).line(30, -116)
                .line(52, -98).curve(44, -140, 44, -170, 58, -208).close()
                .fillAcross({{0, Colour(0xf8ead0)}, {1, Colour(0xb8a48c)}});
            b.move(-150, -70).curve(-120, -20, -60, 30, 0, 40).curve(80, 36, 130, -10, 164, -96).line(120, -60)
                .line(-110, -56).close().fillDown({{0, Colour(0xa87454)}, {1, Colour(0x5a3c40)}});
            for (int plank = 0; plank < 3; ++plank)
                b.move(-126 + plank * 18, -38 + plank * 18).line(128 - plank * 20, -40 + plank * 18)
                    .outline(Colour(0x5a3c40, 0.6), 3);
            for (int port = 0; port < 4; ++port)
                b.ellipse(-66 + port * 42, -32, 8, 8).fill(Colour(0x3a2a34));
        });
    };
    drawRepeating(b, [&] {
        ship(180, 1.0, -0.16), ship(1010, 1.2, 0.14);
        // The sine makes the middle ribs taller than the outer ones: the controls of the first rib
        // reach y 350, those of the fourth about 321.
        for (int rib = 0; rib < 6; ++rib) { // the bones of a whale
            const double x = 520 + rib * 34, arch = std::sin(rib * 0.6);
            b.move(x, 440).curve(x - 20, 400 - 20 * arch, x, 350 - 30 * arch, x + 36, 350 - 24 * arch).outline(bone, 9);
        }
    });
    // These waves have to follow the ships and bones. Their crests at y 410 cover the hulls, which
    // is what makes the ships look sunk.
    waves(b, 432, 22, 9, Colour(0xf8dca8), Colour(0xd8b080), 60);
    haze(b, 30, Colour(0xffe8b8), 0.5);
}

void dustGround(Brush& b)
{
    paintGround(b, {Floor::Sand, Colour(0xfae0b0), Colour(0xdcb488), Colour(0x8a6a68), Colour(0x9ae0d8)}, 236);
}
void dustNear(Brush& b) { boulders(b, Colour(0x6a5058), 237); }

// --- the machine ---

void machineSky(Brush& b)
{
    strip(b, 0, 720,
        {{0, Colour(0x2a2438)}, {0.3, Colour(0x5a4a58)}, {0.5, Colour(0xb08a68)}, {0.62, Colour(0xf0c890)}});
    b.halo(820, 300, 420, Colour(0xffc88a), 0.6);
}

void wheel(Brush& b, double x, double y, double reach, Colour colour, int teeth)
{
    // The teeth start at 0.86 of the reach and the disc painted afterwards ends at 0.88, so it
    // covers their roots and no gap shows. With a reach of 150, the teeth run from 129 to 150.
    for (int at = 0; at < teeth; ++at)
        b.drawTransformed(x, y, 1, 1, at * 2 * M_PI / teeth, [&] {
            b.polygon({{-reach * 0.1, -reach * 0.86}, {-reach * 0.07, -reach}, {reach * 0.07, -reach},
                    {reach * 0.1, -reach * 0.86}})
                .fill(colour);
        });
    b.ellipse(x, y, reach * 0.88, reach * 0.88)
        .fillSlanted({{0, lighter(colour, 0.3)}, {0.5, colour}, {1, shaded(colour, 0.35)}});
    b.ellipse(x, y, reach * 0.62, reach * 0.62).fill(shaded(colour, 0.45));
    // Three bars across the whole diameter look like six spokes. They extend to 0.7, past the dark
    // middle at 0.62, so that they join the rim.
    for (int spoke = 0; spoke < 3; ++spoke)
        b.drawTransformed(x, y, 1, 1, spoke * M_PI / 3 + 0.2,
            [&] { b.rectangle(-reach * 0.7, -reach * 0.07, reach * 1.4, reach * 0.14).fill(colour); });
    b.ellipse(x, y, reach * 0.2, reach * 0.2).fill(lighter(colour, 0.3));
}

void machineFar(Brush& b)
{
    drawRepeating(b, [&] {
        // The number of teeth grows with the radius, which keeps them between about 54 and 59
        // apart at the rim. A wheel with another radius needs a matching number.
        for (const auto& [x, y, r, teeth] : {std::tuple{150.0, 200.0, 150.0, 16}, {400.0, 330.0, 110.0, 12},
                 {700.0, 150.0, 120.0, 14}, {960.0, 300.0, 160.0, 18}, {1190.0, 130.0, 90.0, 10}})
            wheel(b, x, y, r, Colour(0xa8866c), teeth);
        for (int i = 0; i < 5; ++i)
            litShape(b, block(20 + i * 256, -140, 34, 580, 0), Colour(0x8a6e64));
    });
    haze(b, 160, Colour(0xf4d0a0), 0.65);
}

// Paints the middle backdrop layer of the machine dungeon: boilers, pipes and dials.
void machineMiddle(Brush& b)
{
    const Colour copper{0xb87850}, plate{0x74606a};
    drawRepeating(b, [&] {
        // The pipes stick out by 10 at both ends, so that no end line appears where the layer
        // repeats. The joints move by 40 from one pipe to the next and therefore don't stand in a
        // column.
        for (int pipe = 0; pipe < 3; ++pipe) {
            litShape(b, block(-10, 120 + pipe * 44, layerWidth + 20, 20, 0), pipe % 2 ? copper : lighter(plate, 0.1), 0.1);
            b.rectangle(0, 124 + pipe * 44, layerWidth, 4).fill({1, 1, 0.9, 0.35});
            for (int joint = 0; joint < 5; ++joint)
                litShape(b, block(100 + joint * 256 + pipe * 40, 114 + pipe * 44, 18, 32, 3), lighter(copper, 0.25));
        }
        // Two boilers, with their bands, rivets and dials placed relative to the middle `x`. The
        // dial is painted after the bands, and its needle after the dial.
        for (const double x : {110.0, 560.0}) {
            b.roundedRectangle(x - 84, 200, 168, 238, 60)
                .fillAcross({{0, lighter(copper, 0.4)}, {0.35, copper}, {1, shaded(copper, 0.45)}});
            for (const double y : {250.0, 390.0}) {
                b.rectangle(x - 88, y, 176, 12).fill(lighter(plate, 0.2));
                for (int rivet = 0; rivet < 7; ++rivet)
                    b.ellipse(x - 76 + rivet * 25, y + 6, 3.4, 3.4).fill(Colour(0x4a3a44));
            }
            b.ellipse(x, 322, 42, 42).fill(Colour(0xfaf0d8)), b.ellipse(x, 322, 42, 42).outline(shaded(copper, 0.3), 9);
            b.move(x, 322).line(x + 22, 298).outline(Colour(0xc0453f), 5);
            b.ellipse(x, 322, 5, 5).fill(Colour(0x4a3a44));
        }
        litShape(b, block(960, 240, 190, 198, 4), plate);
        wheel(b, 1010, 320, 56, Colour(0xd8a860), 10), wheel(b, 1094, 372, 40, Colour(0xc08a5c), 8);
        // The halo comes before its lamp, so that the small bright disc stays sharp on top. Odd
        // lamps are orange, even ones green.
        for (int lamp = 0; lamp < 4; ++lamp)
            b.halo(982 + lamp * 48, 262, 20, lamp % 2 ? Colour(0xff7a4a) : Colour(0x8affa0), 0.8),
                b.ellipse(982 + lamp * 48, 262, 7, 7).fill(lamp % 2 ? Colour(0xffb08a) : Colour(0xd0ffd8));
    });
    haze(b, 50, Colour(0xf0c898), 0.45);
}

void machineGround(Brush& b)
{
    paintGround(b, {Floor::Planks, Colour(0xc8a890), Colour(0x90746e), Colour(0x463a50), Colour(0xffb86a)}, 246);
}
// Paints nothing, because this dungeon has no objects in front. The function exists to fill the
// fifth place in the table.
void machineNear(Brush&) {}

} // namespace

Backdrops dreamBackdrops()
{
    // The order inside the braces is sky, far, middle, ground, near. The doors to the dream
    // dungeons look these backdrops up by name, so a renamed entry has to be renamed there too.
    static constexpr Backdrop all[] = {
        {"gold", {goldSky, goldFar, goldMiddle, goldGround, goldNear}},
        {"dust", {dustSky, dustFar, dustMiddle, dustGround, dustNear}},
        {"machine", {machineSky, machineFar, machineMiddle, machineGround, machineNear}},
    };
    return all;
}

} // namespace standin
