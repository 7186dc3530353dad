#include "standin/pictures.h"
#include "standin/places/places.h"
#include "standin/signs/signs.h"
#include "standin/things/items.h"

#include <algorithm>
#include <cmath>

// Paints pictures for the trials, which are fights of increasing difficulty: a picture for each trial, and a sign for
// each difficulty.

namespace standin {

using namespace material;

namespace {

constexpr std::uint32_t difficultyColours[] = {0x3fa05a, 0x3f82d8, 0x9050d8, 0xe8802a, 0xd03a32};

// Paints the sign of a difficulty: a skull, which has more decoration on higher difficulties.
void trialFace(Brush& b, int difficulty)
{
    const Colour ground(difficultyColours[difficulty - 1]), horn = difficulty < 4 ? bone : Colour(0xffc86a);
    b.halo(50, 46, 50, ground, difficulty > 3 ? 0.9 : 0.4);
    if (difficulty > 3)
        for (int tongue = 0; tongue < 7; ++tongue)
            flame(b, 14 + tongue * 12, 40 - (tongue % 2) * 5, difficulty > 4 ? 26 : 20, ground, Colour(0xffe88a));
    metal(b, [](Brush& p) {
        p.move(12, 24).curve(30, 24, 42, 18, 50, 10).curve(58, 18, 70, 24, 88, 24).curve(92, 60, 76, 84, 50, 96)
            .curve(24, 84, 8, 60, 12, 24).close();
    }, gold, 4);
    b.move(20, 31).curve(34, 31, 43, 27, 50, 20).curve(57, 27, 66, 31, 80, 31).curve(82, 58, 70, 77, 50, 86)
        .curve(30, 77, 18, 58, 20, 31).close()
        .fillDown({{0, lighter(ground, 0.3)}, {1, shaded(ground, 0.5)}}, true);
    b.outline(palette::ink, 3);
    for (const double side : {-1.0, 1.0})
        if (difficulty > 1) // the horns are larger on higher difficulties
            b.drawTransformed(50 + side * 15, 42, side * (0.4 + difficulty * 0.13), 0.4 + difficulty * 0.13, 0, [&] {
                b.move(-5, 8).curve(6, 10, 26, 4, 30, -24).curve(20, -10, 10, -8, -3, -6).close()
                    .shadeRounded(horn, 3.4, 3);
            });
    b.drawTransformed(23, 29, 0.54, [&] { emblem(b, "skull"); });
    if (difficulty > 2)
        for (const double side : {-1.0, 1.0})
            b.halo(50 + side * 7, 54, 8, Colour(difficulty > 4 ? 0xff4a2a : 0xffd84a), 1);
    if (difficulty == 5)
        b.move(34, 36).line(31, 18).line(42, 26).line(50, 12).line(58, 26).line(69, 18).line(66, 36).close()
            .shadeRounded(gold, 3, 3);
}

void trialWords(Brush& b, const Box& box, int difficulty)
{
    constexpr std::string_view words[] = {"简单", "普通", "精英", "史诗", "传说"};
    const auto text = [&]() -> Brush& { return b.text(box.width / 2, 58, 53, words[difficulty - 1], 0.5); };
    text().outline(palette::ink, 14);
    text().fillDown({{0, lighter(Colour(difficultyColours[difficulty - 1]), 0.75)},
        {1, lighter(Colour(difficultyColours[difficulty - 1]), 0.25)}});
}

// Paints the picture of a trial for the list of trials. Its lower edge is dark, because the trial's name is written
// there.
void trialCard(Brush& b, const Box& box, int number)
{
    struct View {
        std::string_view backdrop;
        double from;
    };
    constexpr View places[] = {{"mine", 300}, {"water", 380}, {"abbey", 420}, {"city", 340}, {"academy", 300},
        {"fort", 300}, {"ruins", 300}, {"snow", 300}, {"prison", 300}, {"dragon", 300}};
    const View& view = places[(number + 9) % 10];
    b.drawTransformed(-view.from * 0.4, -46, 0.4, [&] { paintBackdrop(b, {0, 0, 1280, 720}, view.backdrop); });
    b.rectangle(0, 0, box.width, box.height)
        .fillDown({{0, {0, 0, 0.1, 0.1}}, {0.45, {0, 0, 0.1, 0}}, {1, {0.05, 0.02, 0.14, 0.85}}});
}

// Paints the sign for collecting a trial's rewards without a fight: a sickle and a full sack, as for a harvest.
void harvest(Brush& b)
{
    solid(b, [](Brush& p) {
        p.move(30, 42).curve(12, 66, 14, 92, 46, 92).curve(78, 92, 80, 66, 62, 42).line(68, 30).line(24, 30).close();
    }, Colour(0xb8875a), 4, 7);
    b.move(26, 42).curve(40, 48, 54, 48, 66, 42).outline(Colour(0xd0453c), 7);
    for (const auto& [x, y] : {Point{34, 28}, {48, 22}, {58, 29}})
        b.ellipse(x, y, 9, 9).shadeRounded(gold, 3, 2);
    metal(b, [](Brush& p) { p.move(52, 64).curve(96, 68, 106, 26, 74, 6).curve(88, 28, 78, 50, 50, 52).close(); }, steel, 4);
    stroke(b, [](Brush& p) { p.move(52, 58).line(34, 68); }, wood, 10, 3.4);
}

} // namespace

PicturePainters trialsPictures()
{
    static constexpr PicturePainter all[] = {
        {"dungeon/trial_", 260, 130, [](Brush& b, const Box& box, const PictureRequest& request) { trialCard(b, box, request.number); }},
        // The number in the picture's name is the difficulty (1 to 5) plus 1.
        {"ui/shilian/", 100, 100, [](Brush& b, const Box&, const PictureRequest& request) { b.drawTransformed(6, 11, 0.88, [&] { trialFace(b, std::clamp(request.number - 1, 1, 5)); }); }},
        {"ui/shilian/7", 200, 80, [](Brush& b, const Box& box, const PictureRequest&) { trialWords(b, box, 1); }},
        {"ui/shilian/8", 200, 80, [](Brush& b, const Box& box, const PictureRequest&) { trialWords(b, box, 2); }},
        {"ui/shilian/9", 200, 80, [](Brush& b, const Box& box, const PictureRequest&) { trialWords(b, box, 3); }},
        {"ui/shilian/1", 200, 80, [](Brush& b, const Box& box, const PictureRequest& request) { trialWords(b, box, request.number == 11 ? 5 : 4); }},
        {"ui/shilian/harvest", 100, 100, painterFrom<harvest>},
    };
    return all;
}

} // namespace standin
