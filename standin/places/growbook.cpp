#include "standin/controls/controls.h"
#include "standin/pictures.h"
#include "standin/places/places.h"
#include "standin/things/cards.h"

#include <algorithm>
#include <cmath>

// Paints the growth book with tasks for a player's first seven days. It shows a tree of lamps that grows by one lamp
// every day.

namespace standin {

using namespace material;

namespace {

// Paints the tree in the growth book, the book with tasks for a player's first seven days. The tree grows every day. On
// the first day, it is a spark in the soil; on the last day, it is 250 high. Its foot is at (0, 0).
void lampTree(Brush& b, int day, bool shines = true)
{
    const Colour leaf(0x5aa84a), soil(0x8a5a3a);
    if (shines)
        b.halo(0, day < 4 ? -30 : -110, 60 + day * 18, Colour(0xffd060), 0.55);
    b.move(-58, 6).curve(-46, -20, 46, -20, 58, 6).curve(30, 16, -30, 16, -58, 6).close().shadeRounded(soil, 4, 6);
    const auto blade = [&](double x, double y, double size, double turn) {
        b.drawTransformed(x, y, size, size, turn, [&] {
            b.move(0, 0).curve(12, -12, 14, -34, 0, -48).curve(-14, -34, -12, -12, 0, 0).close()
                .shadeRounded(leaf, 3.6, 5);
        });
    };
    const auto spark = [&](double x, double y, double size) {
        if (shines)
            b.halo(x, y, size * 2.6, Colour(0xffc040), 0.9);
        flame(b, x, y + size, size * 2, Colour(0xff9a2a));
    };
    if (day == 1)
        return spark(0, -14, 15);
    if (day < 4) {
        const double high = day == 2 ? 46 : 92;
        stroke(b, [=](Brush& p) { p.move(0, -8).curve(-8, -high * 0.4, 8, -high * 0.7, 0, -high); }, shaded(leaf, 0.1), 8, 4);
        blade(0, -high * 0.7, 0.9, 1.1), blade(0, -high * 0.7, 0.9, -1.1);
        if (day == 3)
            blade(0, -34, 0.9, 1.3), blade(0, -34, 0.9, -1.3);
        return spark(0, -high - 10, day == 2 ? 14 : 18);
    }
    const double size = 1.1 + (day - 4) * 0.3;
    leafyTree(b, 0, 0, size, day == 7 ? Colour(0xe8a83a) : mixed(leaf, Colour(0xc8b84a), (day - 4) * 0.2));
    const Point places[] = {{0, -66}, {-34, -58}, {36, -56}, {-18, -92}, {22, -94}, {-46, -76}, {48, -78}};
    for (int at = 0; at < (day - 3) * 2 - 1 && at < 7; ++at)
        b.drawTransformed(places[at].first * size, places[at].second * size, 0.34 + day * 0.02,
            [&] { lamp(b, Colour(0xffc040)); });
    if (day == 7) {
        b.star(0, -124 * size, 26).shadeRounded(Colour(0xffd83a), 4, 4);
    }
}

// Paints the open growth book: a narrow page for the day, and a wide one for the tasks of this day.
void openBook(Brush& b, const Box& box)
{
    const double w = box.width, h = box.height, spine = 350, t = 18, low = h - 26;
    b.roundedRectangle(12, 18, w - 14, h - 20, 26).fill({0.06, 0.02, 0.08, 0.5});
    b.roundedRectangle(4, 4, w - 12, h - 20, 20).shadeRounded(Colour(0x2f6a4a), 5, 9); // the cover
    b.roundedRectangle(12, 12, w - 28, h - 36, 14).outline(gold.alpha(0.85), 2.4);
    const auto page = [&](double from, double to, double inner) { // from the spine to the outer edge
        const double r = to - from;
        for (int leaf = 3; leaf >= 0; --leaf) {
            const double d = leaf * 3.0, side = r > 0 ? d * 0.8 : -d * 0.8;
            b.move(from, t + 12 + d).curve(from + r * 0.16, t - 2 + d, from + r * 0.5, t - 2 + d, to + side, t + 4 + d)
                .line(to + side, low + d - 6)
                .curve(from + r * 0.5, low - 12 + d, from + r * 0.16, low - 12 + d, from, low + 4 + d).close();
            if (leaf)
                b.fill(leaf % 2 ? Colour(0xd8bc90) : Colour(0xf0dcb4), true);
            else if (r > 0)
                b.fillAcross({{0, Colour(0xb08a5c)}, {inner, Colour(0xecd6a8)}, {inner * 3, Colour(0xfbeecb)},
                    {1, Colour(0xecd6a6)}}, true);
            else
                b.fillAcross({{0, Colour(0xf0dcb0)}, {1 - inner * 3, Colour(0xfbeecb)}, {1 - inner, Colour(0xecd6a8)},
                    {1, Colour(0xb89262)}}, true);
            b.outline(leaf ? Colour(0x6a4630) : palette::ink, leaf ? 1.6 : 3.6);
        }
    };
    page(spine, 24, 0.10);
    page(spine, w - 32, 0.05);
    b.rectangle(spine - 20, t + 8, 40, low - t - 4)
        .fillAcross({{0, Colour(0x6a4020, 0)}, {0.5, Colour(0x4a2818, 0.5)}, {1, Colour(0x6a4020, 0)}});
}

// Paints the picture on the left page of the growth book: the tree of lamps on the evening of one of the seven days.
void dayPicture(Brush& b, const Box& box, const PictureRequest& request)
{
    const double x = box.width / 2, y = box.height / 2;
    b.ellipse(x, y, x - 8, y - 8)
        .fillDown(
            {{0, Colour(0x2a2a68)}, {0.55, Colour(0x7a4a80)}, {0.8, Colour(0xe08a50)}, {1, Colour(0x6a4a3a)}}, true);
    b.drawClipped([&] {
        for (int star = 0; star < 26; ++star)
            b.ellipse(stableRandom(star) * box.width, stableRandom(star, 5) * y, 1.6, 1.6).fill({1, 1, 0.9, 0.7});
        b.move(0, box.height * 0.8)
            .curve(x * 0.6, box.height * 0.74, x * 1.4, box.height * 0.74, box.width, box.height * 0.8)
            .line(box.width, box.height).line(0, box.height).close()
            .fillDown({{0, Colour(0x5a8a4a)}, {1, Colour(0x2c4a3a)}});
        b.drawTransformed(x, box.height * 0.87, request.number > 5 ? 0.92 : 1.1,
            [&] { lampTree(b, std::clamp(request.number, 1, 7)); });
    });
    b.ellipse(x, y, x - 8, y - 8).outline(palette::ink, 9);
    b.ellipse(x, y, x - 8, y - 8).outline(gold, 4.4);
}

void dayIcon(Brush& b, const Box& box, const PictureRequest& request)
{
    const int day = std::clamp(request.number, 1, 7);
    constexpr double sizes[] = {0.86, 0.72, 0.58, 0.54, 0.44, 0.37, 0.31};
    b.drawTransformed(box.width / 2, box.height - 9, sizes[day - 1], [&] { lampTree(b, day, false); });
}

// Paints a bookmark that sticks out of the growth book. There is a bookmark for each day, and that of the selected day
// is longer and bright.
void bookmark(Brush& b, const Box& box, const PictureRequest& request)
{
    const bool on = request.nameContains("on");
    const double w = box.width, h = box.height, left = on ? 4 : 18;
    b.move(left + 10, 5).line(w + 6, 5).line(w + 6, h - 9).line(left + 10, h - 9)
        .curve(left, h - 9, left, h - 13, left, h - 19).line(left, 15).curve(left, 9, left, 5, left + 10, 5).close()
        .shadeRounded(on ? Colour(0xf0952b) : Colour(0x3f7a58), 4, 6);
    b.move(w, 13).line(left + 14, 13).line(left + 14, h - 17).line(w, h - 17)
        .outline({1, 0.95, 0.75, on ? 0.7 : 0.3}, 2);
}

// Paints the background of a task in the growth book. It is golden if the player can claim the reward.
void bookRow(Brush& b, const Box& box, const PictureRequest& request)
{
    const double w = box.width, h = box.height;
    const bool on = request.nameContains("on");
    const Colour top = on ? Colour(0xffe08a, 0.95) : Colour(0xe6cc98, 0.55);
    const Colour foot = on ? Colour(0xf8bc54, 0.95) : Colour(0xd8b880, 0.6);
    b.roundedRectangle(4, 4, w - 8, h - 8, 12).fillDown({{0, top}, {1, foot}}, true);
    b.outline(on ? Colour(0xc8702a) : Colour(0x9a6a3a, 0.75), on ? 3.4 : 2.2);
}

// Paints the stamp "claimed" for rewards that are listed on a sheet of paper. It looks like red ink.
void paperStamp(Brush& b, const Box& box)
{
    b.drawTransformed(box.width / 2, box.height / 2, 1, 1, -0.12, [&] {
        b.roundedRectangle(-56, -23, 112, 46, 8).outline(Colour(0xb8322a, 0.85), 4);
        b.text(0, 10, 27, "已领取", 0.5).fill(Colour(0xb8322a, 0.9));
    });
}

} // namespace

PicturePainters growbookPictures()
{
    static constexpr PicturePainter all[] = {
        {"growbook/open", 1160, 640, painterFrom<openBook>},
        {"growbook/day-", 290, 330, dayPicture},
        {"growbook/mark", 130, 88, bookmark},
        {"growbook/row", 120, 110, bookRow},
        {"growbook/fade", 16, 48,
            [](Brush& b, const Box& box, const PictureRequest&) {
                b.rectangle(0, 0, box.width, box.height).fillDown({{0, Colour(0xf3e0b4, 0)}, {1, Colour(0xe8d0a0)}});
            }},
        {"growbook/page", 760, 588,
            [](Brush& b, const Box& box, const PictureRequest&) {
                b.roundedRectangle(0, 0, box.width, box.height, 8)
                    .fillAcross({{0, Colour(0xc8a873)}, {0.12, Colour(0xecd6a8)}, {0.7, Colour(0xf7e8c4)},
                        {1, Colour(0xdcc08c)}}, true);
                b.outline(Colour(0x9a6a3a, 0.8), 2.4);
            }},
        {"growbook/stamp", 136, 70, painterFrom<paperStamp>},
        {"ui/growbook/", 100, 100, dayIcon},
    };
    return all;
}

} // namespace standin
