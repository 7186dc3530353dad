#include "standin/controls/controls.h"
#include "standin/pictures.h"
#include "standin/things/cards.h"

#include <string_view>

// Paints pictures for the story of a new role's first evening: notices on a wall, an invitation, and a badge.

namespace standin {

namespace {

constexpr Colour brown{0x4a2f1e}, faded{0x8a6a48};

void nail(Brush& b, double x, double y)
{
    b.ellipse(x + 1, y + 4, 9, 8).fill({0, 0, 0, 0.25});
    b.ellipse(x, y, 8, 8).shade(material::iron, 2.6);
    b.ellipse(x - 2.5, y - 2.5, 2.4, 2.2).fill({1, 1, 1, 0.7});
}

// Paints a sheet of paper with an uneven lower edge and one loose corner.
void sheetOfPaper(Brush& b, double width, double height, Colour paper)
{
    const auto outline = [&](double off) {
        b.move(6 + off, 8 + off).curve(width * 0.4, 2 + off, width * 0.7, 12 + off, width - 8 + off, 6 + off)
            .line(width - 4 + off, height - 44 + off)
            .curve(width - 16 + off, height - 30 + off, width - 30 + off, height - 16 + off, width - 46 + off,
                height - 10 + off)
            .curve(width * 0.6, height - 2 + off, width * 0.3, height - 18 + off, 10 + off, height - 8 + off).close();
    };
    outline(7);
    b.fill({0.08, 0.04, 0.14, 0.35});
    outline(0);
    b.fillSlanted({{0, lighter(paper, 0.35)}, {0.6, paper}, {1, darker(paper, 0.16)}}, true);
    b.outline(palette::ink, 4);
    b.move(width - 4, height - 44).curve(width - 30, height - 46, width - 44, height - 34, width - 46, height - 10)
        .curve(width - 28, height - 18, width - 14, height - 30, width - 4, height - 44).close()
        .shade(darker(paper, 0.12), 3);
}

void line(Brush& b, double x, double y, double size, std::string_view text, Colour colour = brown, double align = 0.5)
{
    b.text(x, y, size, text, align).fill(colour);
}

void stamp(Brush& b, double x, double y, double turn, std::string_view text)
{
    b.drawTransformed(x, y, 1, 1, turn, [&] {
        b.roundedRectangle(-62, -25, 124, 50, 8).outline(Colour(0xb8322a, 0.85), 4);
        line(b, 0, 11, 31, text, Colour(0xb8322a, 0.9));
    });
}

// Paints a notice of the lamp keepers, who are looking for somebody with ten years of experience.
void wantedKeeper(Brush& b, const Box& box)
{
    sheetOfPaper(b, box.width, box.height, Colour(0xf1dca8));
    nail(b, box.width / 2, 26);
    line(b, box.width / 2, 88, 42, "招守灯人");
    b.rectangle(46, 106, box.width - 92, 3).fill(faded);
    b.drawTransformed(box.width / 2, 186, 1.05, [&] { lamp(b, Colour(0xffc860)); });
    line(b, box.width / 2, 292, 25, "管饭，有灯油。");
    line(b, box.width / 2, 328, 25, "要守过十年灯的。");
    stamp(b, box.width - 96, 372, -0.14, "急招");
}

// Paints a notice of a group of adventurers. The group is looking for one more member, but does not want beginners.
void wantedParty(Brush& b, const Box& box)
{
    sheetOfPaper(b, box.width, box.height, Colour(0xe6d3b4));
    nail(b, box.width / 2 - 8, 26);
    line(b, box.width / 2, 88, 42, "出城队伍");
    b.rectangle(46, 106, box.width - 92, 3).fill(faded);
    for (int at = 0; at < 5; ++at) { // four of the five places in the party are taken
        const double y = 152 + at * 37;
        b.roundedRectangle(48, y - 15, 20, 20, 4).outline(faded, 2.5);
        if (at < 4)
            tick(b, 58, y - 6, 0.36);
        b.move(82, y).curve(120, y - 14, 150, y + 10, box.width - 56 - at % 2 * 34, y - 4)
            .outline(at < 4 ? Colour(0x6a4a8a) : Colour(0x6a4a8a, 0.2), 3);
    }
    line(b, box.width / 2, 352, 25, "老手来，新手勿扰。");
    stamp(b, 106, 388, 0.1, "满员");
}

// In the story, the picture of accepted() is behind a button with the picture of accept(). When the player accepts, the
// button is hidden, so that accepted() becomes visible.
constexpr double answerX = 94.33, answerY = 25.78; // middle of the accept button, from the lower left corner

void invitation(Brush& b, const Box& box)
{
    const double foot = box.height - answerY;
    innerPanel(b, {2, 2, box.width - 4, foot - 2});
    b.roundedRectangle(8, 8, box.width - 16, foot - 14, 12).outline(Colour(0xffc860, 0.7), 2.5);
    b.halo(66, 78, 62, Colour(0xffb050), 0.55);
    b.drawTransformed(66, 80, 0.95, [&] { lamp(b, Colour(0xffc860)); });
    b.label(122, 62, 30, "断角", Colour(0xffd878), 0);
    b.label(190, 62, 24, "邀请你加入队伍", palette::warmWhite, 0);
    b.label(122, 104, 22, "“缺个提灯的，会走路就行。”", Colour(0xd8d4ee), 0, 2.5);
    const double right = box.width - answerX;
    button(b, {right - 74, box.height - answerY - 25, 148, 50}, Colour(0x7d8296));
    b.label(right, box.height - answerY + 8, 24, "再想想");
}
void accept(Brush& b, const Box& box)
{
    button(b, box, palette::green);
    b.label(box.width / 2, box.height / 2 + 8, 24, "接受");
}
void accepted(Brush& b, const Box& box)
{
    b.roundedRectangle(2, 2, box.width - 4, box.height - 4, 12).shade(palette::nightDark);
    b.roundedRectangle(6, 6, box.width - 12, box.height - 12, 9).outline(Colour(0x7ddc6a), 2);
    tick(b, 32, box.height / 2, 0.5);
    b.label(box.width / 2 + 14, box.height / 2 + 8, 22, "已加入", Colour(0xa8f090));
}

// Paints a hand that points with one finger. Its fingertip is at the upper left.
void hand(Brush& b, const Box&)
{
    const Colour skin(0xf6c9a0);
    b.drawTransformed(6, 6, 1, 1, -0.35, [&] {
        b.roundedRectangle(26, 92, 62, 40, 8).shade(Colour(0x3f6fc0));
        b.move(12, 10).curve(14, 2, 28, 2, 30, 12).line(36, 46).curve(52, 40, 58, 46, 60, 50)
            .curve(72, 46, 78, 52, 80, 58).curve(90, 58, 94, 66, 92, 76).curve(90, 92, 86, 98, 84, 104)
            .line(34, 104).curve(24, 92, 10, 84, 4, 70).curve(2, 60, 12, 56, 20, 64).close().shadeRounded(skin, 4);
        for (const double x : {42.0, 60.0, 76.0})
            b.move(x, 56).curve(x + 3, 64, x + 4, 68, x + 3, 76).outline(palette::ink, 2.6);
    });
}

// Paints the badge of the lamp keepers, which their leader wears.
void badge(Brush& b, const Box& box)
{
    b.drawTransformed(box.width / 2, box.height / 2, box.width / 200, [&] {
        b.halo(0, 0, 98, Colour(0xffc860), 0.6);
        b.polygon({{-46, 40}, {-30, 88}, {-12, 62}, {0, 84}, {12, 62}, {30, 88}, {46, 40}}).shade(Colour(0xb8443a), 4);
        metal(b, [](Brush& path) { path.star(0, 0, 78, 0.82, 12); }, material::gold, 4);
        b.ellipse(0, 0, 52, 52).glow(-8, -10, 62, {{0, Colour(0x4f6fc8)}, {1, Colour(0x232a58)}}, true);
        b.outline(palette::ink, 3.4);
        b.drawTransformed(0, 0, 0.82, [&] { lamp(b, Colour(0xffd070)); });
        glint(b, -44, -44, 16);
    });
}

void skip(Brush& b, const Box& box, bool pressed)
{
    const Box pill{4, 6, box.width - 8, box.height - 12};
    b.roundedRectangle(pill.x, pill.y, pill.width, pill.height, pill.height / 2)
        .fill(Colour(0x1b1d36, pressed ? 0.92 : 0.74), true);
    b.outline(palette::ink.alpha(0.9), 4, true);
    b.outline(pressed ? Colour(0xffc860) : Colour(0xd29a45), 2.4);
    b.label(box.width / 2 - 12, box.height / 2 + 9, 25, "跳过");
    for (const double x : {0.0, 13.0})
        b.drawTransformed(box.width - 44 + x, box.height / 2, 1,
            [&] { b.polygon({{-5, -9}, {7, 0}, {-5, 9}}).shade(Colour(0xffd878), 2.4); });
}

} // namespace

PicturePainters eveningPictures()
{
    static constexpr PicturePainter all[] = {
        {"newbie/1", 300, 420, painterFrom<wantedKeeper>},
        {"newbie/2", 300, 420, painterFrom<wantedParty>},
        {"newbie/invite1", 156, 52, painterFrom<accept>},
        {"newbie/invite2", 156, 52, painterFrom<accepted>},
        {"newbie/invite3", 440, 184, painterFrom<invitation>},
        {"newbie/hand", 130, 140, painterFrom<hand>},
        {"newbie/badge", 200, 200, painterFrom<badge>},
        {"common/button_tiaoguo", 140, 60, [](Brush& b, const Box& box, const PictureRequest& request) { skip(b, box, request.lastWord().ends_with("_s")); }},
    };
    return all;
}

} // namespace standin
