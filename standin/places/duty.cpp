#include "standin/controls/controls.h"
#include "standin/pictures.h"
#include "standin/places/places.h"
#include "standin/signs/signs.h"
#include "standin/things/cards.h"
#include "standin/things/items.h"

#include <algorithm>
#include <cmath>

// Paints the screen for daily tasks: a board by the town gate with a sheet of paper for each task, and a lamp for
// the oil that players get for finished tasks.

namespace standin {

using namespace material;

namespace {

// Paints the board on which the daily tasks hang. It is early morning, and the town is behind the board. There is room
// for five reward chests on its upper edge.
void board(Brush& b, const Box& box)
{
    const double w = box.width, h = box.height, top = 214;
    b.rectangle(0, 0, w, h)
        .fillDown({{0, Colour(0x4a6ac0)}, {0.16, Colour(0x9a9ad8)}, {0.3, Colour(0xffc8a0)}, {1, Colour(0xd89a7a)}});
    b.halo(1240, 190, 330, Colour(0xfff0b0), 0.9);
    cumulus(b, 300, 120, 1.1, Colour(0xffe9e0, 0.9), Colour(0xd8a8c0, 0.7));
    cumulus(b, 1010, 84, 0.8, Colour(0xffe9e0, 0.9), Colour(0xd8a8c0, 0.7));
    b.drawHazed(Colour(0xc8a0c0), 0.5, [&] {
        for (const auto& [x, high] :
            {Point{70, 130}, {180, 96}, {560, 110}, {660, 150}, {760, 92}, {1120, 120}, {1480, 140}, {1570, 100}})
            tower(b, x, top + 20, 58, high, Colour(0xb8b4d0), Colour(0x4a6ab8), 66);
    });
    b.rectangle(0, top, w, h - top).fillDown({{0, Colour(0x8a5a40)}, {1, Colour(0x4a2c34)}}, true);
    b.outline(palette::ink, 5);
    for (int plank = 0; plank < 8; ++plank) {
        const double y = top + 30 + plank * 66;
        b.rectangle(0, y, w, 4).fill(Colour(0x2c1620, 0.55));
        b.rectangle(0, y + 4, w, 3).fill(Colour(0xffc890, 0.14));
        for (int grain = 0; grain < 9; ++grain) {
            const double x = std::fmod(plank * 431.0 + grain * 197, w);
            b.move(x, y + 24).curve(x + 60, y + 16, x + 120, y + 36, x + 190, y + 26)
                .outline(Colour(0x3a1c24, 0.35), 2.4);
        }
    }
    b.roundedRectangle(-10, top - 16, w + 20, 34, 8)
        .fillDown({{0, Colour(0xe8ae70)}, {0.5, Colour(0xb87a4c)}, {1, Colour(0x7a4a34)}}, true);
    b.outline(palette::ink, 5);
    b.rectangle(0, top - 11, w, 4).fill({1, 0.95, 0.8, 0.5});
    b.rectangle(0, top + 20, w, 26).fillDown({{0, {0.1, 0.03, 0.1, 0.5}}, {1, {0.1, 0.03, 0.1, 0}}});
}

// Paints the sheet of one task, which hangs on a nail. The colour of its band shows the task's quality.
void sheetOfDuty(Brush& b, const Box& box, const PictureRequest& request)
{
    const double w = box.width, h = box.height;
    const bool chosen = request.nameContains("selected");
    const Colour band = palette::quality[std::clamp(request.number + 1, 1, 5)];
    if (chosen)
        for (int spread = 9; spread > 0; --spread)
            b.roundedRectangle(12 - spread, 12 - spread, w - 24 + 2 * spread, h - 26 + 2 * spread, 8 + spread)
                .fill(Colour(0xffd860, 0.1));
    const auto edge = [&](double off) -> Brush& {
        return b.move(12 + off, 14 + off).line(w - 12 + off, 12 + off).line(w - 12 + off, h - 34 + off)
            .curve(w - 18 + off, h - 26 + off, w - 26 + off, h - 18 + off, w - 34 + off, h - 14 + off)
            .line(12 + off, h - 13 + off).close();
    };
    edge(5).fill({0.08, 0.03, 0.1, 0.4});
    edge(0).fillSlanted({{0, Colour(0xfff6dc)}, {0.6, Colour(0xf1dca8)}, {1, Colour(0xd8b880)}}, true);
    b.outline(chosen ? Colour(0xd8762a) : palette::ink, chosen ? 5 : 4);
    edge(0).drawClipped([&] {
        b.rectangle(0, 0, w, 34).fill(band), b.rectangle(0, 32, w, 3).fill(shaded(band, 0.4)),
            b.rectangle(0, 13, w, 4).fill({1, 1, 1, 0.4});
    });
    b.move(w - 12, h - 34).curve(w - 26, h - 36, w - 34, h - 28, w - 34, h - 14).close()
        .shadeRounded(Colour(0xd0ac74), 3, 2);
    edge(0).outline(chosen ? Colour(0xd8762a) : palette::ink, chosen ? 4.4 : 3.4);
    b.ellipse(w / 2 + 1, 19, 8, 8).fill({0, 0, 0, 0.3});
    b.ellipse(w / 2, 15, 8, 8).shadeRounded(steel, 3, 2);
}

// Paints a drop of oil. Players get oil for tasks.
void drop(Brush& b, const Box& box)
{
    drawCentred(b, box, [&] {
        b.move(0, -46).curve(12, -20, 36, -4, 36, 16).curve(36, 58, -36, 58, -36, 16)
            .curve(-36, -4, -12, -20, 0, -46).close();
        b.glow(-6, 20, 46, {{0, Colour(0xfff6b0)}, {0.5, Colour(0xffbe3a)}, {1, Colour(0xd8782a)}}, true);
        b.outline(palette::ink, 6);
        b.move(-22, 16).curve(-22, 30, -14, 38, -4, 40).outline({1, 1, 1, 0.8}, 5);
    });
}

// Paints the lamp for the oil that players get for finished tasks. It has a burner at the top.
void oilLamp(Brush& b, const Box& box)
{
    const double x = box.width / 2;
    b.halo(x, 70, 78, Colour(0xffc860), 0.9);
    flame(b, x, 66, 58);
    b.roundedRectangle(x - 22, 60, 44, 16, 5).shadeRounded(gold, 4, 4);
    b.move(x - 18, 74).curve(x - 66, 88, x - 70, 164, x - 36, 176).line(x + 36, 176)
        .curve(x + 70, 164, x + 66, 88, x + 18, 74).close()
        .fillDown({{0, Colour(0xeaf6ff, 0.9)}, {0.34, Colour(0xffe08a)}, {0.4, Colour(0xffb52e)},
            {1, Colour(0xd8701f)}}, true);
    b.outline(palette::ink, 5);
    b.move(x - 46, 108).curve(x - 54, 130, x - 46, 152, x - 36, 160).outline({1, 1, 1, 0.75}, 6);
    b.roundedRectangle(x - 48, 170, 96, 16, 6).shadeRounded(gold, 4, 4);
}

// Paints the background of the progress bar of the daily tasks. It looks like a pipe that leads from the oil lamp past
// the five reward chests.
void pipe(Brush& b, const Box& box)
{
    b.roundedRectangle(4, 4, box.width - 8, box.height - 8, (box.height - 8) / 2)
        .fillDown({{0, Colour(0x2a2040)}, {1, Colour(0x4a3a5c)}}, true);
    b.outline(palette::ink, 5);
    b.roundedRectangle(7, 7, box.width - 14, box.height - 14, (box.height - 14) / 2).outline(gold, 2.4);
}

// Paints the round icon of a daily task. It shows what the task is about, for example a card pack, food or a ticket.
void taskSign(Brush& b, const Box&, const PictureRequest& request)
{
    constexpr std::uint32_t grounds[] = {
        0x7a4aa8, 0x3f6a5a, 0xb8506a, 0x8a4a2a, 0x3f6fa8, 0x4a7a3f, 0x4a5a8a, 0x8a6a3a, 0xb87a2a};
    const int at = std::clamp(request.number, 4, 12);
    medal(b, 50, 50, 47, Colour(grounds[at - 4]));
    b.drawTransformed(21, 20, 0.58, [&] {
        switch (at) {
        case 4: return b.drawTransformed(50, 50, 0.36, [&] { packShape(b, packOf(3), false); });
        case 5: return paintItem(b, "cloak", Colour(0xd0453c), 2);
        case 6: return paintItem(b, "gift", Colour(0xe86aa0), 1);
        case 7: return paintItem(b, "food", Colour(), 2);
        case 9: return paintItem(b, "food", Colour(), 1);
        case 10: return paintItem(b, "ticket", Colour(0x4fae4a), 1);
        case 11: return systemSymbol(b, "dig");
        default: return paintItem(b, "coins", gold, 0);
        }
    });
}

} // namespace

PicturePainters dutyPictures()
{
    static constexpr PicturePainter all[] = {
        {"duty/board", 1600, 720, painterFrom<board>},
        {"duty/drop", 60, 64, painterFrom<drop>},
        {"duty/lamp", 160, 196, painterFrom<oilLamp>},
        {"duty/chest-", 120, 120, [](Brush& b, const Box&, const PictureRequest& request) { b.drawTransformed(8, 8, 1.04, [&] { paintItem(b, "chest", Colour(), request.number - 1); }); }},
        {"duty/pipe", 200, 40, painterFrom<pipe>},
        {"ui/everydayactive/item_", 196, 216, sheetOfDuty},
        {"ui/mainUI/huoyue_", 100, 100, taskSign},
    };
    return all;
}

} // namespace standin
