/*
 * Each of the three functions turns a Body into a Figure: it sets the size and the head box, then
 * fills the list of parts, each with a lambda that paints it. One part per figure is made with
 * facePart, and its painter also gets a Mood, which changes the eyes and, for the worm and the
 * toad, the mouth. The body is tied to "hip" and the other parts to "body", so these names must
 * match. Feet stand near y = 0, heights are negative, and the heads point towards larger x.
 */
#include "standin/creatures/creature.h"

#include <cmath>

// Builds the figures of scorpions, worms and toads.

namespace standin {

namespace {

// Paints a leg or arm with several joints as one thick line with an outline.
void limb(Brush& b, std::initializer_list<Point> points, double width, Colour colour)
{
    // The first pass paints the whole limb in ink, 7 wider than the limb, and the second paints
    // the colour over it. This leaves a border of 3.5 on each side, without ink lines across the
    // joints. A width of 8 gives an ink line of 15.
    for (const bool ink : {true, false}) {
        bool first = true;
        for (const auto& [x, y] : points) {
            first ? b.move(x, y) : b.line(x, y);
            first = false;
        }
        b.outline(ink ? palette::ink : colour, ink ? width + 7 : width);
    }
}

} // namespace

// The painters capture the colour and the Body by value, because they are kept in the returned
// figure and must not refer to the parameter.
Figure scorpion(const Body& m)
{
    Figure f;
    f.walksUpright = false;
    f.height = 150;
    f.head = {-10, -104, 104, 104};
    const Colour k = m.colour;
    f.parts.push_back(part("tail", "body", {-44, -44}, {-128, -186, 190, 170}, [k, m](Brush& b) {
        constexpr Point joints[] = {{-58, -44}, {-84, -66}, {-98, -98}, {-90, -130}, {-64, -152}, {-32, -158}};
        // The bound must match the number of joints. The segments shrink towards the tip, from a
        // radius of 21 by 18 to 13 by 12, and each overlaps the one before it.
        for (int at = 0; at < 6; ++at)
            b.ellipse(joints[at].first, joints[at].second, 21 - at * 1.6, 18 - at * 1.2, at * 0.5)
                .shadeRounded(at % 2 ? lighter(k, 0.1) : k, 3.5, 6);
        b.move(-22, -168).curve(6, -172, 30, -152, 36, -116).curve(20, -138, -2, -146, -20, -146).close()
            .shadeRounded(m.accent, 3.5, 5);
        b.halo(34, -122, 16, m.accent, 0.8);
    }));
    for (int i = 0; i < 6; ++i) {
        // The integer division i / 2 gives two legs the same x, and i % 2 makes the second one the
        // far leg. The pairs start at x = -34, -8 and 18 and reach to -56, -14 and 28, so the
        // first two lean back and the last leans forward.
        const double x = -34 + i / 2 * 26, reach = x - 22 + i / 2 * 16;
        const bool far = i % 2;
        f.parts.push_back(part("leg" + std::to_string(i + 1), "body", {x, -36},
            {std::min(x, reach) - 16, -70, std::abs(reach - x) + 34, 78}, [=](Brush& b) {
                // The far foot ends at -6 instead of 0, a little higher in the picture, which
                // together with the darker colour makes it look further away.
                limb(b, {{x, -36}, {(x + reach) / 2 - 6, -58 + far * 8.0}, {reach, far ? -6.0 : 0.0}}, 8,
                    far ? darker(k, 0.35) : darker(k, 0.12));
            }));
    }
    f.parts.push_back(facePart("body", "hip", {0, -40}, {-72, -96, 156, 92}, [k, m](Brush& b, Mood mood) {
        b.ellipse(-14, -42, 54, 28).shadeRounded(k, 4, 9);
        for (int plate = 0; plate < 4; ++plate)
            b.move(-48 + plate * 20, -62 - 4 * std::sin(plate * 1.0))
                .curve(-42 + plate * 20, -48, -42 + plate * 20, -34, -48 + plate * 20, -22)
                .outline(darker(k, 0.45), 3.4);
        b.ellipse(42, -46, 34, 28).shadeRounded(lighter(k, 0.08), 4, 8);
        eye(b, 42, -56, 9, m.boss ? Colour(0xff5a3a) : yellowEye, mood);
        eye(b, 62, -54, 9, m.boss ? Colour(0xff5a3a) : yellowEye, mood, -1);
        b.polygon({{40, -36}, {68, -36}, {62, -26}, {46, -26}}).fill(Colour(0x5a1a26));
        teeth(b, 40, -37, 7, 4, 9);
    }));
    for (const bool far : {true, false})
        f.parts.push_back(part(far ? "armL" : "armR", "body", {52, -40}, {34, -128, 116, 124}, [k, far](Brush& b) {
            // The lift raises the far claw so that the near one does not hide it: the pincers sit
            // at y = -80 and -46. Both arms share one box, which has to be large enough for either
            // position.
            const double lift = far ? -34 : 0;
            const Colour shell = far ? darker(k, 0.3) : lighter(k, 0.1);
            limb(b, {{54, -36}, {84, -20 + lift}, {102, -40 + lift}}, 12, shell);
            b.drawTransformed(108, -46 + lift, far ? 0.8 : 1, [&] {
                b.move(-18, 6).curve(-24, -22, -4, -44, 24, -42).curve(10, -32, 4, -22, 6, -14)
                    .curve(16, -20, 28, -18, 34, -10).curve(24, 14, 0, 22, -18, 6).close().shadeRounded(shell, 3.5, 6);
            });
        }));
    return f;
}

Figure worm(const Body& m)
{
    Figure f;
    f.walksUpright = false;
    f.height = 118;
    f.head = {6, -130, 112, 112};
    const Colour k = m.colour;
    // Makes the painter for one segment of the worm, with two stubby feet, three bristles and an
    // optional spot. Everything scales with r. The bristles reach up to y - 1.4 * r, so a larger r
    // also needs a larger box for the part.
    const auto ring = [k, m](double x, double y, double r, bool spotted) {
        return [=](Brush& b) {
            for (const double side : {-0.4, 0.4})
                b.ellipse(x + side * r, y + r * 0.86, r * 0.22, r * 0.2).shadeRounded(darker(k, 0.3), 3);
            b.ellipse(x, y, r, r * 0.94).shadeRounded(k, 4, 9);
            b.move(x - r * 0.7, y - r * 0.66).line(x - r * 0.9, y - r * 1.24).move(x, y - r * 0.94).line(x, y - r * 1.4)
                .move(x + r * 0.7, y - r * 0.66).line(x + r * 0.9, y - r * 1.24).outline(palette::ink, 4);
            if (spotted)
                b.ellipse(x, y - r * 0.2, r * 0.36, r * 0.3).fill(m.accent.alpha(0.9));
        };
    };
    // This assignment replaces the whole list, so it must come before the head is added. The part
    // called "legL" is really the middle segment of the worm.
    f.parts = {part("tail", "body", {-50, -26}, {-120, -80, 70, 88}, ring(-86, -25, 25, true)),
        part("legL", "body", {-30, -30}, {-84, -96, 84, 104}, ring(-50, -30, 30, false)),
        part("body", "hip", {0, -34}, {-44, -106, 92, 114}, ring(-8, -34, 33, true))};
    f.parts.push_back(facePart("head", "body", {10, -50}, {-6, -152, 120, 150}, [k, m](Brush& b, Mood mood) {
        for (const double side : {-1.0, 1.0}) {
            b.move(46 + side * 12, -92).curve(46 + side * 18, -120, 46 + side * 30, -126, 46 + side * 38, -124)
                .outline(palette::ink, 5);
            b.ellipse(46 + side * 38, -124, 6, 6).shadeRounded(m.accent, 2.6);
        }
        b.ellipse(44, -62, 40, 37).shadeRounded(lighter(k, 0.1), 4, 9);
        // A shout raises the mouth's vertical radius from 10 to 14.8, moves the two rows of teeth
        // apart by 3.2 each, and lowers the drop of saliva by 8.
        const double wide = mood == Mood::Shout ? 8 : 0;
        // The last argument keeps the path, so that the next line can outline the same ellipse.
        b.ellipse(56, -42, 17, 10 + wide * 0.6).fill(Colour(0x5a1a26), true);
        b.outline(palette::ink, 3);
        teeth(b, 43, -50 - wide * 0.4, 6.5, 4, 8);
        teeth(b, 45, -34 + wide * 0.4, 6, 4, -6);
        eye(b, 36, -74, 11, m.boss ? Colour(0xff5a3a) : yellowEye, mood);
        eye(b, 66, -72, 11, m.boss ? Colour(0xff5a3a) : yellowEye, mood, -1);
        // Paints saliva that drips from the mouth.
        b.halo(58, -24, 12, m.accent, 0.9), b.ellipse(58, -20 + wide, 4, 7).fill(m.accent);
    }));
    return f;
}

Figure toad(const Body& m)
{
    Figure f;
    f.walksUpright = false;
    f.height = 116;
    f.head = {-34, -124, 118, 118};
    // Green is mixed in, so the toad's skin follows the Body's colour only in part. The warts use
    // the accent colour unchanged.
    const Colour k = mixed(m.colour, Colour(0x5a9a4a), 0.6);
    // Makes the painter for a hind leg, thigh first and foot over it. A tone of 0 leaves the skin
    // colour as it is, for the near leg, and 0.35 darkens the far one.
    const auto haunch = [k](double x, double tone) {
        return [=](Brush& b) {
            const Colour skin = tone > 0 ? darker(k, tone) : k;
            b.move(x - 24, -14).curve(x - 40, -60, x + 8, -70, x + 24, -36).curve(x + 30, -18, x + 10, -6, x - 24, -14)
                .close().shadeRounded(skin, 3.5, 7);
            b.move(x - 26, 0).curve(x - 22, -16, x + 20, -16, x + 34, 0).close().shadeRounded(lighter(skin, 0.12), 3);
        };
    };
    f.parts = {part("legBackFar", "body", {-20, -30}, {-60, -76, 90, 82}, haunch(-14, 0.35)),
        part("legFrontFar", "body", {40, -34}, {20, -48, 54, 54}, [k](Brush& b) {
            b.roundedRectangle(40, -40, 15, 36, 7).shadeRounded(darker(k, 0.35), 3);
            b.ellipse(50, -3, 17, 6).shadeRounded(darker(k, 0.3), 3);
        })};
    f.parts.push_back(facePart("body", "hip", {0, -46}, {-74, -128, 160, 122}, [k, m](Brush& b, Mood mood) {
        b.move(-66, -34).curve(-70, -84, -20, -108, 30, -102).curve(76, -96, 86, -50, 58, -22)
            .curve(20, -6, -50, -6, -66, -34).close().shadeRounded(k, 4, 10);
        // The toad's throat.
        b.move(8, -12).curve(46, -12, 74, -34, 72, -54).curve(40, -40, 8, -40, -10, -34)
            .curve(-10, -20, -4, -12, 8, -12).close().shadeRounded(Colour(0xe8e0a8), 3, 6);
        for (const auto& [x, y, r] :
            {std::tuple{-44.0, -66.0, 8.0}, {-20.0, -84.0, 10.0}, {-50.0, -44.0, 6.0}, {2.0, -72.0, 6.0}})
            b.ellipse(x, y, r, r * 0.85).shadeRounded(m.accent, 2.4, 3);
        // Only the control points of the lower lip move, so the corners of the mouth stay in
        // place. Moving them by 14 lowers the middle of the lip by 10.5, which widens the gap
        // there from 4.5 to 15.
        const double open = mood == Mood::Shout ? 14 : 0;
        b.move(10, -52).curve(34, -46 + open, 62, -46 + open, 78, -58).curve(60, -52, 32, -52, 10, -52).close()
            .fill(Colour(0x7a1f2a), true);
        b.outline(palette::ink, 4);
        for (const auto& [x, y] : {Point{22, -104}, {56, -100}}) {
            b.ellipse(x, y, 17, 16).shadeRounded(lighter(k, 0.1), 3.5, 5);
            // The eyes are at x = 22 and 56, so the test against 40 gives -1 to the front eye
            // only, as for the scorpion and the worm.
            eye(b, x + 2, y, 10, m.boss ? Colour(0xff5a3a) : yellowEye, mood, x > 40 ? -1 : 1);
        }
    }));
    f.parts.push_back(part("legBack", "body", {-34, -32}, {-76, -80, 96, 86}, haunch(-30, 0)));
    f.parts.push_back(part("legFront", "body", {28, -30}, {4, -44, 56, 50}, [k](Brush& b) {
        b.roundedRectangle(20, -36, 17, 34, 7).shadeRounded(k, 3);
        b.ellipse(32, -3, 19, 7).shadeRounded(lighter(k, 0.12), 3);
    }));
    return f;
}

} // namespace standin
