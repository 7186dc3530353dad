/*
 * Draws the pictures of a night fair from vector shapes and hands them out as a table of names,
 * sizes and painters. `fairPictures` is the way in, as the rest sits in an unnamed namespace. A
 * painter gets a brush and a box, and where a picture varies also the request, whose number or
 * name picks the colour, symbol or wording. The title and the icon first look up a text in a JSON
 * table. Cords, herald, icons and day lanterns share `paperLantern` and place it with a transform.
 * Shapes are layered from back to front, so the order of calls decides what hides what.
 */
#include "standin/controls/controls.h"
#include "standin/pictures.h"
#include "standin/places/places.h"
#include "standin/signs/signs.h"
#include "standin/things/cards.h"
#include "standin/things/items.h"

#include "base/json.h"
#include "engine/files.h"

#include <cmath>

// Paints the screen for activities: a fair outside the town walls. Each activity has a page, which looks like a market
// stall.

namespace standin {

using namespace material;

namespace {

// Lantern colours, picked with `% 5` in `lanternString` and `activityIcon`. Both places must
// change together with the number of colours here, and the index must not be negative.
constexpr std::uint32_t papers[] = {0xff9a3a, 0xf2566a, 0x5ac0e8, 0xffd24a, 0x9a7af0};

// Paints a round paper lantern that hangs from (0, 0).
void paperLantern(Brush& b, Colour paper, bool burns, double halo = 0.7, double reach = 62)
{
    // The halo has the same centre as the body, (0, 34), and comes first so that the body covers
    // its middle.
    if (burns)
        b.halo(0, 34, reach, lighter(paper, 0.3), halo);
    // A lantern that does not burn ignores `paper` and turns grey-blue, so callers may pass the
    // same colour for both states.
    const Colour c = burns ? paper : Colour(0x6a6a8c);
    b.rectangle(-1.5, -4, 3, 12).fill(palette::ink);
    // The body reaches from y = 10 to y = 58. The `true` at the end of the fill keeps the shape
    // for the outline that follows.
    b.ellipse(0, 34, 27, 24)
        .glow(0, 34, 30, {{0, burns ? Colour(0xfffbe0) : lighter(c, 0.2)}, {0.55, c}, {1, shaded(c, 0.4)}}, true);
    b.outline(palette::ink, 3.4);
    // The ribs bulge because their control points lie three times as far out as their ends: for x
    // = 13 the ends are at 6.5 and the control points at 19.5. For x = 0 the rib is straight.
    for (const double x : {-13.0, 0.0, 13.0})
        b.move(x * 0.5, 11).curve(x * 1.5, 24, x * 1.5, 44, x * 0.5, 57).outline(shaded(c, 0.35).alpha(0.55), 1.8);
    // The caps cover y = 5 to 12 and y = 55 to 62, which hides the ends of the ribs at 11 and 57.
    for (const double y : {5.0, 55.0})
        b.roundedRectangle(-10, y, 20, 7, 3).shadeRounded(burns ? gold : iron, 2.6, 2);
    b.rectangle(-1.5, 62, 3, 12).fill(burns ? Colour(0xf2566a) : Colour(0x5a5a78));
}

// Paints a cord with `count` paper lanterns. The middle of the cord hangs down by `sag`. `first` selects the colour of
// the first lantern.
void lanternString(Brush& b, Point from, Point to, double sag, int count, int first)
{
    // This is the control point of a quadratic curve. Such a curve passes its middle halfway
    // between the chord and the control point, so the sag counts twice here. With ends at y = 70
    // and 60 and a sag of 74, the control point is at 213 and the middle of the cord at 139, which
    // is 74 below the mean of 65.
    const double mx = (from.first + to.first) / 2, my = (from.second + to.second) / 2 + sag * 2;
    // The brush takes cubic curves. Control points that lie two thirds of the way to the quadratic
    // one give exactly the same curve, so the lanterns computed below sit on the painted cord.
    b.move(from.first, from.second)
        .curve((from.first + 2 * mx) / 3, (from.second + 2 * my) / 3, (to.first + 2 * mx) / 3, (to.second + 2 * my) / 3,
            to.first, to.second)
        .outline(Colour(0x1a1434), 3);
    // Dividing by `count + 1` keeps both ends of the cord free: seven lanterns hang at t = 1/8 to
    // 7/8. A count of 0 leaves a bare cord.
    for (int at = 1; at <= count; ++at) {
        const double t = at / (count + 1.0), u = 1 - t;
        const double x = u * u * from.first + 2 * u * t * mx + t * t * to.first;
        const double y = u * u * from.second + 2 * u * t * my + t * t * to.second;
        // As `at` starts at 1, `first` = 0 gives the first lantern `papers[1]`.
        b.drawTransformed(x, y, 0.62, [&] { paperLantern(b, Colour(papers[(at + first) % 5]), true, 0.8); });
    }
}

// Paints a striped tent with a lit entrance and a pennant. The origin of the drawing is the middle
// of its lower edge, so `foot` is the height of the ground and `scale` makes the tent grow upwards
// and to both sides.
void pavilion(Brush& b, double x, double foot, double scale, Colour cloth)
{
    b.drawTransformed(x, foot, scale, [&] {
        b.rectangle(-104, -104, 208, 104).fillDown({{0, shaded(cloth, 0.5)}, {1, Colour(0x3a2248)}}, true);
        b.outline(palette::ink, 4);
        b.move(-34, 0).curve(-30, -60, -12, -92, 0, -100).curve(12, -92, 30, -60, 34, 0).close()
            .glow(0, -20, 90, {{0, Colour(0xfff0b0)}, {1, Colour(0xff9a3a)}}, true);
        b.outline(palette::ink, 3.4);
        // Six stripes of 42 units span the roof from -126 to 126. At the top each is only 0.06
        // times as wide, so they meet in a narrow tip from about -7.6 to 7.6. The curve at the
        // lower end gives each stripe a rounded hem.
        for (int stripe = 0; stripe < 6; ++stripe) {
            const double left = -126 + stripe * 42;
            b.move(left * 0.06, -196).line((left + 42) * 0.06, -196).line(left + 42, -104)
                .curve(left + 38, -84, left + 4, -84, left, -104).close()
                .shadeRounded(stripe % 2 ? Colour(0xf6e6c8) : cloth, 3.4, 4);
        }
        pennant(b, 0, -194, 46, Colour(0xffd24a));
    });
}

// Paints the fair at night: tents, strings of lanterns, and warm light on the ground.
void fair(Brush& b, const Box& box)
{
    const double w = box.width, h = box.height;
    b.rectangle(0, 0, w, h)
        .fillDown({{0, Colour(0x141440)}, {0.45, Colour(0x3c2c74)}, {0.7, Colour(0x8a4a78)}, {0.82, Colour(0xd8784a)},
            {1, Colour(0x5a3048)}});
    // The second argument separates the random values for place, size and brightness. Both radii
    // use the same pair (star, 7), which a star needs to be round.
    for (int star = 0; star < 90; ++star)
        b.ellipse(stableRandom(star) * w, stableRandom(star, 3) * h * 0.5, 1 + stableRandom(star, 7) * 1.4,
             1 + stableRandom(star, 7) * 1.4)
            .fill({1, 1, 0.9, 0.3 + stableRandom(star, 9) * 0.5});
    // The towers stand at 0.8 of the height. They must come before the ground, whose edge arches
    // above that line and covers their feet.
    b.drawHazed(Colour(0x7a4a80), 0.55, [&] {
        for (const auto& [x, high] : {Point{120, 190}, {250, 140}, {1180, 210}, {1320, 150}, {1460, 180}, {720, 130}})
            tower(b, x, h * 0.8, 60, high, Colour(0x8a86a8), Colour(0x4a5a98), 86);
    });
    b.move(0, h * 0.8).curve(w * 0.3, h * 0.76, w * 0.7, h * 0.76, w, h * 0.8).line(w, h).line(0, h).close()
        .fillDown({{0, Colour(0xb8684a)}, {1, Colour(0x3a2040)}});
    b.halo(w * 0.5, h * 0.82, 560, Colour(0xffb060), 0.55);
    // A tent with a lower foot is also larger, which makes it look nearer: the red one stands at
    // 0.87 with scale 1.1, the green one at 0.84 with scale 0.86.
    pavilion(b, 330, h * 0.86, 1.0, Colour(0x3f6ad0));
    pavilion(b, 1330, h * 0.87, 1.1, Colour(0xc8404a));
    pavilion(b, 820, h * 0.84, 0.86, Colour(0x3f9a7a));
    // Neighbouring cords share an end point, and the outer ends lie beyond the picture, at -20 and
    // 1630. The last argument grows by 2 because seven lanterns move the colour on by 7 % 5 = 2.
    // The first cord thus ends with `papers[2]` and the second starts with `papers[3]`.
    lanternString(b, {-20, 70}, {560, 60}, 74, 7, 0);
    lanternString(b, {560, 60}, {1090, 66}, 70, 7, 2);
    lanternString(b, {1090, 66}, {1630, 40}, 76, 7, 4);
    // This veil lies over everything painted so far. It darkens the upper and lower edges and is
    // clear at 0.3 of the height.
    b.rectangle(0, 0, w, h)
        .fillDown({{0, Colour(0x0e0d2a, 0.25)}, {0.3, Colour(0x0e0d2a, 0)}, {1, Colour(0x0e0d2a, 0.35)}});
}

// Paints the herald, a fox in an elegant coat who invites people to the fair.
void herald(Brush& b, const Box&)
{
    // The colours are shared by parts that must match, such as the fur of tail, paw, ears and
    // head. All coordinates below are fixed for a picture of 400 by 510 and do not follow the box.
    const Colour fur(0xf08a36), pale(0xfff2dc), coat(0xc4343e), hat(0x2f4ea8);
    b.halo(180, 230, 178, Colour(0xffc070), 0.45);
    b.move(96, 500).curve(10, 490, -14, 400, 12, 330).curve(18, 300, 30, 284, 26, 252).curve(66, 270, 96, 320, 92, 380)
        .curve(90, 420, 110, 440, 130, 450).close()
        .shadeRounded(fur, 5, 9); // the tail
    b.move(26, 252).curve(66, 270, 88, 300, 92, 344).curve(70, 330, 62, 342, 48, 330).curve(38, 346, 24, 336, 12, 340)
        .curve(18, 300, 30, 284, 26, 252).close().shadeRounded(pale, 4, 5);
    // The lantern that the fox holds up.
    b.move(296, 330).line(292, 74).outline(palette::ink, 12);
    // The narrower line on top of the dark one leaves 3 units of outline on each side. The hook is
    // made in the same way.
    b.move(296, 330).line(292, 74).outline(wood, 6);
    b.move(292, 78).curve(292, 50, 318, 48, 322, 68).outline(palette::ink, 9);
    b.move(292, 78).curve(292, 50, 318, 48, 322, 68).outline(gold, 4);
    // The lantern's own origin is the point it hangs from, so it is placed just below the end of
    // the hook at (322, 68).
    b.drawTransformed(322, 72, 1.16, [&] { paperLantern(b, Colour(0xff9a3a), true, 1); });
    // The coat.
    b.move(92, 318).curve(62, 340, 50, 420, 46, 510).line(290, 510).curve(288, 440, 282, 360, 238, 318).close()
        .shadeRounded(coat, 5, 9);
    b.move(120, 312).line(166, 400).line(212, 312).close().shadeRounded(pale, 4, 4);
    b.move(116, 306).curve(92, 340, 106, 420, 152, 510).line(166, 510).line(166, 402).close()
        .shadeRounded(shaded(coat, 0.2), 4, 5);
    b.move(216, 306).curve(240, 340, 226, 420, 180, 510).line(166, 510).line(166, 402).close()
        .shadeRounded(shaded(coat, 0.2), 4, 5);
    for (const double y : {430.0, 470.0})
        b.ellipse(166, y, 9, 9).shadeRounded(gold, 3.4, 3);
    // `s` mirrors the bow about x = 166, the middle of the coat.
    for (const double s : {-1.0, 1.0}) // the bow tie
        b.move(166, 322).curve(166 + s * 20, 300, 166 + s * 44, 302, 166 + s * 46, 312).line(166 + s * 46, 340)
            .curve(166 + s * 40, 346, 166 + s * 18, 340, 166, 326).close().shadeRounded(hat, 4, 4);
    b.ellipse(166, 325, 10, 11).shadeRounded(lighter(hat, 0.1), 3.6, 3);
    // The fox's arm and paw.
    b.move(232, 330).curve(262, 330, 272, 372, 284, 372).line(276, 300).line(318, 300)
        .curve(328, 380, 318, 440, 280, 440).curve(250, 440, 236, 400, 226, 380).close().shadeRounded(coat, 4.6, 7);
    // The cuff hides the straight upper end of the sleeve at y = 300. The paw follows and covers
    // the pole, so that the fox seems to grip it.
    b.roundedRectangle(270, 284, 54, 24, 8).shadeRounded(gold, 4, 4);
    b.move(274, 288).curve(264, 256, 284, 244, 298, 246).curve(318, 244, 330, 262, 320, 288).close()
        .shadeRounded(fur, 4.4, 5);
    for (const double x : {288.0, 303.0})
        b.move(x, 262).line(x + 1, 250).outline(palette::ink, 3);
    // The head.
    for (const double s : {-1.0, 1.0})
        b.drawTransformed(165, 0, s, 1, 0, [&] {
            // The points describe the right ear, and a scale of -1 mirrors them about x = 165. The
            // tip at 118 lands at 283 and at 47. The head comes later and covers the roots of both
            // ears.
            b.move(62, 172).curve(76, 130, 92, 96, 118, 66).curve(128, 112, 122, 166, 104, 206).close()
                .shadeRounded(fur, 5, 6);
            b.move(80, 162).curve(88, 136, 98, 114, 110, 96).curve(114, 128, 110, 156, 102, 178).close()
                .fill(Colour(0x5a2c30));
        });
    b.move(38, 250).curve(60, 222, 60, 186, 82, 160).curve(108, 132, 222, 132, 248, 160)
        .curve(270, 186, 270, 222, 292, 250).curve(252, 264, 226, 306, 165, 308)
        .curve(104, 306, 78, 264, 38, 250).close().shadeRounded(fur, 5, 9);
    b.move(42, 250).curve(84, 232, 124, 226, 142, 244).curve(150, 230, 180, 230, 188, 244)
        .curve(206, 226, 246, 232, 288, 250).curve(250, 264, 224, 303, 165, 305)
        .curve(106, 303, 80, 264, 42, 250).close()
        .fillDown({{0, pale}, {1, shaded(pale, 0.2)}});
    for (const double x : {122.0, 208.0}) {
        b.ellipse(x, 208, 15, 19).fill(palette::ink);
        b.ellipse(x, 214, 9, 9).fill(Colour(0x8a4a24));
        b.ellipse(x - 5, 200, 5.4, 6.4).fill({1, 1, 1});
        b.ellipse(x + 5, 217, 2.6, 3).fill({1, 1, 1, 0.8});
        // The blush lies on the outer side of each eye, at x = 98 and x = 232.
        b.ellipse(x + (x < 165 ? -24 : 24), 238, 13, 8).fill({0.95, 0.42, 0.4, 0.4});
    }
    b.move(98, 178).curve(108, 166, 126, 164, 140, 174).outline(palette::ink, 7);
    b.move(190, 172).curve(204, 158, 224, 160, 234, 172).outline(palette::ink, 7);
    b.move(142, 262).curve(152, 286, 178, 286, 190, 262).curve(180, 268, 152, 268, 142, 262).close()
        .fill(Colour(0x8a2a34), true);
    b.outline(palette::ink, 3.6);
    b.move(150, 244).curve(150, 234, 182, 234, 182, 244).curve(180, 256, 170, 260, 166, 260)
        .curve(162, 260, 152, 256, 150, 244).close().fill(palette::ink);
    b.ellipse(160, 243, 5, 3).fill({1, 1, 1, 0.7});
    // The hat, with a ticket in its band.
    b.drawTransformed(166, 146, 1, 1, -0.09, [&] {
        b.move(-52, -8).curve(-58, -50, -62, -84, -66, -112).curve(-30, -126, 30, -126, 66, -112)
            .curve(62, -84, 58, -50, 52, -8).close().shadeRounded(hat, 5, 9);
        b.move(-54, -18).line(-57, -42).curve(-30, -34, 30, -34, 57, -42).line(54, -18).close()
            .shadeRounded(gold, 4, 4);
        b.drawTransformed(38, -48, 1, 1, 0.3, [&] {
            b.roundedRectangle(-13, -26, 26, 44, 3).shadeRounded(Colour(0xfff2dc), 3.4, 3),
                b.star(0, -8, 8).fill(Colour(0xe0503c));
        });
        // The brim comes last because it covers the lower edges of the crown and the band.
        b.ellipse(0, -8, 92, 18).shadeRounded(hat, 5, 6);
    });
}

// Returns a text from the activity's row in the table `activities`.
std::string activityText(const PictureRequest& request, std::string_view column)
{
    // The row is `request.number`, used as it is. If the file can't be read, an empty object is
    // parsed instead. The function keeps nothing between calls, so each call reads and parses
    // again.
    constexpr std::string_view file = "cfg/activities.json";
    return base::readJson(engine::files::read(file).value_or("{}"), file)[request.number][column].text();
}

// Paints the title of an activity's page in golden letters.
void activityTitle(Brush& b, const Box& box, const PictureRequest& request)
{
    const double x = box.width / 2;
    const std::string text = activityText(request, "name");
    // Estimates the width as one `size` per character. `text.size()` counts bytes, and a common
    // Chinese character takes three in UTF-8. In a box of 280, six characters are 18 bytes and get
    // 256 / 6, about 42.7, while five would allow 51.2 and are held at 50. An empty text divides
    // by zero in floating point, which gives infinity and thus also 50.
    const double size = std::min(50.0, (box.width - 24) / (text.size() / 3.0));
    // Three layers make the raised letters: a wide dark edge, a narrower brown one 3 units higher,
    // and the gold on top. The widest must come first, or it would cover the others.
    b.text(x, 62, size, text, 0.5).outline(palette::ink, 14);
    b.text(x, 59, size, text, 0.5).outline(Colour(0x8a3a1a), 8);
    b.text(x, 58, size, text, 0.5)
        .fillDown({{0, Colour(0xfffbe0)}, {0.46, Colour(0xffd75a)}, {0.52, Colour(0xf6a42c)}, {1, Colour(0xffe27a)}});
}

// Paints the icon of an activity. The column `icon` names the symbol, and a name without a branch
// of its own goes to `systemSymbol`.
void activityIcon(Brush& b, const Box& box, const PictureRequest& request)
{
    drawCentred(b, box, [&] {
        const std::string symbol = activityText(request, "icon");
        if (symbol == "lantern")
            return b.drawTransformed(0, -42, 1.12, [&] {
                // The colour follows the number, so activity 7 gets `papers[2]`. The reach of 44
                // becomes about 49 after scaling, which suits a picture 100 wide; the default of
                // 62 would become about 69.
                paperLantern(b, Colour(papers[request.number % 5]), true, 0.6, 44);
            });
        // These symbols are drawn from their upper left corner, unlike the lantern. Moving by -45
        // and scaling by 0.9 centres a drawing of 100 units on the origin.
        b.drawTransformed(-45, -45, 0.9, [&] {
            if (symbol == "gem")
                paintItem(b, "gem", Colour(0x3aa7f0), 1);
            else if (symbol == "coins")
                paintItem(b, "coins", 48);
            else
                systemSymbol(b, symbol);
        });
    });
}

// Paints the sign for a goal of an activity: a fight between players, or one of three chests.
void goalIcon(Brush& b, const Box& box, const PictureRequest& request)
{
    // In a box of 100 this gives an offset of 4 and a scale of 0.92, so a symbol of 100 units
    // fills 4 to 96. The scale follows the width alone.
    b.drawTransformed(box.width * 0.04, box.height * 0.04, box.width * 0.0092, [&] {
        if (request.nameContains("pvp"))
            return systemSymbol(b, "arena");
        // Numbers other than 1 and 2, including 0, get the third chest.
        paintItem(b, "chest", Colour(), request.number == 1 ? 1 : request.number == 2 ? 2 : 3);
    });
}

// Paints the lantern of one day. It burns if the player was online on that day.
void dayLantern(Brush& b, const Box& box, const PictureRequest& request)
{
    b.rectangle(box.width / 2 - 2, 0, 4, 34).fill(palette::ink);
    // The lantern starts at y = 30, above the lower end of the cord at 34, so that no gap shows.
    b.drawTransformed(box.width / 2, 30, 1.5, [&] {
        // "now" gives a brighter paper and a stronger halo, but "off" wins if a name has both,
        // because an unlit lantern uses neither.
        paperLantern(b, Colour(request.nameContains("now") ? 0xffc03a : 0xf2803a), !request.nameContains("off"),
            request.nameContains("now") ? 1.3 : 0.7, 60);
    });
}

// Paints a tag on a string, which hangs over the upper edge of cheaper offers.
void priceTag(Brush& b, const Box& box)
{
    const double w = box.width, h = box.height;
    b.drawTransformed(0, 0, 1, [&] {
        // The slanted left end is always 18 units long, and the right corners are measured from
        // `w`. A wider box therefore lengthens the tag without distorting its ends.
        b.move(6, h / 2).line(24, 6).line(w - 10, 6).curve(w - 5, 6, w - 4, 8, w - 4, 12).line(w - 4, h - 12)
            .curve(w - 4, h - 8, w - 5, h - 6, w - 10, h - 6)
            .line(24, h - 6).close().shadeRounded(Colour(0xe2463c), 3.6, 4);
        b.ellipse(24, h / 2, 5, 5).fill(Colour(0x2a1f33));
        b.move(30, 12).line(w - 12, 12).outline({1, 1, 1, 0.45}, 2.4);
    });
}

// Paints a booth for an offer, with an awning and dark velvet inside.
void booth(Brush& b, const Box& box)
{
    const double w = box.width, h = box.height;
    // The shape is kept after the fill because the next step clips to it. This holds the warm
    // light inside the rounded corners.
    b.roundedRectangle(12, 36, w - 24, h - 46, 14)
        .fillDown({{0, Colour(0x5a4a9a)}, {0.4, Colour(0x2f2d66)}, {1, Colour(0x1b1c42)}}, true);
    b.drawClipped([&] {
        b.rectangle(0, 0, w, h).glow(w / 2, 130, w * 0.7, {{0, Colour(0xffd890, 0.6)}, {1, Colour(0xffd890, 0)}});
    });
    // The same rectangle is built again, as the outline must lie over the light.
    b.roundedRectangle(12, 36, w - 24, h - 46, 14).outline(palette::ink, 4.6);
    b.roundedRectangle(14, 38, w - 28, h - 50, 12).outline(gold.alpha(0.8), 2);
    // Six flags share the width less 4 units on each side: for 250 each is about 40.3 wide, and
    // they run from 4 to 246. They hang over the upper edge of the velvet at y = 36.
    for (int flag = 0; flag < 6; ++flag) {
        const double wide = (w - 8) / 6, left = 4 + flag * wide;
        b.move(left, 10).line(left + wide, 10).line(left + wide, 42).curve(left + wide - 4, 62, left + 4, 62, left, 42)
            .close().shadeRounded(flag % 2 ? Colour(0xf6e6c8) : Colour(0xc8404a), 3.4, 4);
    }
    // The wooden bar covers y = 3 to 16 and so hides the straight tops of the flags at 10.
    b.roundedRectangle(3, 3, w - 6, 13, 5).shadeRounded(wood, 3.4, 3);
}

// Paints the rope on the page with rewards for daily logins. A lantern for each day hangs on it.
void rope(Brush& b, const Box& box)
{
    // The rope is stroked twice, and each stroke needs the path afresh. The middle hangs at y =
    // 18.5, although the control points are at 22.
    const auto line = [&]() -> Brush& { return b.move(0, 8).curve(box.width * 0.3, 22, box.width * 0.7, 22, box.width, 8); };
    line().outline(palette::ink, 9);
    line().outline(Colour(0xb88a54), 4.4);
}

// Paints the stamp on an item that the player has claimed, or that is sold out.
void stampTaken(Brush& b, const Box& box, const PictureRequest& request)
{
    // A name without "sold" gets the green stamp for claimed items.
    const bool soldOut = request.nameContains("sold");
    const Colour ink = soldOut ? Colour(0xff7a6a) : Colour(0x8fe07a);
    b.drawTransformed(box.width / 2, box.height / 2, 1, 1, -0.12, [&] {
        // The plate is partly transparent, so the item stays visible beneath it. It is smaller
        // than the picture of 140 by 72, which leaves room for the tilt.
        b.roundedRectangle(-58, -24, 116, 48, 8).fill(soldOut ? Colour(0x5a1c24, 0.75) : Colour(0x1c4a2c, 0.75), true);
        b.outline(ink, 3.4);
        b.text(0, 10, 27, soldOut ? "已抢光" : "已领取", 0.5).fill(ink);
    });
}

// Paints a golden row for rewards that the player can claim now.
void selectedRow(Brush& b, const Box& box)
{
    const double w = box.width, h = box.height;
    // The fill is faint and fades further downwards, so what lies beneath still shows. The margin
    // of 7 leaves room for the border.
    b.roundedRectangle(7, 7, w - 14, h - 14, 14)
        .fillDown({{0, Colour(0xffc04a, 0.34)}, {1, Colour(0xff8a2a, 0.12)}}, true);
    b.outline(Colour(0xffd86a), 3.6);
}

// Paints a ribbon for the corner of an offer. It says "popular" for the number 1, otherwise "good value".
void cornerRibbon(Brush& b, const Box& box, const PictureRequest& request)
{
    const Colour c = request.number == 1 ? Colour(0xe2463c) : Colour(0x8a4ad8);
    b.drawTransformed(box.width / 2, box.height / 2, 1, 1, -0.5, [&] {
        // The points at x = -34 and x = 34 cut a notch into the left and right ends.
        b.polygon({{-42, -13}, {42, -13}, {34, 0}, {42, 13}, {-42, 13}, {-34, 0}}).shadeRounded(c, 3.4, 3);
        b.label(0, 7, 18, request.number == 1 ? "热门" : "超值", palette::warmWhite, 0.5, 2.4);
    });
}

} // namespace

// Returns the table of the fair's pictures. Painters that need only the brush and the box go
// through `painterFrom`, while those that depend on the request stand in the table directly.
PicturePainters fairPictures()
{
    // The table is static, so its rows outlive the call. "ui/activity/title" also begins with
    // "ui/activity/" and stands before it, so a search by prefix from the front meets the title
    // first. Keep such longer names ahead of shorter ones.
    static constexpr PicturePainter all[] = {
        {"activity/fair", 1600, 720, painterFrom<fair>},
        {"activity/herald", 400, 510, painterFrom<herald>},
        {"activity/icon-", 100, 100, activityIcon},
        {"activity/lantern-", 184, 176, dayLantern},
        {"activity/tag", 108, 44, painterFrom<priceTag>},
        {"activity/offer", 250, 622, painterFrom<booth>},
        {"activity/glow", 200, 200, [](Brush& b, const Box&, const PictureRequest&) { b.halo(100, 100, 98, Colour(0xffd890), 0.6); }},
        {"activity/rope", 800, 30, painterFrom<rope>},
        {"activity/row-on", 120, 120, painterFrom<selectedRow>},
        {"activity/ribbon-", 96, 76, cornerRibbon},
        {"activity/stamp-", 140, 72, stampTaken},
        {"ui/activity/title", 280, 84, activityTitle},
        {"ui/activity/", 100, 100, goalIcon},
    };
    return all;
}

} // namespace standin
