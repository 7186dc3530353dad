/*
 * Draws four battle backdrops from gradients, blocks and glows, each split into five layers from
 * the sky to the near foreground. The table at the end ties a backdrop name to its five layer
 * functions. Layers of one backdrop share no variables, only a range of colours and a common floor
 * line near y 436, where pillars, posts and shelves of the middle layer end. Far and middle layers
 * finish with a haze over what they have painted, and its first number is larger in the far layer.
 * Most scenery is drawn through drawRepeating, in coordinates of a single layer width.
 */
#include "standin/places/places.h"

#include <cmath>

// Paints the backdrops for battles below the ground or behind walls: the mine, the prison, the academy of the dead, and
// the iron fort.

namespace standin {

using namespace material;

namespace {

// --- the mine below the town ---

void mineSky(Brush& b)
{
    // The last colour stop, 0.62 of 720, lies at about y 446, just below the floor line.
    strip(b, 0, 720,
        {{0, Colour(0x16192e)}, {0.3, Colour(0x2c3a5c)}, {0.52, Colour(0x4f7a98)}, {0.62, Colour(0x8ab8c4)}});
    b.halo(860, 320, 360, Colour(0x9ae6ff), 0.55); // a distant tunnel with shining ore
}

void mineFar(Brush& b)
{
    rockRidge(b, 396, 190, 12, 31, Colour(0x3a5272), Colour(0x6a98ac), 450, Colour(0xd0f4ff, 0.12));
    drawRepeating(b, [&] {
        // Ten rocks hang from above the picture, 144 wide at a step of 128, so that neighbours
        // overlap unless the random shift pulls them apart. With 0.5 from both random calls, rock
        // 1 has x = 158 and its tip at (150, 105).
        for (int i = 0; i < 10; ++i) { // the ceiling of the cave
            const double x = i * 128 + stableRandom(32, i) * 60, low = 50 + stableRandom(33, i) * 110;
            b.polygon({{x - 70, -130}, {x - 52, low * 0.4}, {x - 8, low}, {x + 20, low * 0.5}, {x + 74, -130}})
                .fillDown({{0, Colour(0x1b2138)}, {1, Colour(0x35496a)}});
        }
        for (const double x : {260.0, 980.0}) { // tunnels with light in them
            arch(b, x, 424, 120, 130, Colour(0x27405c));
            b.halo(x, 380, 70, Colour(0xffc870), 0.6);
            // The offsets are left edges of posts 9 wide: -58 covers -58 to -49 and 50 covers 50
            // to 59, so the posts frame the tunnel almost evenly.
            for (const double side : {-58.0, 50.0})
                b.rectangle(x + side, 312, 9, 112).fill(Colour(0x2a2c42));
        }
    });
    haze(b, 110, Colour(0x9ad0e0), 0.5);
}

// Paints the middle backdrop layer of the mine: wooden supports, a cart on rails, and crystals.
void mineMiddle(Brush& b)
{
    const Colour timber{0x7a5a48};
    drawRepeating(b, [&] {
        // The two frames stand 640 apart. Their posts start at y 150 and the beam, painted after
        // them, reaches down to y 158 and hides the joints.
        for (const double x : {60.0, 700.0}) {
            litShape(b, poly({{x, 434}, {x + 8, 150}, {x + 40, 150}, {x + 42, 434}}), timber);
            litShape(b, poly({{x + 300, 434}, {x + 304, 150}, {x + 336, 150}, {x + 344, 434}}), timber);
            litShape(b, block(x - 30, 120, 404, 38, 4), lighter(timber, 0.1));
            // The two braces mirror each other about x + 172: offset 40 answers 304, 100 answers
            // 244 and 124 answers 220. A change to one needs the matching change in the other.
            b.polygon({{x + 40, 210}, {x + 100, 156}, {x + 124, 156}, {x + 40, 232}}).fill(shaded(timber, 0.3));
            b.polygon({{x + 304, 210}, {x + 244, 156}, {x + 220, 156}, {x + 304, 232}}).fill(shaded(timber, 0.3));
            b.rectangle(x + 169, 156, 3, 46).fill(Colour(0x2a2430));
            lantern(b, x + 170, 246, 0.9, Colour(0x6a5a50), true);
        }
        b.rectangle(0, 414, layerWidth, 6).fill(Colour(0x8a98ac));
        // Sleepers 24 wide at a step of 40 leave gaps of 16, and 32 of them span 1280. They begin
        // at y 420, where the rail ends.
        for (int i = 0; i < 32; ++i)
            b.rectangle(i * 40, 420, 24, 8).fill(Colour(0x5a4440));
        litShape(b, poly({{478, 352}, {602, 352}, {584, 406}, {496, 406}}), Colour(0x6c7690));
        // The load is painted over the cart, so the stones overlap its rim at y 352. Stones 0, 3
        // and 6 have the remainder 0 and become bright ore, and the other four are grey.
        for (int i = 0; i < 7; ++i)
            rock(b, 494 + i * 15, 348 - 8 * (i % 2), 28, 24, i % 3 ? Colour(0x5a6a80) : Colour(0x6ad8f0), i, 0);
        // The comma joins fill and outline into one statement, so both run for each wheel although
        // the loop has no braces. The outline names no shape of its own and uses the ellipse just
        // filled.
        for (const double x : {512.0, 568.0})
            b.ellipse(x, 408, 14, 14).fill(Colour(0x3a3a50), true), b.outline(Colour(0x8a98ac), 4);
        // The first tuple fixes the element type for the braced entries, so its numbers must be
        // doubles. A crystal grows upwards from the origin, so lean turns it about its foot at y
        // 436. One with high 110 has its tip 110 above the foot and a glow of radius 77 centred
        // halfway up.
        for (const auto& [x, high, lean] : {std::tuple{1110.0, 110.0, -0.2}, {1140.0, 150.0, 0.06}, {1172.0, 90.0, 0.3},
                 {400.0, 70.0, -0.1}, {420.0, 50.0, 0.3}})
            b.drawTransformed(x, 436, 1, 1, lean, [&] {
                b.halo(0, -high * 0.5, high * 0.7, Colour(0x6ad8ff), 0.35);
                b.polygon({{-15, 0}, {-17, -high * 0.66}, {0, -high}, {16, -high * 0.6}, {14, 0}})
                    .fillAcross({{0, Colour(0xd8fbff)}, {0.5, Colour(0x6ad0f0)}, {1, Colour(0x3a78b8)}});
            });
    });
    haze(b, 60, Colour(0x8ac0d0), 0.5);
}

void mineGround(Brush& b)
{
    paintGround(b, {Floor::Plates, Colour(0x9aa4b4), Colour(0x6c7690), Colour(0x353a58), Colour(0x8ad8e8)}, 34);
}
void mineNear(Brush& b) { boulders(b, Colour(0x23243c), 35); }

// --- the prison ---

void prisonSky(Brush& b)
{
    strip(b, 0, 720, {{0, Colour(0x2a3350)}, {0.35, Colour(0x4a5a80)}, {0.6, Colour(0x8a9ab8)}});
    // The wall comes before the windows, since the moonlight and the arches have to lie on top of
    // it.
    masonry(b, 0, -200, layerWidth, 440, Colour(0x5c6a8c), 41);
    drawRepeating(b, [&] { // barred windows with moonlight
        for (const double x : {320.0, 960.0}) {
            b.halo(x, 150, 220, Colour(0xc8e0ff), 0.5);
            arch(b, x, 210, 96, 150, Colour(0xdcecff));
            // The bars stand at x - 33, -13, 7 and 27 and are 6 wide, so the group runs from -33
            // to 33, centred in the arch.
            for (int bar = 0; bar < 4; ++bar)
                b.rectangle(x - 33 + bar * 20, 62, 6, 150).fill(Colour(0x39435f));
        }
    });
}

// Paints the far backdrop layer of the prison: two floors of cells.
void prisonFar(Brush& b)
{
    const Colour stone{0x6a7896};
    drawRepeating(b, [&] {
        masonry(b, 0, 262, layerWidth + 1, 440, stone, 42);
        // The ledge covers y 254 to 268 and so hides the upper edge of the masonry at y 262.
        b.rectangle(0, 254, layerWidth, 14).fill(lighter(stone, 0.3));
        for (int cell = 0; cell < 8; ++cell) {
            const double x = 80 + cell * 160;
            arch(b, x, 424, 96, 128, Colour(0x2c3550));
            // Cells 1, 4 and 7 are lit. The glow comes before the bars so that they stand in front
            // of the light.
            if (cell % 3 == 1)
                b.halo(x, 390, 44, Colour(0xffb060), 0.5);
            for (int bar = 0; bar < 5; ++bar)
                b.rectangle(x - 38 + bar * 18, 306, 5, 118).fill(Colour(0x8592ac));
            b.rectangle(x - 46, 362, 92, 6).fill(Colour(0x8592ac));
        }
    });
    haze(b, 100, Colour(0xa8b8d4), 0.6);
}

// Paints the middle backdrop layer of the prison: pillars with chains and torches, and a hanging cage.
void prisonMiddle(Brush& b)
{
    const Colour stone{0x5a6484};
    drawRepeating(b, [&] {
        // The first pillar begins at x -4 and its foot at x -18, so a strip of it lies outside the
        // layer and has to come from the repetition.
        for (const double x : {40.0, 680.0}) {
            litShape(b, block(x - 44, -140, 88, 576, 0), stone);
            litShape(b, block(x - 58, 402, 116, 34, 3), lighter(stone, 0.1));
            litShape(b, block(x - 54, 96, 108, 22, 3), lighter(stone, 0.15));
            torch(b, x, 250, 26, Colour(0xffa040));
            // The chain hangs 64 from the pillar's middle, clear of the foot, whose half width is
            // 58. Its narrow and wide links alternate.
            for (int link = 0; link < 9; ++link)
                b.ellipse(x + 64, 130 + link * 17, link % 2 ? 3 : 6, 10).outline(Colour(0x3a4260), 4);
        }
        b.rectangle(398, -140, 5, 290).fill(Colour(0x3a4260));
        // The curve peaks at y 155, a little below the end of the rod at y 150, and the thick
        // outline closes most of that gap. The bars below run from y 156 to 308, within the frame.
        b.move(352, 200).curve(352, 140, 450, 140, 450, 200).line(444, 310).line(358, 310).close()
            .outline(Colour(0x3a4260), 7);
        for (int bar = 0; bar < 5; ++bar)
            b.rectangle(364 + bar * 18, 156, 4, 152).fill(Colour(0x3a4260));
        for (const double x : {980.0, 1060.0}) // stocks and a barrel
            litShape(b, block(x, 352, 14, 84, 2), Colour(0x6a5450));
        litShape(b, block(962, 352, 130, 34, 4), Colour(0x7a6258));
        // The larger hole in the middle, at x 1027, is for the neck and the two smaller ones, 35
        // to either side, are for the hands.
        for (const double x : {992.0, 1027.0, 1062.0})
            b.ellipse(x, 369, x == 1027 ? 12 : 7, x == 1027 ? 12 : 7).fill(Colour(0x2c3550));
        litShape(b, block(1130, 360, 60, 76, 12), Colour(0x7a5f50));
        // The hoops are 2 units wider than the barrel on both sides, so they stand out from it.
        for (const double y : {374.0, 414.0})
            b.rectangle(1128, y, 64, 7).fill(Colour(0x39435f));
    });
    haze(b, 50, Colour(0x90a0c0), 0.5);
}

void prisonGround(Brush& b)
{
    paintGround(b, {Floor::Cobbles, Colour(0xa6aec4), Colour(0x747e9c), Colour(0x3c4364), Colour(0x9ab0d8)}, 44);
}
void prisonNear(Brush& b)
{
    drawRepeating(b, [&] {
        // The low pillar reaches from x -40 to 50 and down to y 860, far below the picture. Its
        // cap is painted second to cover the upper edge at y 560.
        litShape(b, block(-40, 560, 90, 300, 0), Colour(0x2a2f4a));
        litShape(b, block(-54, 548, 118, 22, 3), Colour(0x39405e));
    });
}

// --- the academy of the dead ---

void academySky(Brush& b)
{
    strip(b, 0, 720, {{0, Colour(0x1f1a3c)}, {0.34, Colour(0x44346e)}, {0.6, Colour(0x7a6a9a)}});
    // The window is painted once, outside drawRepeating, so a single moon appears at x 640.
    b.halo(640, 200, 460, Colour(0x9affc8), 0.4);
    b.ellipse(640, 176, 150, 150).fill(Colour(0xc8ffe0)); // the round window, with the moon in it
    // The glow is centred at (600, 140), up and left of the window's middle, which puts the
    // brightest spot off centre.
    b.ellipse(640, 176, 150, 150)
        .glow(600, 140, 240, {{0, Colour(0xf4fff0)}, {0.6, Colour(0xaaf0cc)}, {1, Colour(0x5ab89a)}});
    // Four bars pass through the middle at steps of 45 degrees and look like eight spokes. They
    // end 156 from the centre, under the thick ring painted next, so the ring has to follow them.
    for (int spoke = 0; spoke < 4; ++spoke)
        b.drawTransformed(640, 176, 1, 1, spoke * M_PI / 4,
            [&] { b.rectangle(-156, -5, 312, 10).fill(Colour(0x3a2f5c)); });
    b.ellipse(640, 176, 154, 154).outline(Colour(0x3a2f5c), 16);
    b.ellipse(640, 176, 70, 70).outline(Colour(0x3a2f5c), 9);
}

// Paints a bookshelf that reaches the ceiling. A ladder stands in front of each row.
void shelf(Brush& b, double x, double top, double width, double foot, Colour frame, int seed, double strength)
{
    litShape(b, block(x, top, width, foot - top, 0), frame);
    constexpr std::uint32_t covers[] = {0x8a4a6a, 0x4a6a8a, 0x6a8a5a, 0xa87a4a, 0x6a4a8a, 0x4a8a8a};
    int row = 0;
    // Rows are 44 high at a step of 52, which leaves boards of 8 between them. A row is drawn only
    // if it ends above foot. With top 40 and foot 436, rows start at y 52, 104 and so on to 364,
    // seven in total.
    for (double y = top + 12; y + 44 < foot; y += 52, ++row) {
        b.rectangle(x + 8, y, width - 16, 44).fill(shaded(frame, 0.5));
        for (double at = x + 10; at < x + width - 20;) {
            // Position and row feed the random calls, so width, height and gaps vary from book to
            // book. The width must stay above -1.5, or at would not advance and the loop would not
            // end.
            const double wide = 7 + stableRandom(seed + row, int(at)) * 9;
            const double high = 28 + stableRandom(seed + row + 5, int(at)) * 14;
            // A book that fails this test leaves a dark gap, but at still moves on by its width.
            // Books stand on the lower edge of the row, at y + 44.
            if (stableRandom(seed + row + 9, int(at)) > 0.14)
                b.rectangle(at, y + 44 - high, wide, high)
                    .fill(mixed(frame, Colour(covers[int(at + row) % 6]), strength));
            at += wide + 1.5;
        }
    }
}

void academyFar(Brush& b)
{
    drawRepeating(b, [&] {
        // The shelves leave the middle of the layer open, so the round window of the sky layer can
        // show between the columns at x 332 and 806. The strength 0.4 keeps the covers closer to
        // the frame colour than the 0.7 of the middle layer.
        for (const double x : {0.0, 170.0, 860.0, 1030.0})
            shelf(b, x, 40, 160, 436, Colour(0x5c4c86), int(x) + 51, 0.4);
        for (const double x : {1196.0, 332.0, 806.0})
            litShape(b, block(x, -140, 50, 576, 0), Colour(0x665694));
    });
    haze(b, 150, Colour(0x9ae0c0), 0.45);
}

// Paints the middle backdrop layer of the academy of the dead: a lectern, skulls, candles with green flames, and flying
// books.
void academyMiddle(Brush& b)
{
    const Colour oak{0x5a4068};
    drawRepeating(b, [&] {
        shelf(b, 1080, 150, 220, 436, oak, 55, 0.7);
        shelf(b, 300, 250, 190, 436, oak, 56, 0.7);
        litShape(b, poly({{640, 436}, {660, 330}, {740, 330}, {760, 436}}), oak);
        litShape(b, poly({{618, 330}, {640, 296}, {768, 296}, {782, 330}}), lighter(oak, 0.15));
        b.polygon({{650, 300}, {700, 284}, {750, 300}, {700, 308}}).fill(Colour(0xf0ead0));
        // y is the foot of a candle and s scales it upwards from there. With s = 1.5 the wax is 45
        // high and the flame sits 55.5 above the foot. The values 246 and 146 put candles on the
        // shelves that start at y 250 and 150, and 430 puts them near the floor.
        for (const auto& [x, y, s] : {std::tuple{350.0, 246.0, 1.0}, {430.0, 246.0, 1.3}, {1130.0, 146.0, 1.2},
                 {1230.0, 146.0, 0.9}, {610.0, 430.0, 1.5}, {900.0, 430.0, 1.7}}) {
            b.halo(x, y - 40 * s, 60 * s, Colour(0x7affa8), 0.5);
            b.roundedRectangle(x - 6 * s, y - 30 * s, 12 * s, 30 * s, 2).fill(Colour(0xe8e0d0));
            b.ellipse(x, y - 37 * s, 4 * s, 9 * s).fill(Colour(0xc8ffd0));
        }
        for (const auto& [x, y, lean] : {std::tuple{180.0, 200.0, -0.2}, {560.0, 130.0, 0.16}, {960.0, 190.0, -0.1}})
            b.drawTransformed(x, y, 1, 1, lean, [&] {
                // The outline runs along the left page and back to the spine, then along the right
                // page with the signs of x reversed, so both halves match.
                b.move(0, 4).curve(-16, -16, -44, -16, -56, -4).line(-52, 12).curve(-40, 2, -16, 4, 0, 20)
                    .curve(16, 4, 40, 2, 52, 12).line(56, -4).curve(44, -16, 16, -16, 0, 4).close()
                    .fill(Colour(0xf0ead8));
                b.move(0, 4).line(0, 20).outline(Colour(0x8a6a7a), 2.4);
            });
    });
    haze(b, 50, Colour(0x8ac8b0), 0.4);
}

void academyGround(Brush& b)
{
    paintGround(b, {Floor::Cobbles, Colour(0x9a90b8), Colour(0x6a5e90), Colour(0x352c5c), Colour(0x7ae0b0)}, 57);
}
void academyNear(Brush& b)
{
    drawRepeating(b, [&] {
        // The pile grows upwards from y 804 in steps of 26 with books 25 high. Books 0 to 3 start
        // below y 720, so book 4, at y 700, is the lowest that shows.
        for (int book = 0; book < 9; ++book) { // a pile of books that continues below the screen
            const double x = -60 + 20 * stableRandom(58, book), y = 804 - book * 26;
            const double width = 150 - 24 * stableRandom(60, book);
            b.roundedRectangle(x, y, width, 25, 5)
                .fill(mixed(Colour(0x2a2148), Colour(0x5a2f58), stableRandom(59, book)));
            // The pages begin 26 from the left, which leaves a strip of cover as the spine, and
            // end 4 before the right edge.
            b.rectangle(x + 26, y + 5, width - 30, 14).fill(Colour(0x9a8cac)); // the pages
            for (const double line : {9.0, 13.0})
                b.rectangle(x + 26, y + line, width - 30, 1.5).fill(Colour(0x6a5c84));
        }
    });
}

// --- the iron fort ---

void fortSky(Brush& b)
{
    strip(b, 0, 720,
        {{0, Colour(0x2c2030)}, {0.32, Colour(0x6a3a3a)}, {0.5, Colour(0xc86a3a)}, {0.62, Colour(0xffb45a)}});
    b.halo(700, 380, 480, Colour(0xff8a3a), 0.7);
    streaks(b, 61, 9, 20, 250, Colour(0x3a2a38, 0.55));
}

// Paints the far backdrop layer of the iron fort: walls of iron plates, and chimneys with flames at the top.
void fortFar(Brush& b)
{
    const Colour iron{0x6a4a50};
    drawRepeating(b, [&] {
        // x is the middle of a chimney, w its nominal width and top its upper end. For w = 60 the
        // foot is 74.4 wide and the top 48, below a collar of the full 60.
        for (const auto& [x, w, top] :
            {std::tuple{90.0, 60.0, 120.0}, {420.0, 76.0, 80.0}, {880.0, 60.0, 140.0}, {1130.0, 80.0, 96.0}}) {
            b.halo(x, top - 20, 90, Colour(0xff9a3a), 0.7);
            litShape(b, poly({{x - w * 0.62, 440}, {x - w * 0.4, top}, {x + w * 0.4, top}, {x + w * 0.62, 440}}), iron);
            litShape(b, block(x - w * 0.5, top - 8, w, 18, 2), lighter(iron, 0.2));
            b.ellipse(x, top - 10, w * 0.34, 6).fill(Colour(0xffd070));
        }
        // The wall starts at y 300 and is painted over the chimneys, whose lower parts down to y
        // 440 vanish behind it.
        masonry(b, 0, 300, layerWidth + 1, 440, Colour(0x7a5250), 62);
        merlons(b, 10, 300, 1260, 34, Colour(0x7a5250));
        for (const double x : {240.0, 660.0, 1010.0})
            arch(b, x, 430, 60, 84, Colour(0xffa84a));
    });
    haze(b, 100, Colour(0xffa060), 0.6);
}

// Paints the middle backdrop layer of the iron fort: iron plates with rivets, a furnace, and a huge anvil.
void fortMiddle(Brush& b)
{
    const Colour plate{0x5c4450};
    drawRepeating(b, [&] {
        for (const double x : {-60.0, 560.0}) {
            litShape(b, block(x, 110, 170, 326, 0), plate);
            litShape(b, block(x - 14, 96, 198, 30, 3), lighter(plate, 0.18));
            // i % 2 chooses the column and the integer division i / 2 the row. Rivet 7 lies at x +
            // 152, y 322. Both columns keep 18 from the plate's edges and stay clear of the cloth,
            // which is 84 wide around x + 85.
            for (int i = 0; i < 10; ++i)
                b.ellipse(x + 18 + i % 2 * 134, 148 + i / 2 * 58, 6, 6).fill(lighter(plate, 0.4));
            hangingCloth(b, x + 85, 150, 84, 160, Colour(0x9a2f34));
        }
        // Glow, body, wide arch and narrow arch follow from back to front. Both arches stand on y
        // 432, so the brighter one looks like the core of the fire.
        b.halo(330, 380, 170, Colour(0xff8a2a), 0.7);
        litShape(b, poly({{220, 436}, {236, 270}, {424, 270}, {440, 436}}), Colour(0x64484e));
        arch(b, 330, 432, 120, 110, Colour(0xffc04a));
        arch(b, 330, 432, 76, 74, Colour(0xfff2b0));
        litShape(b,
            poly({{880, 330}, {1100, 330}, {1176, 346}, {1080, 372}, {1040, 376}, {1040, 402}, {1076, 436}, {900, 436},
                {936, 402}, {936, 376}, {880, 366}}),
            Colour(0x786a78));
        // This bright strip lies along the flat top of the anvil, from x 880 to 1100, and stops
        // where the horn begins to slope.
        b.rectangle(880, 328, 220, 8).fill(Colour(0xffc88a));
    });
    haze(b, 50, Colour(0xff9a5a), 0.5);
}

void fortGround(Brush& b)
{
    paintGround(b, {Floor::Cobbles, Colour(0xb88a7a), Colour(0x84605e), Colour(0x452f40), Colour(0xff9a3a)}, 64);
}
void fortNear(Brush& b)
{
    drawRepeating(b, [&] {
        // Links 60 wide at a step of 44 overlap by 16. Odd links are flatter and sit 10 higher.
        // The centres lie at y 716 and 706, so the bottom edge cuts the chain.
        for (int link = 0; link < 5; ++link)
            b.ellipse(-26 + link * 44, 716 - link % 2 * 10, 30, link % 2 ? 12 : 20).outline(Colour(0x2c1f2c), 12);
    });
}

} // namespace

Backdrops gloomBackdrops()
{
    // An entry lists its layers from back to front: sky, far, middle, ground, near. The functions
    // share one signature, so the compiler does not notice a wrong order.
    static constexpr Backdrop all[] = {
        {"mine", {mineSky, mineFar, mineMiddle, mineGround, mineNear}},
        {"prison", {prisonSky, prisonFar, prisonMiddle, prisonGround, prisonNear}},
        {"academy", {academySky, academyFar, academyMiddle, academyGround, academyNear}},
        {"fort", {fortSky, fortFar, fortMiddle, fortGround, fortNear}},
    };
    return all;
}

} // namespace standin
