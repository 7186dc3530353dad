/*
 * Paints the still pictures of a meal scene with vector shapes: the room, the counter, the cook,
 * the steam, the sign and four dishes. Each painter works from back to front, so a later shape
 * covers an earlier one and the order of the calls is part of the drawing. A table at the end ties
 * each painter to a picture name and a size, and most coordinates are plain numbers that fit only
 * that size. The sign and the dishes also read the request, which decides how the sign looks and
 * which dish appears.
 */
#include "standin/controls/controls.h"
#include "standin/pictures.h"
#include "standin/places/places.h"
#include "standin/things/items.h"

#include <algorithm>
#include <cmath>

// Paints the restaurant of Old Chen, who serves players a meal four times a day.

namespace standin {

using namespace material;

namespace {

constexpr Colour porcelain{0xf4f2ec}, glaze{0x3f6ad0};

// The point (x, y) is where the pan hangs. The handle starts there and the pan's middle lies 76
// units below it before scaling, so a size of 0.9 puts the middle about 68 lower.
void hangingPan(Brush& b, double x, double y, double size, Colour c)
{
    b.drawTransformed(x, y, size, [&] {
        b.roundedRectangle(-5, 0, 10, 50, 4).shadeRounded(iron, 3.4, 3);
        b.ellipse(0, 76, 34, 32).shadeRounded(c, 4, 6);
        b.ellipse(0, 76, 24, 22).outline(shaded(c, 0.4), 3);
    });
}

// Paints the room of the restaurant: planks, shelves, and a fire at the left, lit by red lanterns.
void room(Brush& b, const Box& box)
{
    const double w = box.width, h = box.height;
    b.rectangle(0, 0, w, h).fillDown({{0, Colour(0x4a2a34)}, {0.7, Colour(0x7a4a3c)}, {1, Colour(0x4a2a30)}});
    // The last seam falls at 14 * 112 = 1568, which is enough for the 1600 wide picture. A wider
    // room would need more planks, because the count does not follow w.
    for (int plank = 0; plank < 15; ++plank) {
        b.rectangle(plank * 112, 0, 4, h).fill(Colour(0x2c1620, 0.5));
        // The pale strip touches the right side of the dark one, so the pair reads as a groove
        // with a lit edge.
        b.rectangle(plank * 112 + 4, 0, 3, h).fill(Colour(0xffc890, 0.10));
    }
    // The hearth behind the cook.
    b.rectangle(130, 150, 420, 480).fillAcross({{0, Colour(0x9a7a80)}, {1, Colour(0x5a4458)}}, true);
    // Uses the path of the hearth rectangle, with no shape of its own. The fills in this file that
    // are followed by such an outline pass true as their last argument; without a kept path there
    // would be nothing to draw round.
    b.outline(palette::ink, 5);
    b.rectangle(132, 152, 416, 476).drawClipped([&] {
        // Odd rows move left by half a step, 42, and so begin at 96, left of the clip edge at 132.
        // The sixth brick is there for them: in odd rows it starts at 516 and closes the gap up to
        // 548, while in even rows it starts at 558 and is clipped away.
        for (int row = 0; row < 9; ++row)
            for (int brick = 0; brick < 6; ++brick)
                b.roundedRectangle(138 + brick * 84 - row % 2 * 42.0, 160 + row * 52, 76, 44, 6)
                    .fill(Colour((row + brick) % 2 ? 0x7a5a68 : 0x8a6a74, 0.55));
    });
    b.move(200, 630).line(200, 400).curve(200, 280, 480, 280, 480, 400).line(480, 630).close()
        .fillDown({{0, Colour(0x2a1220)}, {1, Colour(0xd8602a)}}, true);
    b.outline(palette::ink, 5);
    // The glow comes after the bricks and the outline of the opening, so that the firelight spills
    // over both.
    b.halo(340, 520, 260, Colour(0xff9a3a), 0.8);
    // A shelf with the cook's ingredients.
    b.rectangle(640, 250, 900, 16).fillDown({{0, Colour(0xb07a4a)}, {1, Colour(0x6a4030)}}, true);
    b.outline(palette::ink, 4);
    // The loop below counts to 10 by hand, so it must change together with this list. The names
    // are passed to paintItem as they stand.
    constexpr std::string_view jars[] = {
        "salt", "pepper", "potion", "mushroom", "fish", "herb", "potion", "pepper", "salt", "mushroom"};
    b.drawHazed(Colour(0x5a3438), 0.34, [&] {
        // The number given to paintItem differs for each jar, even where a name repeats: the two
        // salts get 1 and 25. The jars start 88 apart, the last at 1448, within the shelf that
        // ends at 1540.
        for (int at = 0; at < 10; ++at)
            b.drawTransformed(656 + at * 88, 172, 0.8, [&] { paintItem(b, jars[at], at * 3 + 1); });
    });
    // The first entry spells out its type and the bare braces after it are converted to that type,
    // so each entry must keep the same order of values. Other loops in this file use the same
    // form.
    for (const auto& [x, size, c] : {std::tuple{600.0, 0.9, 0x9a5a3a}, {1552.0, 0.8, 0x6a7488}})
        hangingPan(b, x, 60, size, Colour(c));
    for (int lampAt = 0; lampAt < 5; ++lampAt) { // red lanterns under the ceiling
        const double x = 120 + lampAt * 340;
        // The halo goes down before the cord and the lantern, which would otherwise be veiled by
        // it.
        b.halo(x, 66, 150, Colour(0xff8a4a), 0.5);
        b.rectangle(x - 2, 0, 4, 40).fill(palette::ink);
        b.ellipse(x, 68, 40, 32)
            .glow(x, 66, 44, {{0, Colour(0xfff0b0)}, {0.5, Colour(0xf0563a)}, {1, Colour(0xa82a34)}}, true);
        b.outline(palette::ink, 4);
        // The two gold bands sit over the top and bottom of the lantern, which reaches from 36 to
        // 100. The lower band ends at 96 + 9 = 105, just where the tassel begins.
        for (const double y : {32.0, 96.0})
            b.roundedRectangle(x - 16, y, 32, 9, 3).shadeRounded(gold, 3, 2);
        b.rectangle(x - 2, 105, 4, 20).fill(gold);
    }
    // A last veil over the whole room, shelf and lanterns included. It is clear at 0.3 of the
    // width, x = 480, close to the fire, and darkest at the right edge, so the light seems to come
    // from the hearth.
    b.rectangle(0, 0, w, h)
        .fillAcross({{0, Colour(0x1a0c18, 0.2)}, {0.3, Colour(0x1a0c18, 0)}, {0.5, Colour(0x1a0c18, 0.30)},
            {1, Colour(0x1a0c18, 0.42)}});
}

// Paints the counter of the restaurant, which is as wide as the room.
void bench(Brush& b, const Box& box)
{
    const double w = box.width, h = box.height;
    // The front begins at 34 but is still h high, so it runs 34 past the bottom of the picture.
    // That keeps the lower outline out of sight.
    b.rectangle(0, 34, w, h).fillDown({{0, Colour(0x3a1c24)}, {0.14, Colour(0x7a4634)}, {1, Colour(0x4a2830)}}, true);
    b.outline(palette::ink, 5);
    // At a width of 1700 the seams fall at 614, 828, 1042, 1256, 1470 and 1684. The broad first
    // part stays undivided.
    for (double x = 614; x < w; x += 214) { // divides the counter into a section for each meal
        b.rectangle(x, 50, 4, h).fill(Colour(0x2c1620, 0.45));
        b.rectangle(x + 4, 50, 3, h).fill(Colour(0xffc890, 0.12));
    }
    // The top board sticks out 8 on both sides, so its rounded ends are cut off and the counter
    // seems to go on beyond the picture.
    b.roundedRectangle(-8, 4, w + 16, 44, 8)
        .fillDown({{0, Colour(0xe0a868)}, {0.6, Colour(0xb87a48)}, {1, Colour(0x8a5434)}}, true);
    b.outline(palette::ink, 5);
    b.rectangle(0, 9, w, 4).fill({1, 0.95, 0.8, 0.5});
}

// Paints the cook, who is broad and cheerful and has a large moustache.
void cook(Brush& b, const Box&)
{
    // The box is not used: the figure has fixed coordinates for a picture of 470 by 540, with the
    // face centred on x = 200.
    const Colour skin(0xf2c094), cloth(0xf6f2ea), scarf(0xd8403a), hair(0x3a2c38);
    b.halo(200, 240, 196, Colour(0xffb060), 0.4);
    // the ladle, held high
    b.drawTransformed(352, 250, 1, 1, 0.16, [&] {
        b.roundedRectangle(-6, -190, 12, 220, 5).shadeRounded(steel, 4, 3);
        b.move(-44, -206).curve(-40, -160, 40, -160, 44, -206).close().shadeRounded(steel, 4.4, 6);
        b.ellipse(0, -206, 44, 12).shadeRounded(Colour(0xd8702a), 4, 3);
        b.ellipse(-12, -208, 9, 4).fill(Colour(0x7ab84a));
        b.ellipse(12, -205, 7, 3.4).fill(Colour(0xffe08a));
    });
    // body
    b.move(84, 330).curve(30, 360, 14, 450, 10, 540).line(386, 540).curve(384, 440, 366, 360, 312, 330).close()
        .shadeRounded(cloth, 5, 10);
    for (const double y : {392.0, 444.0, 496.0})
        for (const double x : {176.0, 232.0})
            b.ellipse(x, y, 8, 8).shadeRounded(gold, 3.4, 2);
    b.move(112, 318).curve(150, 352, 250, 352, 288, 318).line(296, 344).curve(250, 384, 150, 384, 104, 344).close()
        .shadeRounded(scarf, 4.6, 6);
    b.polygon({{196, 362}, {166, 412}, {196, 402}, {212, 418}, {216, 364}}).shadeRounded(shaded(scarf, 0.12), 4, 4);
    // the raised arm
    b.move(300, 336).curve(340, 342, 350, 372, 356, 330).line(352, 268).line(398, 274)
        .curve(412, 370, 396, 440, 350, 442).curve(316, 436, 296, 400, 290, 380).close().shadeRounded(cloth, 5, 8);
    // The cuff covers the open upper edge of the sleeve, and the hand painted next covers the top
    // of the cuff.
    b.roundedRectangle(344, 258, 60, 24, 9).shadeRounded(shaded(cloth, 0.15), 4, 4);
    b.move(348, 262).curve(336, 232, 352, 214, 374, 214).curve(400, 216, 408, 236, 398, 264).close()
        .shadeRounded(skin, 4.6, 5);
    for (const double x : {364.0, 382.0})
        b.move(x, 232).line(x + 1, 220).outline(palette::ink, 3);
    // head
    for (const double s : {-1.0, 1.0})
        b.ellipse(200 + s * 104, 232, 19, 24).shadeRounded(skin, 4.6, 5);
    b.move(100, 214).curve(98, 140, 302, 140, 300, 214).curve(304, 292, 262, 332, 200, 332)
        .curve(138, 332, 96, 292, 100, 214).close().shadeRounded(skin, 5, 9);
    // This lock and the next are mirror images written out by hand: each x here becomes 400 - x
    // there, such as 124 and 276. A change to one needs the same change in the other.
    b.move(100, 216).curve(96, 180, 108, 160, 124, 152).line(132, 196).curve(118, 200, 108, 206, 100, 216).close()
        .shadeRounded(hair, 4, 3);
    b.move(300, 216).curve(304, 180, 292, 160, 276, 152).line(268, 196).curve(282, 200, 292, 206, 300, 216).close()
        .shadeRounded(hair, 4, 3);
    for (const double s : {-1.0, 1.0}) { // laughing eyes
        b.move(200 + s * 66, 224).curve(200 + s * 58, 204, 200 + s * 36, 204, 200 + s * 28, 224)
            .outline(palette::ink, 8);
        b.move(200 + s * 74, 190).curve(200 + s * 60, 174, 200 + s * 38, 176, 200 + s * 26, 188).outline(hair, 10);
        b.ellipse(200 + s * 72, 250, 19, 12).fill({0.95, 0.42, 0.4, 0.45});
    }
    b.move(166, 284).curve(180, 316, 220, 316, 234, 284).close().fill(Colour(0x8a2a34), true);
    b.outline(palette::ink, 4);
    b.move(182, 304).curve(192, 298, 208, 298, 218, 304).curve(208, 312, 192, 312, 182, 304).close()
        .fill(Colour(0xf07a7a));
    // The two halves of the moustache meet at x = 200 and cover the corners of the mouth. The nose
    // follows because it has to hide the top of that join.
    for (const double s : {-1.0, 1.0})
        b.move(200, 264).curve(200 + s * 30, 250, 200 + s * 60, 268, 200 + s * 92, 250)
            .curve(200 + s * 84, 292, 200 + s * 36, 298, 200, 280).close().shadeRounded(hair, 4.4, 5);
    b.ellipse(200, 252, 25, 19).shadeRounded(lighter(skin, 0.04), 4.6, 6);
    b.ellipse(193, 246, 6, 4).fill({1, 1, 1, 0.6});
    // The hat.
    b.move(120, 150).curve(60, 140, 54, 66, 112, 62).curve(116, 12, 186, 4, 206, 34).curve(236, 4, 298, 22, 292, 68)
        .curve(344, 78, 334, 142, 280, 150).close().shadeRounded(cloth, 5, 10);
    // Three separate creases share one path, each begun by its own move, so a single outline draws
    // them together.
    b.move(150, 130).curve(140, 104, 142, 84, 152, 70).move(204, 128).curve(200, 100, 204, 76, 206, 60).move(252, 130)
        .curve(262, 108, 262, 90, 254, 74).outline(shaded(cloth, 0.25), 4.4);
    // The band goes on last, over the lower edge of the puffed hat and the upper ends of the hair.
    b.move(112, 136).curve(150, 122, 250, 122, 288, 136).line(284, 176).curve(246, 160, 154, 160, 116, 176).close()
        .shadeRounded(cloth, 5, 6);
}

// --- the meals; the middle of the plate is at (110, 130) ---

void plate(Brush& b, double reach = 96)
{
    b.ellipse(114, 150, reach + 4, 24).fill({0.1, 0.04, 0.06, 0.4});
    b.ellipse(110, 136, reach, 30).shadeRounded(porcelain, 4.4, 6);
    b.ellipse(110, 132, reach * 0.8, 21).outline(glaze, 3.4);
}

// Needs no plate, as the basket has a shadow of its own. The dark opening is painted over the
// basket's front and the buns over the opening, with the largest bun last so that it stands in
// front.
void buns(Brush& b)
{
    b.ellipse(114, 158, 96, 18).fill({0.1, 0.04, 0.06, 0.4});
    const Colour bamboo(0xd8a45a);
    b.move(22, 96).line(26, 146).curve(40, 172, 180, 172, 194, 146).line(198, 96).close().shadeRounded(bamboo, 4.6, 8);
    for (const double y : {116.0, 136.0})
        b.move(25, y).curve(50, y + 20, 170, y + 20, 195, y).outline(shaded(bamboo, 0.4), 3);
    b.ellipse(110, 96, 88, 26).shadeRounded(shaded(bamboo, 0.25), 4.4, 4);
    for (const auto& [x, y, r] :
        {std::array{66.0, 82.0, 34.0}, {156.0, 82.0, 34.0}, {110.0, 66.0, 36.0}, {112.0, 96.0, 38.0}}) {
        b.move(x - r, y + 8).curve(x - r, y - r, x + r, y - r, x + r, y + 8)
            .curve(x + r * 0.8, y + r * 0.6, x - r * 0.8, y + r * 0.6, x - r, y + 8).close()
            .shadeRounded(Colour(0xfff6e4), 4, 6);
        // Three folds fan out from one point near the top of the bun. Their lower ends lie at x -
        // 16, x and x + 16.
        for (const double a : {-0.8, 0.0, 0.8})
            b.move(x, y - r * 0.5).curve(x + a * 8, y - r * 0.4, x + a * 16, y - r * 0.2, x + a * 20, y)
                .outline(Colour(0xc8a888), 2.6);
    }
}

void fishDish(Brush& b)
{
    plate(b, 104);
    // Leaves left of the plate's middle tilt one way and the others the opposite way. The darker
    // outer pair comes first, so the paler inner pair overlaps it.
    for (const auto& [x, c] : {std::pair{44.0, 0x6ab04a}, {176.0, 0x6ab04a}, {70.0, 0x8ac85a}, {150.0, 0x8ac85a}})
        b.ellipse(x, 126, 24, 12, x < 110 ? -0.4 : 0.4).shadeRounded(Colour(c), 3.4, 4);
    b.move(36, 104).curve(60, 60, 140, 54, 172, 96).line(206, 66).curve(200, 96, 202, 116, 210, 136).line(172, 116)
        .curve(140, 148, 62, 142, 36, 104).close().shadeRounded(Colour(0xe0803a), 4.6, 8);
    for (int cut = 0; cut < 3; ++cut)
        b.move(90 + cut * 26, 78).curve(100 + cut * 26, 92, 100 + cut * 26, 108, 92 + cut * 26, 122)
            .outline(shaded(Colour(0xa04a24), 0.1), 4.4);
    b.ellipse(60, 96, 8, 8).fill({1, 1, 1});
    b.ellipse(61, 97, 4.4, 4.4).fill(palette::ink);
    b.move(38, 108).line(54, 112).outline(palette::ink, 3.4);
    for (const auto& [x, y] : {Point{112, 84}, {136, 92}, {98, 112}, {126, 116}}) // rings of red pepper
        b.ellipse(x, y, 7, 5).outline(Colour(0xe0382f), 4);
}

void roast(Brush& b)
{
    plate(b, 104);
    const Colour crust(0xc8702f);
    for (const double x : {34.0, 186.0})
        b.ellipse(x, 124, 22, 13).shadeRounded(Colour(0xf0c85a), 3.6, 4);
    b.move(34, 116).curve(34, 50, 90, 34, 122, 40).curve(172, 46, 192, 84, 186, 118).curve(160, 140, 60, 140, 34, 116)
        .close().shadeRounded(crust, 4.8, 10);
    b.move(60, 72).curve(78, 54, 100, 50, 116, 54).outline({1, 0.9, 0.6, 0.7}, 7);
    // The scale s flips the whole leg, bone included, so one drawing gives both sides, at x = 54
    // and x = 166. The bone is drawn first and the meat then overlaps its lower end.
    for (const double s : {-1.0, 1.0})
        b.drawTransformed(110 + s * 56, 104, s, 1, 0, [&] {
            b.drawTransformed(20, -30, 1, 1, 0.7, [&] {
                b.roundedRectangle(-6, -34, 12, 34, 4).shadeRounded(bone, 3.6, 3),
                    b.ellipse(-6, -36, 8, 7).ellipse(6, -36, 8, 7).shadeRounded(bone, 3.4, 2);
            });
            b.move(-26, 14).curve(-30, -26, 10, -44, 30, -22).curve(34, 4, 6, 26, -26, 14).close()
                .shadeRounded(lighter(crust, 0.08), 4.4, 6);
        });
    for (const double x : {82.0, 110.0, 138.0})
        b.ellipse(x, 132, 13, 9).shadeRounded(Colour(0x7ab84a), 3.4, 3);
}

void noodles(Brush& b)
{
    b.ellipse(114, 166, 76, 14).fill({0.1, 0.04, 0.06, 0.4});
    const Colour bowl(0xd8403a);
    // The comma keeps both strokes in the loop body, which has no braces. The ink stroke is 10
    // wide and the wood over it 5, which leaves a dark edge of 2.5 on each side. The rim painted
    // next hides the lower ends.
    for (const double x : {150.0, 166.0}) // chopsticks
        b.move(x, 92).line(x + 44, 8).outline(palette::ink, 10),
            b.move(x, 92).line(x + 44, 8).outline(Colour(0xb8743a), 5);
    b.ellipse(110, 84, 94, 28).shadeRounded(porcelain, 4.6, 5);
    b.ellipse(110, 84, 82, 22).shadeRounded(Colour(0xe8a04a), 3, 3);
    for (int strand = 0; strand < 6; ++strand)
        b.move(44 + strand * 12, 84).curve(60 + strand * 12, 66, 84 + strand * 12, 104, 104 + strand * 12, 80)
            .outline(Colour(0xffe9a0), 5);
    b.ellipse(74, 76, 23, 14).shadeRounded(Colour(0xfff8ea), 3.6, 4); // half an egg
    b.ellipse(75, 77, 11, 7).fill(Colour(0xffa42a));
    b.ellipse(128, 74, 20, 11).shadeRounded(Colour(0xd88a7a), 3.6, 4);
    for (const auto& [x, y] : {Point{104, 94}, {146, 90}, {88, 96}, {126, 98}})
        b.ellipse(x, y, 5, 3).fill(Colour(0x5aa83a));
    // The front wall starts and ends at 16 and 204, the exact ends of the rim at 110 ± 94. It
    // comes last because it covers the near edge of the rim.
    b.move(16, 88).curve(40, 116, 180, 116, 204, 88).curve(204, 136, 170, 168, 110, 168).curve(50, 168, 16, 136, 16, 88)
        .close().shadeRounded(bowl, 4.8, 9);
    b.move(34, 124).curve(70, 146, 150, 146, 186, 124).outline(gold, 4);
}

void dish(Brush& b, const Box&, const PictureRequest& request)
{
    // Meals count from 1, the array from 0. Numbers outside the range are pulled in, so 0 gives
    // the buns and 9 the noodles. A fifth dish needs both a new entry here and a higher limit in
    // the clamp.
    constexpr void (*dishes[])(Brush&) = {buns, fishDish, roast, noodles};
    dishes[std::clamp(request.number, 1, 4) - 1](b);
}

void steam(Brush& b, const Box& box)
{
    // Point only serves as a pair here: a place as a fraction of the width, and a share of the
    // full height. In a box of 160 by 120 the middle wisp stands at x = 83.2 and rises 100.8 from
    // y = 112.
    for (const auto& [x, size] : {Point{0.3, 0.8}, {0.52, 1.0}, {0.74, 0.7}}) {
        const double at = box.width * x, foot = box.height - 8, high = box.height * 0.84 * size;
        b.move(at, foot).curve(at - 26, foot - high * 0.3, at + 30, foot - high * 0.6, at, foot - high)
            .outline({1, 1, 1, 0.16}, 18);
        // The narrow bright stroke is 10 shorter than the broad faint one beneath it, so the wisp
        // keeps a soft edge at both ends.
        b.move(at, foot - 4).curve(at - 26, foot - high * 0.3, at + 30, foot - high * 0.6, at, foot - high + 6)
            .outline({1, 1, 1, 0.42}, 7);
    }
}

// Paints the wooden sign above a meal, which says when the meal is served. It is golden during that time.
void hourBoard(Brush& b, const Box& box, const PictureRequest& request)
{
    const double w = box.width, h = box.height;
    // The state comes in through the name of the requested picture. If the name lacks it, the
    // board is brown and has no glow.
    const bool on = request.nameContains("on");
    for (const double x : {40.0, w - 40})
        b.move(x, 0).line(x, 30).outline(palette::ink, 5);
    if (on)
        for (int spread = 8; spread > 0; --spread)
            b.roundedRectangle(10 - spread, 26 - spread, w - 20 + 2 * spread, h - 34 + 2 * spread, 10 + spread)
                .fill(Colour(0xffd060, 0.07));
    b.roundedRectangle(10, 26, w - 20, h - 34, 10).shadeRounded(on ? Colour(0xe8962f) : Colour(0x8a5a40), 4.6, 6);
    b.roundedRectangle(17, 33, w - 34, h - 48, 6).outline(on ? Colour(0xfff0b0) : Colour(0xd8a878, 0.5), 2.2);
}

} // namespace

PicturePainters restaurantPictures()
{
    // The array is static, so a result that refers to it stays valid after the return. The sizes
    // must match the numbers inside the painters. Painters that take only a brush and a box go
    // through painterFrom, while hourBoard and dish fit as they are, since they read the request.
    static constexpr PicturePainter all[] = {
        {"meal/room", 1600, 720, painterFrom<room>},
        {"meal/bench", 1700, 220, painterFrom<bench>},
        {"meal/cook", 470, 540, painterFrom<cook>},
        {"meal/steam", 160, 120, painterFrom<steam>},
        {"meal/board", 210, 108, hourBoard},
        {"ui/restaurant/", 220, 180, dish},
    };
    return all;
}

} // namespace standin
