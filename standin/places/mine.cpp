/*
 * Paints the pictures of the mine and of the market stalls, and lists them in minePictures. Most
 * painters need only the box or fixed numbers. digger and stallSign also read the request, one for
 * a role and the other for the number of a place, and are therefore listed without painterFrom.
 * Items, figures and whole backdrops are ready-made parts that other functions paint, and the code
 * here chooses their place, size and colour. What lies behind is painted first.
 */
#include "standin/controls/controls.h"
#include "standin/motion/pose.h"
#include "standin/pictures.h"
#include "standin/places/places.h"
#include "standin/things/items.h"

#include <cmath>

// Paints places below the ground: the mine with the dwarf's slot machine, and the goblin's ten market stalls.

namespace standin {

using namespace material;

namespace {

// Paints a tunnel of the mine with veins of blue ore and two lamps.
void gallery(Brush& b, const Box& box)
{
    const double w = box.width, h = box.height;
    b.rectangle(0, 0, w, h).fillDown({{0, Colour(0x1c1a38)}, {0.55, Colour(0x43395e)}, {1, Colour(0x1c1830)}});
    b.halo(w * 0.34, h * 0.5, 520, Colour(0xffb060), 0.55);
    // Place and size of a rock come from stableRandom with different second arguments, so that
    // they do not depend on each other. The rocks are painted at half strength and melt into the
    // wall.
    for (int at = 0; at < 26; ++at)
        b.drawFaded(0.5, [&] {
            rock(b, stableRandom(at) * w - 60, 90 + stableRandom(at, 3) * h * 0.9, 130 + stableRandom(at, 5) * 120,
                80 + stableRandom(at, 7) * 70, Colour(0x4a4266), at, 0);
        });
    // vein * 137 % 330 scatters the heights without random numbers: vein 3 gives 411 % 330 = 81
    // and so y 191, at x 60 + 570 - 40 = 590. Every third vein is violet.
    for (int vein = 0; vein < 9; ++vein)
        b.drawTransformed(60 + vein * 190 - vein % 2 * 40, 110 + vein * 137 % 330, 0.5 + stableRandom(vein) * 0.3,
            [&] { b.drawFaded(0.75, [&] { paintItem(b, "shard", Colour(vein % 3 ? 0x3aa7f0 : 0x8a6af0), 1); }); });
    // A spike is 110 wide and the next one begins 100 further, so they overlap and leave no gap.
    // They start at y -4, which keeps the outline of their upper edge out of the picture.
    for (int spike = 0; spike < 17; ++spike)
        b.polygon({{spike * 100.0 - 30, -4}, {spike * 100.0 + 24, 40 + 90 * stableRandom(spike, 2)},
                {spike * 100.0 + 80, -4}})
            .shadeRounded(Colour(0x332c50), 4, 6);
    b.move(0, h - 120).curve(w * 0.3, h - 150, w * 0.7, h - 140, w, h - 116).line(w, h).line(0, h).close()
        .fillDown({{0, Colour(0x8a6a5a)}, {1, Colour(0x3a2c40)}}, true);
    b.outline(palette::ink, 5);
    // Rails and sleepers are measured from the lower edge, like the ground below them, so they
    // stay on it when the height changes.
    for (const double y : {h - 62, h - 30}) { // rails
        b.rectangle(0, y, w, 9).fill(palette::ink);
        b.rectangle(0, y + 1, w, 4).fill(Colour(0xa8b4cc));
    }
    for (double x = -10; x < w; x += 84)
        b.roundedRectangle(x, h - 70, 26, 58, 4).fill(Colour(0x4a2c28, 0.55));
}

// Paints the dwarf's slot machine: five reels in a case of oak and brass, with a lever at its side.
void machine(Brush& b, const Box& box)
{
    const double w = box.width, h = box.height;
    b.roundedRectangle(26, h - 30, w - 60, 26, 12).fill({0.04, 0.02, 0.1, 0.5});
    // The same curve is written twice, because outline uses the path up. The dark stroke of 17
    // leaves an edge of 4 on both sides of the steel stroke of 9.
    b.move(w - 40, 170).curve(w - 6, 160, w - 12, 110, w - 14, 70).outline(palette::ink, 17); // the lever
    b.move(w - 40, 170).curve(w - 6, 160, w - 12, 110, w - 14, 70).outline(steel, 9);
    b.ellipse(w - 22, 52, 20, 20).shadeRounded(Colour(0xe0403a), 4.4, 5);
    b.roundedRectangle(16, 66, w - 64, h - 92, 22).shadeRounded(Colour(0x9a5c38), 5.4, 10);
    for (const double y : {120.0, 296.0})
        b.move(30, y).line(w - 62, y).outline(shaded(wood, 0.5).alpha(0.5), 3);
    b.move(60, 70).curve(110, 2, w - 158, 2, w - 108, 70).close().shadeRounded(Colour(0xc8843c), 5, 8);
    // w / 2 - 24 is the middle of the top piece, which goes from 60 to w - 108. The other 38 is
    // half of 76, the width of an item of 100 units at a scale of 0.76.
    b.drawTransformed(w / 2 - 24 - 38, 4, 0.76, [&] { paintItem(b, "gem", Colour(0x3aa7f0), 1); });
    b.roundedRectangle(34, 84, w - 100, 178, 16).shadeRounded(gold, 5, 6);
    // This dark window for the reels is 570 by 158 at the listed size. Five reels as wide as the
    // picture mine/drum, 104, take up 520 of it. The reels themselves are not painted here.
    b.roundedRectangle(44, 94, w - 120, 158, 10).fill(Colour(0x1a1430));
    for (const double x : {30.0, w - 64})
        for (const double y : {82.0, h - 44})
            b.ellipse(x, y, 8, 8).shadeRounded(gold, 3.4, 3);
}

// Darkens the upper and lower edge of a reel of the dwarf's slot machine, so that the reel looks round.
void reelShade(Brush& b, const Box& box)
{
    // The clear part has the same colour with an alpha of 0, so that only the darkness changes
    // along the gradient and not the hue. Between 0.28 and 0.72 of the height the reel shows
    // unchanged, apart from the light strip.
    b.rectangle(0, 0, box.width, box.height)
        .fillDown({{0, Colour(0x0c0820, 0.85)}, {0.28, Colour(0x0c0820, 0)}, {0.72, Colour(0x0c0820, 0)},
            {1, Colour(0x0c0820, 0.85)}});
    b.rectangle(0, box.height * 0.34, box.width, 12).fill({1, 1, 1, 0.12});
}

// Paints a miner, who digs for the player.
void digger(Brush& b, const Box& box, const PictureRequest& request)
{
    const double x = box.width / 2, foot = box.height - 34;
    b.halo(x, foot - 120, 176, Colour(0xffc070), 0.6);
    // The ingot comes before the figure and the two gems come after it, so that the miner stands
    // between them.
    b.drawTransformed(x - 160, foot - 96, 0.96, [&] { paintItem(b, "ingot", Colour(0x4fa0f0), 0); });
    const Figure figure = figureOf(request.role());
    // Dividing by the figure's own scale evens out the sizes of different roles: a scale of 0.8
    // gives 1.7, and a scale of 1 gives 1.36. The pose depends on figure.hold as well as on its
    // name.
    paintFigure(b, figure, x, foot, 1.36 / figure.scale, resolvePose(figure, poseNamed("cheer", figure.hold)));
    b.drawTransformed(x + 64, foot - 74, 0.86, [&] { paintItem(b, "gem", Colour(0x3aa7f0), 1); });
    b.drawTransformed(x + 112, foot - 52, 0.62, [&] { paintItem(b, "gem", Colour(0x3aa7f0), 1); });
}

// Paints the goblin, who carries all his goods on his back.
void goblin(Brush& b)
{
    const Colour skin(0x7fb84a), sack(0x9a6a42), coat(0x3f6a7a);
    b.halo(190, 250, 190, Colour(0x7affb0), 0.35);
    // the pack
    b.move(50, 520).curve(-8, 420, 6, 190, 90, 120).curve(150, 76, 260, 84, 310, 150)
        .curve(366, 230, 360, 420, 330, 520).close().shadeRounded(sack, 5, 11);
    b.move(44, 236).curve(60, 150, 130, 106, 198, 106).curve(270, 106, 330, 160, 342, 246)
        .curve(300, 204, 90, 196, 44, 236).close().shadeRounded(shaded(sack, 0.14), 4.6, 7);
    for (const double x : {62.0, 322.0}) {
        b.roundedRectangle(x - 26, 400, 52, 70, 12).shadeRounded(lighter(sack, 0.08), 4.4, 6);
        b.roundedRectangle(x - 7, 404, 14, 24, 4).shadeRounded(gold, 3, 2);
    }
    // The goods come after the pack, but before the coat and the head, which cover them where they
    // overlap.
    b.drawTransformed(42, 40, 1.0, [&] { paintItem(b, "scroll", Colour(0x3f8be0), 1); });
    b.drawTransformed(230, 36, 1.1, [&] { paintItem(b, "shard", Colour(0x2fc25a), 1); });
    b.drawTransformed(130, 14, 1.05, [&] { paintItem(b, "sword", Colour(0xc8d4e8), 2); });
    // coat
    b.move(100, 372).curve(66, 400, 56, 460, 52, 530).line(318, 530).curve(316, 460, 304, 400, 270, 372).close()
        .shadeRounded(coat, 5, 9);
    // s is the side, so one set of numbers gives both straps. The lambda builds the curve anew for
    // the dark edge and for the leather.
    for (const double s : {-1.0, 1.0}) {
        const auto strap = [&]() -> Brush& {
            return b.move(185 + s * 60, 372).curve(185 + s * 72, 420, 185 + s * 70, 480, 185 + s * 62, 530);
        };
        strap().outline(palette::ink, 17), strap().outline(leather, 10);
    }
    // ears and head
    for (const double s : {-1.0, 1.0})
        b.drawTransformed(185, 284, s, 1, 0, [&] {
            // The ear is drawn for the right side, and a scale of -1 mirrors it. Its root, 74 from
            // the middle, lies inside the head, which is painted afterwards and hides it.
            b.move(74, -10).curve(110, -48, 156, -60, 186, -52).curve(168, -14, 128, 26, 74, 34).close()
                .shadeRounded(skin, 5, 6);
            b.move(88, -2).curve(118, -28, 142, -34, 162, -34).curve(144, -6, 118, 12, 90, 18).close()
                .fill(Colour(0xd88a6a, 0.7));
        });
    b.move(96, 282).curve(96, 210, 274, 210, 274, 282).curve(276, 350, 236, 394, 186, 394)
        .curve(134, 394, 94, 350, 96, 282).close().shadeRounded(skin, 5, 10);
    for (const double x : {146.0, 226.0}) {
        b.ellipse(x, 290, 25, 23).fill(Colour(0xfff6c0), true);
        b.outline(palette::ink, 4.4);
        // Both pupils are moved by 3 to the same side, so that the eyes look in one direction.
        b.ellipse(x + 3, 292, 9, 12).fill(palette::ink);
        b.ellipse(x, 287, 3.6, 4.4).fill({1, 1, 1});
    }
    b.move(132, 342).curve(160, 368, 214, 368, 240, 338).curve(228, 386, 146, 388, 132, 342).close()
        .fill(Colour(0x5a1f30), true);
    b.outline(palette::ink, 4);
    b.polygon({{150, 355}, {163, 361}, {158, 374}})
        .polygon({{208, 361}, {222, 354}, {218, 370}}).shadeRounded(Colour(0xfff6de), 2.6, 1);
    b.move(176, 296).curve(162, 318, 160, 340, 182, 344).curve(208, 344, 212, 322, 196, 296).close()
        .shadeRounded(lighter(skin, 0.1), 4.6, 6);
    // A miner's cap with a candle, and goggles that are pushed up.
    b.move(90, 252).curve(86, 168, 284, 168, 280, 252).curve(230, 232, 140, 232, 90, 252).close()
        .shadeRounded(leather, 5, 8);
    // The goggles come after the cap, so that they sit on it, above the eyes.
    for (const double x : {148.0, 222.0}) {
        b.ellipse(x, 226, 29, 25).shadeRounded(gold, 4.6, 4);
        b.ellipse(x, 226, 19, 16).fillSlanted({{0, Colour(0xc8fff0)}, {1, Colour(0x2f8a8a)}}, true);
        b.outline(palette::ink, 3.4);
    }
    b.roundedRectangle(172, 152, 26, 36, 5).shadeRounded(Colour(0xfff0d0), 4, 4);
    b.halo(185, 130, 60, Colour(0xffd870), 0.9);
    // The candle begins at y 152 and the flame at 154, slightly inside it, so that no gap shows
    // between them.
    flame(b, 185, 154, 40);
}

// Moves the goblin 24 to the right. Without this, the tip of the left ear would be at 185 - 186 =
// -1, outside the picture. The coat goes down to y 530, past the listed height of 520, so its
// lower edge is not seen.
void pedlar(Brush& b, const Box&)
{
    b.drawTransformed(24, 0, 1, [&] { goblin(b); });
}

// Paints the sign of one of the goblin's market stalls. It shows the place of the campaign where the stall is.
void stallSign(Brush& b, const Box& box, const PictureRequest& request)
{
    const double w = box.width, h = box.height;
    // The box of 250 by 141 keeps the shape of a scene of 1280 by 720, because 250 * 720 / 1280 is
    // about 141. It starts 24 above the sign, which is 92 high, so the middle of the scene shows
    // and the clipping cuts off the rest.
    b.roundedRectangle(5, 5, w - 10, h - 12, 12).drawClipped([&] {
        paintBackdrop(b, {0, -24, w, 141}, backdropNameOfPlace(request.number));
        b.rectangle(0, 0, w, h).fillAcross({{0, Colour(0x120e2a, 0.15)}, {1, Colour(0x120e2a, 0.62)}});
    });
    // The clipping has used the path up, so the border builds it again. The thin gold line lies 2
    // further inside.
    b.roundedRectangle(5, 5, w - 10, h - 12, 12).outline(palette::ink, 5);
    b.roundedRectangle(7, 7, w - 14, h - 16, 10).outline(gold.alpha(0.75), 2);
}

} // namespace

// The name of the stall signs ends in a slash and is only a beginning. stallSign learns from
// request.number which place to show.
PicturePainters minePictures()
{
    static constexpr PicturePainter all[] = {
        {"mine/gallery", 1600, 720, painterFrom<gallery>},
        {"mine/machine", 690, 350, painterFrom<machine>},
        {"mine/drum", 104, 136, painterFrom<reelShade>},
        {"mine/digger", 400, 400, digger},
        {"mine/pedlar", 430, 520, painterFrom<pedlar>},
        {"ui/goblinmall/", 250, 92, stallSign},
    };
    return all;
}

} // namespace standin
