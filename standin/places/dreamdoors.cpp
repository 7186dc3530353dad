/*
 * Paints the screen that leads to the dream dungeons: the doors, their names and crests, the sky
 * behind them, a whirl and two mode buttons. `doorOf` turns a dungeon number into the texts and
 * colours that the door and its name share. A door is built from back to front, starting with a
 * glow and a clipped piece of the dungeon's battle backdrop, then the frame, clouds, treasure and
 * more clouds. The table at the end reads the number or a word from the requested picture name and
 * passes it to the painters.
 */
#include "standin/pictures.h"
#include "standin/places/places.h"

#include <algorithm>
#include <array>
#include <cmath>

// Paints the two doors that lead to dream dungeons. They stand on clouds, and treasures from the dungeon lie in front
// of each door.

namespace standin {

using namespace material;

namespace {

// The numbers start at 1 because they are the numbers in picture requests. They also give the
// order of the entries in `doorOf`.
enum Dream { Gold = 1, Dust, Machine };

// What differs from door to door. `backdrop` has to be the name of a backdrop in the dream
// dungeons' table, `words` is the name painted as text, and `letters` holds its upper and lower
// colour.
struct Door {
    std::string_view backdrop, words;
    double from; // left edge of the part of the backdrop that is visible through the door
    Colour frame, light, letters[2];
};

// Returns the door for a dungeon number. A number out of range is moved to the nearest valid one,
// so 0 gives the gold door and 7 the machine door. The reference stays valid because the table is
// static.
const Door& doorOf(int dream)
{
    static constexpr Door doors[] = {
        {"gold", "金币幻境", 530, Colour(0xe8a83a), Colour(0xffe08a), {Colour(0xfff6b8), Colour(0xffa62e)}},
        {"dust", "粉尘幻境", 540, Colour(0xb8c4cc), Colour(0x9af0e0), {Colour(0xf2fffa), Colour(0x5cc8d8)}},
        {"machine", "机械幻境", 420, Colour(0xb87048), Colour(0xffb070), {Colour(0xffeed0), Colour(0xe8783c)}},
    };
    return doors[std::clamp(dream, 1, 3) - 1];
}

// Each lump is a middle point and a radius, flattened to 0.62 of its height. Later lumps cover
// earlier ones, so the order in the list matters.
void cloudBank(Brush& b, std::initializer_list<std::array<double, 3>> lumps, Colour top, Colour low)
{
    for (const auto& [x, y, r] : lumps)
        b.ellipse(x, y, r, r * 0.62).fillDown({{0, top}, {1, low}});
}

// Puts the arched outline of the door into the brush, and leaves it to the caller to paint or clip
// it. A positive `in` makes the arch smaller, a negative one larger: 0 spans x 56 to 504 with the
// foot at y 352, while -9 spans 47 to 513 with the foot at 361.
Brush& opening(Brush& b, double in)
{
    return b.move(56 + in, 352 - in).line(56 + in, 190).curve(56 + in, 56 + in, 190, 34 + in, 280, 34 + in)
        .curve(370, 34 + in, 504 - in, 56 + in, 504 - in, 190).line(504 - in, 352 - in).close();
}

void cog(Brush& b, double x, double y, double reach, Colour colour, int teeth)
{
    // Every tooth takes four points, two at the full reach and two at 0.78 of it. Ten teeth make
    // 40 points, 9 degrees apart. The first point has the angle 0 and must be a `move`, because
    // the lines need a start.
    solid(b, [=](Brush& p) {
        for (int at = 0; at < teeth * 4; ++at) {
            const double angle = at * M_PI / (teeth * 2), far = at % 4 < 2 ? reach : reach * 0.78;
            at ? p.line(x + std::cos(angle) * far, y + std::sin(angle) * far) : p.move(x + far, y);
        }
        p.close();
    }, colour, 4, 6);
    b.ellipse(x, y, reach * 0.42, reach * 0.42).fill(shaded(colour, 0.55), true);
    b.outline(palette::ink, 3);
    b.ellipse(x, y, reach * 0.16, reach * 0.16).fill(lighter(colour, 0.4));
}

// `flat` is the height of the coin compared with its width; a smaller value makes it lie flatter.
void coin(Brush& b, double x, double y, double size, double flat)
{
    b.ellipse(x, y, size, size * flat).shadeRounded(gold, 3, size * 0.2);
    b.ellipse(x - 1, y - 1, size * 0.62, size * 0.62 * flat).outline(Colour(0xfff0a8), 2);
}

// Paints the treasures of a dream dungeon, which lie on the clouds in front of its door.
void spiltTreasure(Brush& b, int dream)
{
    if (dream == Gold) {
        // The heap goes first, and the coins and jewels are then scattered over it. The coins stay
        // between x 330 and 526, within the heap's foot.
        b.move(300, 372).curve(340, 330, 400, 306, 452, 316).curve(506, 326, 530, 356, 548, 378).close()
            .shadeRounded(Colour(0xf0b038), 4, 8);
        for (int i = 0; i < 26; ++i)
            coin(b, 330 + stableRandom(31, i) * 196, 340 + stableRandom(32, i) * 32, 12, 0.5);
        for (const auto& [x, y] : {Point{94, 366}, {130, 376}, {178, 370}, {236, 380}})
            coin(b, x, y, 13, 0.5);
        jewel(b, 424, 322, 15, Colour(0xe0485a)), jewel(b, 486, 340, 12, Colour(0x4fc3e8));
    } else if (dream == Dust) {
        b.move(30, 378).curve(80, 330, 130, 338, 190, 350).curve(280, 366, 300, 340, 380, 352)
            .curve(450, 360, 500, 350, 540, 380).close().shadeRounded(Colour(0xf2d49c), 4, 8);
        for (int i = 0; i < 5; ++i)
            b.move(90 + i * 84, 366).curve(110 + i * 84, 358, 130 + i * 84, 362, 150 + i * 84, 368)
                .outline(Colour(0xc89c70, 0.7), 2.5);
        // Eight spokes an eighth of a turn apart, then the rim, then the hub. The rim at radius 28
        // crosses the spokes, which reach 44 and stick out as handles. The hub hides the point
        // where they meet.
        b.drawTransformed(112, 340, 1, 1, -0.3, [&] { // a ship's steering wheel
            for (int spoke = 0; spoke < 8; ++spoke)
                b.drawTransformed(0, 0, 1, 1, spoke * M_PI / 4,
                    [&] { stroke(b, [](Brush& p) { p.move(0, 0).line(0, -44); }, wood, 6, 2.6); });
            stroke(b, [](Brush& p) { p.ellipse(0, 0, 28, 28); }, lighter(wood, 0.1), 8, 3);
            b.ellipse(0, 0, 8, 8).shadeRounded(gold, 3, 2);
        });
        b.drawTransformed(462, 352, 1, 1, 0.35, [&] { // a bottle with a letter in it
            glass(b, [](Brush& p) {
                p.move(-34, -11).line(16, -11).curve(24, -11, 26, -5, 40, -5).line(40, 5)
                    .curve(26, 5, 24, 11, 16, 11).line(-34, 11).curve(-40, 8, -40, -8, -34, -11).close();
            }, Colour(0x7ad0b0), 3);
            // The letter is painted over the glass, not under it. At 36 x 10 it fits into the
            // bottle's body, which is 22 high.
            b.roundedRectangle(-26, -5, 36, 10, 3).fill(paper);
        });
    } else {
        // Reached for the machine dungeon, and for any number other than those of gold and dust.
        cog(b, 78, 332, 46, Colour(0xd89a50), 10), cog(b, 142, 358, 28, Colour(0x9aa4b8), 8);
        cog(b, 474, 346, 36, Colour(0xb87850), 9);
        // Steam from a joint.
        for (const auto& [x, y, r] : {std::tuple{520.0, 300.0, 22.0}, {536.0, 262.0, 27.0}, {518.0, 220.0, 20.0}})
            b.halo(x - 8, y, r * 1.5, Colour(0xfff4ec), 0.9);
    }
}

// Paints the door to a dream dungeon, and clouds around it. The door itself is 500 wide, the clouds are wider.
void dreamDoor(Brush& b, int dream)
{
    const Door& door = doorOf(dream);
    // The halo is a circle stretched by 1.4 in width, because the door is wider than it is high.
    b.drawTransformed(280, 206, 1.4, 1, 0, [&] { b.halo(0, 0, 206, door.light, 0.6); });
    opening(b, 0).drawClipped([&] {
        // Moves the backdrop so that its x `door.from` lands on 56, the left edge of the opening.
        // For gold this is 56 - 530 * 0.64 = -283.2. The opening is 448 wide and shows 700 of the
        // backdrop's 1280, here 530 to 1230. A `from` above 580 would leave an empty strip at the
        // right.
        b.drawTransformed(56 - door.from * 0.64, -14, 0.64,
            [&] { paintBackdrop(b, {0, 0, 1280, 720}, door.backdrop); });
        b.halo(280, 190, 220, door.light, 0.35);
        // Sixteen faint strokes, 4 to 64 wide, lie on top of each other. Along the edge they add
        // up to about half darkness, and 32 further in the shadow ends. The clip removes their
        // outer halves.
        for (int deep = 1; deep <= 16; ++deep) // shadow along the frame, which makes the opening look deep
            opening(b, 0).outline(Colour(0x241844, 0.042), deep * 4);
    });
    // The frame consists of strokes along arches of slightly different size, from wide ink to a
    // narrow highlight. The wider ones have to come first. They follow the clipped scene, so that
    // they cover its edge.
    opening(b, -9).outline(palette::ink, 31);
    opening(b, -9).outline(shaded(door.frame, 0.35), 23);
    opening(b, -7).outline(door.frame, 17);
    opening(b, -12).outline(lighter(door.frame, 0.55), 4);
    opening(b, 0).outline(palette::ink, 3.5);
    for (int i = 0; i <= 8; ++i) { // decoration along the arch: jewels, knots of rope or rivets
        const double angle = M_PI * (1.08 + i * 0.105), x = 280 + std::cos(angle) * 226;
        const double y = 204 + std::sin(angle) * 176;
        // Step 4 is at 1.5 times pi, the very top of the arch, at (280, 28). It is left out, so
        // four decorations remain on either side.
        if (i == 4)
            continue;
        if (dream == Gold)
            jewel(b, x, y, 10, i % 2 ? Colour(0xe0485a) : Colour(0x4fc3e8));
        else if (dream == Dust)
            b.ellipse(x, y, 11, 11).shadeRounded(Colour(0xfff0dc), 3, 3),
                b.move(x - 6, y + 5).line(x, y - 6).line(x + 6, y + 5).outline(Colour(0xc89a84), 2);
        else
            b.ellipse(x, y, 8, 8).shadeRounded(Colour(0xf0c088), 3, 3);
    }
    // The treasure lies between two banks of cloud: this violet one behind it, and a smaller white
    // one in front that hides its lower edge.
    cloudBank(b, {{{50, 384, 62}}, {{150, 388, 74}}, {{262, 392, 84}}, {{380, 390, 76}}, {{506, 386, 70}}},
        Colour(0xf0e4ff), Colour(0x9a88d0));
    spiltTreasure(b, dream);
    cloudBank(b, {{{10, 402, 40}}, {{206, 402, 52}}, {{336, 404, 56}}, {{552, 402, 42}}}, Colour(0xffffff),
        Colour(0xb8a8e4));
}

// Paints large words without a background: the name of a dream dungeon, or the name of a door ("moon", "sun").
void dreamWords(Brush& b, const Box& box, std::string_view words, Colour upper, Colour lower)
{
    // Position and size depend on the box height, so the same code fits boxes that are 76 and 60
    // high. The text is built again for each layer: a shadow moved down by 4, the ink, and the
    // coloured fill. The fill keeps its path for the thin white line.
    const auto text = [&]() -> Brush& { return b.text(box.width / 2, box.height * 0.74, box.height * 0.64, words, 0.5); };
    b.drawTransformed(0, 4, 1, [&] { text().outline(Colour(0x2a1648), 12); });
    text().outline(palette::ink, 11);
    text().fillDown({{0, upper}, {1, lower}}, true);
    b.outline({1, 1, 1, 0.5}, 1);
}

// Paints the violet sky behind the two doors to dream dungeons. There is a sleeping moon at the left, and a waiting sun
// at the right.
void dreamSky(Brush& b, const Box& box)
{
    const double w = box.width, h = box.height;
    b.rectangle(0, 0, w, h)
        .fillDown({{0, Colour(0x1c1648)}, {0.45, Colour(0x4a3a90)}, {0.8, Colour(0xa878c8)}, {1, Colour(0xf0a8c0)}});
    for (int i = 0; i < 90; ++i) {
        const double x = stableRandom(41, i) * w, y = stableRandom(42, i) * h * 0.7;
        // Every ninth point becomes a larger star with four tips, which makes 10 of the 90. The
        // others are small dots.
        i % 9 ? b.ellipse(x, y, 1.6, 1.6).fill({1, 1, 1, 0.7}) : b.star(x, y, 7, 0.25, 4).fill(Colour(0xfff4c8, 0.9));
    }
    for (int veil = 0; veil < 3; ++veil)
        b.move(0, h * (0.2 + veil * 0.16))
            .curve(w * 0.3, h * (0.02 + veil * 0.2), w * 0.6, h * (0.5 + veil * 0.06), w, h * (0.16 + veil * 0.14))
            .line(w, h * (0.3 + veil * 0.14))
            .curve(w * 0.6, h * (0.64 + veil * 0.06), w * 0.3, h * (0.2 + veil * 0.2), 0, h * (0.4 + veil * 0.16))
            .close().fill(veil % 2 ? Colour(0x8affe0, 0.08) : Colour(0xff9af0, 0.09));
    for (int row = 0; row < 3; ++row)
        for (int i = 0; i < 12; ++i) {
            // Twelve clouds at a step of an eleventh of the width, starting 50 beyond the left
            // edge, reach past both sides of the picture. Lower rows are whiter and cover the
            // higher ones.
            const double x = (i + stableRandom(43 + row, i)) * w / 11 - 50, r = 70 + stableRandom(46 + row, i) * 60;
            b.ellipse(x, h * (0.84 + row * 0.09), r, r * 0.5)
                .fillDown({{0, mixed(Colour(0xc8a8f0), Colour(0xffffff), row * 0.3).alpha(0.75)},
                    {1, Colour(0x8a6ac0, 0.5)}});
        }
}

// Paints the crest above a door to a dream dungeon: a moon for the left door, a sun for the right one.
void doorCrest(Brush& b, bool sun)
{
    b.halo(50, 50, 50, sun ? Colour(0xffd070) : Colour(0xb0c8ff), 0.9);
    if (sun) {
        // Long and short rays take turns. Their feet are at 26, the radius of the disc, which is
        // painted afterwards and closes the joint.
        for (int ray = 0; ray < 12; ++ray)
            b.drawTransformed(50, 50, 1, 1, ray * M_PI / 6, [&] {
                b.polygon({{-7, -26}, {0, ray % 2 ? -38.0 : -45.0}, {7, -26}}).shadeRounded(Colour(0xff9a3a), 3, 2);
            });
        metal(b, disc(50, 50, 26, 26), Colour(0xffc83a), 4);
    } else {
        solid(b, [](Brush& p) {
            p.move(62, 12).curve(26, 6, 6, 40, 20, 68).curve(34, 96, 74, 92, 86, 66).curve(62, 78, 40, 62, 42, 42)
                .curve(43, 28, 50, 18, 62, 12).close();
        }, Colour(0xdce6ff), 4, 7);
    }
    // The point between the eyes. The moon's is further left, inside the crescent.
    const Point eye = sun ? Point{50, 50} : Point{34, 56};
    // The moon is seen from the side and gets just the right eye, at x 44. The sun gets both, at
    // 40 and 60, and a mouth as well.
    for (const double side : {-1.0, 1.0}) // the moon and the sun have closed eyes
        if (sun || side > 0) {
            const double x = eye.first + side * 10, y = eye.second;
            b.move(x - 6, y - 2).curve(x - 3, y + 3, x + 3, y + 3, x + 6, y - 2).outline(palette::ink, 3);
        }
    if (sun)
        b.move(45, 61).curve(48, 64, 52, 64, 55, 61).outline(palette::ink, 2.6);
}

// Paints the whirl that rotates slowly in an open door to a dream dungeon.
void swirl(Brush& b)
{
    b.halo(200, 200, 190, {1, 1, 1}, 0.35);
    // Five equal arms around (200, 200), the middle of the picture, so the whirl can turn there
    // without wobbling. The glow fades to nothing at 176, about where the arms end, which gives
    // them soft tips.
    for (int arm = 0; arm < 5; ++arm)
        b.drawTransformed(200, 200, 1, 1, arm * 2 * M_PI / 5, [&] {
            b.move(10, -6).curve(60, -70, 150, -60, 176, 30).curve(140, -26, 70, -30, 14, 12).close()
                .glow(0, 0, 176, {{0, {1, 1, 1, 0.6}}, {0.6, {1, 1, 1, 0.4}}, {1, {1, 1, 1, 0}}});
            b.star(150, -34, 9, 0.25, 4).fill({1, 1, 1, 0.9});
        });
}

// Paints a button for one of the two ways to play a dream dungeon: to fight, or to get the rewards without a fight.
// The picture is 250 x 210.
void dreamModeButton(Brush& b, const Box& box, bool fight)
{
    const Colour ground = fight ? Colour(0xc8603a) : Colour(0x4a5ac0);
    b.roundedRectangle(4, 4, box.width - 8, box.height - 8, 18)
        .fillDown({{0, lighter(ground, 0.25)}, {0.7, ground}, {1, shaded(ground, 0.5)}}, true);
    // The `true` keeps the path, so the narrower gold line runs along the middle of the ink line
    // and leaves dark rims on both sides.
    b.outline(palette::ink, 8, true);
    b.outline(gold, 4);
    b.roundedRectangle(8, 8, box.width - 16, box.height - 16, 15).drawClipped([&] {
        for (int ray = 0; ray < 12; ++ray)
            b.drawTransformed(box.width / 2, 92, 1, 1, ray * M_PI / 6,
                [&] { b.polygon({{0, 0}, {-26, -240}, {26, -240}}).fill({1, 1, 0.9, 0.1}); });
        b.halo(box.width / 2, 92, 100, fight ? Colour(0xffe08a) : Colour(0xb8d0ff), 0.7);
        if (!fight) { // a cloud as a bed, with the treasures of the dream dungeon on it
            // The first pass paints all puffs in ink and 4 larger, the second paints them in
            // white. This gives one outline around the whole cloud. Ink and white in a single pass
            // would leave dark lines between the puffs.
            for (const double ink : {4.0, 0.0})
                for (const auto& [x, y, r] : {std::tuple{58.0, 130.0, 34.0}, {194.0, 130.0, 36.0}, {92.0, 112.0, 40.0},
                         {162.0, 110.0, 42.0}, {126.0, 130.0, 50.0}})
                    ink > 0 ? b.ellipse(x, y, r + ink, r * 0.8 + ink).fill(palette::ink)
                            : b.ellipse(x, y, r, r * 0.8).fillDown({{0, {1, 1, 1}}, {1, Colour(0xb8a8e4)}});
            b.move(62, 96).curve(84, 58, 110, 46, 126, 46).curve(146, 46, 170, 62, 188, 96)
                .curve(150, 108, 100, 108, 62, 96).close().shadeRounded(Colour(0xf0b038), 4, 7);
            for (int i = 0; i < 16; ++i) {
                // `up` is the height in the heap. The coins spread up to 54 to either side at the
                // bottom but only 20 at the top, so they form a mound between y 94 and 56.
                const double up = stableRandom(52, i);
                coin(b, 126 + (stableRandom(51, i) * 2 - 1) * (54 - up * 34), 94 - up * 38, 11, 0.55);
            }
            jewel(b, 108, 66, 12, Colour(0xe0485a)), jewel(b, 150, 80, 10, Colour(0x4fc3e8));
            // The letters rise to the right and grow, from size 20 at (174, 72) to size 30 at
            // (210, 32).
            for (int z = 0; z < 3; ++z)
                b.label(174 + z * 18, 72 - z * 20, 20 + z * 5, "Z", Colour(0xfff6de), 0.5, 3);
        } else {
            // Two crossed swords. The outer transform mirrors the first one and the inner one
            // tilts it, so a single angle makes them lean in opposite directions.
            for (const double side : {-1.0, 1.0})
                b.drawTransformed(box.width / 2, 92, side, 1, 0, [&] { b.drawTransformed(0, 0, 1, 1, 0.72, [&] {
                    metal(b, poly({{-9, 26}, {-9, -52}, {0, -72}, {9, -52}, {9, 26}}), steel, 4);
                    solid(b, block(-24, 24, 48, 11, 5), gold, 4, 3), solid(b, block(-6, 34, 12, 26, 4), leather, 4, 3);
                }); });
        }
        // Comes last inside the clip, so it darkens the lower part of the rays and symbols but not
        // the button's border.
        b.rectangle(0, 140, box.width, 80)
            .fillDown({{0, Colour(0x14102c, 0)}, {0.5, Colour(0x14102c, 0.62)}, {1, Colour(0x14102c, 0.75)}});
    });
}

} // namespace

PicturePainters dreamdoorsPictures()
{
    // The door is moved right by 40, because its clouds start at x -30 and would be cut off
    // otherwise. For the crest and the mode button, a word in the name picks the variant: without
    // "sun" the crest is a moon, and without "fight" the button shows the cloud bed.
    static constexpr PicturePainter all[] = {
        {"ui/huanjing/icon", 640, 430, [](Brush& b, const Box&, const PictureRequest& request) { b.drawTransformed(40, 0, 1, [&] { dreamDoor(b, std::clamp(request.number, 1, 3)); }); }},
        {"ui/huanjing/artword", 300, 76, [](Brush& b, const Box& box, const PictureRequest& request) { const Door& door = doorOf(request.number); dreamWords(b, box, door.words, door.letters[0], door.letters[1]); }},
        {"ui/huanjing/29", 220, 60, [](Brush& b, const Box& box, const PictureRequest&) { dreamWords(b, box, "月之门", Colour(0xffffff), Colour(0xa8c0ff)); }},
        {"ui/huanjing/28", 220, 60, [](Brush& b, const Box& box, const PictureRequest&) { dreamWords(b, box, "日之门", Colour(0xfff8c8), Colour(0xffb03a)); }},
        {"ui/huanjing/sky", 1280, 480, painterFrom<dreamSky>},
        {"ui/huanjing/crest", 100, 100, [](Brush& b, const Box&, const PictureRequest& request) { doorCrest(b, request.nameContains("sun")); }},
        {"ui/huanjing/swirl", 400, 400, painterFrom<swirl>},
        {"ui/huanjing/way", 250, 210, [](Brush& b, const Box& box, const PictureRequest& request) { dreamModeButton(b, box, request.nameContains("fight")); }},
    };
    return all;
}

} // namespace standin
