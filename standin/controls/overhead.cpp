#include "standin/controls/controls.h"
#include "standin/pictures.h"
#include "standin/shine.h"

#include <cmath>

// Paints words and badges that appear over fighters, and the background of skill names.

namespace standin {

using namespace material;

namespace {

// Paints a large slanted word, which battles show for about a second.
void slantedWord(Brush& b, const Box& box, std::string_view word, double size, Colour light, Colour deep)
{
    b.drawTransformed(box.width / 2, box.height / 2, 1, 1, -0.06, [&] {
        const auto letters = [&]() -> Brush& { return b.text(0, size * 0.36, size, word, 0.5); };
        b.drawTransformed(0, size * 0.05, 1, [&] { letters().outline(palette::ink, size * 0.2); });
        letters().outline(palette::ink, size * 0.2);
        letters().outline(deep, size * 0.1);
        letters().fillDown({{0, {1, 1, 0.94}}, {0.5, light}, {1, mixed(light, deep, 0.45)}});
    });
}

void criticalWord(Brush& b, const Box& box, const PictureRequest&)
{
    slantedWord(b, box, "暴击!", 62, Colour(0xfff2a0), Colour(0xc8341a));
}

// Paints the word "overkill" above a fighter who dies from far more damage than necessary. It is in the upper half of
// its box, so that it does not hide the fighter.
void overkillWord(Brush& b, const Box& box, const PictureRequest&)
{
    slantedWord(b, {box.x, box.y, box.width, box.height * 0.5}, "过量击杀", 44, Colour(0xffd24a), Colour(0xb02a3a));
}

void overkillGround(Brush& b, const Box& box, const PictureRequest&)
{
    b.drawTransformed(box.width / 2, box.height * 0.28, 0.7, 0.3, 0, [&] {
        for (int ray = 0; ray < 14; ++ray) {
            const double reach = box.width * (0.32 + 0.14 * stableRandom(5, ray));
            b.drawTransformed(0, 0, 1, 1, ray * M_PI / 7, [&] {
                b.polygon({{0, -34}, {reach, 0}, {0, 34}})
                    .fill(ray % 2 ? Colour(0xff8a2a, 0.9) : Colour(0xd8361a, 0.9));
            });
        }
    });
}

// Paints "rage +", which is shown before the amount of rage that was gained.
void rageWord(Brush& b, const Box& box, const PictureRequest&)
{
    b.label(box.right() - 3, box.height * 0.74, 28, "怒气+", Colour(0xffc24a), 1, 4);
}

// Paints the background of a skill's name. Only its middle may be stretched.
void skillName(Brush& b, const Box& box, const PictureRequest& request)
{
    const bool red = request.nameContains("red");
    const Colour ground = red ? paper : Colour(0x4a2438), rim = red ? Colour(0xb8803a) : Colour(0xe0603a);
    b.roundedRectangle(4, 4, box.width - 8, box.height - 24, 14)
        .fillDown({{0, lighter(ground, 0.2)}, {1, ground}}, true);
    b.outline(palette::ink, 6, true);
    b.outline(rim, 3);
}

// Paints the countdown before a fight: 3, 2, 1 and a word for "start".
void countDown(Brush& b, const Box& box, const PictureRequest& request)
{
    if (request.number)
        return slantedWord(b, box, std::to_string(request.number), 210, Colour(0xfff2b0), Colour(0xc85a1a));
    slantedWord(b, box, "开战", 130, Colour(0xfff2b0), Colour(0xb8301f));
}

} // namespace

PicturePainters overheadPictures()
{
    static constexpr PicturePainter all[] = {
        {"img_critical", 220, 110, criticalWord},
        {"img_overkill", 240, 240, overkillWord},
        {"overkillbg", 420, 240, overkillGround},
        {"growth/strengthened", 420, 120, [](Brush& b, const Box& box, const PictureRequest&) { slantedWord(b, box, "强化成功", 82, Colour(0xffe27a), Colour(0xc8541a)); }},
        {"ui/battle/17", 120, 40, rageWord},
        {"redtmskillbg", 165, 74, skillName},
        {"bluetmskillbg", 165, 74, skillName},
        {"battle/count-", 320, 260, countDown},
    };
    return all;
}

} // namespace standin
