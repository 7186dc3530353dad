/*
 * Paints five battle backdrops, each made of five layers: sky, far, middle, ground and near. A
 * table at the end gathers the layers under the name of the place. The layers use fixed
 * coordinates and share a ground line at about y = 438 to 440, on which walls, towers and trees
 * stand. Shapes common to several places come from shared helpers, while the scenery peculiar to
 * one place is drawn here. Uneven details use stableRandom with fixed arguments, so a place has
 * the same look whenever it is painted.
 */
#include "standin/places/places.h"

#include <cmath>

// Paints the backdrops for battles between old walls: the city wall, the red cloister, the dragon temple, the chasm,
// and the ruins in which the darkness of the game's story began.

namespace standin {

using namespace material;

namespace {

// --- the old city wall ---

void wallSky(Brush& b)
{
    // The last colour stop, 0.62 of 720, lies at about y = 446, just below the line where the
    // scenery stands. The other four skies end their colours at the same height, so the brightest
    // part of the sky meets the horizon.
    strip(b, 0, 720,
        {{0, Colour(0x3f4f8a)}, {0.3, Colour(0xa8789a)}, {0.48, Colour(0xf4a878)}, {0.62, Colour(0xffdca0)}});
    sun(b, 360, 330, 70, Colour(0xffd88a));
    // Painted after the sun so that the streaks can cross it.
    streaks(b, 121, 10, 40, 320, Colour(0xf8c0a0, 0.5));
}

void wallFar(Brush& b)
{
    drawRepeating(b, [&] {
        for (const auto& [x, w, h] : {std::tuple{80.0, 220.0, 130.0}, {560.0, 260.0, 160.0}, {1010.0, 240.0, 140.0}})
            mountain(b, x, 440, w, h, Colour(0xb08aa4), Colour(0xffe4c8));
        for (const double x : {300.0, 800.0, 1180.0}) { // watch fires
            litShape(b, block(x - 15, 310, 30, 130, 0), Colour(0x9a7890));
            // The battlements start 4 further left than the tower and are 8 wider, so they jut out
            // equally on both sides.
            merlons(b, x - 19, 310, 38, 9, Colour(0x9a7890));
            b.halo(x, 300, 46, Colour(0xffc060), 0.8);
        }
    });
    // The haze follows the scenery because it has to pale it. In each of the five places the far
    // layer gets a deeper and stronger haze than the middle one, here 110 and 0.7 against 50 and
    // 0.4, which makes it look more distant.
    haze(b, 110, Colour(0xffd8a8), 0.7);
}

// Paints the middle backdrop layer of the old city wall: the wall itself, which has a breach, and torn banners.
void wallMiddle(Brush& b)
{
    const Colour stone{0x9a8a90};
    drawRepeating(b, [&] {
        // The wall is built in two stretches, from -30 to 470 and from 860 to 1280. The space
        // between them is the breach, and the stretches reach the ends of the layer so that no
        // second gap shows where it repeats.
        masonry(b, -30, 244, 500, 438, stone, 122);
        merlons(b, -30, 244, 500, 40, stone);
        masonry(b, 860, 244, 420, 438, stone, 123);
        merlons(b, 868, 244, 400, 40, stone);
        // The broken edges step down from the wall ends to 640 and 770, which leaves 130 open at
        // the ground and more above. Each begins in the wall's own colour on the side where it
        // touches the wall, so the joint is hard to see.
        b.polygon({{470, 438}, {470, 250}, {500, 268}, {516, 320}, {552, 336}, {570, 390}, {620, 410}, {640, 438}})
            .fillAcross({{0, stone}, {1, shaded(stone, 0.3)}});
        b.polygon({{862, 438}, {862, 246}, {838, 286}, {826, 350}, {790, 380}, {770, 438}})
            .fillAcross({{0, lighter(stone, 0.2)}, {1, stone}});
        // The towers come after the wall, as they stand in front of it. Their foot is 160 + 278 =
        // 438, the same as the foot of the wall.
        for (const double x : {150.0, 1050.0}) {
            litShape(b, block(x - 66, 160, 132, 278, 0), lighter(stone, 0.08));
            merlons(b, x - 76, 160, 152, 28, lighter(stone, 0.08));
            arch(b, x, 300, 34, 64, Colour(0x4a3a52));
            hangingCloth(b, x, 326, 62, 100, Colour(0x4a6fae));
        }
        for (const double x : {330.0, 950.0})
            torch(b, x, 330, 22, Colour(0xffa840));
        // Nine stones from x = 560 to 832 lie across the foot of the breach and over both broken
        // edges. Each is raised by up to 8, so that they do not form a straight row.
        for (int i = 0; i < 9; ++i)
            rock(b, 560 + i * 34, 432 - 8 * stableRandom(124, i), 44, 30, stone, i, 0);
    });
    haze(b, 50, Colour(0xffd0a0), 0.4);
}

void wallGround(Brush& b)
{
    // The five grounds differ only in the kind of floor, four colours and a number, and
    // paintGround does the rest.
    paintGround(b, {Floor::Cobbles, Colour(0xd8bca4), Colour(0xa08886), Colour(0x5a4a62), Colour(0xffd090)}, 126);
}
void wallNear(Brush& b) { boulders(b, Colour(0x4a3c50), 127); }

// --- the crimson cloister ---

void abbeySky(Brush& b)
{
    strip(b, 0, 720,
        {{0, Colour(0x3c1f44)}, {0.3, Colour(0x8a3452)}, {0.5, Colour(0xe0705a)}, {0.62, Colour(0xffc08a)}});
    sun(b, 760, 230, 84, Colour(0xffb080));
    streaks(b, 131, 10, 30, 300, Colour(0x6a2a4c, 0.5));
}

void abbeyFar(Brush& b)
{
    const Colour wall{0xb0647a}, roof{0x7a3458};
    drawRepeating(b, [&] {
        // The first two spires stand 70 to either side of x = 490, the middle of the front. They
        // are painted before it, so that the front overlaps their inner edges.
        for (const auto& [x, w, h] : {std::tuple{420.0, 64.0, 300.0}, {560.0, 64.0, 300.0}, {150.0, 44.0, 190.0},
                 {1010.0, 50.0, 220.0}, {1180.0, 40.0, 170.0}})
            spire(b, x, 440, w, h, wall, roof);
        litShape(b, block(440, 250, 100, 190, 0), wall);
        litShape(b, poly({{430, 252}, {490, 180}, {550, 252}}), roof);
        // The ellipse is given twice because the fill here does not ask to keep its path for the
        // outline.
        b.ellipse(490, 290, 26, 26).fill(Colour(0xffe0a0)), b.ellipse(490, 290, 26, 26).outline(roof, 5);
        // Six spokes, 60 degrees apart, with a length of 24 so that they end inside the window's
        // radius of 26. Spoke 1 ends at about (502, 311), below the middle, since y grows
        // downwards.
        for (int petal = 0; petal < 6; ++petal)
            b.move(490, 290).line(490 + 24 * std::cos(petal * M_PI / 3), 290 + 24 * std::sin(petal * M_PI / 3))
                .outline(roof, 3);
    });
    haze(b, 130, Colour(0xffb898), 0.7);
}

// Paints the middle backdrop layer of the red cloister: arches with coloured glass, and overgrown roses.
void abbeyMiddle(Brush& b)
{
    const Colour stone{0xa06a78};
    drawRepeating(b, [&] {
        constexpr std::uint32_t panes[] = {0xf0b04a, 0x6aa8d8, 0xd85a6a, 0x8ac070};
        for (int bay = 0; bay < 4; ++bay) {
            const double x = 160 + bay * 320;
            // The third bay, at x = 800, gets no wall or window, which leaves an opening in the
            // arcade. Its pillar is still drawn, because the pillars stand outside this condition.
            // The beams further down leave the same stretch free, from 700 to 930.
            if (bay != 2) {
                litShape(b, block(x - 112, 118, 224, 320, 0), stone);
                arch(b, x, 400, 130, 250, Colour(0x4a1f3c));
                for (int pane = 0; pane < 12; ++pane) {
                    // The remainder gives the column and the whole-number division the row: pane 7
                    // lies in column 1 and row 2, at x - 15 and 308. The division must stay in
                    // whole numbers, or the panes would slide down step by step.
                    const double px = x - 50 + pane % 3 * 35, py = 220 + pane / 3 * 44;
                    // One pane to the right moves the colour on by 1 and one pane down by 3, so
                    // with four colours no pane matches the one beside it or below it. Adding the
                    // bay makes each window start with another colour.
                    b.roundedRectangle(px, py, 30, 39, 3).fill(lighter(Colour(panes[(pane + bay) % 4]), 0.2));
                }
                b.move(x - 50, 212).curve(x - 44, 180, x - 14, 166, x, 154).curve(x + 14, 166, x + 44, 180, x + 50, 212)
                    .close().fill(Colour(0xffe0a0));
            }
            litShape(b, block(x + 126, 60, 68, 378, 0), lighter(stone, 0.12));
            litShape(b, poly({{x + 116, 62}, {x + 160, 10}, {x + 204, 62}}), shaded(stone, 0.2));
        }
        b.rectangle(0, 106, 700, 16).fill(lighter(stone, 0.25)),
            b.rectangle(930, 106, 350, 16).fill(lighter(stone, 0.25));
        for (int i = 0; i < 22; ++i) { // hedge
            const double x = i * 60 + stableRandom(133, i) * 30;
            // The same random value sets the height of the bush here and the height of the first
            // rose below, so the rose rises with its bush. At 0 the bush tops out at 414 with the
            // rose at 424, at 1 they are at 404 and 416.
            b.ellipse(x, 436, 44, 22 + 10 * stableRandom(134, i))
                .fillDown({{0, Colour(0x6a7a52)}, {1, Colour(0x3a3a48)}});
            b.ellipse(x - 10, 424 - 8 * stableRandom(134, i), 7, 7)
                .ellipse(x + 16, 430, 6, 6).fill(i % 3 ? Colour(0xe83a52) : Colour(0xff8a90));
        }
    });
    haze(b, 36, Colour(0xffa890), 0.4);
}

void abbeyGround(Brush& b)
{
    paintGround(b, {Floor::Cobbles, Colour(0xe0a89a), Colour(0xa87078), Colour(0x54344e), Colour(0xff9a7a)}, 136);
}
// The other four places use boulders for this layer. Here it is a dark bush at the left edge, with
// roses along its top.
void abbeyNear(Brush& b)
{
    drawRepeating(b, [&] {
        // These ellipses only collect in the path. The single fill after the rectangle paints them
        // together with it, so without that fill the bush would vanish.
        for (int i = 0; i < 9; ++i)
            b.ellipse(-40 + i * 26, 724 - 24 * std::sin(i * 0.7), 34, 34);
        b.rectangle(-60, 724, 260, 140).fill(Colour(0x2c2038));
        // The roses follow the same wave as the bush, about 24 higher, which keeps them near its
        // upper edge. The factor 0.7 has to stay equal in both loops.
        for (int i = 0; i < 8; ++i)
            b.ellipse(-30 + i * 26, 700 - 26 * std::sin(i * 0.7), 9, 9).fill(Colour(0xa82a44));
    });
}

// --- the temple where dragons sleep ---

void dragonSky(Brush& b)
{
    strip(b, 0, 720,
        {{0, Colour(0x162448)}, {0.3, Colour(0x2f5a86)}, {0.5, Colour(0x7ab4c8)}, {0.62, Colour(0xc8ecec)}});
    for (int i = 0; i < 40; ++i)
        b.ellipse(stableRandom(141, i) * layerWidth, stableRandom(142, i) * 260 - 60, 1.6, 1.6).fill({1, 1, 1, 0.8});
    // Each band starts and ends at the same height, at x = 0 and x = 1280, so its two ends fit
    // together. The colour fades to nothing at the top and bottom, which leaves no hard edge.
    for (int band = 0; band < 3; ++band) { // northern lights
        const double y = 90 + band * 56;
        b.move(0, y).curve(260, y - 90, 420, y + 90, 640, y).curve(860, y - 90, 1020, y + 90, 1280, y)
            .line(1280, y + 110).curve(1020, y + 190, 860, y, 640, y + 100).curve(420, y + 190, 260, y, 0, y + 110)
            .close().fillDown({{0, Colour(0x8affd0, 0)}, {0.5, Colour(0x8affd0, 0.3)}, {1, Colour(0x8ac0ff, 0)}});
    }
}

void dragonFar(Brush& b)
{
    drawRepeating(b, [&] {
        for (const auto& [x, w, h] : {std::tuple{160.0, 240.0, 230.0}, {1080.0, 260.0, 250.0}})
            mountain(b, x, 440, w, h, Colour(0x6a94b8), Colour(0xf4fbff));
        const Colour stone{0x8ab0c8};
        litShape(b, poly({{450, 210}, {640, 130}, {830, 210}}), lighter(stone, 0.2));
        litShape(b, block(460, 210, 360, 24, 0), stone);
        // Six pillars from x = 486 to 796 stay under the beam, which spans 460 to 820.
        for (int i = 0; i < 6; ++i)
            pillar(b, 486 + i * 62, 420, 26, 190, stone);
        // The light lies over the pillars but under the base, which is painted next and cuts the
        // glow off at the steps.
        b.halo(640, 350, 120, Colour(0xa8f4ff), 0.7);
        litShape(b, block(440, 416, 400, 24, 0), stone);
    });
    haze(b, 120, Colour(0xd8f4f8), 0.75);
}

// Paints the middle backdrop layer of the dragon temple: two stone dragons that guard the steps.
void dragonMiddle(Brush& b)
{
    const Colour stone{0x7c9cb8};
    // Draws one guard round its own foot, with upward as negative y and the head towards the
    // right. A side of -1 mirrors it, so the guards at 170 and 1110 face each other across the
    // middle at 640.
    const auto guard = [&](double x, double side) {
        b.drawTransformed(x, 438, side, 1, 0, [&] {
            litShape(b, block(-80, -70, 170, 70, 4), shaded(stone, 0.1));
            b.move(-60, -70).curve(-76, -130, -40, -170, -8, -180).curve(-20, -230, 14, -282, 60, -284).line(104, -262)
                .line(98, -246).line(58, -244)
                .curve(40, -226, 44, -200, 52, -170).curve(64, -130, 60, -100, 70, -70).close()
                .fillAcross({{0, lighter(stone, 0.3)}, {0.5, stone}, {1, shaded(stone, 0.3)}});
            b.move(-20, -176).curve(-90, -250, -120, -290, -110, -340).curve(-70, -300, -40, -290, -6, -250)
                .curve(-10, -220, -6, -200, 4, -186).close().fill(lighter(stone, 0.15));
            b.polygon({{44, -280}, {26, -322}, {62, -284}}).fill(lighter(stone, 0.3));
            b.ellipse(70, -266, 6, 4).fill(Colour(0x9af4ff)), b.halo(70, -266, 26, Colour(0x9af4ff), 0.8);
            b.ellipse(-30, -74, 50, 10).fill(Colour(0xf6fcff));
        });
    };
    drawRepeating(b, [&] {
        guard(170, 1), guard(1110, -1);
        // Point carries a place and a height here. A crystal of height 190 has its tip at 438 -
        // 190 = 248 and its shoulders 114 and 95 above the ground, so the shape keeps its
        // proportions at any height.
        for (const auto& [x, high] : {Point{430, 120}, {470, 190}, {850, 160}, {890, 90}})
            b.polygon({{x - 22, 438}, {x - 14, 438 - high * 0.6}, {x, 438 - high}, {x + 16, 438 - high * 0.5},
                    {x + 24, 438}})
                .fillAcross({{0, Colour(0xf0feff)}, {0.5, Colour(0x9adcf0)}, {1, Colour(0x5a9ac8)}});
        // The mounds gather in one path, which the fill after the loop paints at once.
        for (int i = 0; i < 12; ++i)
            b.ellipse(i * 107 + stableRandom(143, i) * 40, 440, 60, 14);
        b.fill(Colour(0xeaf6fc));
    });
    haze(b, 40, Colour(0xe0f8fc), 0.5);
}

void dragonGround(Brush& b)
{
    paintGround(b, {Floor::Cobbles, Colour(0xd8ecf6), Colour(0x94b4d0), Colour(0x4a6a98), Colour(0x9af0f4)}, 146);
}
void dragonNear(Brush& b) { boulders(b, Colour(0x2f4c74), 147); }

// --- the chasm of the witch king ---

void abyssSky(Brush& b)
{
    strip(b, 0, 720,
        {{0, Colour(0x140f2c)}, {0.3, Colour(0x3a2064)}, {0.5, Colour(0x8a4ab0)}, {0.62, Colour(0xe0a0e8)}});
    b.halo(640, 250, 420, Colour(0xd88aff), 0.8);
    // Each turn is wider, fainter and thinner than the last: strength falls from 0.5 to 0.18 and
    // the line from 12 to 4. At turn 6 the line would have no width left, so the loop cannot
    // simply be made much longer. The scale of 0.5 flattens the whirl, as if seen from the side.
    for (int turn = 0; turn < 5; ++turn) // a whirl in the sky
        b.drawTransformed(640, 230, 1, 0.5, turn * 0.5, [&] {
            b.move(60 + turn * 40, 0).curve(90 + turn * 50, -90 - turn * 20, -60, -120 - turn * 40, -100 - turn * 40, 0)
                .outline(Colour(0xf0c8ff, 0.5 - turn * 0.08), 12 - turn * 2);
        });
}

void abyssFar(Brush& b)
{
    drawRepeating(b, [&] {
        // Floating islands.
        for (const auto& [x, y, w] :
            {std::tuple{120.0, 220.0, 110.0}, {360.0, 130.0, 70.0}, {940.0, 170.0, 90.0}, {1160.0, 260.0, 120.0}}) {
            // The value w is half the island's width and also sets its depth. With x = 120, y =
            // 220 and w = 110 the lowest point is at (131, 341).
            b.polygon({{x - w, y}, {x + w, y - 6}, {x + w * 0.5, y + w * 0.5}, {x + w * 0.1, y + w * 1.1},
                    {x - w * 0.3, y + w * 0.7}, {x - w * 0.7, y + w * 0.3}})
                .fillDown({{0, Colour(0x8a5aa8)}, {1, Colour(0x4a2c70)}});
            b.polygon({{x - w, y}, {x + w, y - 6}, {x + w * 0.8, y + 12}, {x - w * 0.8, y + 14}})
                .fill(Colour(0xc890d8));
            // The pillar's foot is 4 below the island's upper edge, inside the pale strip, so that
            // it does not seem to float.
            pillar(b, x - w * 0.3, y + 4, 16, w * 0.6, Colour(0xa878c0), true);
        }
    });
    rockRidge(b, 410, 100, 12, 152, Colour(0x6a3c8c), Colour(0xb070c0), 450, Colour(0xf0c0ff, 0.15));
    haze(b, 110, Colour(0xe8a8f0), 0.55);
}

// Paints the middle backdrop layer of the chasm: an empty throne between chains.
void abyssMiddle(Brush& b)
{
    const Colour stone{0x5a3a78};
    drawRepeating(b, [&] {
        b.halo(700, 270, 190, Colour(0xc86aff), 0.5);
        litShape(b,
            poly({{610, 438}, {620, 140}, {640, 60}, {664, 130}, {700, 90}, {736, 130}, {760, 60}, {780, 140},
                {790, 438}}),
            stone);
        // The dark hollow reaches down to 370 and the seat starts at 360, so the seat painted next
        // hides its lower edge.
        b.roundedRectangle(646, 180, 108, 190, 12).fill(Colour(0x2c1a4c));
        litShape(b, block(632, 360, 136, 40, 4), lighter(stone, 0.15));
        b.ellipse(700, 150, 14, 14).fill(Colour(0xf0b8ff));
        for (const double x : {120.0, 330.0, 1040.0, 1210.0}) {
            // The place itself feeds stableRandom, so the tips differ between 190 and 250, and
            // moving a rock also changes its height.
            b.polygon({{x - 40, 438}, {x - 30, 250}, {x - 4, 190 + 60 * stableRandom(int(x))}, {x + 22, 270},
                    {x + 38, 438}})
                .fillAcross({{0, lighter(stone, 0.25)}, {1, shaded(stone, 0.3)}});
            b.move(x - 14, 420).line(x - 4, 340).line(x - 14, 300).outline(Colour(0xe08aff), 5);
        }
        // Links are 26 apart but 30 tall, so neighbours overlap by 4, and wide and narrow ones
        // alternate as if seen from the front and the side. The first starts above the picture at
        // -120. Each chain hangs 10 lower than the one before, and they are painted last to hang
        // in front of the throne.
        for (int chain = 0; chain < 4; ++chain)
            for (int link = 0; link < 13; ++link)
                b.ellipse(240 + chain * 260, -120 + link * 26 + chain * 10, link % 2 ? 5 : 9, 15)
                    .outline(Colour(0x3a2658), 5);
    });
    haze(b, 50, Colour(0xd090e8), 0.45);
}

void abyssGround(Brush& b)
{
    paintGround(b, {Floor::Plates, Colour(0xb08ac4), Colour(0x74548e), Colour(0x36244e), Colour(0xe07aff)}, 156);
}
void abyssNear(Brush& b) { boulders(b, Colour(0x221638), 157); }

// --- the ruins in which the darkness of the game's story began ---

void ruinsSky(Brush& b)
{
    strip(b, 0, 720,
        {{0, Colour(0x1a2244)}, {0.3, Colour(0x3c4f7c)}, {0.5, Colour(0x8496b4)}, {0.62, Colour(0xc4ccd4)}});
    sun(b, 880, 180, 74, Colour(0xd8e4ff));
    streaks(b, 161, 11, 30, 300, Colour(0x39466c, 0.5));
}

void ruinsFar(Brush& b)
{
    const Colour stone{0x7c8aa8};
    drawRepeating(b, [&] {
        // The tops are jagged because the corners take different shares of the height: 0.8, 1,
        // 0.84 and 0.9. The tower at 160, with width 60 and height 230, peaks at (148, 210).
        for (const auto& [x, w, h] : {std::tuple{160.0, 60.0, 230.0}, {360.0, 50.0, 130.0}, {1050.0, 70.0, 250.0}})
            litShape(b,
                poly({{x - w / 2, 440}, {x - w / 2, 440 - h * 0.8}, {x - w * 0.2, 440 - h},
                    {x + w * 0.05, 440 - h * 0.84}, {x + w / 2, 440 - h * 0.9}, {x + w / 2, 440}}),
                stone);
        masonry(b, 430, 330, 300, 440, stone, 162); // the remains of the king's hall
        // These arches are paler than the stone, so they look like openings with misty air behind
        // them, unlike the dark gateways in the city wall.
        for (int i = 0; i < 4; ++i)
            arch(b, 470 + i * 72, 440, 44, 84, Colour(0xa8b4c8));
        // The blocks give the hall a broken upper edge. Their tops vary between 300 and 330 and
        // they are 60 high, so even the highest reaches to 360 and overlaps the wall, which begins
        // at 330.
        for (int i = 0; i < 6; ++i)
            litShape(b, block(430 + i * 52, 300 + 30 * stableRandom(163, i), 50, 60, 0), stone);
    });
    haze(b, 130, Colour(0xc8d0dc), 0.75);
}

// Paints the middle backdrop layer of the ruins: a town square with lamps that have gone out, and graves
// without names.
void ruinsMiddle(Brush& b)
{
    const Colour stone{0x68748e};
    drawRepeating(b, [&] {
        // Point holds the place of a lamp post and its height. The same height puts the lantern on
        // top of the post.
        for (const auto& [x, h] : {Point{90, 290}, {1000, 300}, {620, 210}}) {
            litShape(b, poly({{x - 16, 438}, {x - 9, 438 - h}, {x + 9, 438 - h}, {x + 16, 438}}), stone);
            litShape(b, block(x - 30, 410, 60, 28, 3), stone);
            lantern(b, x, 438 - h, 1.9, Colour(0x4c566e), false);
        }
        // An arch with only its left leg: that side reaches the ground at 438, while the right
        // side breaks off at 240 to 250. The short pillar beside it, 90 high, is what still stands
        // of the other side.
        b.move(210, 438).line(210, 250).curve(214, 150, 380, 150, 392, 240).line(350, 250)
            .curve(340, 200, 262, 200, 258, 260).line(258, 438).close()
            .fillAcross({{0, lighter(stone, 0.3)}, {0.5, stone}, {1, shaded(stone, 0.3)}});
        pillar(b, 420, 438, 44, 90, stone, true);
        for (int i = 0; i < 8; ++i) {
            // The graves form two groups of four. The whole-number division i / 4 is 0 or 1, so
            // the first group starts at 720 and the second at 1120, each with steps of 66.
            const double x = 720 + i % 4 * 66 + i / 4 * 400, high = 46 + 26 * stableRandom(165, i);
            // A stone leans by at most 0.15 to either side and turns round its foot, which
            // therefore stays on the ground. The separate number 166 keeps the lean independent of
            // the height.
            b.drawTransformed(x, 438, 1, 1, (stableRandom(166, i) - 0.5) * 0.3, [&] {
                b.move(-19, 0).line(-19, -high * 0.6).curve(-19, -high, 19, -high, 19, -high * 0.6).line(19, 0).close()
                    .fillAcross({{0, lighter(stone, 0.35)}, {1, shaded(stone, 0.2)}});
            });
        }
        bareTree(b, 1210, 438, 1.3, Colour(0x3c4258));
    });
    haze(b, 50, Colour(0xb0bccc), 0.5);
}

void ruinsGround(Brush& b)
{
    paintGround(b, {Floor::Plates, Colour(0xb4bcc8), Colour(0x7c8699), Colour(0x3c4662), Colour(0xa8c4e8)}, 168);
}
void ruinsNear(Brush& b) { boulders(b, Colour(0x262e48), 169); }

} // namespace

Backdrops ruinBackdrops()
{
    // The order inside the braces decides which layer a painter fills: sky, far, middle, ground,
    // near. The painters share one type, so a swapped pair would still compile and only show on
    // screen. The array is static and so outlives the call.
    static constexpr Backdrop all[] = {
        {"wall", {wallSky, wallFar, wallMiddle, wallGround, wallNear}},
        {"abbey", {abbeySky, abbeyFar, abbeyMiddle, abbeyGround, abbeyNear}},
        {"dragon", {dragonSky, dragonFar, dragonMiddle, dragonGround, dragonNear}},
        {"abyss", {abyssSky, abyssFar, abyssMiddle, abyssGround, abyssNear}},
        {"ruins", {ruinsSky, ruinsFar, ruinsMiddle, ruinsGround, ruinsNear}},
    };
    return all;
}

} // namespace standin
