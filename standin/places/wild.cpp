/*
 * Draws four open-air battle backdrops, each split into five layers: sky, far, middle, ground and
 * near. Each layer has its own function, and wildBackdrops gathers them by name in that order. Far
 * and middle scenery stands on a line near y 440 and is mostly drawn inside drawRepeating, with
 * haze laid over it at the end. The near layers share two painters, ferns and boulders, and differ
 * in colour. The functions pass nothing to one another, so a layer can be changed alone as long as
 * its ground line still fits.
 */
#include "standin/places/places.h"

#include <cmath>

// Paints the backdrops for battles in the open: a clearing in the wood, a snowy slope, the trolls' temple in the
// jungle, and poisoned land.

namespace standin {

using namespace material;

namespace {

// --- a clearing in the wood ---

void forestSky(Brush& b)
{
    // The last colour stands at 0.62 * 720 = 446, close to the line where the trees stand. The
    // other three skies end there too.
    strip(b, 0, 720,
        {{0, Colour(0x3f8fa0)}, {0.3, Colour(0x8ccfb4)}, {0.5, Colour(0xd8f0b8)}, {0.62, Colour(0xf6ffd8)}});
    sun(b, 820, 130, 46, Colour(0xf8ffc8));
    // The rays are 20 wide at the top and 90 at the bottom. Their tops are 30 apart and their feet
    // 170, so they spread out from near the sun. They fade to nothing at y 440.
    for (int ray = 0; ray < 6; ++ray)
        b.polygon({{760 + ray * 30.0, 60}, {780 + ray * 30.0, 60}, {420 + ray * 170.0, 440}, {330 + ray * 170.0, 440}})
            .fillDown({{0, Colour(0xfbffd8, 0.35)}, {1, Colour(0xfbffd8, 0)}});
}

void forestFar(Brush& b)
{
    drawRepeating(b, [&] {
        // The trunks taper upwards and go on to -140, above the picture, so that no cut end shows.
        // The index moves them along and the random values vary their place and width.
        for (int i = 0; i < 13; ++i) {
            const double x = i * 98 + stableRandom(71, i) * 40, w = 16 + stableRandom(72, i) * 16;
            litShape(b, poly({{x - w, 440}, {x - w * 0.6, -140}, {x + w * 0.6, -140}, {x + w, 440}}),
                Colour(0x8ac0a4), 0.15);
        }
        // The ellipses collect in one path, which is filled once after the loop. Filling them one
        // by one would give each its own gradient and show their edges.
        for (int i = 0; i < 16; ++i)
            b.ellipse(i * 80 + stableRandom(73, i) * 50, 20 + stableRandom(74, i) * 60, 110, 56);
        b.fillDown({{0, Colour(0x5aa48a)}, {1, Colour(0x9ad0a8)}});
    });
    // Closes the area above the leaves with the colour in which their gradient begins, so the two
    // join without a seam. It spans layerWidth by itself and therefore stays outside
    // drawRepeating.
    b.rectangle(0, -200, layerWidth, 250).fill(Colour(0x5aa48a));
    // Haze comes last, because it has to soften everything already drawn in the layer.
    haze(b, 150, Colour(0xe4f8cc), 0.85);
}

// Paints the middle backdrop layer of the forest: trees, and an old street lamp that has gone out.
void forestMiddle(Brush& b)
{
    drawRepeating(b, [&] {
        broadTree(b, 110, 436, 1.35, Colour(0x5a9a52), Colour(0x7a5e48));
        broadTree(b, 1130, 438, 1.5, Colour(0x4e8e56), Colour(0x745a48));
        broadTree(b, 470, 432, 0.95, Colour(0x6cac5c), Colour(0x8a6c52));
        // A bush is two overlapping ellipses in one path with one gradient. The second sits one
        // radius to the right and is lower, which makes the outline uneven.
        for (int i = 0; i < 14; ++i) {
            const double x = i * 92 + stableRandom(75, i) * 50, s = 18 + stableRandom(76, i) * 22;
            b.ellipse(x, 438, s * 1.5, s)
                .ellipse(x + s, 438, s, s * 0.7)
                .fillDown({{0, Colour(0x8ac468)}, {1, Colour(0x3f7a4c)}});
        }
        // The post ends at y 262, the height at which the lantern is placed. Move both together.
        litShape(b, poly({{760, 438}, {766, 262}, {778, 262}, {784, 438}}), Colour(0x7a8478));
        lantern(b, 772, 262, 1.3, Colour(0x7a8478), false);
        // A climbing plant, drawn after the post so that it winds in front of it.
        b.move(764, 420).curve(800, 380, 744, 340, 782, 290).outline(Colour(0x4f8a4c), 6);
        for (const auto& [x, s, cap] :
            {std::tuple{300.0, 1.0, 0xd85a4a}, {326.0, 0.7, 0xd85a4a}, {880.0, 0.9, 0xf0b04a}, {904.0, 1.2, 0xf0b04a}})
            b.drawTransformed(x, 436, s, [&, cap = cap] {
                // The origin is the ground under the mushroom, so the scale changes its size
                // without lifting it. The cap follows the stem and hides its top, and the spots
                // follow the cap.
                b.roundedRectangle(-5, -24, 10, 26, 3).fill(Colour(0xf6ecd8));
                b.move(-22, -20).curve(-18, -50, 18, -50, 22, -20).curve(8, -14, -8, -14, -22, -20).close()
                    .fill(Colour(static_cast<std::uint32_t>(cap)));
                b.ellipse(-7, -31, 4, 3).ellipse(7, -27, 3, 2.4).fill({1, 1, 1, 0.85});
            });
    });
    haze(b, 40, Colour(0xd8f0b0), 0.45);
}

void forestGround(Brush& b)
{
    // The braces give the kind of floor and then its four colours. The jungle uses the same kind
    // and gets its look from its colours and the last number.
    paintGround(b, {Floor::Grass, Colour(0xb4d07a), Colour(0x7aa85c), Colour(0x3c6a4c), Colour(0xe8f8b8)}, 77);
}

// Paints ferns in both lower corners.
void ferns(Brush& b, Colour colour)
{
    // The leaves grow from y 740, below the lower edge, so their stems stay out of sight. They
    // turn from -1.0 to 1.0 radians, with leaf 4 upright, and alternate in shade so that
    // neighbours stand apart.
    drawRepeating(b, [&] {
        for (const double x : {10.0, 1240.0})
            for (int leaf = 0; leaf < 9; ++leaf)
                b.drawTransformed(x, 740, 1, 1, -1.0 + leaf * 0.25, [&] {
                    b.move(-8, 0).curve(-16, -60, -6, -110, 4, -150).curve(14, -110, 18, -60, 8, 0).close()
                        .fill(leaf % 2 ? colour : shaded(colour, 0.25));
                });
    });
}
void forestNear(Brush& b) { ferns(b, Colour(0x1f4a3a)); }

// --- a slope in the snow ---

void snowSky(Brush& b)
{
    strip(b, 0, 720,
        {{0, Colour(0x5a92cc)}, {0.32, Colour(0xa4cdec)}, {0.52, Colour(0xe8f2fa)}, {0.62, Colour(0xfff0e0)}});
    sun(b, 340, 200, 50, Colour(0xfff2d0));
    streaks(b, 81, 8, 40, 260, Colour(0xffffff, 0.6));
}

void snowFar(Brush& b)
{
    drawRepeating(b, [&] {
        for (const auto& [x, w, h] :
            {std::tuple{130.0, 250.0, 230.0}, {520.0, 220.0, 170.0}, {860.0, 280.0, 260.0}, {1180.0, 200.0, 180.0}})
            mountain(b, x, 440, w, h, Colour(0x9ab4d8), Colour(0xffffff));
    });
    // Laid over the mountains after they are drawn, which makes them pale and distant.
    haze(b, 150, Colour(0xf0f6fc), 0.85);
}

// Paints the middle backdrop layer of the snowy slope: firs, a pile of stones, and an abandoned sledge.
void snowMiddle(Brush& b)
{
    // This white is slightly blue. Firs, stones, sledge and ground share it, so the snow matches
    // throughout the layer.
    const Colour white{0xf6fbff}, blue{0x8aa8cc};
    drawRepeating(b, [&] {
        // A Point serves here as a pair of position and scale. The first entry names the type and
        // the others take it from there, so it must stay on the first.
        for (const auto& [x, s] : {Point{70, 1.5}, {190, 1.05}, {430, 0.8}, {1010, 1.2}, {1130, 1.6}, {1230, 0.9}})
            fir(b, x, 438, s, white, blue);
        // The pile is built from the bottom up with narrower stones, so that each one covers the
        // top of the one below. The width, cut to a whole number, is also passed as a separate
        // argument: 88, 66, 48 and 30, different for each stone.
        for (const auto& [x, y, w] :
            {std::tuple{640.0, 424.0, 88.0}, {644.0, 394.0, 66.0}, {638.0, 368.0, 48.0}, {642.0, 346.0, 30.0}})
            rock(b, x, y, w, 34, Colour(0x8a9ab8), int(w), 0);
        b.ellipse(642, 334, 14, 6).fill(white);
        // The runner comes first, then the body above it, and last the snow that covers the body's
        // upper edge.
        b.move(800, 432).line(930, 432).curve(950, 432, 952, 410, 940, 404).outline(Colour(0x8a6a5a), 7);
        litShape(b, poly({{806, 424}, {814, 384}, {900, 384}, {912, 424}}), Colour(0xa8826a));
        b.ellipse(858, 380, 44, 12).fill(white);
        // The drifts form one path that is filled after the loop. They come last so that they bury
        // the feet of the trees, the stones and the sledge.
        for (int i = 0; i < 12; ++i)
            b.ellipse(i * 107 + stableRandom(83, i) * 40, 440, 60 + stableRandom(84, i) * 40,
                16 + stableRandom(85, i) * 10);
        b.fillDown({{0, white}, {1, Colour(0xc4d8ee)}});
    });
    haze(b, 40, Colour(0xf4faff), 0.5);
}

void snowGround(Brush& b)
{
    paintGround(b, {Floor::Snow, Colour(0xf6faff), Colour(0xccdcf0), Colour(0x8aa2c8), Colour(0xb8e4f8)}, 86);
}
// The poisoned land uses the same painter for its near layer, with a darker colour and another
// number.
void snowNear(Brush& b) { boulders(b, Colour(0x6a84aa), 87); }

// --- the trolls' temple ---

void jungleSky(Brush& b)
{
    strip(b, 0, 720,
        {{0, Colour(0x2f7a7a)}, {0.3, Colour(0x7ab88a)}, {0.5, Colour(0xf2dc8a)}, {0.62, Colour(0xffe8a8)}});
    sun(b, 700, 250, 70, Colour(0xffe890));
    streaks(b, 91, 6, 50, 220, Colour(0xf8f0c0, 0.45));
}

// Paints the far backdrop layer of the jungle: the steps that lead up to the trolls' temple.
void jungleFar(Brush& b)
{
    const Colour stone{0xa8b484};
    drawRepeating(b, [&] {
        // A step moves in by 38 and loses 76 in width, so the steps stay centred on x 700: the
        // first runs from 470 to 930, the sixth from 660 to 740. They rise by 40 but are 50 high,
        // and the overlap of 10 leaves no gaps. The colour gets lighter with height.
        for (int step = 0; step < 6; ++step)
            litShape(b, block(470 + step * 38, 394 - step * 40, 460 - step * 76, 50, 0),
                mixed(stone, Colour(0xd8d0a0), step / 6.0), 0.2);
        // The stairway narrows from 60 to 28 towards the top, which makes it seem to lead away. It
        // has to follow the steps to lie on them.
        b.polygon({{670, 440}, {686, 176}, {714, 176}, {730, 440}})
            .fillDown({{0, Colour(0xf0e4b8)}, {1, Colour(0xb4b888)}});
        // The temple is centred on the same x 700. The doorway stands on the block's lower edge at
        // 140 + 56 = 196, and the roof overlaps the top by 2.
        litShape(b, block(646, 140, 108, 56, 2), Colour(0xc8c494));
        arch(b, 700, 196, 38, 44, Colour(0x5a6a4c));
        litShape(b, poly({{630, 142}, {660, 108}, {740, 108}, {770, 142}}), Colour(0xd0a86a));
        for (const auto& [x, s] : {Point{60, 1.2}, {230, 0.9}, {1060, 1.0}, {1210, 1.3}})
            broadTree(b, x, 440, s, Colour(0x7ab08a), Colour(0x8a9a7a));
    });
    haze(b, 130, Colour(0xf0ecb4), 0.75);
}

// Paints the middle backdrop layer of the jungle: carved masks, drums, and vines that hang down.
void jungleMiddle(Brush& b)
{
    drawRepeating(b, [&] {
        for (const double x : {150.0, 1050.0}) {
            litShape(b, block(x - 40, 190, 80, 246, 6), Colour(0x9a7a54));
            // The masks start at y 206, 284 and 362. They are 66 high, so 12 of the post shows
            // between them, and they are wider than the post.
            for (int face = 0; face < 3; ++face) {
                const double y = 206 + face * 78;
                const Colour paint = face == 0 ? Colour(0xd86a3a) : face == 1 ? Colour(0x4a9a8a) : Colour(0xe0b04a);
                litShape(b, block(x - 48, y, 96, 66, 12), paint);
                // The comma keeps white and pupil in a loop without braces. The pupil sits 2
                // lower, so the masks look down.
                for (const double side : {-20.0, 20.0})
                    b.ellipse(x + side, y + 22, 11, 9).fill(Colour(0xfff2c0)),
                        b.ellipse(x + side, y + 24, 4, 5).fill(Colour(0x3a2a30));
                b.polygon({{x - 26, y + 44}, {x + 26, y + 44}, {x + 18, y + 58}, {x - 18, y + 58}})
                    .fill(Colour(0x4a2a30));
                // The teeth hang from the upper edge of the mouth and must be drawn after it. They
                // are 11 apart and 10 wide, and stay inside its width.
                for (int tooth = 0; tooth < 4; ++tooth)
                    b.polygon({{x - 20 + tooth * 11.0, y + 44}, {x - 10 + tooth * 11.0, y + 44},
                            {x - 15 + tooth * 11.0, y + 53}})
                        .fill(bone);
            }
            // The horns come after the masks and are mirrored by hand, so a change on one side
            // needs the same change on the other.
            b.polygon({{x - 40, 196}, {x - 96, 150}, {x - 30, 172}}).fill(bone),
                b.polygon({{x + 40, 196}, {x + 96, 150}, {x + 30, 172}}).fill(bone);
        }
        for (const auto& [x, s] : {Point{420, 1.0}, {500, 0.74}, {800, 0.9}}) // drums
            b.drawTransformed(x, 436, s, [&] {
                // The origin is the drum's foot. The skin is centred on the upper edge and as wide
                // as the body there, so it hides that edge.
                litShape(b, poly({{-34, 0}, {-46, -74}, {46, -74}, {34, 0}}), Colour(0xa0603c));
                b.ellipse(0, -74, 46, 12).fill(Colour(0xf2dcb0));
                for (int rope = 0; rope < 5; ++rope)
                    b.move(-42 + rope * 18, -68).line(-34 + rope * 18, -8).outline(Colour(0x5a3a34), 3);
            });
        // The vines begin at -140, above the picture, so their upper ends are not seen. The second
        // random value decides how far they hang down.
        for (int i = 0; i < 11; ++i) { // vines
            const double x = i * 118 + stableRandom(92, i) * 60, low = 80 + stableRandom(93, i) * 130;
            b.move(x, -140).curve(x + 10, 0, x - 12, low * 0.6, x + 4, low).outline(Colour(0x3a6a4a), 6);
            // The leaves sit at 0.2, 0.4, 0.6, 0.8 and 1.0 of the vine's length, so a longer vine
            // spreads them further. A length of 150 puts them 30 apart. They change sides and tilt
            // the other way each time.
            for (int leaf = 0; leaf < 5; ++leaf)
                b.ellipse(x + (leaf % 2 ? 10 : -10), low * (0.2 + leaf * 0.2), 13, 6, leaf % 2 ? 0.5 : -0.5)
                    .fill(Colour(0x4f8a52));
        }
        for (int i = 0; i < 15; ++i)
            b.drawTransformed(i * 86 + stableRandom(94, i) * 40, 440, 0.5, 0.42, -0.2, [&] {
                // The fan runs from -0.8 to 0.8 radians inside a block that is already shrunk and
                // turned by -0.2, so the whole plant leans to the left.
                for (int leaf = 0; leaf < 5; ++leaf)
                    b.drawTransformed(0, 0, 1, 1, -0.8 + leaf * 0.4, [&] {
                        b.move(-10, 0).curve(-22, -60, 0, -110, 4, -130).curve(16, -100, 20, -50, 10, 0).close()
                            .fill(leaf % 2 ? Colour(0x4f9a58) : Colour(0x78b462));
                    });
            });
    });
    haze(b, 40, Colour(0xe8e4a0), 0.4);
}

void jungleGround(Brush& b)
{
    paintGround(b, {Floor::Grass, Colour(0xc8c47c), Colour(0x8a9a5c), Colour(0x46603f), Colour(0xf4e494)}, 95);
}
void jungleNear(Brush& b) { ferns(b, Colour(0x1c4434)); }

// --- the land that was poisoned ---

void blightSky(Brush& b)
{
    strip(b, 0, 720,
        {{0, Colour(0x3a3c44)}, {0.3, Colour(0x6c7250)}, {0.5, Colour(0xb4b45a)}, {0.62, Colour(0xe0dc84)}});
    sun(b, 900, 230, 54, Colour(0xe4f08a));
    streaks(b, 101, 12, 20, 320, Colour(0x4a4c48, 0.45));
}

// Paints the far backdrop layer of the poisoned land: dead trees and a windmill.
void blightFar(Brush& b)
{
    rockRidge(b, 410, 70, 16, 102, Colour(0x82805a), Colour(0xa8a468), 450, Colour(0xf0f0a8, 0.12));
    drawRepeating(b, [&] {
        const Colour timber{0x78745c};
        litShape(b, poly({{390, 430}, {404, 250}, {476, 250}, {492, 430}}), timber);
        litShape(b, poly({{392, 254}, {440, 204}, {488, 254}}), shaded(timber, 0.25));
        arch(b, 440, 430, 34, 56, Colour(0x3c3c3a));
        // The sails are a quarter turn apart, and the extra 0.35 keeps the cross from standing
        // upright. They turn about (440, 262), near the lower edge of the roof.
        for (int sail = 0; sail < 4; ++sail)
            b.drawTransformed(440, 262, 1, 1, 0.35 + sail * M_PI / 2, [&] {
                b.rectangle(-3, -150, 6, 150).fill(Colour(0x54523f));
                // Leaves out a slat where the sum divides by 4: slats 0 and 4 on sail 0, slat 3 on
                // sail 1, slat 2 on sail 2, and slats 1 and 5 on sail 3. The damage therefore
                // differs from sail to sail.
                for (int slat = 0; slat < 6; ++slat)
                    if ((slat + sail) % 4)
                        b.rectangle(4, -146 + slat * 20, 28, 14).fill(Colour(0x9a9670));
            });
        for (const auto& [x, s] : {Point{800, 0.7}, {950, 0.9}, {1180, 0.8}, {120, 0.8}})
            bareTree(b, x, 434, s, Colour(0x7c7a5c));
    });
    haze(b, 120, Colour(0xd8d888), 0.7);
}

// Paints the middle backdrop layer of the poisoned land: a well, dead trees, and a broken fence.
void blightMiddle(Brush& b)
{
    const Colour dead{0x4a4248};
    drawRepeating(b, [&] {
        bareTree(b, 90, 438, 1.6, dead), bareTree(b, 1150, 438, 1.4, dead), bareTree(b, 620, 436, 0.9, dead);
        // The well is built from the bottom up around x 377: wall, rim, the glowing liquid inside
        // the rim, posts and roof. The roof comes last because the posts reach 10 above its lower
        // edge.
        litShape(b, block(322, 370, 110, 66, 6), Colour(0x7c7a6a));
        b.ellipse(377, 370, 58, 13).fill(Colour(0x9a9880)), b.ellipse(377, 370, 46, 8).fill(Colour(0xc8f05a));
        b.halo(377, 350, 80, Colour(0xb8f04a), 0.45);
        for (const double x : {328.0, 416.0})
            litShape(b, block(x, 270, 10, 104, 0), Colour(0x5a4c48));
        litShape(b, poly({{306, 280}, {377, 232}, {448, 280}}), Colour(0x6a5450));
        // Subtracting 0.5 lets the posts lean both ways: a random value of 0.75 gives a turn of
        // 0.1 and 0.25 gives -0.1. They turn at the ground, so their feet stay in line.
        for (int post = 0; post < 7; ++post) // a broken fence
            b.drawTransformed(800 + post * 44, 436, 1, 1, (stableRandom(103, post) - 0.5) * 0.4,
                [&] { litShape(b, poly({{-6, 0}, {-6, -60}, {0, -72}, {6, -60}, {6, 0}}), Colour(0x6a5c54)); });
        // Both rails are one path and slope in opposite directions. They follow the posts to lie
        // in front of them.
        b.move(790, 396).line(1080, 404).move(794, 416).line(1072, 420).outline(Colour(0x5c5048), 6);
        for (int i = 0; i < 5; ++i) { // bubbles that rise from the pools
            const double x = 500 + i * 50 + stableRandom(104, i) * 30, y = 428 - stableRandom(105, i) * 60;
            const double r = 6 + stableRandom(106, i) * 9;
            // The bright spot is placed up and to the left by a share of the radius, so it fits
            // bubbles of any size.
            b.ellipse(x, y, r, r).fill(Colour(0xb8e84a, 0.55)),
                b.ellipse(x - r * 0.3, y - r * 0.3, r * 0.3, r * 0.3).fill({1, 1, 1, 0.8});
        }
    });
    haze(b, 50, Colour(0xc8d070), 0.45);
}

void blightGround(Brush& b)
{
    paintGround(b, {Floor::Plates, Colour(0xb0a87c), Colour(0x7e7c5c), Colour(0x403f42), Colour(0xb0e03a)}, 107);
    // The pools lie on the ground and so follow paintGround.
    drawRepeating(b, [&] {
        for (int i = 0; i < 7; ++i) {
            // One random value sets both height and size, which keeps the perspective: 0 gives a
            // width of 36 at y 480, and 0.5 gives 76 at y 575. Drawing x from another seed keeps
            // it independent of the depth.
            const double depth = stableRandom(108, i), x = stableRandom(109, i) * layerWidth, y = 480 + depth * 190;
            const double w = 36 + depth * 80;
            b.ellipse(x, y, w, w * 0.13).fill(Colour(0x9ac83a, 0.6)),
                b.ellipse(x - w * 0.2, y - 2, w * 0.5, w * 0.05).fill(Colour(0xf0ffa0, 0.6));
        }
    });
}
void blightNear(Brush& b) { boulders(b, Colour(0x2c2a30), 110); }

} // namespace

Backdrops wildBackdrops()
{
    // The layers are matched by position, so a new backdrop must list its functions in the same
    // order. The table is static and outlives the call.
    static constexpr Backdrop all[] = {
        {"forest", {forestSky, forestFar, forestMiddle, forestGround, forestNear}},
        {"snow", {snowSky, snowFar, snowMiddle, snowGround, snowNear}},
        {"jungle", {jungleSky, jungleFar, jungleMiddle, jungleGround, jungleNear}},
        {"blight", {blightSky, blightFar, blightMiddle, blightGround, blightNear}},
    };
    return all;
}

} // namespace standin
