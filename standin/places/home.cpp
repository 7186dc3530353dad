/*
 * Builds three battle backdrops out of small painters, five for each scene, and hands them out
 * through one table at the end. A painter puts its things down from back to front, so a later
 * shape hides the foot or the loose end of an earlier one. The things of the far and middle layers
 * stand near y 440 and are painted inside drawRepeating, so that a layer can go on sideways. Where
 * there is haze, it follows outside of that call and lies over the whole layer. The painters share
 * no state, and nearly all places are fixed numbers, so a thing that moves must be checked against
 * its neighbours.
 */
#include "standin/places/places.h"

#include <cmath>

// Paints the backdrops for battles in the player's city: the training ground, the arena, and the city in the night when
// it was conquered.

namespace standin {

using namespace material;

namespace {

// --- the training ground ---

void drillSky(Brush& b)
{
    // The stops are shares of the height of 720. The last one, 0.62, lies at y 446, just below the
    // line at 440 on which the far layer stands.
    strip(b, 0, 720,
        {{0, Colour(0x4f9fe0)}, {0.3, Colour(0x9ad2f2)}, {0.52, Colour(0xfdf0cf)}, {0.62, Colour(0xffe8c0)}});
    sun(b, 260, 130, 46, Colour(0xfff6cf));
    streaks(b, 181, 9, 50, 280, Colour(0xffffff, 0.75));
}

void drillFar(Brush& b)
{
    const Colour stone{0xc8d0dc}, roof{0x8aa8d8};
    drawRepeating(b, [&] {
        // Only the first entry names the tuple, and the others take its type. The decimal point in
        // 150.0 therefore makes x a double for all three mountains.
        for (const auto& [x, w, h] : {std::tuple{150.0, 220.0, 130.0}, {620.0, 260.0, 170.0}, {1060.0, 230.0, 140.0}})
            mountain(b, x, 440, w, h, Colour(0xb4cce4), Colour(0xffffff));
        // One unit more than the width of the layer makes the wall overlap its next copy, so that
        // no gap shows where the layer repeats.
        masonry(b, 0, 330, layerWidth + 1, 440, stone, 182);
        merlons(b, 6, 330, 1270, 20, stone);
        // Point serves as a plain pair here: the second number is the height of the tower and not
        // a y.
        for (const auto& [x, h] : {Point{180, 200}, {560, 230}, {940, 200}, {1200, 180}})
            spire(b, x, 440, 62, h, lighter(stone, 0.1), roof);
    });
    haze(b, 100, Colour(0xfff4d8), 0.65);
}

// Paints the middle backdrop layer of the training ground: targets, straw figures, tents, and a rack with weapons.
void drillMiddle(Brush& b)
{
    const Colour timber{0xb08458};
    drawRepeating(b, [&] {
        // cloth gets a capture of its own, because before C++20 a lambda cannot capture a
        // structured binding. x and s are used only outside the lambda.
        for (const auto& [x, s, cloth] : {std::tuple{120.0, 1.2, 0x5a86c8}, {1080.0, 1.35, 0xc86a54}})
            b.drawTransformed(x, 438, s, [&, cloth = cloth] {
                const Colour colour(static_cast<std::uint32_t>(cloth));
                litShape(b, poly({{-100, 0}, {-84, -76}, {84, -76}, {100, 0}}), Colour(0xf6ecd8));
                // The stripes follow the slope of the tent wall: they are 44 apart at the top and
                // 48 at the foot. The left side of the first goes from -78 to -86, the right side
                // of the last from 74 to 82.
                for (int stripe = 0; stripe < 4; ++stripe)
                    b.polygon({{-78 + stripe * 44.0, -76}, {-58 + stripe * 44.0, -76}, {-62 + stripe * 48.0, 0},
                            {-86 + stripe * 48.0, 0}})
                        .fill(colour.alpha(0.55));
                litShape(b, poly({{-96, -72}, {0, -150}, {96, -72}}), colour);
                b.polygon({{-18, 0}, {0, -64}, {18, 0}}).fill(shaded(colour, 0.6));
                pennant(b, 0, -148, 34, colour);
            });
        for (const double x : {360.0, 880.0}) { // targets
            b.move(x - 26, 438).line(x, 330).line(x + 26, 438).outline(shaded(timber, 0.2), 8);
            // The radii are 44, 33, 22 and 11. The largest must come first, because it would hide
            // the smaller ones. Odd rings are red, and so the centre is red too.
            for (int ring = 0; ring < 4; ++ring)
                b.ellipse(x, 350, 44 - ring * 11, 44 - ring * 11).fill(ring % 2 ? Colour(0xd85a4a) : Colour(0xfaf0dc));
            b.move(x + 6, 346).line(x + 48, 326).outline(Colour(0x7a5a40), 4);
        }
        // The figure at 520 leans by -0.06 and the one at 760 by 0.08, so that they do not look
        // like copies.
        for (const double x : {520.0, 760.0}) // straw figures
            b.drawTransformed(x, 438, 1, 1, x > 600 ? 0.08 : -0.06, [&] {
                litShape(b, block(-6, -130, 12, 130, 2), timber);
                litShape(b, block(-50, -104, 100, 12, 4), timber);
                b.move(-26, -112).curve(-34, -70, -28, -50, -18, -36).line(18, -36).curve(28, -50, 34, -70, 26, -112)
                    .close().fillAcross({{0, Colour(0xf4dc98)}, {1, Colour(0xc89a58)}});
                b.ellipse(0, -134, 22, 23).fillAcross({{0, Colour(0xf8e4a8)}, {1, Colour(0xd0a460)}});
                b.move(-26, -74).line(26, -74).outline(Colour(0x9a6a40), 5);
            });
        // The fence comes after everything else in this layer, so it stands in front of the tents,
        // targets and figures. Its rail is painted last and crosses the posts from y 402 to 410.
        for (int post = 0; post < 15; ++post)
            litShape(b, block(post * 88, 390, 12, 48, 2), lighter(timber, 0.1));
        b.rectangle(0, 402, layerWidth, 8).fill(timber);
    });
    haze(b, 36, Colour(0xffecc8), 0.4);
}

void drillGround(Brush& b)
{
    paintGround(b, {Floor::Sand, Colour(0xf0d8a8), Colour(0xd0a878), Colour(0x8a6450), Colour(0xb8e08a)}, 184);
    // A flat ellipse, 840 wide and 160 high, looks like a circle that lies on the ground.
    b.ellipse(640, 560, 420, 80).outline(Colour(0xfff6e0, 0.5), 9);
}
void drillNear(Brush& b) { boulders(b, Colour(0x7a5a4c), 185); }

// --- the arena, seen from the sand ---

void arenaSky(Brush& b)
{
    strip(b, 0, 720, {{0, Colour(0x5aa6e8)}, {0.3, Colour(0xbfe0f4)}, {0.5, Colour(0xffe8c4)}});
    sun(b, 640, 110, 50, Colour(0xfff4c8));
    streaks(b, 191, 7, 40, 160, Colour(0xffffff, 0.7));
}

// Paints the far backdrop layer of the arena: seats full of people. They are pale, so that they do not distract from
// the fighters.
void arenaFar(Brush& b)
{
    constexpr std::uint32_t cloths[] = {0xd89a86, 0x9ab0d4, 0xe4c894, 0xa8c4a0, 0xc4a0bc, 0xe8dccc};
    drawRepeating(b, [&] {
        // The poles end at y 190, but the first row of seats begins at 186 and hides their lower
        // ends.
        for (int flag = 0; flag < 8; ++flag) {
            b.rectangle(40 + flag * 160, 128, 4, 62).fill(Colour(0x9a7a6a));
            b.polygon({{44 + flag * 160.0, 128}, {92 + flag * 160.0, 140}, {44 + flag * 160.0, 156}})
                .fill(flag % 2 ? Colour(0xd87a6a) : Colour(0x7a9ad8));
        }
        // A row is 48 high and starts 46 below the one before, so neighbouring rows overlap by 2
        // and no gap opens between them.
        for (int row = 0; row < 4; ++row) {
            b.rectangle(0, 186 + row * 46, layerWidth, 48).fillDown({{0, Colour(0xe0c0a0)}, {1, Colour(0xbc947e)}});
            for (int i = 0; i < 53; ++i) {
                // Odd rows are shifted by 12, about half of the spacing, so that the people do not
                // form straight columns. 53 people at 24.15 take up 1279.95, almost exactly the
                // 1280 of eight flags, which keeps the spacing even where the layer repeats. The
                // first arguments 192 to 195, 196 to 199 and 201 to 204 do not overlap, so height,
                // head colour and raised arms do not come from the same value.
                const double x = i * 24.15 + row % 2 * 12, y = 206 + row * 46 + 6 * stableRandom(192 + row, i);
                // Because 7 % 6 is 1, a person gets the colour after that of the left neighbour.
                // Odd rows begin three colours further: person 0 in row 1 has colour 3.
                b.ellipse(x, y + 13, 10, 10).fill(Colour(cloths[(i * 7 + row * 3) % 6]));
                b.ellipse(x, y, 7, 7.4).fill(stableRandom(196 + row, i) > 0.75 ? Colour(0xa8c898) : Colour(0xf0cdb0));
                if (stableRandom(201 + row, i) > 0.8)
                    b.move(x - 8, y + 8).line(x - 12, y - 10).move(x + 8, y + 8).line(x + 12, y - 10)
                        .outline(Colour(0xf0cdb0), 3.4);
            }
        }
        // This pale veil covers y 186 to 372, exactly the four rows. It comes before the wall,
        // which therefore keeps its full colour.
        b.rectangle(0, 186, layerWidth, 186).fill(Colour(0xfff0dc, 0.25));
        masonry(b, 0, 368, layerWidth + 1, 440, Colour(0xd8b898), 197);
    });
}

// Paints the middle backdrop layer of the arena: the wall around the sand, with a gate and with banners of alliance and
// horde.
void arenaMiddle(Brush& b)
{
    const Colour stone{0xd0a888};
    drawRepeating(b, [&] {
        masonry(b, 0, 352, layerWidth + 1, 438, stone, 198);
        b.rectangle(0, 346, layerWidth, 12).fill(lighter(stone, 0.45));
        for (int i = 0; i < 8; ++i) {
            const double x = 80 + i * 160;
            // The gate takes the place of the fifth banner, at x = 720. The continue at its end
            // skips the cloth and the star.
            if (i == 4) {
                litShape(b, block(x - 76, 268, 152, 170, 0), lighter(stone, 0.1));
                merlons(b, x - 76, 268, 152, 22, lighter(stone, 0.1));
                arch(b, x, 438, 96, 140, Colour(0x5a3a44));
                // The bars go from x - 40 to x + 38 and so stay inside the arch, which is 96 wide.
                for (int bar = 0; bar < 5; ++bar)
                    b.rectangle(x - 40 + bar * 18, 318, 6, 120).fill(Colour(0xa89aa0));
                continue;
            }
            hangingCloth(b, x, 360, 56, 62, i % 2 ? Colour(0x5a86c8) : Colour(0xc8604e));
            b.star(x, 386, 12).fill(Colour(0xf4d890));
        }
    });
}

void arenaGround(Brush& b)
{
    paintGround(b, {Floor::Sand, Colour(0xf6dcb0), Colour(0xe0b482), Colour(0x9a6c58), Colour(0xd8a878)}, 204);
    b.ellipse(640, 560, 460, 90).outline(Colour(0xc8986c, 0.6), 10);
    b.ellipse(640, 560, 410, 78).outline(Colour(0xc8986c, 0.45), 4);
}
// Leaves the nearest layer of the arena empty. The table below still names a painter for it, as
// for the other layers.
void arenaNear(Brush&) {}

// --- the city in the night when it was conquered ---

void fallenSky(Brush& b)
{
    strip(b, 0, 720,
        {{0, Colour(0x1c1638)}, {0.26, Colour(0x4a2450)}, {0.44, Colour(0xb0443c)}, {0.58, Colour(0xff9a4a)},
            {0.66, Colour(0xffd080)}});
    b.halo(820, 400, 520, Colour(0xff8a3a), 0.7);
    streaks(b, 211, 14, -60, 330, Colour(0x2a1a38, 0.55));
}

// Paints the far backdrop layer of the conquered city: its white castle, which is burning.
void fallenFar(Brush& b)
{
    const Colour stone{0x8a5a68}, roof{0x5a3a68};
    drawRepeating(b, [&] {
        b.halo(640, 250, 260, Colour(0xff9a3a), 0.6);
        for (const auto& [x, w, h, broken] : {std::tuple{500.0, 50.0, 230.0, false}, {580.0, 64.0, 300.0, false},
                 {680.0, 84.0, 250.0, true}, {780.0, 56.0, 260.0, false}, {860.0, 44.0, 170.0, true},
                 {80.0, 50.0, 160.0, false}, {1140.0, 60.0, 180.0, true}}) {
            if (!broken) {
                spire(b, x, 440, w, h, stone, roof);
                continue;
            }
            // The ragged top is made of shares of the height. For the tower at 680, which is 250
            // high, the left side ends at y 265, the highest point is at 225, and the right side
            // ends at 315.
            b.polygon({{x - w / 2, 440}, {x - w / 2, 440 - h * 0.7}, {x - w * 0.2, 440 - h * 0.86}, {x, 440 - h * 0.7},
                    {x + w * 0.3, 440 - h * 0.78}, {x + w / 2, 440 - h * 0.5}, {x + w / 2, 440}})
                .fillAcross({{0, lighter(stone, 0.2)}, {1, shaded(stone, 0.3)}});
            // The fire is set below the highest point of the ruin, at y 285 for the tower at 680,
            // and its size follows the width of the tower. The last argument comes from x, so it
            // differs from tower to tower.
            houseFire(b, x, 440 - h * 0.62, w, w * 1.3, int(x));
        }
        // The castle wall is painted after the towers and hides the feet of the five between 470
        // and 890. The towers at 80 and 1140 stand outside of it.
        masonry(b, 470, 340, 420, 440, stone, 212);
        for (const double x : {200.0, 340.0, 980.0, 1240.0}) { // houses of the lower town
            litShape(b, block(x - 46, 372, 92, 68, 0), stone);
            litShape(b, poly({{x - 58, 374}, {x, 312}, {x + 58, 374}}), roof);
            b.rectangle(x - 12, 392, 24, 26).fill(Colour(0xffc060));
        }
    });
    haze(b, 120, Colour(0xffa05a), 0.6);
}

// Paints the middle backdrop layer of the conquered city: a street with burning houses, a lamp that has gone out, and
// an overturned cart.
void fallenMiddle(Brush& b)
{
    drawRepeating(b, [&] {
        // Paints a house around its own ground point, with y 0 at the ground. side is 1 or -1 and
        // changes only the sign of the horizontal scale, so house(1100, 1.35, -1) gives a mirrored
        // house that still stands upright.
        const auto house = [&](double x, double s, double side) {
            b.drawTransformed(x, 438, side * s, s, 0, [&] {
                b.halo(0, -210, 180, Colour(0xff8a2a), 0.6);
                litShape(b, block(-90, -130, 180, 130, 0), Colour(0x9a6a60), 0.15);
                for (const double beam : {-84.0, -10.0, 64.0})
                    b.rectangle(beam, -130, 14, 130).fill(Colour(0x4a2c34));
                b.rectangle(-90, -74, 180, 10).fill(Colour(0x4a2c34));
                b.polygon({{-112, -124}, {-30, -226}, {-6, -200}, {14, -214}, {60, -176}, {112, -124}})
                    .fillAcross({{0, Colour(0x7a3a44)}, {1, Colour(0x3a2034)}});
                for (const double window : {-52.0, 28.0})
                    b.rectangle(window, -118, 34, 36).fill(Colour(0xffe08a));
                // The fires come last, so that they burn in front of the wall and the roof. The
                // third is small and sits in the left window, which goes from -52 to -18.
                houseFire(b, -16, -176, 130, 150, int(x)), houseFire(b, 62, -150, 70, 84, int(x) + 5),
                    houseFire(b, -36, -86, 34, 44, 3);
            });
        };
        house(150, 1.25, 1), house(1100, 1.35, -1);
        litShape(b, poly({{432, 438}, {440, 230}, {452, 230}, {460, 438}}), Colour(0x4a4464));
        lantern(b, 446, 230, 1.5, Colour(0x4a4464), false);
        // The wheels are above the body, because the cart lies upside down.
        b.drawTransformed(700, 436, 1, 1, -0.2, [&] {
            litShape(b, block(-70, -60, 140, 44, 4), Colour(0x7a4a3c));
            // The loop has no braces, so a comma joins the rim and the spokes into one statement.
            // With a semicolon there, the spokes would fall outside the loop.
            for (const double x : {-46.0, 50.0})
                b.ellipse(x, -70, 26, 26).outline(Colour(0x5a3430), 9),
                    b.move(x - 22, -70).line(x + 22, -70).move(x, -92).line(x, -48).outline(Colour(0x5a3430), 5);
        });
        for (int i = 0; i < 7; ++i)
            rock(b, 800 + i * 26, 434 - 6 * (i % 2), 36, 26, Colour(0x8a5e66), i, 0);
    });
    haze(b, 50, Colour(0xff9a50), 0.45);
}

void fallenGround(Brush& b)
{
    paintGround(b, {Floor::Cobbles, Colour(0xd8967a), Colour(0x94606a), Colour(0x40284c), Colour(0xff9a3a)}, 214);
}
void fallenNear(Brush& b)
{
    drawRepeating(b, [&] {
        // The posts reach far below the usual edge of the screen, because the camera can show more of the ground.
        for (const auto& [x, lean] : {Point{-20, 0.3}, {30, 0.7}, {1240, -0.4}})
            b.drawTransformed(x, 740, 1, 1, lean,
                [&] { b.polygon({{-14, 300}, {-12, -150}, {0, -166}, {10, -140}, {14, 300}}).fill(Colour(0x24162c)); });
    });
}

} // namespace

// The order in an entry is sky, far, middle, ground, near. All these painters have the same
// signature, so the compiler does not notice when two of them are swapped.
Backdrops homeBackdrops()
{
    static constexpr Backdrop all[] = {
        {"drill", {drillSky, drillFar, drillMiddle, drillGround, drillNear}},
        {"arena", {arenaSky, arenaFar, arenaMiddle, arenaGround, arenaNear}},
        {"fallen", {fallenSky, fallenFar, fallenMiddle, fallenGround, fallenNear}},
    };
    return all;
}

} // namespace standin
