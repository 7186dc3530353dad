/*
 * Draws the guild war's camp pictures from shared parts: a tent, a log, a ground shadow and a
 * patch of worn grass, which the larger scenes place and scale. Scenes are built from back to
 * front around a ground line called foot, with heights subtracted from it because y grows
 * downwards. Paths gather in the brush until a fill or an outline uses them, so the order of calls
 * matters even where two statements look independent. warcampPictures lists the names and sizes,
 * and the request decides which phase is drawn and whether the campfire has tents.
 */
#include "standin/pictures.h"
#include "standin/controls/controls.h"
#include "standin/places/places.h"
#include "standin/signs/signs.h"
#include "standin/things/items.h"

#include <algorithm>
#include <cmath>

// Paints places behind the battlefield of the guild war: the training ground, the campfire of guilds that have lost,
// and the crier with the list of members.

namespace standin {

using namespace material;

namespace {

// Called before the thing that casts the shadow, so that the thing covers the middle of it. Inside
// a transformed block the numbers are in that block's units, and the shadow grows and shrinks with
// its owner.
void groundShadow(Brush& b, double x, double y, double reach, double high = 14)
{
    b.ellipse(x, y, reach, high).fill({0.04, 0.02, 0.1, 0.4});
}

// Paints trodden grass without a clear edge.
void troddenGround(Brush& b, double x, double y, double reach, double high)
{
    // The glow is round, so it is drawn as a circle and squeezed to high / reach, for example 66 /
    // 376 = 0.18 at the campfire. The colours then follow the flat shape and fade to nothing at
    // its rim. The reach must not be zero.
    b.drawTransformed(x, y, 1, high / reach, 0, [&] {
        b.ellipse(0, 0, reach, reach)
            .glow(0, 0, reach, {{0, Colour(0xd8a070, 0.5)}, {0.6, Colour(0x4a3050, 0.42)}, {1, Colour(0x2a2048, 0)}});
    });
}

// The origin is the middle of the tent's foot and the tip is 168 above it. The scale works from
// there, so a tent keeps its place on the ground at any size.
void tent(Brush& b, double x, double foot, double scale, Colour cloth, bool patched)
{
    b.drawTransformed(x, foot, scale, [&] {
        groundShadow(b, 6, 2, 132);
        solid(b, poly({{-122, 0}, {-8, -168}, {126, 0}}), cloth, 5, 10);
        // Darkens the side away from the light. It shares the ridge and the right corner with the
        // cloth, so moving those points means changing both shapes.
        b.polygon({{-8, -168}, {126, 0}, {44, 0}}).fill(Colour(0x1a1440, 0.26));
        // The opening gets brighter towards the ground, as if lit from within. Its path is kept
        // for the dark outline on the next line.
        b.polygon({{-8, -126}, {-44, 0}, {30, 0}}).fillDown({{0, Colour(0x2a2050)}, {1, Colour(0xe89050)}}, true);
        b.outline(palette::ink, 4);
        b.move(-122, 0).line(-8, -168).line(126, 0).outline(Colour(0xffe6a6), 3);
        // The first entry names its type and the second takes its type from it, so the first must
        // stay a tuple. The dashed line inside the patch's edge forms the stitches.
        if (patched) // a patch on an old tent
            for (const auto& [px, py, turn, colour] :
                {std::tuple{-72.0, -42.0, 0.3, 0xd8a04a}, {62.0, -36.0, -0.4, 0x8ab0f0}})
                b.drawTransformed(px, py, 1, 1, turn, [&, c = colour] {
                    b.roundedRectangle(-13, -12, 26, 24, 3).shadeRounded(Colour(c), 3, 3);
                    b.roundedRectangle(-10, -9, 20, 18, 2).dashed(palette::ink.alpha(0.7), 2, 4, 3);
                });
    });
}

// The point x, y is the middle of the log, and it turns about that point. The pale cut face is on
// the right end, at 105 - 8 = 97 from the middle for a length of 210.
void log(Brush& b, double x, double y, double length, double turn)
{
    b.drawTransformed(x, y, 1, 1, turn, [&] {
        solid(b, block(-length / 2, -15, length, 30, 13), wood, 4, 7);
        b.ellipse(length / 2 - 8, 0, 10, 14).shadeRounded(Colour(0xd8a468), 3.4, 3);
        b.ellipse(length / 2 - 8, 0, 4, 6).outline(Colour(0x8a5a34), 2.2);
    });
}

// Paints the campfire for guilds that have lost the war: two logs, a kettle and, with `tents`, a patched tent. The
// people are separate pictures, which the screen's layout adds. The picture is 760 x 420.
void hearth(Brush& b, const Box& box, bool tents)
{
    // With the listed height of 420 the ground line is at 350. The fire, the kettle and its frame
    // are placed from x and foot, while the tents and the two logs have fixed x positions.
    const double foot = box.height - 70, x = 380;
    // Tents come first and stand more than 120 above the ground line, so they appear behind the
    // fire. The plain one is smaller, which sets it further back.
    if (tents) {
        tent(b, 150, foot - 122, 1.0, Colour(0x4a78d0), true);
        tent(b, 634, foot - 128, 0.82, Colour(0x5a6cb8), false);
    }
    b.drawTransformed(x, foot - 90, 1, 0.64, 0, [&] { b.halo(0, 0, 250, Colour(0xffb050), 0.75); });
    troddenGround(b, x, foot + 2, 376, 66);
    log(b, 180, foot - 26, 210, -0.06);
    log(b, 584, foot - 24, 200, 0.05);
    // The posts lean inwards, from 74 beside the centre at the ground to 58 at the top. The bar
    // crosses them just below their upper ends and, being drawn later, lies in front.
    for (const double side : {-1.0, 1.0})
        stroke(b, [=](Brush& p) { p.move(x + side * 74, foot + 6).line(x + side * 58, foot - 108); }, darkWood, 8, 4);
    stroke(b, [=](Brush& p) { p.move(x - 74, foot - 104).line(x + 74, foot - 104); }, wood, 8, 4);
    // A short hook bridges the gap from the bar to the kettle's rim at foot - 84. It comes before
    // the kettle, whose edge covers its lower end.
    b.move(x, foot - 102).line(x, foot - 84).outline(palette::ink, 5);
    solid(b, [=](Brush& p) {
        p.move(x - 34, foot - 84).line(x + 34, foot - 84)
            .curve(x + 42, foot - 52, x + 20, foot - 42, x, foot - 42)
            .curve(x - 20, foot - 42, x - 42, foot - 52, x - 34, foot - 84).close();
    }, Colour(0x5a566c), 4.4, 6);
    // The surface of the food is centred on the rim and slightly wider than the straight top of
    // the kettle, so it hides that edge and makes the vessel look round.
    b.ellipse(x, foot - 84, 35, 8).fill(Colour(0xd88a3a), true);
    b.outline(palette::ink, 3.6);
    for (const double turn : {-0.25, 0.25})
        b.drawTransformed(x, foot + 2, 1, 1, turn, [&] { solid(b, block(-44, -8, 88, 16, 7), wood, 4, 4); });
    // The two low flames are drawn first and the tall middle one last, in front of them. The
    // kettle's bottom is at foot - 42, so the fire burns just under it.
    for (const auto& [offset, size] : {std::pair{-20.0, 30.0}, {21.0, 28.0}, {0.0, 42.0}})
        flame(b, x + offset, foot - 2, size);
    for (int steam = 0; steam < 3; ++steam)
        b.move(x - 18 + steam * 18, foot - 98)
            .curve(x - 30 + steam * 18, foot - 116, x - 6 + steam * 18, foot - 126, x - 18 + steam * 18, foot - 146)
            .outline({1, 1, 1, 0.35}, 5);
    // A blade that lies on the ground.
    b.drawTransformed(278, foot + 20, 1, 1, 1.3,
        [&] { b.drawTransformed(-40, -40, 0.8, [&] { emblem(b, "blade"); }); });
}

// Paints a straw figure in the colours of an enemy guild. It is damaged from the training.
void strawFoe(Brush& b, double x, double foot, double scale, Colour cloth)
{
    // Units in here start at the figure's foot, with negative y upwards. The parts go from the
    // pole to the hands, body, head and helmet, and later ones hide the joints of earlier ones.
    b.drawTransformed(x, foot, scale, [&] {
        groundShadow(b, 4, 0, 58, 11);
        stroke(b, [](Brush& p) { p.move(0, 0).line(0, -150).move(-66, -112).line(66, -112); }, wood, 11, 4);
        // Multiplying x by the side mirrors one shape. The straw starts at 56 and the arm ends at
        // 66, so the bundle covers the arm's tip.
        for (const double side : {-1.0, 1.0})
            solid(b,
                poly({{side * 56, -122}, {side * 84, -128}, {side * 92, -112}, {side * 84, -98}, {side * 56, -102}}),
                Colour(0xe8c060), 3.6, 4);
        solid(b, [](Brush& p) {
            p.move(-34, -128).curve(-44, -80, -36, -50, -28, -42).line(28, -42).curve(36, -50, 44, -80, 34, -128)
                .close();
        }, cloth, 4.4, 8);
        // The straws start 8 apart and end 10 apart, which spreads them like a skirt. The loop
        // just collects lines in one path. That path is then outlined twice, dark at 7.5 and
        // yellow at 4, and the first outline must keep it for the second.
        for (int straw = 0; straw < 7; ++straw)
            b.move(-24 + straw * 8, -44).line(-30 + straw * 10, -22);
        b.outline(palette::ink, 7.5, true);
        b.outline(Colour(0xf0d070), 4);
        b.move(-34, -96).line(34, -76).outline(Colour(0xf0d070), 6); // a cut with straw sticking out
        solid(b, disc(0, -158, 36, 34), Colour(0xdcb888), 4.4, 7);
        // The crossed eyes are not outlined here. Their lines stay in the brush and are drawn
        // together with the mouth by the outline after it, so nothing that uses up the path may
        // come between the two.
        for (const double side : {-1.0, 1.0})
            b.move(side * 14 - 6, -170).line(side * 14 + 6, -158).move(side * 14 + 6, -170).line(side * 14 - 6, -158);
        b.move(-14, -142).line(-5, -147).line(4, -142).line(14, -147).outline(palette::ink, 4);
        solid(b, [](Brush& p) { p.move(-40, -174).curve(-34, -208, 34, -208, 40, -174).close(); }, Colour(0x9a96ac), 4.2, 6);
    });
}

// Paints the training ground, which is shown when the guild has no opponent in the guild war: straw figures, a
// whetstone, and a row of weapons. The picture is 900 x 400.
void drill(Brush& b, const Box& box)
{
    const double foot = box.height - 40;
    // The light and the tent are the backdrop and must come before the ground and the figures.
    b.drawTransformed(450, foot - 130, 1, 0.52, 0, [&] { b.halo(0, 0, 320, Colour(0xffd08a), 0.55); });
    tent(b, 462, foot - 92, 0.96, Colour(0x4a78d0), false);
    troddenGround(b, 450, foot + 2, 446, 48);
    strawFoe(b, 222, foot - 16, 1.08, Colour(0xc8483c));
    strawFoe(b, 86, foot - 62, 0.86, Colour(0xd87a3a));
    b.drawTransformed(640, foot + 4, 1, [&] { // the whetstone
        groundShadow(b, 10, 2, 92, 12);
        for (const double side : {-1.0, 1.0})
            stroke(b, [=](Brush& p) { p.move(side * 58, 0).line(side * 26, -64); }, wood, 11, 4);
        // The wheel covers the upper ends of the legs, which meet it at a height of 64. Hub and
        // crank follow, as they sit in front of the stone.
        solid(b, disc(0, -70, 50, 50), Colour(0xa8a2b8), 5, 8);
        b.ellipse(0, -70, 34, 34).outline(Colour(0x7a7490), 3);
        metal(b, disc(0, -70, 11, 11), gold, 4);
        stroke(b, [](Brush& p) { p.move(0, -70).line(26, -48).line(40, -48); }, steel, 7, 3);
        // The glow sits at height 122, just above the top of the wheel at 70 + 50 = 120, where a
        // blade would touch it.
        b.halo(-6, -122, 46, Colour(0xffc050), 0.95);
        for (int spark = 0; spark < 9; ++spark) {
            // The angles run from -2.5 to -2.5 + 8 * 0.24 = -0.58. Negative angles point upwards
            // here, so the sparks fan out above the wheel. They begin 16 from the centre, and the
            // random value sets how far they fly.
            const double a = -2.5 + spark * 0.24, r = 40 + stableRandom(spark) * 44;
            b.move(-6 + std::cos(a) * 16, -122 + std::sin(a) * 16).line(-6 + std::cos(a) * r, -122 + std::sin(a) * r)
                .outline(Colour(0xffe08a), 3);
        }
    });
    stroke(b, [=](Brush& p) {
        p.move(752, foot - 10).line(752, foot - 126).move(872, foot - 10).line(872, foot - 126)
            .move(738, foot - 106).line(886, foot - 106);
    }, darkWood, 10, 4);
    // Drawn after the rack, so the weapons lean in front of it. The middle one of the three is a
    // shield.
    for (int i = 0; i < 3; ++i)
        b.drawTransformed(742 + i * 32, foot - 122, 0.78, 1.02, 0, [&] { emblem(b, i == 1 ? "shield" : "blade"); });
}

// Paints the guild's crier, who reminds members to sign up: an owl with a cap, a bag and a list. The picture is 300 x
// 330.
void crier(Brush& b, const Box& box)
{
    // At the listed size this gives x = 156 and foot = 286. The owl's parts are measured from
    // these two values, so changing one moves the whole figure.
    const double x = box.width / 2 + 6, foot = box.height - 44;
    const Colour feathers(0xa8784c), light(0xf2dcb0), cap(0x3f6fd0);
    b.halo(x, foot - 120, 146, Colour(0xffd08a), 0.6);
    // The rod on which the owl sits.
    stroke(b, [=](Brush& p) { p.move(x - 132, foot + 8).line(x + 130, foot + 8); }, gold, 15, 4.4);
    // The rod runs from x - 132 to x + 130, so its middle is x - 1. The knobs are placed from
    // there and cover both ends evenly.
    for (const double side : {-1.0, 1.0})
        b.ellipse(x - 1 + side * 134, foot + 8, 13, 13).shadeRounded(gold, 4, 4);
    const Path tail = [=](Brush& p) {
        p.move(x - 30, foot - 10).line(x - 46, foot + 40).line(x - 22, foot + 32).line(x - 12, foot + 42)
            .line(x + 10, foot - 10).close();
    };
    // The tail is painted between rod and body: it hangs in front of the rod, and the body hides
    // its top.
    solid(b, tail, shaded(feathers, 0.2), 4, 5);
    b.move(x - 70, foot - 60).curve(x - 84, foot - 150, x - 50, foot - 190, x, foot - 190)
        .curve(x + 50, foot - 190, x + 84, foot - 150, x + 70, foot - 60)
        .curve(x + 58, foot + 6, x - 58, foot + 6, x - 70, foot - 60).close().shadeRounded(feathers, 5, 10);
    b.ellipse(x + 6, foot - 52, 44, 50).fill(light);
    // Even rows have four feathers and odd rows three. The odd ones are shifted by 10, half the
    // step of 20, so they sit in the gaps of the row above.
    for (int row = 0; row < 4; ++row)
        for (int i = 0; i < 4 - row % 2; ++i) {
            const double left = x - 24 + i * 20 + row % 2 * 10, top = foot - 84 + row * 20;
            b.move(left, top).curve(left + 4, top + 10, left + 12, top + 10, left + 16, top)
                .outline(Colour(0xb88a5a), 3);
        }
    for (const double side : {-1.0, 1.0}) { // ears and eyes; one eye winks
        solid(b, poly({{x + side * 34, foot - 178}, {x + side * 74, foot - 206}, {x + side * 68, foot - 152}}),
            feathers, 4.4, 5);
        b.ellipse(x + side * 32, foot - 136, 36, 36).shadeRounded(light, 4, 5);
        // The left eye is open and the right one is just an arc. The inner ellipses go from large
        // to small, and the white spot comes last so that the pupil cannot hide it.
        if (side < 0) {
            b.ellipse(x - 29, foot - 136, 22, 22).fill(Colour(0xffb52e), true);
            b.outline(palette::ink, 3.6);
            b.ellipse(x - 25, foot - 136, 12, 13).fill(palette::ink);
            b.ellipse(x - 30, foot - 142, 5, 5).fill(white);
        } else
            b.move(x + 14, foot - 132).curve(x + 24, foot - 148, x + 40, foot - 148, x + 50, foot - 132)
                .outline(palette::ink, 5.5);
    }
    // The pale discs around the eyes overlap in the middle, since each reaches 4 past the centre.
    // The beak must follow them to cover that seam.
    solid(b, poly({{x - 11, foot - 126}, {x + 11, foot - 126}, {x, foot - 98}}), Colour(0xf0a030), 3.8, 4);
    for (const double toe : {-36.0, -24.0, -12.0, 14.0, 26.0, 38.0})
        b.ellipse(x + toe, foot + 4, 7, 10).shadeRounded(Colour(0xf0a030), 3, 3);
    // The cap.
    solid(b, [=](Brush& p) {
        p.move(x - 44, foot - 176).curve(x - 40, foot - 216, x + 44, foot - 218, x + 46, foot - 176)
            .curve(x + 20, foot - 188, x - 20, foot - 188, x - 44, foot - 176).close();
    }, cap, 4.6, 7);
    b.move(x - 46, foot - 174).curve(x - 20, foot - 188, x + 20, foot - 188, x + 48, foot - 174)
        .outline(palette::ink, 12);
    // The same curve as before with half the width, so the gold band keeps a dark edge of about 3
    // on both sides. If one curve changes, the other has to follow.
    b.move(x - 46, foot - 174).curve(x - 20, foot - 188, x + 20, foot - 188, x + 48, foot - 174).outline(gold, 6.5);
    solid(b, [=](Brush& p) {
        p.move(x + 20, foot - 206).curve(x + 34, foot - 250, x + 74, foot - 258, x + 92, foot - 238)
            .curve(x + 74, foot - 222, x + 52, foot - 206, x + 34, foot - 194).close();
    }, Colour(0xf0f0ff), 4, 5);
    b.star(x, foot - 196, 13).shadeRounded(gold, 3, 3);
    // The bag.
    b.move(x - 62, foot - 108).curve(x - 20, foot - 70, x + 26, foot - 52, x + 62, foot - 44)
        .outline(palette::ink, 11, true);
    // Draws over the path that the wider dark stroke kept, which gives the strap its edge.
    b.outline(leather, 6);
    solid(b, block(x + 36, foot - 56, 56, 44, 9), leather, 4.2, 6);
    solid(b, [=](Brush& p) {
        p.move(x + 34, foot - 58).line(x + 94, foot - 58).line(x + 88, foot - 34).line(x + 64, foot - 26)
            .line(x + 40, foot - 34).close();
    }, lighter(leather, 0.15), 3.8, 4);
    metal(b, disc(x + 64, foot - 32, 6, 6), gold, 3);
    b.drawTransformed(x - 84, foot - 66, 1, 1, -0.1, [&] { // the list of members
        solid(b, block(-46, -56, 76, 104, 5), paper, 4.2, 6);
        // The paper runs from -56 to 48 and the rolls cover -62 to -48 and 44 to 58, so both ends
        // look wound up.
        for (const double y : {-62.0, 44.0})
            solid(b, block(-52, y, 88, 14, 7), lighter(paper, 0.25), 3.8, 4);
        for (int line = 0; line < 4; ++line) {
            b.move(-16, -34 + line * 20).line(20 - line % 2 * 8, -34 + line * 20).outline(Colour(0x8a6a4a), 4);
            b.move(-36, -36 + line * 20).line(-31, -30 + line * 20).line(-23, -42 + line * 20)
                .outline(Colour(0x3f9a3a), 4.5);
        }
    });
    // The wing comes last because it has to lie over the edge of the list, as if the owl were
    // holding it.
    solid(b, [=](Brush& p) {
        p.move(x - 62, foot - 112).curve(x - 96, foot - 96, x - 104, foot - 60, x - 90, foot - 40)
            .curve(x - 66, foot - 44, x - 48, foot - 70, x - 62, foot - 112).close();
    }, shaded(feathers, 0.12), 4.4, 6);
}

// Paints the sign for one of the six phases of the guild war.
void phaseSign(Brush& b, const Box& box, int phase)
{
    const double m = box.width / 2;
    // The clamp protects the colour lookup, while the switch reads the phase as it was given. A
    // phase of 7 takes the sixth colour and, through the default case, the crown of phase 6.
    constexpr std::uint32_t glass[] = {0x3f7fd0, 0x4f9a5a, 0x8a6a4a, 0x5a5ac0, 0xc0503a, 0xc8902e};
    medal(b, m, m, m - 6, Colour(glass[std::clamp(phase, 1, 6) - 1]));
    // At the listed size m is 65 and the clip radius 50.7. The clip grows with the box, but the
    // motifs use fixed distances from the centre, so another size needs new distances.
    b.ellipse(m, m, m * 0.78, m * 0.78).drawClipped([&] {
        switch (phase) {
        case 1: // a guild plants its banner
            stroke(b, [=](Brush& p) { p.move(m - 22, m + 60).line(m - 22, m - 42); }, wood, 7, 3.6);
            b.move(m - 18, m - 38).curve(m + 6, m - 48, m + 18, m - 26, m + 44, m - 36).line(m + 32, m - 14)
                .line(m + 42, m + 6).curve(m + 18, m + 14, m + 4, m - 4, m - 18, m + 6).close()
                .shadeRounded(Colour(0xf0f4ff), 4, 5);
            b.star(m + 8, m - 16, 13).fill(Colour(0x3f7fd0));
            // The hill follows the pole and hides the place where the pole enters the ground.
            b.ellipse(m - 22, m + 48, 60, 18).shadeRounded(Colour(0x7ab060), 4, 5);
            break;
        case 2: // the fighters are chosen
            // The shift of 45 is 50 * 0.9, so the item's point (50, 50) falls on the centre of the
            // medal. The blades and the crown use the same rule, but the crown sits 2 higher.
            b.drawTransformed(m - 45, m - 42, 0.9, [&] { paintItem(b, "helmet", 3); });
            break;
        // The tent is 168 * 0.44 = 74 high. With its foot 36 below the centre its tip is 38 above
        // it, so it is nearly centred.
        case 3: tent(b, m, m + 36, 0.44, Colour(0xf0f4ff), false); break;
        case 4: // three lines on a map
            b.drawTransformed(m, m, 1, 1, -0.08, [&] {
                solid(b, block(-44, -36, 88, 72, 5), paper, 4, 5);
                for (const double y : {-20.0, 0.0, 20.0}) {
                    b.move(-30, y).curve(-10, y - 6, 4, y + 6, 18, y).dashed(Colour(0xa83a1a), 4, 7, 5);
                    b.polygon({{16, y - 8}, {32, y}, {16, y + 8}}).fill(Colour(0xa83a1a));
                    b.ellipse(-32, y, 6, 6).shadeRounded(Colour(0x3f7fd0), 2.6, 2);
                }
            });
            break;
        case 5: b.drawTransformed(m - 45, m - 45, 0.9, [&] { emblem(b, "blades"); }); break;
        default: b.drawTransformed(m - 42, m - 44, 0.84, [&] { paintItem(b, "crown", 1); }); break;
        }
    });
}

// Paints the road that connects the signs for the phases of the guild war. It leads from the camp's gate to the hill.
// The picture is 900 x 120.
void phaseRoad(Brush& b, const Box& box)
{
    const double y = box.height / 2;
    // Builds the winding path again for each stroke, so the three strokes below follow exactly the
    // same line.
    const auto road = [&]() -> Brush& {
        b.move(12, y);
        for (int bend = 0; bend < 6; ++bend) {
            const double left = bend * 152, side = y + (bend % 2 ? -26 : 26);
            // Both control points lie on one side of the middle line, and the side changes with
            // every bend. A bend ends at left + 164, which is the next left + 12. The last would
            // end at 924 and is held at 888, leaving the same margin of 12 as at the start.
            b.curve(left + 50, side, left + 88, side, std::min(box.width - 12, left + 164), y);
        }
        return b;
    };
    // The strokes get narrower: a dark edge, then the surface, then the dashes. In another order
    // the wide ones would cover the rest.
    road().outline(Colour(0x14102c, 0.7), 26);
    road().outline(Colour(0x5c5a8a), 17);
    road().dashed(Colour(0xffe6a6, 0.6), 3.4, 13, 13);
}

// Paints the light behind the sign of the guild war's current phase.
void phaseLight(Brush& b, const Box& box)
{
    const double m = box.width / 2;
    b.halo(m, m, m, Colour(0xffc050), 1);
    // The ring covers radius 54 to 60. The medal in phaseSign has a radius of 65 - 6 = 59, so when
    // both are centred at their listed sizes the ring follows its rim.
    b.ellipse(m, m, 57, 57).outline(Colour(0xffe27a), 6);
}

} // namespace

PicturePainters warcampPictures()
{
    // One function serves the six phase entries, because the phase comes from the request and not
    // from the table row. It captures nothing, so it can be part of a constant table.
    constexpr auto sign = [](Brush& b, const Box& box, const PictureRequest& request) { phaseSign(b, box, request.number); };
    // The campfire entry looks at the requested name: if it contains "shared", the tents are left
    // out. Drill, crier, road and light need nothing from the request.
    static constexpr PicturePainter all[] = {
        {"ui/union/hearth", 760, 420, [](Brush& b, const Box& box, const PictureRequest& request) { hearth(b, box, !request.nameContains("shared")); }},
        {"ui/union/drill", 900, 400, painterFrom<drill>},
        {"ui/union/crier", 300, 330, painterFrom<crier>},
        {"ui/union/stage-road", 900, 120, painterFrom<phaseRoad>},
        {"ui/union/stage-on", 190, 190, painterFrom<phaseLight>},
        {"ui/union/1.", 130, 130, sign},
        {"ui/union/2.", 130, 130, sign},
        {"ui/union/3.", 130, 130, sign},
        {"ui/union/4.", 130, 130, sign},
        {"ui/union/5.", 130, 130, sign},
        {"ui/union/6.", 130, 130, sign},
    };
    return all;
}

} // namespace standin
