#include "standin/pictures.h"
#include "standin/controls/controls.h"
#include "standin/places/places.h"
#include "standin/things/cards.h"
#include "standin/things/items.h"

#include <algorithm>
#include <array>
#include <cmath>

// Paints the pictures for the screens about creatures, which accompany the player and give bonuses: a clearing in a
// forest where creatures appear, their cards, and the symbols for their kinds.

namespace standin {

using namespace material;

namespace {

constexpr Colour moss{0x5f9a4a}, bark{0x6a4a34}, moonlight{0xf4f6c8};

// Paints the trunk and the roots of a tree. `moonAt` is the moon's x, because the side of the tree that faces the moon
// is lit.
void trunk(Brush& b, double x, double foot, double wide, Colour colour, double moonAt)
{
    const double lean = (stableRandom(static_cast<int>(x)) - 0.5) * 60;
    b.move(x - wide * 1.1, foot)
        .curve(x - wide * 0.5, foot - 60, x - wide * 0.5, foot - 240, x - wide * 0.44 + lean, -20)
        .line(x + wide * 0.44 + lean, -20)
        .curve(x + wide * 0.5, foot - 240, x + wide * 0.5, foot - 60, x + wide * 1.1, foot).close();
    const Colour bright = mixed(colour, moonlight, 0.3), dark = darker(colour, 0.4);
    if (x > moonAt)
        b.fillAcross({{0, bright}, {0.35, colour}, {1, dark}});
    else
        b.fillAcross({{0, dark}, {0.65, colour}, {1, bright}});
}

void fern(Brush& b, double x, double y, double size, double turn, Colour colour)
{
    for (int leaf = -3; leaf <= 3; ++leaf)
        b.drawTransformed(x, y, size, size, turn + leaf * 0.36, [&] {
            b.move(-5, 0).curve(-12, -40, -4, -70, 8 + leaf * 4.0, -96).curve(12, -66, 12, -34, 5, 0).close()
                .fill(leaf % 2 ? colour : lighter(colour, 0.08));
        });
}

// Paints a clearing at night. The screen about a creature shows the creature's card in front of the moon. In the dark
// between the trees, the eyes of some animals glow.
void grove(Brush& b, const Box& box)
{
    const double w = box.width, h = box.height, x = 484, y = 404;
    b.rectangle(0, 0, w, h)
        .glow(x, y, w * 0.78,
            {{0, Colour(0x8ac8a0)}, {0.2, Colour(0x3f8a80)}, {0.5, Colour(0x1c4a58)}, {1, Colour(0x0c1c34)}});
    b.halo(x, y, 430, moonlight, 0.5);
    b.ellipse(x, y, 236, 236)
        .glow(x - 60, y - 70, 330, {{0, Colour(0xfffff0)}, {0.7, Colour(0xf0f4c0)}, {1, Colour(0xc8dca0)}});
    for (const auto& [cx, cy, r] :
        {std::array{-90.0, -60.0, 42.0}, {70.0, -120.0, 30.0}, {110.0, 40.0, 50.0}, {-120.0, 90.0, 26.0}})
        b.ellipse(x + cx, y + cy, r, r * 0.9).fill(Colour(0xc0d49a, 0.45));
    constexpr Colour depths[] = {Colour(0x2f6a68), Colour(0x1f4a52), Colour(0x14303f)};
    for (int depth = 0; depth < 3; ++depth) {
        for (int tree = 0; tree < 9; ++tree) {
            const double at = (tree + 0.3 + 0.5 * stableRandom(depth, tree)) * w / 9, away = std::abs(at - x);
            if (away > 262 + depth * 80) // no trees in the clearing
                trunk(b, at, 640 + depth * 40, 16 + depth * 14 + 10 * stableRandom(depth + 5, tree), depths[depth], x);
        }
        const double ground = 610 + depth * 44;
        b.move(0, h).line(0, ground + 20);
        for (int hump = 0; hump < 8; ++hump)
            b.curve((hump + 0.3) * w / 8, ground - 26 * stableRandom(depth + 9, hump), (hump + 0.7) * w / 8,
                ground - 10, (hump + 1) * w / 8, ground + 16 * stableRandom(depth + 3, hump));
        b.line(w, h).close().fillDown({{0, mixed(depths[depth], moss, 0.35)}, {0.5, depths[depth]},
            {1, Colour(0x0c1c2c)}});
    }
    for (int bough = 0; bough < 26; ++bough) { // dark leaves at the upper edge of the picture
        const double at = bough * w / 25, low = 34 + 70 * stableRandom(20, bough) + (std::abs(at - x) > 300 ? 60 : 0);
        b.ellipse(at, low * 0.3, 76, low).fill(bough % 2 ? Colour(0x0f2634) : Colour(0x16343f));
    }
    for (int plant = 0; plant < 17; ++plant)
        fern(b, plant * w / 16, h - 160 + 40 * stableRandom(22, plant), 0.7 + 0.7 * stableRandom(23, plant),
            (stableRandom(24, plant) - 0.5) * 0.4, plant % 3 ? Colour(0x16383a) : Colour(0x1f4a42));
    for (const auto& [ex, ey, size, c] : {std::tuple{1508.0, 250.0, 1.0, 0xffe14du}, {1330.0, 566.0, 0.7, 0x9affc0u},
             {176.0, 330.0, 0.8, 0xffb04au}, {1462.0, 520.0, 0.5, 0xffe14du}})
        for (const double side : {-1.0, 1.0})
            b.drawTransformed(ex + side * 15 * size, ey, size, size, side * 0.2, [&] {
                b.halo(0, 0, 20, Colour(c), 0.5);
                b.ellipse(0, 0, 8, 6).fill(Colour(c));
                b.ellipse(0, 0, 2, 5).fill(Colour(0x0c1420));
            });
    for (int fly = 0; fly < 34; ++fly)
        b.halo(w * stableRandom(40, fly), h * (0.2 + 0.6 * stableRandom(41, fly)), 5 + 9 * stableRandom(42, fly),
            Colour(0xd8ff8a), 0.9);
}

// Paints a dark gradient between the background and a text, so that the text is readable.
void textShadow(Brush& b, const Box& box)
{
    b.rectangle(0, 0, box.width, box.height)
        .fillAcross({{0, Colour(0x081826, 0)}, {0.42, Colour(0x081826, 0)}, {0.56, Colour(0x081826, 0.7)},
            {0.84, Colour(0x081826, 0.66)}, {1, Colour(0x081826, 0.3)}});
}

// Paints a large leaf, which is the background of the text about a creature's bonuses.
void giftLeaf(Brush& b, const Box& box)
{
    const double w = box.width, h = box.height, y = h / 2;
    const auto leaf = [&]() -> Brush& {
        return b.move(8, y + 8).curve(20, 12, 90, 6, 200, 10).line(w - 150, 12).curve(w - 80, 14, w - 40, 30, w - 8, y)
            .curve(w - 40, h - 26, w - 80, h - 10, w - 150, h - 10).line(120, h - 8)
            .curve(60, h - 6, 20, h - 12, 8, y + 8).close();
    };
    leaf().fillDown({{0, Colour(0x3f7a4a)}, {0.5, Colour(0x2a5a42)}, {1, Colour(0x1c4038)}}, true);
    b.outline(palette::ink, 5);
    leaf().drawClipped([&] {
        for (int vein = 0; vein < 11; ++vein)
            b.move(40 + vein * 50, y).line(84 + vein * 50, -6).move(40 + vein * 50, y).line(84 + vein * 50, h + 6);
        b.outline(Colour(0xc8ff9a, 0.12), 4);
        b.move(8, y + 8).curve(w * 0.3, y - 4, w * 0.7, y + 2, w - 8, y).outline(Colour(0xc8ff9a, 0.2), 5);
    });
    leaf().outline(Colour(0xa8e07a, 0.7), 1.6);
}

// Paints an old, flat stone with moss along its edge. On the screen about a creature, the creature's card stands on
// this stone.
void druidStone(Brush& b, const Box& box)
{
    const double x = box.width / 2, w = box.width * 0.44, y = box.height * 0.42, high = box.height * 0.3;
    const Colour stone(0x7a8a90);
    b.move(x - w, y).line(x - w * 0.96, y + 34)
        .curve(x - w * 0.8, y + 40 + high * 1.2, x + w * 0.8, y + 40 + high * 1.2, x + w * 0.96, y + 34)
        .line(x + w, y).close()
        .fillAcross({{0, lighter(stone, 0.2)}, {0.4, shaded(stone, 0.3)}, {1, shaded(stone, 0.7)}}, true);
    b.outline(palette::ink, 5);
    b.ellipse(x, y, w, high)
        .glow(x, y, w, {{0, Colour(0xe8f4c8)}, {0.5, Colour(0x9ab09a)}, {1, Colour(0x5f7478)}}, true);
    b.outline(palette::ink, 5);
    b.ellipse(x, y, w * 0.7, high * 0.7).outline(Colour(0xd8ff9a, 0.8), 3.4);
    for (int rune = 0; rune < 10; ++rune) {
        const double turn = rune * M_PI / 5 + 0.2;
        b.drawTransformed(x + w * 0.84 * std::cos(turn), y + high * 0.84 * std::sin(turn), 1, 0.5, turn, [&] {
            b.move(-8, 10).line(0, -12).line(8, 10).move(-4, 2).line(10, -6).outline(Colour(0xd8ff9a, 0.85), 3.4);
        });
    }
    for (int tuft = 0; tuft < 13; ++tuft) { // tufts of moss that hang over the stone's edge
        const double turn = 0.1 + tuft * 0.245, tx = x + w * std::cos(turn), ty = y + high * std::sin(turn);
        if (stableRandom(60, tuft) > 0.3)
            b.ellipse(tx, ty + 6, 26, 12 + 8 * stableRandom(61, tuft))
                .shadeRounded(tuft % 2 ? moss : Colour(0x4a8048), 3.4, 4);
    }
}

// --- pictures for the cards of creatures ---

Brush& cardEdge(Brush& b, const Box& box, double in)
{
    return b.roundedRectangle(box.x + in, box.y + in, box.width - 2 * in, box.height - 2 * in, std::max(4.0, 20 - in));
}

// Paints the frame for the cards of creatures: wood with a claw in each corner. Cards of heroes have a golden frame
// instead.
void wildFrame(Brush& b, const Box& box)
{
    cardEdge(b, box, 9).outline(palette::ink, 15);
    cardEdge(b, box, 9).outline(darker(bark, 0.35), 11);
    cardEdge(b, box, 8).outline(bark, 8);
    cardEdge(b, box, 6).outline(Colour(0xb88a5a), 2.4);
    cardEdge(b, box, 15).outline(Colour(0x9ad06a), 2.4);
    for (int leaf = 0; leaf < 9; ++leaf) { // ivy climbs up the frame
        const bool up = leaf < 6;
        const double x = up ? box.width - 8 : box.width - 30 - (leaf - 6) * 22.0;
        const double y = up ? box.height - 40 - leaf * 22.0 : box.height - 8;
        b.drawTransformed(x, y, 1, 1, leaf * 1.9, [&] {
            b.move(0, -10).curve(11, -5, 8, 8, 0, 10).curve(-8, 8, -11, -5, 0, -10).close()
                .shadeRounded(leaf % 2 ? moss : Colour(0x7fc05a), 2.4, 2);
        });
    }
    for (const double sx : {1.0, -1.0})
        for (const double sy : {1.0, -1.0})
            b.drawTransformed(sx > 0 ? 3 : box.width - 3, sy > 0 ? 3 : box.height - 3, sx * (sy > 0 ? 1 : 0.55),
                sy * (sy > 0 ? 1 : 0.55), 0, [&] {
                    b.move(-1, 4).curve(2, -2, 4, -1, 9, -1).curve(22, 0, 34, 6, 40, 18).curve(28, 12, 20, 14, 16, 18)
                        .curve(13, 24, 12, 32, 16, 40).curve(4, 34, -1, 20, -1, 4).close().shadeRounded(bone, 3, 3);
                });
}

void wildGround(Brush& b, const Box& box)
{
    const double x = box.width / 2, y = box.height * 0.42;
    b.roundedRectangle(0, 0, box.width, box.height, 10).drawClipped([&] {
        b.rectangle(0, 0, box.width, box.height)
            .glow(x, y, box.height * 0.76,
                {{0, Colour(0xe0f4b0)}, {0.35, Colour(0x7fbf8a)}, {0.75, Colour(0x2f6a68)}, {1, Colour(0x163848)}});
        b.ellipse(x, y, 66, 66).fill(Colour(0xfaffd8, 0.5));
        for (int leaf = 0; leaf < 5; ++leaf)
            fern(b, 12 + leaf * 40, box.height + 6, 0.9, (leaf - 2) * 0.2, Colour(0x1f4a4a));
    });
}

// Paints the symbol for a creature's rarity: 1 is a paw, 2 has antlers, and 3 also has a crown between them.
void pawCrest(Brush& b, const Box& box, int rarity)
{
    constexpr std::uint32_t metals[] = {0xc07a4a, 0xc07a4a, 0xd4deee, 0xffc83a};
    const Colour metal(metals[std::clamp(rarity, 0, 3)]);
    b.drawTransformed(box.width / 2, box.height / 2, box.width / 120, [&] {
        if (rarity > 2)
            b.halo(0, 0, 44, Colour(0xffd860), 0.9);
        if (rarity > 1)
            for (const double side : {-1.0, 1.0})
                b.drawTransformed(0, 0, side, 1, 0, [&] {
                    const auto antler = [&]() -> Brush& {
                        b.move(12, -8).curve(26, -8, 38, -14, 44, -32).move(28, -11).curve(30, -20, 28, -28, 24, -34)
                            .move(38, -18).curve(46, -16, 52, -18, 57, -24);
                        return rarity > 2 ? b.move(20, -9).curve(34, -2, 46, 0, 56, -6) : b;
                    };
                    antler().outline(palette::ink, 12);
                    antler().outline(metal, 6.6);
                    antler().outline(lighter(metal, 0.5), 2);
                });
        if (rarity > 2)
            b.polygon({{-13, -20}, {-17, -39}, {-7, -30}, {0, -43}, {7, -30}, {17, -39}, {13, -20}})
                .shadeRounded(metal, 3, 3);
        b.ellipse(0, 2, 25, 25).shadeRounded(metal, 3.6, 5);
        b.move(0, 0).curve(9, 0, 14, 8, 10, 14).curve(6, 18, -6, 18, -10, 14).curve(-14, 8, -9, 0, 0, 0).close();
        for (const auto& [x, y] : {Point{-13, -1}, {-5, -9}, {5, -9}, {13, -1}})
            b.ellipse(x, y, 4.2, 5.6);
        b.fill(rarity > 2 ? Colour(0xc83a2a) : rarity > 1 ? Colour(0x2f5fb0) : Colour(0x5a2f1c));
    });
}

// Paints the symbol for a creature's kind: demon, machine, giant, dragon, person, undead, beast, element, plant or
// spirit.
void kindSign(Brush& b, const Box& box, const PictureRequest& request)
{
    struct Kind {
        std::string_view name;
        std::uint32_t colour;
        std::string_view item;
    };
    constexpr Kind kinds[] = {{"emo", 0xb83a4a, ""}, {"jixie", 0x8a94a8, "gears"}, {"juren", 0xb0824a, "gloves"},
        {"longlei", 0x4f7ad8, ""}, {"renlei", 0xd8b070, "sword"}, {"wangling", 0x6a7f74, "skull"},
        {"yeshou", 0x6aa04a, "tooth"}, {"yuansu", 0x3f8ac8, ""}, {"zhiwu", 0x4a8a5a, "vine"},
        {"jinghun", 0x7a6ac0, "mote"}};
    const Kind* kind = nullptr;
    for (const Kind& one : kinds)
        if (request.nameContains(one.name))
            kind = &one;
    drawCentred(b, box, [&] {
        roundButton(b, 0, -1, 46, Colour(kind ? kind->colour : 0x7a80a0));
        if (!kind)
            b.label(0, 21, 60, "?", palette::warmWhite, 0.5, 7);
        else if (kind->name == "emo") { // horns and eyes
            for (const double side : {-1.0, 1.0})
                b.drawTransformed(0, 0, side, 1, 0, [&] {
                    b.move(8, -8).curve(22, -6, 32, -16, 30, -34).curve(14, -30, 6, -20, 4, -10).close()
                        .shadeRounded(bone, 4, 3);
                });
            b.move(-20, -10).curve(-10, -18, 10, -18, 20, -10).curve(24, 10, 10, 26, 0, 30)
                .curve(-10, 26, -24, 10, -20, -10).close().shadeRounded(Colour(0x5a1a2a), 4, 4);
            for (const double side : {-1.0, 1.0})
                b.polygon({{side * 4, 4}, {side * 15, -4}, {side * 12, 8}}).fill(Colour(0xffe14d));
        } else if (kind->name == "yuansu")
            flame(b, 0, 32, 66);
        else if (kind->name == "longlei") // a wing
            b.move(-28, 24).curve(-30, -6, -16, -28, 28, -32).curve(20, -20, 22, -12, 28, -4)
                .curve(14, -4, 10, 4, 12, 14).curve(0, 8, -8, 12, -10, 24).curve(-16, 18, -24, 18, -28, 24).close()
                .shadeRounded(Colour(0xcfe0ff), 4.4, 4);
        else
            b.drawTransformed(-30, -31, 0.6, [&] { paintItem(b, kind->item, Colour(0xf0e6d0), 2); });
    });
}

// Paints the mark on the cards of creatures that the player has activated: a burning lamp.
void activatedMark(Brush& b, const Box& box)
{
    roundButton(b, box.width / 2, box.height / 2 - 1, box.width / 2 - 3, Colour(0x3f9a5a));
    b.drawTransformed(box.width / 2, box.height * 0.52, 0.36, [&] { lamp(b, Colour(0xf0ff9a)); });
}

// Paints an eye, the symbol for "insight". This is an attribute of the player: the higher it is, the more creatures can
// be active at the same time.
void insightEye(Brush& b, const Box& box)
{
    drawCentred(b, box, [&] {
        b.halo(0, 0, 50, Colour(0x9ae0ff), 0.6);
        b.move(-44, 2).curve(-22, -32, 22, -32, 44, 2).curve(22, 30, -22, 30, -44, 2).close()
            .shadeRounded(Colour(0xf6fbff), 6, 4);
        b.ellipse(0, 0, 19, 19).glow(-4, -6, 22, {{0, Colour(0x9af0ff)}, {1, Colour(0x2f6ad0)}}, true);
        b.outline(palette::ink, 4);
        b.ellipse(0, 0, 7, 9).fill(palette::ink);
        b.ellipse(-6, -8, 5, 5).fill({1, 1, 1});
    });
}

// Paints the background of a creature's skill in a list. The colour of the stripe at the left shows the creature's
// rarity.
void skillEntry(Brush& b, const Box& box, int rarity)
{
    constexpr std::uint32_t metals[] = {0xc07a4a, 0xc07a4a, 0xb8c8e0, 0xffc83a};
    const Colour metal(metals[std::clamp(rarity, 0, 3)]);
    b.roundedRectangle(3, 3, box.width - 6, box.height - 6, 14)
        .fillAcross({{0, mixed(metal, Colour(0x2a5a4a), 0.76)}, {0.3, Colour(0x234a50)}, {1, Colour(0x1a3244)}}, true);
    b.outline(palette::ink, 4);
    b.roundedRectangle(5, 5, box.width - 10, box.height - 10, 12).outline(mixed(metal, bark, 0.4), 2.6);
    b.roundedRectangle(10, 16, 6, box.height - 32, 3).fill(metal);
}

// Paints the background of a skill's name in the colour of the skill's quality.
void entryName(Brush& b, const Box& box, int quality)
{
    const Colour c = palette::quality[std::clamp(quality, 1, 5)];
    b.rectangle(0, 0, box.width, box.height)
        .fillAcross({{0, mixed(c, Colour(0x10202c), 0.5).alpha(0.95)},
            {0.6, mixed(c, Colour(0x10202c), 0.6).alpha(0.5)}, {1, c.alpha(0)}});
    b.rectangle(0, box.height - 2.4, box.width * 0.8, 2.4).fillAcross({{0, lighter(c, 0.3)}, {1, c.alpha(0)}});
}

} // namespace

PicturePainters grovePictures()
{
    static constexpr PicturePainter all[] = {
        {"creature/grove", 1600, 960, painterFrom<grove>},
        {"creature/night", 400, 60, painterFrom<textShadow>},
        {"creature/gift", 572, 120, painterFrom<giftLeaf>},
        {"creature/stone", 600, 190, painterFrom<druidStone>},
        {"creature/frame", 199, 239, painterFrom<wildFrame>},
        {"creature/ground", 183, 223, painterFrom<wildGround>},
        {"creature/awake", 60, 60, painterFrom<activatedMark>},
        {"creature/insight", 60, 60, painterFrom<insightEye>},
        {"life_rarity/rarity_", 144, 108, [](Brush& b, const Box& box, const PictureRequest& request) { pawCrest(b, box, request.number); }},
        {"life_rarity/tisheng_", 414, 137, [](Brush& b, const Box& box, const PictureRequest& request) { skillEntry(b, box, request.number); }},
        {"life_rarity/quality_", 300, 40, [](Brush& b, const Box& box, const PictureRequest& request) { entryName(b, box, request.number); }},
        {"lifetype/", 72, 72, kindSign},
    };
    return all;
}

} // namespace standin
