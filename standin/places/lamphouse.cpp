/*
 * Paints the house as one picture, and its windows, its sign and the panes of the calendar as
 * pictures of their own. Windows and panes read their state from words in the requested name, so
 * one painter gives all their forms. The roof, the door and the windows are lambdas that build a
 * path, because painting or clipping uses a path up and the same shape is needed again. Where an
 * outline follows a fill without a new path, the last argument of the fill, true, has kept the
 * path.
 */
#include "standin/pictures.h"
#include "standin/places/places.h"
#include "standin/things/cards.h"

#include <cmath>

// Paints the page with rewards for daily logins: the lamp keeper's house. One more window is lit on every day on which
// the player logs in.

namespace standin {

using namespace material;

namespace {

// Lighter and darker parts of the walls, the roof and the beams are worked out from these three
// colours, so a change here reaches all of them.
constexpr Colour plaster{0x6f6a9a}, beam{0x5a3a3a}, tile{0x3a4f9a};

// Strokes the line three times: first dark and 6 wider, which leaves an edge of 3 on both sides,
// then in the colour of the wood, and at last as a narrow light line that is moved up and left by
// 2.
void timber(Brush& b, double x1, double y1, double x2, double y2, double wide = 16)
{
    b.move(x1, y1).line(x2, y2).outline(palette::ink, wide + 6);
    b.move(x1, y1).line(x2, y2).outline(beam, wide);
    b.move(x1 - 2, y1 - 2).line(x2 - 2, y2 - 2).outline(lighter(beam, 0.2), wide * 0.25);
}

// Paints the lamp keeper's house with six dark windows, one for each of the first six login rewards. The seventh reward
// is behind the open door.
void house(Brush& b, const Box& box)
{
    const double w = box.width;
    b.halo(w / 2, 380, 490, Colour(0xffb868), 0.35);
    // smoke and chimney
    for (int puff = 0; puff < 5; ++puff)
        b.ellipse(246 + puff * 17 + puff % 2 * 8, 44 - puff * 9, 17 + puff * 4, 13 + puff * 3)
            .fill(Colour(0xc8b8d8, 0.30 - puff * 0.04));
    // The chimney covers a part of the lowest puff of smoke. Its own foot disappears behind the
    // roof, which is painted later and begins at y 84.
    b.rectangle(212, 46, 50, 110).shade(Colour(0x8a5a62), 4.4);
    b.roundedRectangle(203, 40, 68, 18, 4).shade(Colour(0xa8727a), 4);
    // walls
    b.rectangle(62, 214, w - 124, 482)
        .fillAcross({{0, lighter(plaster, 0.22)}, {0.5, plaster}, {1, shaded(plaster, 0.45)}}, true);
    b.outline(palette::ink, 5);
    // The shadow of the roof lies on the upper 60 units of the wall. The beams are painted after
    // it and are not darkened.
    b.rectangle(62, 214, w - 124, 60).fillDown({{0, {0.07, 0.04, 0.2, 0.6}}, {1, {0.07, 0.04, 0.2, 0}}});
    // The beams frame six fields, two rows of three, to the left of the door. They end at 594,
    // because the stone frame of the door begins at 600.
    for (const double y : {236.0, 452.0, 684.0})
        timber(b, 62, y, 594, y);
    for (const double x : {72.0, 244.0, 416.0, 590.0})
        timber(b, x, 226, x, 690);
    // Builds the outline of the roof anew at each call: once for the fill and its outline, and
    // once for the clipping.
    const auto roof = [&]() -> Brush& {
        return b.move(120, 84).line(w - 120, 84).curve(w - 96, 150, w - 50, 200, w - 6, 226).line(6, 226)
            .curve(50, 200, 96, 150, 120, 84).close();
    };
    roof().fillDown({{0, lighter(tile, 0.25)}, {1, shaded(tile, 0.35)}}, true);
    b.outline(palette::ink, 6);
    roof().drawClipped([&] {
        for (int row = 0; row < 5; ++row)
            for (int at = 0; at < 27; ++at) {
                // Odd rows are shifted by 19, half a tile. 27 tiles of 38 take up 1026, enough for
                // the width of 980 even after the shift. The clipping cuts off what goes past the
                // sloping sides.
                const double left = at * 38 - row % 2 * 19.0, top = 92 + row * 28;
                b.move(left, top).curve(left, top + 32, left + 38, top + 32, left + 38, top)
                    .outline(shaded(tile, 0.6).alpha(0.6), 3);
            }
        b.rectangle(0, 84, w, 20).fill({1, 1, 1, 0.14});
    });
    b.roundedRectangle(108, 74, w - 216, 18, 6).shade(lighter(tile, 0.12), 4.4);
    // the door
    const double x = 752, foot = 696;
    // Builds the shape of the door, larger by out at the sides and at the top, while the foot
    // stays at 696. 24 gives the stone frame, and 0 gives the opening.
    const auto opening = [&](double out) -> Brush& {
        return b.move(x - 128 - out, foot).line(x - 128 - out, 400)
            .curve(x - 128 - out, 250 - out, x + 128 + out, 250 - out, x + 128 + out, 400)
            .line(x + 128 + out, foot).close();
    };
    opening(24).fillAcross({{0, Colour(0xb8b4d0)}, {1, Colour(0x6a6690)}}, true);
    b.outline(palette::ink, 5);
    // The angle goes from pi to 2 pi in steps of 15 degrees. That is the upper half of the circle,
    // because y grows downwards: stone 6 points straight up, from y 286 to 262. These 13 joints
    // and the 8 at the sides form a single path, which is stroked once below, so nothing else may
    // be painted in between.
    for (int stone = 0; stone < 13; ++stone) {
        const double angle = M_PI + stone * M_PI / 12;
        b.move(x + std::cos(angle) * 130, 400 + std::sin(angle) * 114)
            .line(x + std::cos(angle) * 152, 400 + std::sin(angle) * 138);
    }
    for (const double y : {460.0, 530.0, 600.0, 664.0})
        for (const double s : {-1.0, 1.0})
            b.move(x + s * 128, y).line(x + s * 152, y);
    b.outline(palette::ink.alpha(0.6), 3);
    opening(0).glow(x, 480, 250,
        {{0, Colour(0xfffbe0)}, {0.4, Colour(0xffd87a)}, {0.8, Colour(0xf0903a)}, {1, Colour(0x9a4a3a)}}, true);
    b.outline(palette::ink, 5);
    opening(0).drawClipped([&] {
        // 14 rays, pi / 7 apart, make a full turn. They are 330 long and would go far past the
        // door without the clipping.
        for (int ray = 0; ray < 14; ++ray)
            b.drawTransformed(x, 470, 1, 1, ray * M_PI / 7,
                [&] { b.polygon({{0, 0}, {-24, -330}, {24, -330}}).fill({1, 1, 0.85, 0.16}); });
        b.rectangle(x - 130, 640, 260, 60).fillDown({{0, Colour(0xb8643a)}, {1, Colour(0x7a3a34)}});
    });
    // The doorstep covers the lower edge of the door at y 696.
    b.roundedRectangle(x - 176, 684, 352, 14, 4).shade(Colour(0x9a96b8), 4);
    for (const double s : {-1.0, 1.0})
        b.drawTransformed(x + s * 176, 330, 0.62, [&] { lamp(b, Colour(0xffc860)); });
    b.halo(x, 470, 250, Colour(0xffd070), 0.35);
}

// Paints a window of the lamp keeper's house: "off" is dark, "on" is lit, and "now" marks the window that the player
// can open.
void houseWindow(Brush& b, const Box& box, const PictureRequest& request)
{
    const double w = box.width, x = w / 2;
    // A name without "off" counts as lit, so "now" is lit as well.
    const bool on = !request.nameContains("off"), now = request.nameContains("now");
    const auto pane = [&](double out) -> Brush& {
        return b.move(x - 58 - out, 152 + out).line(x - 58 - out, 74)
            .curve(x - 58 - out, 24 - out, x + 58 + out, 24 - out, x + 58 + out, 74)
            .line(x + 58 + out, 152 + out).close();
    };
    // The halo comes first, so that the frame and the glass cover its middle.
    if (on)
        b.halo(x, 92, now ? 98 : 88, Colour(now ? 0xffe07a : 0xffb050), now ? 1 : 0.6);
    // The frame is the pane enlarged by 9 and painted as a full shape. The pane then covers all
    // but its edge.
    pane(9).shade(now ? gold : Colour(0x7a4c3c), 4);
    if (on)
        pane(0).glow(x, 92, 92, {{0, Colour(0xfff6c8)}, {0.6, Colour(now ? 0xffd060 : 0xf0a850)},
            {1, Colour(now ? 0xf09a3a : 0xa85a3a)}}, true);
    else
        pane(0).fillDown({{0, Colour(0x2c3470)}, {1, Colour(0x161a40)}}, true);
    b.outline(palette::ink, 4);
    // Only a dark pane gets this slanting reflection.
    if (!on)
        b.polygon({{x - 50, 120}, {x - 50, 90}, {x + 6, 34}, {x + 30, 40}}).fill({0.7, 0.8, 1, 0.14});
    // The windowsill, on which the day is written.
    b.roundedRectangle(x - 76, 156, 152, 34, 7)
        .fillDown({{0, Colour(now ? 0xffc04a : 0x8a5a44)}, {1, Colour(now ? 0xd8762a : 0x5a3634)}}, true);
    b.outline(palette::ink, 4);
    b.move(x - 68, 161).line(x + 68, 161).outline({1, 1, 0.9, 0.35}, 2);
}

// Paints the sign on the roof of the lamp keeper's house. It shows the title of the page.
void houseName(Brush& b, const Box& box)
{
    const double x = box.width / 2;
    // The cords go down to y 24, and the board, which starts at 20, hides their ends.
    for (const double s : {-1.0, 1.0})
        b.move(x + s * 130, 0).line(x + s * 130, 24).outline(palette::ink, 5);
    b.roundedRectangle(8, 20, box.width - 16, 84, 10).shadeRounded(Colour(0x9a6440), 5, 7);
    for (const double y : {48.0, 76.0})
        b.move(18, y).line(box.width - 18, y + 2).outline(shaded(wood, 0.5).alpha(0.6), 2.4);
    // The dark outline must come first, because half of its width of 12 lies inside the letters
    // and would cover their colour.
    b.text(x, 81, 50, "七日好礼", 0.5).outline(palette::ink, 12);
    b.text(x, 80, 50, "七日好礼", 0.5)
        .fillDown({{0, Colour(0xfffbe0)}, {0.5, Colour(0xffd75a)}, {0.54, Colour(0xf6a42c)}, {1, Colour(0xffe27a)}});
}

// Paints a day of the month as a window. It is dimly lit if the player was online on that day, and bright for today.
void monthPane(Brush& b, const Box& box, const PictureRequest& request)
{
    const double w = box.width, h = box.height;
    // "now" does not contain "on", so on is false for today, and the glow below has to ask for
    // both. For the colours now goes before on, and on before missed. A name with none of these
    // words gets the blue ones.
    const bool on = request.nameContains("on"), now = request.nameContains("now");
    const bool missed = request.nameContains("missed");
    const Colour top = now ? Colour(0xffd468)
        : on ? Colour(0x8a5440)
        : missed ? Colour(0x4a3a5c)
        : Colour(0x3c3f74);
    const Colour bottom = now ? Colour(0xe8822a)
        : on ? Colour(0x4c2c3c)
        : missed ? Colour(0x2c2442)
        : Colour(0x222450);
    // Both this fill and the glow keep the path, so that the outline after them still has it.
    b.roundedRectangle(4, 4, w - 8, h - 8, 12).fillDown({{0, top}, {1, bottom}}, true);
    if (on || now)
        b.glow(w / 2, h * 0.46, w * 0.62, {{0, Colour(0xfff0b0, now ? 0.9 : 0.5)}, {1, Colour(0xfff0b0, 0)}}, true);
    b.outline(palette::ink, 4);
    const Colour rim = now ? Colour(0xfffbe0) : on ? Colour(0xc88a4a) : Colour(0x6a6ea8, 0.9);
    b.roundedRectangle(6, 6, w - 12, h - 12, 10).outline(rim, now ? 3 : 2);
}

} // namespace

// The names that end in a hyphen are beginnings, and the rest of the requested name gives the
// state. Their painters need the request and are therefore listed without painterFrom.
PicturePainters lamphousePictures()
{
    static constexpr PicturePainter all[] = {
        {"gift/house", 980, 700, painterFrom<house>},
        {"gift/window-", 200, 196, houseWindow},
        {"gift/name", 330, 112, painterFrom<houseName>},
        {"gift/pane-", 120, 130, monthPane},
    };
    return all;
}

} // namespace standin
