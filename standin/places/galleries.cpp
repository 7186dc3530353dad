/*
 * Draws two battle backdrops, each as five layers that run from the sky at the back to dark shapes
 * at the front. The table at the end binds a backdrop name to its layer functions, in the order
 * sky, far, middle, ground, near. The far and middle painters place their scenery inside
 * drawRepeating and lay a haze over it as the last step, with a larger first number for the far
 * layer. Objects on the floor end at about y 436, and many shapes begin above y 0 or end below y
 * 720, so their ends stay out of the picture.
 */
#include "standin/places/places.h"

#include <cmath>

// Paints the backdrops for battles deep in the mine below the town: the miners' quarters, and a bottomless shaft.

namespace standin {

namespace {

// --- the miners' quarters: planks, bunks, and lamps that have gone out ---

constexpr std::uint32_t plank = 0x5a4438;

void bunksSky(Brush& b)
{
    strip(b, 0, 720, {{0, Colour(0x1c1420)}, {0.3, Colour(0x3a2830)}, {0.6, Colour(0x6a4a44)}});
    // The glow has the same x 300 as the stove that bunksFar paints.
    b.halo(300, 330, 320, Colour(0xffb060), 0.45); // a stove burns in one corner
}

// Boards 77 wide at a step of 80 leave gaps of 3 through which the sky layer shows. Sixteen of
// them span 1280.
void bunksFar(Brush& b)
{
    drawRepeating(b, [&] {
        for (int i = 0; i < 16; ++i)
            b.rectangle(i * 80, -130, 77, 570)
                .fillDown({{0, Colour(0x2a1e26)}, {0.6, mixed(Colour(0x4a3634), Colour(0x5a423c), stableRandom(61, i))},
                    {1, Colour(0x6a4e44)}});
        // The beams are one unit longer than the layer, so that no gap opens where it repeats.
        for (const double y : {60.0, 250.0})
            litShape(b, block(0, y, layerWidth + 1, 20, 0), Colour(0x6a5044));
        // The pipe runs down to y 320 and the stove begins at y 316, so the two overlap by 4. The
        // glow comes after both and before the bright door, which keeps the door crisp.
        b.ellipse(300, 372, 46, 56).fill(Colour(0x241c24)); // the stove and its pipe
        b.rectangle(292, -130, 18, 450).fill(Colour(0x2c2430));
        b.halo(300, 384, 90, Colour(0xff9a40), 0.8);
        b.roundedRectangle(278, 366, 44, 26, 8).fill(Colour(0xffc060));
        for (const double x : {700.0, 756.0, 808.0}) { // forgotten coats
            b.ellipse(x, 268, 5, 5).fill(Colour(0x9a8474));
            b.move(x - 20, 276).curve(x - 10, 262, x + 10, 262, x + 20, 276).line(x + 26, 372).line(x - 26, 372).close()
                .fillDown({{0, Colour(0x5a6078)}, {1, Colour(0x3a3c54)}});
        }
    });
    haze(b, 90, Colour(0xc09078), 0.4);
}

// Paints a bunk bed 242 wide whose left edge is x. The parity of seed picks the blanket colour,
// and seed grows by one per bed, so the upper and lower beds always differ.
void bunk(Brush& b, double x, int seed)
{
    const Colour wood{plank};
    for (const double post : {x, x + 224})
        litShape(b, block(post, 118, 18, 318, 3), lighter(wood, 0.12));
    for (const double y : {196.0, 330.0}) {
        litShape(b, block(x + 6, y, 230, 22, 3), lighter(wood, 0.2));
        // The mattress sinks 2 units into its board to hide the seam, and the pillow is painted
        // over its left end.
        b.roundedRectangle(x + 22, y - 22, 196, 24, 9)
            .fillDown({{0, Colour(seed % 2 ? 0x7a8aa0 : 0x9a7a70)}, {1, Colour(seed % 2 ? 0x4a5670 : 0x6a4c4c)}});
        b.roundedRectangle(x + 26, y - 36, 48, 20, 9).fill(Colour(0xcabfae));
        ++seed;
    }
    for (int rung = 0; rung < 5; ++rung)
        b.rectangle(x + 196, 222 + rung * 40, 30, 6).fill(shaded(wood, 0.3));
}

void bunksMiddle(Brush& b)
{
    drawRepeating(b, [&] {
        // The first pair fixes the type for the braced ones after it. Seed 0 gives a brown blanket
        // above a blue one, and seed 1 gives the reverse.
        for (const auto& [x, seed] : {std::pair{30.0, 0}, {420.0, 1}, {860.0, 1}})
            bunk(b, x, seed);
        for (const double x : {348.0, 760.0}) { // lamps, one of which has gone out
            b.rectangle(x - 2, -140, 4, 300).fill(Colour(0x241c24));
            // The test x < 500 holds for the lamp at x 348 and fails for the one at x 760, which
            // is the dark one.
            lantern(b, x, 206, 0.9, Colour(0x6a5a50), x < 500);
        }
        litShape(b, block(700, 380, 118, 16, 4), Colour(0x7a5c4a)); // a table with a cup
        for (const double x : {712.0, 794.0})
            litShape(b, block(x, 394, 12, 44, 2), Colour(plank));
        litShape(b, block(742, 360, 18, 20, 4), Colour(0x8a98ac));
        for (const double x : {1150.0, 1206.0}) {
            litShape(b, block(x, 366, 50, 70, 12), Colour(0x7a5040));
            for (const double y : {382.0, 414.0})
                b.rectangle(x - 2, y, 54, 6).fill(Colour(0x2c2430));
        }
    });
    haze(b, 50, Colour(0xb08a70), 0.4);
}

void bunksGround(Brush& b)
{
    paintGround(b, {Floor::Planks, Colour(0xa88a72), Colour(0x7a5f52), Colour(0x3c2c38), Colour(0xe0a870)}, 62);
}
// The post spans x -50 to 54, across the edge of the layer. It relies on drawRepeating to supply
// the part that falls outside.
void bunksNear(Brush& b)
{
    drawRepeating(b, [&] {
        litShape(b, block(-50, 590, 104, 300, 14), Colour(0x2c2028));
        b.rectangle(-54, 630, 112, 12).fill(Colour(0x181420));
    });
}

// --- the shaft ---

void shaftSky(Brush& b)
{
    strip(b, 0, 720, {{0, Colour(0x0e1424)}, {0.36, Colour(0x183a44)}, {0.6, Colour(0x3a8a80)}});
    b.halo(640, 470, 560, Colour(0x7affd0), 0.5); // light from the bottom of the shaft
}

void shaftFar(Brush& b)
{
    rockRidge(b, 340, 150, 9, 64, Colour(0x1c3c48), Colour(0x3a7a78), 450, Colour(0xa0ffe0, 0.1));
    drawRepeating(b, [&] {
        for (int i = 0; i < 12; ++i) {
            // x is where a rock hangs and low is how far its tip reaches down. With 0.5 from both
            // random calls, rock 2 has x = 239 and low = 165, so the tip is at (241, 165) and the
            // shoulders are at y 82.5 and 66.
            const double x = i * 107 + stableRandom(65, i) * 50, low = 90 + stableRandom(66, i) * 150;
            b.polygon({{x - 46, -130}, {x - 22, low * 0.5}, {x + 2, low}, {x + 18, low * 0.4}, {x + 50, -130}})
                .fillDown({{0, Colour(0x0e1626)}, {1, Colour(0x20485a)}});
        }
        // The water is almost clear at the top and densest at the foot, so it seems to come out of
        // the dark. It follows the rocks so that it falls in front of them.
        for (const double x : {180.0, 610.0, 1040.0}) // waterfalls
            b.rectangle(x, 30, 10, 400)
                .fillDown({{0, Colour(0xc0fff0, 0.02)}, {0.7, Colour(0xc0fff0, 0.3)}, {1, Colour(0xe8fff8, 0.7)}});
    });
    haze(b, 130, Colour(0x7ae0c8), 0.55);
}

// Paints the middle backdrop layer of the shaft: a winch, buckets on chains, and bones.
void shaftMiddle(Brush& b)
{
    const Colour timber{0x5c5050};
    drawRepeating(b, [&] {
        // The test on x makes the legs lean towards each other: the left one goes from x 220 up to
        // 280, the right one from 520 up to 500. The crossbeam that follows covers their upper
        // ends at y 140.
        for (const double x : {220.0, 520.0})
            litShape(b,
                poly({{x, 436}, {x + (x < 300 ? 60 : -20), 140}, {x + (x < 300 ? 92 : 12), 140}, {x + 36, 436}}),
                timber);
        litShape(b, block(236, 122, 322, 30, 4), lighter(timber, 0.12));
        litShape(b, block(330, 160, 130, 56, 18), lighter(timber, 0.05));
        // Seven turns of rope lie on the drum from x 342 to 444. The rope below starts at y 214, 2
        // units inside the drum, and ends at the rim of the bucket at y 344.
        for (int turn = 0; turn < 7; ++turn)
            b.rectangle(342 + turn * 16, 160, 6, 56).fill(Colour(0xa89a7a));
        b.rectangle(392, 214, 5, 130).fill(Colour(0xa89a7a));
        litShape(b, poly({{362, 344}, {428, 344}, {418, 398}, {372, 398}}), Colour(0x6c7690));
        for (const double x : {760.0, 1180.0}) {
            // Wide and narrow links alternate, as a chain shows its links from the front and from
            // the side. They are 30 high at a step of 26, so neighbours overlap by 4.
            for (int link = 0; link < 14; ++link)
                b.ellipse(x, -130 + link * 26, link % 2 ? 4 : 8, 15).outline(Colour(0x4a6470), 4);
            b.move(x - 16, 236).curve(x - 16, 274, x + 22, 274, x + 18, 246).outline(Colour(0x6a8490), 8);
        }
        // The heights repeat in threes, at y 406, 396 and 386, while the tilt keeps growing, which
        // makes nine equal bones look like a loose heap.
        for (int i = 0; i < 9; ++i) // bones
            b.drawTransformed(880 + i * 24, 406 - 10 * (i % 3), 1, 1, i * 0.7, [&] {
                b.roundedRectangle(-17, -3, 34, 6, 3).ellipse(-17, 0, 5, 6).ellipse(17, 0, 5, 6).fill(Colour(0xd8e0d0));
            });
        // Skull and jaw form one path with a single fill, and the eyes must come after it.
        b.ellipse(962, 372, 17, 16).roundedRectangle(952, 378, 20, 14, 4).fill(Colour(0xe8eee0));
        for (const double x : {956.0, 969.0})
            b.ellipse(x, 373, 4, 5).fill(Colour(0x1c3038));
    });
    haze(b, 60, Colour(0x6ad0bc), 0.5);
}

void shaftGround(Brush& b)
{
    paintGround(b, {Floor::Plates, Colour(0x84a8a4), Colour(0x567a7c), Colour(0x23384a), Colour(0x5ac8b0)}, 67);
}
void shaftNear(Brush& b) { boulders(b, Colour(0x14242e), 68); }

} // namespace

Backdrops galleryBackdrops()
{
    // The five functions of an entry stand in the order of depth. Two swapped names would still
    // compile, since the functions have the same signature.
    static constexpr Backdrop all[] = {
        {"bunks", {bunksSky, bunksFar, bunksMiddle, bunksGround, bunksNear}},
        {"shaft", {shaftSky, shaftFar, shaftMiddle, shaftGround, shaftNear}},
    };
    return all;
}

} // namespace standin
