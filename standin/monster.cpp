/*
 * Turns a role's facts into a Figure. monsterFigure picks one of twelve builds from words in the
 * name, or from the id when none match, fills a Body with colours and flags, and passes it to that
 * build's function. The build returns parts tied to a parent by name, with a joint, an area and
 * drawing closures that run later on a Brush, so the closures hold copies of Body and colours, not
 * references. The part with the face gets two drawings from one lambda, the second with shut eyes.
 * Up is negative y, with the feet near 0.
 */
#include "standin/figure.h"

#include <cmath>

// A dozen builds, told apart by colour, size and what they wear.

namespace standin {

namespace {

// The looks a build draws with. monsterFigure fills it by position, so swapping colour and accent
// here would still compile and would exchange the two on the finished monsters.
struct Body {
    Colour colour, accent;
    bool boss = false;
    // Runs from 0 to 5 and is read through remainders: the wolf wears its band at 1 and 4, where
    // extra % 3 is 1, while the boar's band and the skeleton's helmet come with odd values. The
    // other builds ignore it.
    int extra = 0; // spikes, bands, markings
};

constexpr Colour bone{0xf0ead6}, yellowEye{0xffe14d};

// Sizes are shares of radius, so one eye serves the spider's smallest at 4 and the dragon's at 11.
// With radius 8 the eyeball is 8 by 8.8, and the pupil sits 2 to the right of the centre, 2.56 by
// 6.24.
void eye(Brush& b, double x, double y, double radius, Colour colour, bool shut)
{
    // A shut eye is a bent stroke with its point on the right. The return keeps the open eye from
    // being painted over it.
    if (shut) {
        b.move(x - radius, y - radius * 0.6).line(x + radius, y).line(x - radius, y + radius * 0.6).outline(palette::ink, 3);
        return;
    }
    // The true keeps the path after filling, so that the outline on the next line follows the same
    // ellipse.
    b.ellipse(x, y, radius, radius * 1.1).fill(colour, true);
    b.outline(palette::ink, 2.2);
    b.ellipse(x + radius * 0.25, y, radius * 0.32, radius * 0.78).fill(palette::ink);
    b.ellipse(x - radius * 0.25, y - radius * 0.4, radius * 0.22, radius * 0.25).fill({1, 1, 1});
}

// The shape is sketched round 0, 0, which lands on x, y, with its base at 8 and its middle point
// at -32. At size 0.8 and y -122, as on the wolf, it reaches from -147.6 to -115.6. A head's area
// has to leave room for this even on monsters that aren't bosses, since the box is the same for
// both.
void crown(Brush& b, double x, double y, double size)
{
    b.within(x, y, size, [&] {
        b.polygon({{-26, -24}, {-12, -10}, {0, -32}, {12, -10}, {26, -24}, {20, 8}, {-20, 8}}).shade(Colour(0xf0c23a), 3);
        b.ellipse(0, -6, 5, 6).shade(Colour(0xe0483c), 2);
    });
}

using Draw = std::function<void(Brush&)>;
// Takes the values in the member order of FigurePart. A part without a hurt drawing carries an
// empty std::function, which throws if it is called, so users of the part must test it first.
FigurePart part(std::string name, std::string parent, Point joint, Box area, Draw draw, Draw hurt = {})
{
    return {std::move(name), std::move(parent), joint, area, std::move(draw), std::move(hurt)};
}

// All monsters look to the right, like people. The sketches of four-legged ones look to the
// left and are turned round.
Draw turned(Draw draw)
{
    // Mirrors the sketch alone: what is drawn at x 58 appears at -58. Joints and areas are given
    // in the mirrored, right-looking space already. The wolf's tail, for one, is sketched from 48
    // to 122 but has an area from -124 to -40. The closure owns the drawing it wraps, because it
    // is called long after this function has returned.
    return [draw = std::move(draw)](Brush& b) { b.within(0, 0, -1, 1, 0, [&] { draw(b); }); };
}

// The leg stands on y 0 and turns round a joint 6 below its top. For x -28, width 20 and height 48
// the joint is at -28, -42 and the area runs from -48 to -4 across and from -54 to 4 down, which
// leaves a margin round the leg and the paw. The paw sticks out further to the right, the way the
// animal looks.
FigurePart leg(std::string name, double x, double width, double height, Colour colour)
{
    return part(std::move(name), "body", {x, -height + 6}, {x - width, -height - 6, width * 2.2, height + 10}, [=](Brush& b) {
        b.rounded(x - width / 2, -height, width, height, width * 0.4).shade(colour);
        b.rounded(x - width * 0.55, -12, width * 1.35, 12, 6).shade(lighter(colour, 0.25));
    });
}

// The parts go from back to front: tail, the two far legs darkened by 0.35, body, near legs and,
// added last, the head. The tail, body and head are sketched facing left and pass through
// turned(); leg() draws in the final direction and must not.
Figure wolf(const Body& m)
{
    Figure f;
    f.walksUpright = false;
    f.height = 142;
    f.head = {22, -152, 122, 122};
    const Colour k = m.colour;
    f.parts = {
        part("tail", "body", {-58, -70}, {-124, -140, 84, 90}, turned([k](Brush& b) {
            b.move(58, -60).curve(110, -70, 122, -118, 100, -130).curve(98, -96, 70, -92, 48, -84).close().shade(lighter(k, 0.1));
        })),
        leg("legBackFar", -52, 19, 46, darker(k, 0.35)), leg("legFrontFar", 30, 19, 46, darker(k, 0.35)),
        part("body", "hip", {0, -60}, {-84, -128, 160, 112}, turned([k, m](Brush& b) {
            b.move(-60, -70).curve(-40, -112, 40, -104, 66, -78).curve(82, -50, 60, -30, 40, -34).curve(0, -22, -40, -30, -56, -44).close().shade(k, 3.5);
            // Four tufts along the back, with tips at -122, -118, -114 and -110, so they sink
            // towards the rump. The decimal points matter: inside braces, a plain int sum with i
            // would be a narrowing error where a double is wanted.
            for (int i = 0; i < 4; ++i)
                b.polygon({{-34.0 + i * 18, -96.0 - i % 2 * 5}, {-24.0 + i * 18, -122.0 + i * 4}, {-14.0 + i * 18, -94}}).shade(darker(k, 0.2), 2.5);
            if (m.extra % 3 == 1)
                b.rounded(-14, -96, 40, 58, 10).shade(m.accent, 3);
        })),
        leg("legBack", -28, 20, 48, k), leg("legFront", 50, 20, 48, k),
    };
    // Builds the drawing for one state of the eyes. It is called twice at the end, so whatever is
    // changed in here stays the same in both pictures apart from the eye.
    const auto head = [k, m](bool shut) {
        return turned([k, m, shut](Brush& b) {
            // This ear comes before the skull, which covers its foot. The other one is drawn after
            // the skull and lies in front.
            b.polygon({{-70, -100}, {-66, -138}, {-44, -112}}).shade(k);
            b.move(-40, -108).curve(-70, -120, -96, -104, -102, -82).line(-132, -66).curve(-134, -54, -112, -50, -96, -52).curve(-70, -42, -40, -50, -34, -70).close();
            b.shade(lighter(k, 0.06), 3.5);
            b.polygon({{-56, -106}, {-42, -142}, {-30, -106}}).shade(k);
            b.ellipse(-129, -64, 6, 5).fill(palette::ink);
            eye(b, -88, -82, 8, m.boss ? Colour(0xff5a3a) : yellowEye, shut);
            b.move(-98, -94).line(-80, -90).outline(palette::ink, 4.5);
            b.move(-126, -56).line(-96, -56).outline(palette::ink, 3);
            b.polygon({{-118, -56}, {-114, -45}, {-110, -56}}).polygon({{-106, -56}, {-103, -47}, {-100, -56}}).fill({1, 1, 1});
            if (m.boss)
                crown(b, -56, -122, 0.8);
        });
    };
    f.parts.push_back(part("head", "body", {44, -80}, {20, -160, 122, 124}, head(false), head(true)));
    return f;
}

// Unlike the wolf, the boar is sketched looking right, so its drawings go into part() as they are,
// and their coordinates can be compared with the areas directly.
Figure boar(const Body& m)
{
    Figure f;
    f.walksUpright = false;
    f.height = 130;
    f.head = {26, -130, 112, 112};
    const Colour k = m.colour;
    f.parts = {
        leg("legBackFar", -48, 22, 40, darker(k, 0.35)), leg("legFrontFar", 28, 22, 40, darker(k, 0.35)),
        part("body", "hip", {0, -60}, {-92, -140, 168, 122}, [k, m](Brush& b) {
            b.move(-82, -56).curve(-86, -116, -10, -132, 50, -108).curve(78, -80, 60, -28, 20, -26).curve(-40, -18, -78, -26, -82, -56).close().shade(k, 3.5);
            // The sine lifts the bristles along the arch of the back. The first has its foot at
            // -108 and its tip at -136, the fourth at about -115.8 and -141.8, and the sixth is
            // nearly down again at -109.1 and -136.8.
            for (int i = 0; i < 6; ++i)
                b.polygon({{-62.0 + i * 19, -108 - 8 * std::sin(i * 0.6)}, {-58.0 + i * 19, -136 - 6 * std::sin(i * 0.6)}, {-44.0 + i * 19, -108 - 8 * std::sin(i * 0.6)}}).shade(darker(k, 0.35), 2.5);
            if (m.extra % 2)
                b.rounded(-30, -112, 38, 76, 10).shade(m.accent, 3);
        }),
        leg("legBack", -26, 24, 42, k), leg("legFront", 44, 24, 42, k),
    };
    const auto head = [k, m](bool shut) {
        return [k, m, shut](Brush& b) {
            b.polygon({{44, -104}, {40, -132}, {66, -112}}).shade(darker(k, 0.15));
            b.move(34, -96).curve(60, -118, 96, -106, 104, -78).line(124, -66).line(122, -40).curve(90, -26, 50, -28, 36, -52).close().shade(lighter(k, 0.08), 3.5);
            b.ellipse(118, -54, 10, 14).shade(Colour(0xe89a8a), 3);
            b.ellipse(116, -58, 2.5, 4).ellipse(121, -52, 2.5, 4).fill(palette::ink);
            b.move(86, -44).curve(92, -52, 104, -62, 100, -84).curve(112, -70, 112, -50, 98, -38).close().shade(bone, 2.5);
            eye(b, 78, -84, 8, m.boss ? Colour(0xff5a3a) : yellowEye, shut);
            b.move(66, -98).line(88, -90).outline(palette::ink, 5);
            if (m.boss)
                crown(b, 56, -116, 0.8);
        };
    };
    f.parts.push_back(part("head", "body", {40, -72}, {26, -148, 108, 128}, head(false), head(true)));
    return f;
}

// There is no part called head here: the face is drawn within "body", which therefore carries the
// shut-eyed drawing. Legs and abdomen are added before it and hang on it by name, so a parent may
// come later in the list than its children.
Figure spider(const Body& m)
{
    Figure f;
    f.walksUpright = false;
    f.height = 120;
    f.head = {-14, -104, 104, 104};
    const Colour k = m.colour;
    for (int i = 0; i < 8; ++i) {
        // i / 2 is a whole division, so two legs share one step and differ in side. For i = 5, at
        // is 2, side is 1, x is 26.8 and reach is 86, so the foot is at 112.8. The area starts at
        // the smaller of x and x + reach, because reach is negative on the left.
        const double side = i % 2 ? 1 : -1, at = i / 2, x = 10 + at * 14 * side * 0.6, reach = side * (62 + at * 12);
        f.parts.push_back(part("leg" + std::to_string(i + 1), "body", {x, -50}, {std::min(x, x + reach) - 10, -118, std::abs(reach) + 20, 124}, [=](Brush& b) {
            // Lays the path anew for both strokes. The 6.5 wide colour over the 12 wide ink leaves
            // an ink edge of 2.75 on either side. Capturing by reference is fine for this inner
            // lambda, since it is used up before the drawing ends.
            const auto line = [&]() -> Brush& { return b.move(x, -48).curve(x + reach * 0.3, -104 + at * 6, x + reach * 0.6, -108 + at * 8, x + reach, -2); };
            line().outline(palette::ink, 12);
            line().outline(i < 4 ? darker(k, 0.3) : k, 6.5);
        }));
    }
    f.parts.push_back(part("tail", "body", {-16, -52}, {-104, -124, 104, 104}, [k, m](Brush& b) {
        b.ellipse(-50, -68, 46, 42).shade(k, 3.5);
        for (int i = 0; i < 3; ++i)
            b.ellipse(-66 + i * 18, -84 + i * 6, 8, 6).fill(m.accent);
    }));
    const auto head = [k, m](bool shut) {
        return [k, m, shut](Brush& b) {
            b.ellipse(24, -52, 38, 31).shade(lighter(k, 0.08), 3.5);
            // The first entry spells out its type, from which the type of the whole list is
            // deduced; the bare braces after it could not supply one. The values are x, y and
            // radius.
            for (const auto& [x, y, r] : {std::array{26.0, -60.0, 7.0}, {44, -62, 8}, {36, -74, 5}, {52, -74, 4}})
                eye(b, x, y, r, m.boss ? Colour(0xff5a3a) : Colour(0xff9a9a), shut);
            for (const double x : {34.0, 50.0})
                b.move(x - 5, -34).curve(x - 4, -20, x + 2, -14, x + 6, -12).curve(x + 8, -22, x + 6, -30, x + 5, -35).close().shade(bone, 2.5);
            if (m.boss)
                crown(b, 24, -82, 0.8);
        };
    };
    f.parts.push_back(part("body", "hip", {10, -50}, {-20, -124, 90, 116}, head(false), head(true)));
    return f;
}

// The weapon hangs on "armR" and precedes it in the list, so the hand lies over the grip. Names
// tie the two together, and renaming the arm means changing the weapon's parent too.
Figure skeletonWarrior(const Body& m)
{
    Figure f;
    f.height = 166;
    f.head = {-46, -176, 94, 94};
    const auto boneLeg = [](std::string name, double x) {
        return part(std::move(name), "hip", {x, -40}, {x - 14, -46, 34, 50}, [x](Brush& b) {
            b.rounded(x - 5, -42, 10, 40, 5).shade(bone);
            b.rounded(x - 7, -9, 20, 9, 4).shade(bone);
        });
    };
    f.parts = {
        part("weapon", "armR", {44, -56}, {0, -170, 110, 160}, [m](Brush& b) {
            // The sword is sketched upright round the same point as the part's joint, 44, -56,
            // close to the hand at 40, -56. Moving one of these without the others would pull the
            // grip out of the hand when the part turns.
            b.within(44, -56, 1, 1, 0.35, [&] {
                b.polygon({{-8, 6}, {-9, -66}, {0, -84}, {9, -66}, {8, 6}}).shade(Colour(0xb9c6d6));
                b.rounded(-18, 4, 36, 8, 4).shade(m.accent);
                b.rounded(-5, 12, 10, 18, 4).shade(Colour(0x6b4028));
            });
        }),
        boneLeg("legL", -14), boneLeg("legR", 14),
        part("body", "hip", {0, -44}, {-36, -100, 72, 70}, [m](Brush& b) {
            b.rounded(-5, -92, 10, 54, 4).shade(bone);
            // Ribs get shorter downwards but stay centred: the left edge moves in by 3 while the
            // width drops by 6, from 54 to 48 and 42.
            for (int i = 0; i < 3; ++i)
                b.rounded(-27 + i * 3, -88 + i * 13, 54 - i * 6, 9, 4).shade(bone, 2.5);
            b.polygon({{-22, -50}, {22, -50}, {26, -30}, {8, -36}, {0, -26}, {-10, -36}, {-24, -30}}).shade(m.colour);
        }),
        part("armR", "body", {28, -82}, {18, -92, 42, 52}, [](Brush& b) {
            b.rounded(24, -86, 10, 32, 4).shade(bone);
            b.ellipse(40, -56, 9, 9).shade(bone);
        }),
        part("armL", "body", {-28, -82}, {-76, -94, 56, 76}, [m](Brush& b) {
            b.rounded(-34, -86, 10, 36, 4).shade(bone);
            b.ellipse(-46, -56, 25, 29).shade(m.colour, 3.5);
            b.ellipse(-46, -56, 9, 10).shade(Colour(0xb9c3d2));
        }),
    };
    const auto head = [m](bool shut) {
        return [m, shut](Brush& b) {
            b.ellipse(2, -128, 38, 34).shade(bone, 3.5);
            b.rounded(-16, -106, 40, 18, 6).shade(bone, 3);
            // The loop just adds four strokes to one path. The outline after it draws them
            // together.
            for (int i = 0; i < 4; ++i)
                b.move(-8 + i * 8, -104).line(-8 + i * 8, -92);
            b.outline(palette::ink, 2);
            for (const double x : {-10.0, 18.0}) {
                b.ellipse(x, -128, 10, 11).fill(palette::ink);
                // The sockets are dark in both states. Shutting the eyes means leaving out the
                // glow, as a skull has no lids to draw.
                if (!shut)
                    b.halo(x + 1, -127, 9, m.boss ? Colour(0xff6a4a) : Colour(0x7dffe0));
            }
            b.polygon({{5, -119}, {0, -109}, {10, -109}}).fill(palette::ink);
            if (m.extra % 2)
                b.move(-38, -130).curve(-38, -176, 42, -176, 42, -130).curve(24, -142, -20, -142, -38, -130).close().shade(Colour(0x8d8f9c), 3.5);
            if (m.boss)
                crown(b, 2, -160, 1);
        };
    };
    f.parts.push_back(part("head", "body", {2, -94}, {-46, -206, 96, 122}, head(false), head(true)));
    return f;
}

// One build for two looks. ghost changes the silhouette and the paleness of the inner shape, while
// arms, face and joints are shared, so both silhouettes have to fill about the same space.
Figure elemental(const Body& m, bool ghost)
{
    Figure f;
    f.height = 180;
    f.flies = true;
    f.head = {-60, -172, 124, 124};
    const Colour k = m.colour;
    f.parts = {part("body", "hip", {0, -60}, {-110, -200, 220, 210}, [k, ghost](Brush& b) {
        b.halo(0, -84, 104, k, 0.4);
        // Both branches end with a closed path and no paint. The shade call after them colours
        // whichever was laid. The ghost's straight lines give it a ragged hem, the other branch
        // rises to a point at -184.
        if (ghost) {
            b.move(-46, -20).curve(-60, -120, -46, -164, 2, -166).curve(52, -164, 62, -120, 48, -20).line(34, -34).line(20, -12).line(4, -32).line(-12, -12).line(-28, -34).close();
        } else {
            b.move(-6, -6).curve(-70, -30, -66, -90, -50, -110).curve(-52, -86, -36, -90, -30, -120).curve(-26, -150, -6, -160, 6, -184).curve(10, -150, 30, -150, 32, -116);
            b.curve(44, -120, 46, -134, 46, -140).curve(74, -90, 60, -24, -6, -6).close();
        }
        b.shade(k, 3.5);
        b.move(0, -22).curve(-40, -36, -40, -76, -24, -94).curve(-14, -80, -10, -110, 4, -130).curve(10, -100, 26, -104, 32, -80).curve(38, -50, 24, -28, 0, -22).close();
        b.fill(lighter(k, ghost ? 0.3 : 0.6));
    })};
    // Multiplying by side mirrors the points, but an area is held by its left edge and can't be
    // mirrored that way. The right arm covers 36 to 96, so the left one covers -96 to -36 and
    // starts at -96.
    for (const double side : {-1.0, 1.0})
        f.parts.push_back(part(side < 0 ? "armL" : "armR", "body", {side * 44, -86}, {side < 0 ? -96.0 : 36.0, -110, 60, 60}, [k, side](Brush& b) {
            b.move(side * 42, -94).curve(side * 66, -104, side * 88, -90, side * 86, -66).curve(side * 72, -58, side * 52, -66, side * 44, -74).close().shade(lighter(k, 0.15), 3);
        }));
    // This part has no head shape of its own. It puts eyes and a mouth on the body's upper half,
    // and its area is tall enough for a boss's crown.
    const auto face = [m](bool shut) {
        return [m, shut](Brush& b) {
            for (const double side : {-1.0, 1.0}) {
                if (shut)
                    b.move(4 + side * 8, -82).line(4 + side * 24, -76).outline(palette::ink, 4);
                else
                    b.polygon({{4 + side * 6, -78}, {4 + side * 25, -90}, {4 + side * 22, -69}}).fill(palette::ink);
            }
            b.move(-10, -54).line(-2, -47).line(4, -54).line(10, -47).line(18, -54).outline(palette::ink, 4);
            if (m.boss)
                crown(b, 4, -118, 0.9);
        };
    };
    f.parts.push_back(part("head", "body", {4, -70}, {-36, -156, 80, 122}, face(false), face(true)));
    return f;
}

// Both legs hang on the hip and both arms on the body, so the arms follow the trunk while the legs
// do not. The accent colours the core in the chest, the cracks in the arms and, paler, the eyes.
Figure golem(const Body& m)
{
    Figure f;
    f.height = 190;
    f.head = {-60, -196, 124, 124};
    const Colour k = m.colour;
    const auto rockLeg = [k](std::string name, double x) {
        return part(std::move(name), "hip", {x, -44}, {x - 28, -52, 58, 56}, [k, x](Brush& b) {
            b.polygon({{x - 20, -50}, {x + 18, -50}, {x + 24, -2}, {x - 24, -2}}).shade(darker(k, 0.25), 3.5);
        });
    };
    // s is -1 or 1 and mirrors the x of the points. The area is chosen apart, from 42 to 118 or
    // from -118 to -42.
    const auto rockArm = [k, m](std::string name, double s) {
        return part(std::move(name), "body", {s * 58, -124}, {s < 0 ? -118.0 : 42.0, -150, 76, 122}, [=](Brush& b) {
            b.polygon({{s * 50, -140}, {s * 84, -134}, {s * 88, -98}, {s * 62, -92}}).shade(k, 3.5);
            b.polygon({{s * 62, -96}, {s * 92, -98}, {s * 110, -54}, {s * 96, -34}, {s * 66, -40}}).shade(lighter(k, 0.08), 3.5);
            b.move(s * 74, -84).line(s * 84, -66).line(s * 78, -52).outline(m.accent, 4);
        });
    };
    f.parts = {rockLeg("legL", -28), rockLeg("legR", 28), part("body", "hip", {0, -50}, {-78, -160, 156, 122}, [k, m](Brush& b) {
                   b.polygon({{-62, -144}, {-20, -156}, {40, -152}, {70, -128}, {48, -50}, {0, -40}, {-48, -50}, {-72, -112}}).shade(k, 4);
                   b.polygon({{-20, -156}, {40, -152}, {14, -120}}).fill({1, 1, 1, 0.16});
                   b.ellipse(2, -96, 17, 19).shade(m.accent, 3.5);
                   b.halo(2, -96, 30, lighter(m.accent, 0.5), 0.6);
                   for (int i = 0; i < 3; ++i)
                       b.ellipse(-50 + i * 38, -142 - i % 2 * 8, 12, 7).fill(Colour(0x6f9a5b));
               }),
        rockArm("armL", -1), rockArm("armR", 1)};
    const auto head = [k, m](bool shut) {
        return [k, m, shut](Brush& b) {
            b.polygon({{-28, -186}, {22, -190}, {38, -160}, {26, -136}, {-24, -134}, {-36, -158}}).shade(lighter(k, 0.1), 3.5);
            for (const double x : {-10.0, 18.0}) {
                // A shut eye keeps the top edge and shrinks from 12 to 4 high, and the light
                // inside is left out since it would be taller than the slit.
                b.rounded(x - 8, -168, 16, shut ? 4 : 12, 3).fill(palette::ink);
                if (!shut)
                    b.rounded(x - 5, -165, 10, 6, 2).fill(lighter(m.accent, 0.4));
            }
            b.rounded(-12, -148, 34, 6, 2).fill(palette::ink);
            if (m.boss)
                crown(b, 0, -194, 1);
        };
    };
    f.parts.push_back(part("head", "body", {0, -142}, {-44, -236, 90, 110}, head(false), head(true)));
    return f;
}

// Stem and leaves keep a fixed green, whatever the role. The role's colour goes to the petals and
// the accent to the middle of the flower.
Figure plant(const Body& m)
{
    Figure f;
    f.height = 170;
    f.head = {-52, -172, 116, 116};
    const Colour k = m.colour, leaf{0x5a9a3f};
    f.parts = {part("body", "hip", {0, -20}, {-90, -110, 180, 116}, [leaf](Brush& b) {
        // The same curve is stroked twice, 22 wide in ink and then 15 wide in green, which leaves
        // a 3.5 edge. If one curve is changed, the other must follow or the edge slips.
        b.move(-8, -6).curve(-26, -40, 14, -60, 0, -100).outline(palette::ink, 22);
        b.move(-8, -6).curve(-26, -40, 14, -60, 0, -100).outline(leaf, 15);
        for (const double s : {-1.0, 1.0})
            b.move(0, -10).curve(s * 30, -50, s * 70, -46, s * 84, -14).curve(s * 60, -4, s * 30, 2, 0, -10).close().shade(leaf, 3.5);
    })};
    for (const double s : {-1.0, 1.0})
        f.parts.push_back(part(s < 0 ? "armL" : "armR", "body", {0, -64}, {s < 0 ? -92.0 : -6.0, -112, 98, 62}, [s, leaf](Brush& b) {
            b.move(0, -62).curve(s * 30, -60, s * 40, -96, s * 62, -92).outline(palette::ink, 12);
            b.move(0, -62).curve(s * 30, -60, s * 40, -96, s * 62, -92).outline(leaf, 7);
            b.move(s * 56, -100).curve(s * 80, -110, s * 92, -90, s * 84, -72).curve(s * 70, -78, s * 60, -84, s * 56, -100).close().shade(lighter(leaf, 0.15), 3);
        }));
    const auto head = [k, m](bool shut) {
        return [k, m, shut](Brush& b) {
            // Nine petals, 40 degrees apart, are turned round the flower's centre. They reach from
            // 22 to 66 units out, and the disc drawn next hides their inner ends. As nine is odd,
            // the last and the first petal are neighbours with the same colour.
            for (int i = 0; i < 9; ++i)
                b.within(4, -122, 1, 1, i * M_PI * 2 / 9, [&] { b.ellipse(0, -44, 15, 22).shade(i % 2 ? lighter(k, 0.2) : k, 3); });
            b.ellipse(4, -122, 35, 33).shade(m.accent, 3.5);
            for (const double x : {-6.0, 20.0})
                eye(b, x, -130, 7, yellowEye, shut);
            b.move(-14, -114).curve(-4, -94, 16, -94, 26, -116).curve(12, -108, 0, -108, -14, -114).close().fill(Colour(0x5a1a26), true);
            b.outline(palette::ink, 3);
            for (int i = 0; i < 4; ++i)
                b.polygon({{-8.0 + i * 8, -112}, {-4.0 + i * 8, -104}, {0.0 + i * 8, -111}}).fill({1, 1, 1});
            if (m.boss)
                crown(b, 4, -176, 0.9);
        };
    };
    f.parts.push_back(part("head", "body", {0, -96}, {-70, -220, 148, 172}, head(false), head(true)));
    return f;
}

// Like the spider, the bat is all face: "body" holds the eyes and the shut-eyed drawing. The wings
// come first, so they lie behind it.
Figure bat(const Body& m)
{
    Figure f;
    f.height = 170;
    f.flies = true;
    f.head = {-48, -166, 104, 104};
    const Colour k = m.colour;
    for (const double s : {-1.0, 1.0})
        f.parts.push_back(part(s < 0 ? "wingL" : "wingR", "body", {s * 24, -108}, {s < 0 ? -142.0 : 14.0, -180, 128, 130}, [s, k](Brush& b) {
            b.move(s * 22, -112).curve(s * 50, -170, s * 100, -176, s * 136, -144).curve(s * 118, -130, s * 118, -110, s * 124, -92).curve(s * 100, -100, s * 92, -84, s * 90, -66);
            b.curve(s * 70, -84, s * 52, -78, s * 44, -62).curve(s * 36, -84, s * 28, -90, s * 22, -90).close().shade(darker(k, 0.15), 3.5);
            // The second move starts a new stroke within the same path, so one outline call draws
            // both wing bones.
            b.move(s * 24, -110).curve(s * 60, -140, s * 100, -150, s * 132, -142).move(s * 30, -108).line(s * 90, -70).outline(darker(k, 0.6), 3);
        }));
    const auto head = [k, m](bool shut) {
        return [k, m, shut](Brush& b) {
            for (const double s : {-1.0, 1.0})
                b.polygon({{4 + s * 10, -132}, {4 + s * 36, -168}, {4 + s * 34, -120}}).shade(k);
            b.ellipse(4, -104, 36, 38).shade(lighter(k, 0.05), 3.5);
            b.ellipse(4, -88, 22, 20).fill(lighter(k, 0.4));
            for (const double x : {-8.0, 18.0})
                eye(b, x, -114, 9, m.boss ? Colour(0xff5a3a) : yellowEye, shut);
            b.move(-6, -92).curve(0, -86, 10, -86, 16, -92).outline(palette::ink, 3);
            for (const double x : {-1.0, 11.0})
                b.polygon({{x - 3, -90}, {x, -80}, {x + 3, -90}}).fill({1, 1, 1});
            if (m.boss)
                crown(b, 4, -140, 0.8);
        };
    };
    f.parts.push_back(part("body", "hip", {0, -100}, {-42, -186, 92, 126}, head(false), head(true)));
    return f;
}

// demon adds wings behind everything else, swaps the ears for horns and gives the eyes the boss
// colour. The remaining parts are common to both, so a change to the limbs or the club reaches
// trolls and demons alike.
Figure troll(const Body& m, bool demon)
{
    Figure f;
    f.height = 186;
    f.head = {-56, -190, 124, 124};
    const Colour k = m.colour;
    // Draws an arm or a leg from top to low with a fist or foot at the end. The joint lies 10
    // below the top: a leg from -46 to 0 swings round -36, an arm from -122 to -46 round -112.
    const auto limb = [k](std::string name, std::string parent, double x, double top, double width, double low) {
        return part(std::move(name), std::move(parent), {x, top + 10}, {x - width * 0.8, top - 6, width * 1.8, low - top + 12}, [=](Brush& b) {
            b.rounded(x - width / 2, top, width, low - top, width * 0.45).shade(darker(k, 0.08), 3.5);
            b.ellipse(x + 2, low - 6, width * 0.62, 12).shade(k, 3);
        });
    };
    if (demon)
        for (const double s : {-1.0, 1.0})
            f.parts.push_back(part(s < 0 ? "wingL" : "wingR", "body", {s * 20, -120}, {s < 0 ? -140.0 : 8.0, -196, 132, 140}, [s, m](Brush& b) {
                b.move(s * 16, -124).curve(s * 50, -180, s * 100, -192, s * 132, -178).curve(s * 116, -150, s * 120, -130, s * 128, -110).curve(s * 100, -116, s * 90, -96, s * 88, -74);
                b.curve(s * 64, -90, s * 44, -86, s * 20, -84).close().shade(darker(m.accent, 0.2), 3.5);
            }));
    f.parts.push_back(part("weapon", "armR", {62, -50}, {16, -190, 130, 180}, [m](Brush& b) {
        // The club is sketched round its grip, which is the part's joint and lies near the right
        // fist at 60, -52. The 0.3 leans it.
        b.within(62, -50, 1, 1, 0.3, [&] {
            b.rounded(-6, -40, 12, 76, 5).shade(Colour(0x7a4a2a));
            b.move(-14, -36).curve(-28, -90, -16, -120, 2, -120).curve(22, -120, 30, -90, 14, -36).close().shade(Colour(0x9a6a40), 3.5);
            // A spike's tip is its x times 1.7, so spikes lean away from the middle of the club on
            // both sides: -20 goes to -34 and 22 to 37.4, while the one at 4 moves just to 6.8 and
            // stands almost upright.
            for (const auto& [x, y] : {Point{-20, -84}, {22, -96}, {4, -118}, {18, -66}})
                b.polygon({{x - 6, y + 5}, {x * 1.7, y - 8}, {x + 6, y + 7}}).shade(bone, 2.5);
        });
    }));
    f.parts.push_back(limb("legL", "hip", -22, -46, 30, 0));
    f.parts.push_back(limb("legR", "hip", 22, -46, 30, 0));
    f.parts.push_back(part("body", "hip", {0, -46}, {-64, -142, 128, 116}, [k, m](Brush& b) {
        b.move(-46, -126).curve(-66, -90, -58, -44, -36, -34).line(36, -34).curve(58, -44, 66, -90, 46, -126).curve(20, -140, -20, -140, -46, -126).close().shade(k, 4);
        b.ellipse(2, -74, 32, 32).fill(lighter(k, 0.28));
        b.polygon({{-44, -48}, {44, -48}, {40, -22}, {14, -30}, {0, -16}, {-16, -30}, {-40, -22}}).shade(m.accent, 3.5);
        b.rounded(-46, -56, 92, 12, 5).shade(Colour(0x7a4a2a), 3);
    }));
    f.parts.push_back(limb("armL", "body", -58, -122, 28, -46));
    f.parts.push_back(limb("armR", "body", 58, -122, 28, -46));
    const auto head = [k, m, demon](bool shut) {
        return [k, m, demon, shut](Brush& b) {
            for (const double s : {-1.0, 1.0}) {
                if (demon)
                    b.move(4 + s * 20, -172).curve(4 + s * 48, -182, 4 + s * 52, -204, 4 + s * 38, -220).curve(4 + s * 40, -198, 4 + s * 24, -190, 4 + s * 8, -182).close().shade(Colour(0x4a3a44), 3);
                else
                    b.polygon({{4 + s * 36, -156}, {4 + s * 66, -166}, {4 + s * 42, -138}}).shade(k);
            }
            b.move(-38, -146).curve(-42, -188, 48, -190, 48, -148).curve(52, -120, 28, -112, 4, -112).curve(-20, -112, -38, -120, -38, -146).close().shade(lighter(k, 0.06), 4);
            for (const double x : {-10.0, 22.0})
                eye(b, x, -152, 8, m.boss || demon ? Colour(0xffb03a) : yellowEye, shut);
            b.move(-24, -168).line(-2, -162).move(16, -162).line(36, -168).outline(palette::ink, 5.5);
            b.ellipse(8, -140, 9, 7).shade(darker(k, 0.1), 2.5);
            b.move(-14, -126).curve(0, -120, 16, -120, 30, -127).outline(palette::ink, 3.5);
            for (const double x : {-8.0, 24.0})
                b.polygon({{x - 5, -124}, {x, -139}, {x + 5, -124}}).shade(bone, 2.2);
            if (m.boss)
                crown(b, 4, -186, 1);
        };
    };
    f.parts.push_back(part("head", "body", {2, -120}, {-66, -230, 142, 126}, head(false), head(true)));
    return f;
}

// The far wing comes first, then tail, legs and body, and the near wing goes over the body. The
// sketches look left and are turned. A boss shows in the eye colour here and wears no crown.
Figure dragon(const Body& m)
{
    Figure f;
    f.walksUpright = false;
    f.height = 300;
    f.head = {44, -318, 168, 168};
    const Colour k = m.colour, wing = m.accent;
    // x is measured in the left-looking sketch, hence the minus signs in joint and area. With x 10
    // the joint is at -10 and the area runs from -200 to 4.
    const auto wingPart = [wing](std::string name, double x, double tone) {
        return part(std::move(name), "body", {-x, -146}, {-x - 190, -310, 204, 192}, turned([=](Brush& b) {
            b.within(x, -150, 1, [&] {
                b.move(0, 0).curve(30, -90, 90, -150, 170, -150).curve(150, -120, 160, -90, 176, -70).curve(140, -70, 130, -50, 132, -24).curve(100, -34, 80, -10, 78, 16).curve(50, 0, 20, 10, 0, 20).close();
                // The sign of tone picks the direction: -0.3 darkens the far wing by 0.3, and 0.05
                // lightens the near one a little.
                b.shade(tone > 0 ? lighter(wing, tone) : darker(wing, -tone), 4);
                for (const auto& [tx, ty] : {Point{168, -148}, {172, -72}, {130, -26}})
                    b.move(6, 4).curve(50, -60, 86, -50, tx, ty).outline({0.15, 0.05, 0.15, 0.6}, 4);
            });
        }));
    };
    f.parts = {
        wingPart("wingL", 10, -0.3),
        part("tail", "body", {-60, -40}, {-222, -60, 180, 72}, turned([k](Brush& b) {
            b.move(70, -50).curve(150, -30, 190, -10, 214, -40).curve(190, 10, 120, 16, 50, -10).close().shade(k, 4);
        })),
        part("legBack", "hip", {-56, -40}, {-84, -58, 56, 62}, turned([k](Brush& b) { b.rounded(38, -52, 40, 52, 14).shade(darker(k, 0.3), 4); })),
        part("legFront", "hip", {30, -40}, {4, -58, 56, 62}, turned([k](Brush& b) { b.rounded(-48, -52, 40, 52, 14).shade(darker(k, 0.3), 4); })),
        part("body", "hip", {0, -80}, {-114, -194, 200, 188}, turned([k](Brush& b) {
            b.move(-60, -150).curve(-20, -190, 70, -170, 96, -96).curve(110, -40, 70, -20, 30, -18).curve(-30, -10, -70, -30, -76, -80).close().shade(k, 4);
            b.move(-70, -120).curve(-30, -110, -10, -50, 0, -18).curve(-40, -14, -76, -40, -78, -84).close().fill(Colour(0xf2cf8a), true);
            b.outline(palette::ink, 3);
        })),
        wingPart("wingR", 34, 0.05),
    };
    const auto head = [k, m](bool shut) {
        return turned([k, m, shut](Brush& b) {
            b.move(-20, -160).curve(-40, -240, -80, -250, -110, -240).line(-120, -180).curve(-100, -170, -86, -150, -74, -110).close().shade(k, 4);
            // Neck spikes are drawn before the head, so the skull covers the feet of those nearest
            // to it.
            for (int i = 0; i < 4; ++i)
                b.polygon({{-74.0 + i * 17, -238.0 + i * 22}, {-48.0 + i * 16, -256.0 + i * 22}, {-54.0 + i * 14, -222.0 + i * 22}}).shade(Colour(0xffcf6b), 3);
            for (int q = 0; q < 2; ++q)
                b.move(-92 + q * 20, -262).curve(-80 + q * 20, -300, -50 + q * 20, -312, -36 + q * 22, -304).curve(-56 + q * 20, -290, -64 + q * 20, -270, -66 + q * 20, -252).close().shade(Colour(0xf5e6c4), 3.5);
            b.move(-60, -250).curve(-100, -290, -140, -262, -150, -236).curve(-190, -232, -206, -214, -198, -198).curve(-170, -190, -150, -190, -140, -192).curve(-100, -160, -60, -180, -52, -210).close();
            b.shade(lighter(k, 0.08), 4);
            b.move(-196, -202).curve(-160, -204, -140, -206, -118, -214).outline(palette::ink, 3.5);
            // The comma joins fill and outline into one statement, which keeps the outline inside
            // the brace-less loop. With a semicolon it would run once, after the last tooth.
            for (int i = 0; i < 4; ++i)
                b.polygon({{-186.0 + i * 16, -203}, {-181.0 + i * 16, -190}, {-176.0 + i * 16, -204}}).fill({1, 1, 1}, true), b.outline(palette::ink, 1.5);
            eye(b, -118, -236, 11, m.boss ? Colour(0xff8a3a) : yellowEye, shut);
            b.move(-136, -254).line(-104, -246).outline(palette::ink, 7);
            b.ellipse(-186, -218, 4, 3).fill(palette::ink);
        });
    };
    f.parts.push_back(part("head", "body", {50, -150}, {10, -322, 200, 222}, head(false), head(true)));
    return f;
}

// Looks for the words as byte sequences anywhere in the name. In UTF-8 a match can't begin in the
// middle of a character. An empty name matches none of the words used here, but an empty word
// would match every name.
bool says(std::string_view name, std::initializer_list<std::string_view> words)
{
    for (const std::string_view word : words)
        if (name.find(word) != name.npos)
            return true;
    return false;
}

// The first list with a match wins, so the order of the tests decides for names with several
// words. 亡灵 is a skeleton, 3, because 亡 is asked before 灵, and 火焰魔像 is an elemental, 5, before the
// golem's list is reached.
int buildOf(const RoleFacts& role)
{
    const std::string_view name = role.name;
    if (says(name, {"狼", "犬", "豹", "虎", "狐"}))
        return 0;
    if (says(name, {"猪", "牛", "熊", "象", "犀"}))
        return 1;
    if (says(name, {"蛛", "蝎", "虫", "蟹"}))
        return 2;
    if (says(name, {"骷髅", "骨", "亡"}))
        return 3;
    if (says(name, {"幽", "鬼", "魂", "灵"}))
        return 4;
    if (says(name, {"元素", "火焰", "烈焰", "水", "风"}))
        return 5;
    // Has to stay ahead of the test for 魔 alone, since 魔像 contains that character and would
    // otherwise become a demon.
    if (says(name, {"石", "岩", "巨像", "傀儡", "魔像"}))
        return 6;
    if (says(name, {"树", "花", "藤", "菇", "草"}))
        return 7;
    if (says(name, {"蝠", "鸟", "鹰", "鸦"}))
        return 8;
    if (says(name, {"恶魔", "魔"}))
        return 10;
    if (says(name, {"龙"}))
        return 11;
    // Broad words such as 怪 come last, so that a more telling word in the same name decides first.
    if (says(name, {"巨人", "食人", "蛮", "怪"}))
        return 9;
    // The bound 11 leaves out build 11, so a dragon needs 龙 in its name and doesn't turn up by
    // chance.
    return static_cast<int>(trait(role.id, "build", 11));
}

} // namespace

// Chooses the build first, because some builds replace the colour taken from the common table. The
// traits are asked for with the role's id and a separate word for each feature.
Figure monsterFigure(const RoleFacts& role)
{
    constexpr std::uint32_t colours[] = {0x7d8aa6, 0xa8744a, 0x6f9a5b, 0xb05a4a, 0x8a6ab0, 0x5a90b0, 0xc0a060, 0x6a6a80, 0x4f8a80, 0xb0607a};
    constexpr std::uint32_t accents[] = {0xd8572a, 0x3fa0d8, 0xe9c15a, 0x9a5ad8, 0x58b04e, 0xc0453f};
    constexpr std::uint32_t fires[] = {0xff7a2c, 0x4aa8ff, 0x9a6aff, 0x5ad88a, 0xffc23a};
    const int build = buildOf(role);
    // The numbers 10 and 6 repeat the lengths of the tables by hand. If a table gets shorter, its
    // number must go down as well, or the index could run past the end.
    Body body{Colour(colours[trait(role.id, "colour", 10)]), Colour(accents[trait(role.id, "accent", 6)]), role.boss, static_cast<int>(trait(role.id, "extra", 6))};
    // Elementals of both kinds glow, so they take a bright colour instead of the muted one. The
    // accent stays as it was.
    if (build == 4 || build == 5)
        body.colour = Colour(fires[trait(role.id, "fire", 5)]);
    if (build == 11)
        body.colour = Colour(std::array{0xc8402fu, 0x3f8a5au, 0x3a6ac0u, 0x6a4a8au, 0xc0903au}[trait(role.id, "scales", 5)]);
    if (build == 10)
        body.colour = Colour(std::array{0xb0392fu, 0x7a3a6au, 0x5a4a8au}[trait(role.id, "demon", 3)]);
    Figure figure;
    switch (build) {
    case 0: figure = wolf(body); break;
    case 1: figure = boar(body); break;
    case 2: figure = spider(body); break;
    case 3: figure = skeletonWarrior(body); break;
    case 4: figure = elemental(body, true); break;
    case 5: figure = elemental(body, false); break;
    case 6: figure = golem(body); break;
    case 7: figure = plant(body); break;
    case 8: figure = bat(body); break;
    case 9: figure = troll(body, false); break;
    case 10: figure = troll(body, true); break;
    // Takes build 11 and anything unexpected, so the figure is filled in whatever number arrives.
    default: figure = dragon(body); break;
    }
    // Set after the switch, as the assignments there replace the whole figure. With size steps 0
    // to 4 the second factor runs from 0.95 to 1.05, which gives 0.9025 to 0.9975 for common
    // monsters and 1.1875 to 1.3125 for bosses. Even the smallest boss is larger than the largest
    // of the others.
    figure.scale = (role.boss ? 1.25 : 0.95) * (0.95 + 0.025 * trait(role.id, "size", 5));
    return figure;
}

} // namespace standin
