/*
 * Paints book covers, stones, a flask and a striped strip from vector shapes, and offers them in a
 * table that gives the path, size and painter of each picture. The book and the stone each have
 * one function with a number for the rank, which picks the colour and, for books, adds decoration
 * step by step. The table entries supply that number, either fixed or taken from the request.
 * Shapes are layered from back to front, so the order of calls decides what stays visible.
 */
#include "standin/pictures.h"
#include "standin/things/items.h"

#include <algorithm>
#include <cmath>

// Paints books and stones for summoning heroes, and the flask in which unused stones are turned into dust.

namespace standin {

using namespace material;

namespace {

// Paints a summoning book. Books for rarer heroes have more decoration on their cover. The picture is 240 x 300.
void callBook(Brush& b, int kind)
{
    // The list is read at kind - 1, so kind must be from 1 to 4: green, blue, purple and orange.
    constexpr std::uint32_t covers[] = {0x3f9a4a, 0x3478d0, 0x8a48c8, 0xe07a24};
    const Colour c(covers[kind - 1]), light = lighter(c, 0.6);
    b.halo(120, 158, 118, c, kind > 2 ? 0.9 : 0.6);
    b.ellipse(126, 280, 92, 12).fill({0.06, 0.02, 0.08, 0.4});
    // Only the highest kind has wings. They are painted before the pages and cover, which hide the
    // roots of the feathers at x = 50 and 190.
    if (kind == 4)
        for (const double side : {-1.0, 1.0})
            for (int feather = 0; feather < 4; ++feather)
                b.drawTransformed(120 + side * 70, 128, side, 1, 0, [&] {
                    b.drawTransformed(0, 0, 1, 1, -0.75 + feather * 0.32, [&] {
                        // Feathers shrink from 62 to 38 units, and the shorter ones come later, so
                        // they lie on top.
                        const double far = 62 - feather * 8;
                        b.move(0, -11).curve(far * 0.5, -24, far * 0.9, -17, far, -2)
                            .curve(far * 0.8, 9, far * 0.4, 12, 0, 11).close()
                            .shadeRounded(feather % 2 ? Colour(0xffe9a0) : Colour(0xf6b83a), 3.4, 4);
                    });
                });
    solid(b, block(52, 50, 150, 226, 8), Colour(0xf6e8c8), 4.5, 5); // the pages
    for (int leaf = 0; leaf < 4; ++leaf)
        b.move(196 - leaf * 3, 56).line(196 - leaf * 3, 270).outline(Colour(0xc8a478, 0.7), 1.6);
    // The cover ends at x = 190 and the pages at 202, so a strip of paper 12 wide stays visible on
    // the right.
    solid(b, block(44, 44, 146, 230, 10), c, 5, 10);
    b.rectangle(46, 48, 22, 222).fillAcross({{0, shaded(c, 0.4)}, {0.5, lighter(c, 0.2)}, {1, shaded(c, 0.45)}});
    b.roundedRectangle(78, 58, 100, 202, 8).outline(gold, 4);
    // One triangle, drawn for the upper right corner, serves for all four. It is turned by a
    // quarter for each next corner, clockwise.
    for (const auto& [x, y, turn] :
        {std::tuple{184.0, 50.0, 0.0}, {184.0, 268.0, M_PI / 2}, {50.0, 268.0, M_PI}, {50.0, 50.0, -M_PI / 2}})
        b.drawTransformed(x, y, 1, 1, turn,
            [&] { b.polygon({{-28, -4}, {4, -4}, {4, 28}}).shadeRounded(gold, 3.4, 3); });
    // The picture on the book's cover: an arched window with a dark figure in bright light.
    const auto window = [&](double in) -> Brush& {
        // Only builds the path, moved inwards by `in`. A negative value makes it larger: -7 gives
        // the gold frame, from x = 85 to 171 around a window from 92 to 164.
        return b.move(92 + in, 208 - in).line(92 + in, 136).curve(92 + in, 88 + in, 164 - in, 88 + in, 164 - in, 136)
            .line(164 - in, 208 - in).close();
    };
    window(-7).shadeRounded(gold, 4, 4);
    // Passing true keeps the path for the outline that follows.
    window(0).glow(128, 170, 70, {{0, {1, 1, 1}}, {0.4, light}, {1, shaded(c, 0.5)}}, true);
    b.outline(palette::ink, 3.4);
    // The window limits what is painted here. Rays and figure may therefore run down to 214, past
    // its lower edge at 208, without spilling onto the cover.
    window(0).drawClipped([&] {
        for (int ray = -2; ray <= 2; ++ray)
            b.polygon({{128, 214}, {128 + ray * 34.0 - 8, 90}, {128 + ray * 34.0 + 8, 90}}).fill({1, 1, 1, 0.3});
        // Raises the head and shoulders while the figure's feet stay at 214, so rarer heroes look
        // taller: 12 for kind 1, up to 24 for kind 4.
        const double tall = 8 + kind * 4;
        b.ellipse(128, 182 - tall, 15, 15).fill(shaded(c, 0.75));
        b.move(100, 214).curve(102, 200 - tall, 114, 196 - tall, 128, 196 - tall)
            .curve(142, 196 - tall, 154, 200 - tall, 156, 214).close().fill(shaded(c, 0.75));
        // From kind 2 the figure wears a headdress with two points, which moves up with the head.
        if (kind > 1)
            b.polygon({{114, 172 - tall}, {118, 154 - tall}, {128, 166 - tall}, {138, 154 - tall}, {142, 172 - tall}})
                .fill(shaded(c, 0.75));
    });
    // Centres the row on x = 128. Four stars stand at 96.5, 117.5, 138.5 and 159.5; dividing by
    // 2.0 rather than 2 keeps the half steps that even numbers need.
    for (int star = 0; star < kind; ++star)
        b.star(128 + (star - (kind - 1) / 2.0) * 21, 234, 9).shadeRounded(Colour(0xffe07a), 2.6, 1.5);
    solid(b, block(180, 144, 24, 34, 5), gold, 4, 4); // a clasp
    b.ellipse(192, 160, 5, 5).fill(palette::ink);
    if (kind > 2)
        jewel(b, 128, 72, 12, kind == 3 ? Colour(0x6ae0f0) : Colour(0xe0384a));
    if (kind == 4) {
        b.move(88, 46).line(80, 16).line(104, 30).line(120, 11).line(136, 30).line(160, 16).line(152, 46).close()
            .shadeRounded(gold, 4.5, 5);
        for (const auto& [x, y] : {Point{80, 15}, {120, 9}, {160, 15}})
            b.ellipse(x, y + 2, 6, 6).shadeRounded(Colour(0xe0384a), 3, 2);
    }
}

// Paints a summoning stone of bronze, silver or gold, with the sign of the lamp. The picture is 100 x 100.
void callStone(Brush& b, int rarity)
{
    // Read at rarity - 1, so rarity must be from 1 to 3. The table entry clamps the requested
    // number before it gets here.
    constexpr std::uint32_t matters[] = {0xc8825a, 0xc4d1e2, 0xf0b83a};
    const Colour c(matters[rarity - 1]);
    b.halo(50, 50, 50, c, 0.7);
    metal(b, [](Brush& p) {
        p.move(50, 8).line(82, 24).line(90, 58).line(66, 90).line(34, 90).line(10, 58).line(18, 24).close();
    }, c, 4.5);
    // A smaller copy of the stone's seven-sided shape, darker at the top than at the bottom, so
    // the middle looks sunken.
    b.move(50, 20).line(73, 32).line(79, 57).line(62, 79).line(38, 79).line(21, 57).line(27, 32).close()
        .fillDown({{0, shaded(c, 0.5)}, {1, shaded(c, 0.25)}}, true);
    b.outline(palette::ink, 2.6);
    flame(b, 50, 72, 36, lighter(c, 0.35), Colour(0xfff8d8));
}

// Paints the flask in which unused summoning stones are turned into dust. It is half full. The picture is 260 x 330.
void dustFlask(Brush& b)
{
    const Colour dust(0xa65be6);
    b.halo(130, 210, 126, dust, 0.8);
    b.ellipse(130, 312, 96, 13).fill({0.06, 0.02, 0.08, 0.4});
    const auto flask = [&](double in) -> Brush& {
        // As with the book's window, a larger `in` gives a narrower outline: 0 is the glass
        // itself, 7 the space inside it.
        return b.move(104 + in, 30).line(104 + in, 116).curve(20 + in, 150, 14 + in, 304 - in, 130, 306 - in)
            .curve(246 - in, 304 - in, 240 - in, 150, 156 - in, 116).line(156 - in, 30).close();
    };
    flask(0).fillAcross({{0, Colour(0xd8e8ff, 0.5)}, {0.4, Colour(0x8aa0d8, 0.25)}, {1, Colour(0x5a6aa8, 0.5)}});
    // The wavy surface near y = 200 is drawn as wide as the picture, and the clip cuts it to the
    // flask, leaving 7 units of clear glass around the dust.
    flask(7).drawClipped([&] {
        b.move(0, 206).curve(70, 186, 180, 226, 260, 200).line(260, 330).line(0, 330).close()
            .fillDown({{0, lighter(dust, 0.35)}, {0.4, dust}, {1, shaded(dust, 0.5)}});
        for (int i = 0; i < 46; ++i) {
            const double x = 30 + stableRandom(151, i) * 200, y = 130 + stableRandom(152, i) * 170;
            // Every fifth grain is a star, which makes 10 stars and 36 round specks. Heights start
            // at 130, above the surface, so some grains can float over the dust.
            i % 5 ? b.ellipse(x, y, 2.6, 2.6).fill(Colour(0xf4e0ff, 0.9))
                  : b.star(x, y, 8, 0.25, 4).fill({1, 1, 1, 0.95});
        }
    });
    flask(0).outline(palette::ink, 6);
    b.move(44, 226).curve(38, 190, 62, 160, 96, 144).outline({1, 1, 1, 0.75}, 7);
    solid(b, block(92, 16, 76, 20, 6), gold, 4.5, 5);
    // Places the glints at (84, 12), (130, 26) and (176, 12), with the middle one lower.
    for (int i = 0; i < 3; ++i)
        glint(b, 130 + (i - 1) * 46, 8 + i % 2 * 14 + 4, 13);
}

} // namespace

PicturePainters callbooksPictures()
{
    // Lambdas without captures fill in the kind that callBook needs. The stones share one entry
    // and read their rarity from request.number, clamped so that 0 gives bronze and 7 gives gold.
    static constexpr PicturePainter all[] = {
        {"ui/common/kb_lv", 240, 300, [](Brush& b, const Box&, const PictureRequest&) { callBook(b, 1); }},
        {"ui/common/kb_lan", 240, 300, [](Brush& b, const Box&, const PictureRequest&) { callBook(b, 2); }},
        {"ui/common/kb_zi", 240, 300, [](Brush& b, const Box&, const PictureRequest&) { callBook(b, 3); }},
        {"ui/common/kb_cheng", 240, 300, [](Brush& b, const Box&, const PictureRequest&) { callBook(b, 4); }},
        {"ui/tujian/stone-", 100, 100, [](Brush& b, const Box&, const PictureRequest& request) { callStone(b, std::clamp(request.number, 1, 3)); }},
        {"ui/tujian/still", 260, 330, painterFrom<dustFlask>},
        {"ui/tujian/stripe", 180, 14, [](Brush& b, const Box&, const PictureRequest&) {
            // The slanted bars repeat every 20 units, and nine of them fill the width of 180
            // exactly, so copies placed side by side continue the pattern.
            for (int i = 0; i < 9; ++i)
                b.polygon({{i * 20.0 + 4, 14}, {i * 20.0 + 10, 0}, {i * 20.0 + 18, 0}, {i * 20.0 + 12, 14}})
                    .fill({1, 1, 1, 0.45});
        }},
    };
    return all;
}

} // namespace standin
