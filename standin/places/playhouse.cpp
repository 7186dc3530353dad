#include "standin/pictures.h"
#include "standin/places/places.h"

#include <cmath>
#include <optional>

// Paints the places where card packs are sold: the playhouse with the hero of the week, and the counter for simple
// packs.

namespace standin {

using namespace material;

namespace {

// Paints a heavy curtain from `from` to `to`. A band pulls it towards the x `tied`; without `tied`, it hangs straight.
void curtain(Brush& b, double from, double to, double low, Colour colour, int folds, std::optional<double> tied = {})
{
    for (int fold = 0; fold < folds; ++fold) {
        const double a = from + (to - from) * fold / folds, c = from + (to - from) * (fold + 1) / folds;
        const double al = tied ? a + (*tied - a) * 0.62 : a, cl = tied ? c + (*tied - c) * 0.62 : c;
        const double ah = tied ? a + (*tied - a) * 0.3 : a - 8 + fold % 2 * 16;
        const double ch = tied ? c + (*tied - c) * 0.3 : c + 8 - fold % 2 * 16;
        b.move(a, 0).curve(a, low * 0.4, al, low * 0.5, al, low * 0.62).curve(al, low * 0.76, ah, low * 0.9, ah, low)
            .line(ch + 1, low).curve(ch + 1, low * 0.9, cl + 1, low * 0.76, cl + 1, low * 0.62)
            .curve(cl + 1, low * 0.5, c + 1, low * 0.4, c + 1, 0).close()
            .fillAcross({{0, shaded(colour, 0.62)}, {0.38, lighter(colour, 0.12)}, {0.6, colour},
                {1, shaded(colour, 0.7)}});
    }
}

// Paints the playhouse. The hero of the week stands in the light. The right half of the curtain is closed, because text
// is shown on it.
void playhouse(Brush& b, const Box& box)
{
    const double w = box.width, h = box.height, x = 548, y = 430, floor = 690;
    b.rectangle(0, 0, w, h)
        .glow(x, y, w * 0.62,
            {{0, Colour(0xffb84a)}, {0.28, Colour(0xd8642a)}, {0.6, Colour(0x6a2440)}, {1, Colour(0x241234)}});
    b.drawAdditively([&] {
        for (int ray = 0; ray < 18; ++ray)
            b.drawTransformed(x, y, 1, 1, ray * M_PI / 9 + 0.1, [&] {
                const double wide = ray % 3 ? 34 : 66;
                b.polygon({{0, 0}, {-wide, -620}, {wide, -620}})
                    .glow(0, 0, 600,
                        {{0, Colour(0xffd070, 0.55)}, {0.6, Colour(0xff9a3a, 0.24)}, {1, Colour(0xff7a3a, 0)}});
            });
    });
    b.halo(x, y, 330, Colour(0xfff0a8), 0.85);
    b.rectangle(0, floor, w, h - floor)
        .fillDown({{0, Colour(0xb8703a)}, {0.3, Colour(0x8a4a2c)}, {1, Colour(0x3a1c28)}});
    for (int plank = -14; plank < 30; ++plank)
        b.move(x + plank * 60, floor).line(x + plank * 150, h).outline(Colour(0x4a2420, 0.55), 3);
    b.ellipse(x, floor + 62, 330, 60)
        .glow(x, floor + 62, 330, {{0, Colour(0xfff0b0, 0.9)}, {0.7, Colour(0xffc060, 0.4)}, {1, Colour(0xffa040, 0)}});
    curtain(b, -20, 230, floor + 40, Colour(0xa82c3c), 6, 30);
    curtain(b, 850, w + 20, floor + 60, Colour(0x7a2a52), 13); // the closed half of the curtain
    b.rectangle(850, 0, w - 850, h)
        .fillAcross({{0, Colour(0x1c0e30, 0.2)}, {0.12, Colour(0x1c0e30, 0.66)}, {1, Colour(0x1c0e30, 0.72)}});
    b.move(850, 0).line(848, floor + 60).outline(palette::ink, 13);
    b.move(850, 0).line(848, floor + 60).outline(gold, 7);
    b.move(849, 0).line(847, floor + 60).outline(Colour(0xffedb8), 2);
    b.roundedRectangle(6, 420, 84, 22, 10).shadeRounded(gold, 4, 5); // the band that ties the curtain back
    for (int flag = 0; flag < 13; ++flag) { // flags at the top
        const double at = flag * w / 12 - 66, wide = w / 12;
        b.move(at, 0).line(at + wide, 0).line(at + wide, 120).curve(at + wide - 18, 184, at + 18, 184, at, 120).close()
            .shadeRounded(flag % 2 ? Colour(0x8a2438) : Colour(0xb83448), 4.4, 7);
        b.move(at + 6, 128).curve(at + 24, 172, at + wide - 24, 172, at + wide - 6, 128).outline(gold, 4);
    }
    // The edge of the stage with its lamps.
    b.rectangle(0, 826, w, h - 826).fillDown({{0, Colour(0x5a2c30)}, {1, Colour(0x1c0e20)}});
    b.rectangle(0, 822, w, 8).fill(gold);
    for (int light = 0; light < 8; ++light) {
        const double at = 100 + light * 112;
        b.halo(at, 812, 62, Colour(0xffd070), 0.85);
        b.move(at - 20, 828).curve(at - 20, 800, at + 20, 800, at + 20, 828).close()
            .shadeRounded(Colour(0xffe9a0), 4, 4);
    }
}

// Paints one half of the curtain that hides the stage until the show begins. It has a golden edge where the halves
// meet. The picture is 340 x 960.
void curtainHalf(Brush& b, const Box& box, bool left)
{
    const double edge = left ? box.width - 8 : 8;
    curtain(b, 0, box.width, 740, Colour(0xb03448), 6);
    b.move(edge, 0).line(edge, 736).outline(palette::ink, 14, true);
    b.outline(gold, 8);
    for (int tassel = 0; tassel < 9; ++tassel)
        b.move(14 + tassel * 38, 734).line(14 + tassel * 38, 760);
    b.outline(palette::ink, 9, true);
    b.outline(gold, 5);
}

// Paints the counter at which green card packs are sold, one or ten at a time.
void packCounter(Brush& b, const Box& box)
{
    const double w = box.width, h = box.height, top = h - 92;
    b.roundedRectangle(0, 0, w, h, 16).drawClipped([&] {
        b.rectangle(0, 0, w, h).fillDown({{0, Colour(0x1c5a44)}, {0.6, Colour(0x2f8a54)}, {1, Colour(0x1a4a3c)}});
        for (const auto& [x, size] : {Point{w * 0.25, 0.9}, {w * 0.74, 1.2}}) {
            for (int ray = 0; ray < 16; ++ray)
                b.drawTransformed(x, top - 90, 1, 1, ray * M_PI / 8 + 0.1, [&] {
                    b.polygon({{0, 0}, {-24, -330 * size}, {24, -330 * size}})
                        .glow(0, 0, 300 * size,
                            {{0, Colour(0xe8ff9a, ray % 2 ? 0.3 : 0.55)}, {1, Colour(0xa8f06a, 0)}});
                });
            b.halo(x, top - 90, 170 * size, Colour(0xd8ff8a), 0.8);
        }
        for (int flag = 0; flag < 12; ++flag) {
            const double at = flag * w / 11 - 40, wide = w / 11;
            b.move(at, 0).line(at + wide, 0).line(at + wide, 26).curve(at + wide - 8, 48, at + 8, 48, at, 26).close()
                .shadeRounded(flag % 2 ? Colour(0xf0e8d0) : Colour(0x3f9a5a), 3.4, 4);
        }
        solid(b, block(-12, top, w + 24, 30, 4), Colour(0xa8703f), 4.4, 7);
        b.rectangle(0, top + 32, w, 70).fillDown({{0, Colour(0x5a3424)}, {1, Colour(0x3a2020)}});
        for (int plank = 1; plank < 12; ++plank)
            b.rectangle(plank * w / 12, top + 34, 3, 70).fill(Colour(0x2a1418, 0.7));
    });
    b.roundedRectangle(2, 2, w - 4, h - 4, 15).outline(palette::ink, 5);
}

} // namespace

PicturePainters playhousePictures()
{
    static constexpr PicturePainter all[] = {
        {"mall/playhouse", 1600, 960, painterFrom<playhouse>},
        {"mall/curtain-", 340, 960, [](Brush& b, const Box& box, const PictureRequest& request) { curtainHalf(b, box, request.nameContains("left")); }},
        {"mall/packcounter", 860, 330, painterFrom<packCounter>},
    };
    return all;
}

} // namespace standin
