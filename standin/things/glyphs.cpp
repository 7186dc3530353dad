/*
 * Lays signs and symbols out in a square of 100 x 100 units and scales this square into the
 * picture that was asked for. glyphsPictures returns the table that ties names to painters.
 * glyphTablet picks an entry of `signs` by the number in the request and lets shining trace its
 * path, while masterSeal and enchantCircle hand circle a function that paints the symbol in the
 * middle. shapeOfGear and doorLeaf also choose by the number but share no helper with the others.
 * Nothing is kept between calls.
 */
#include "standin/pictures.h"
#include "standin/signs/signs.h"
#include "standin/things/items.h"

#include <cmath>

// Paints glyphs on tablets, and the circles of light on the pages where heroes become stronger.

namespace standin {

using namespace material;

namespace {

// This and the following functions up to gemShield only add to the path and paint nothing, because
// shining has to outline the same path twice.
void shieldLine(Brush& b) { b.move(50, 24).line(74, 32).curve(74, 56, 66, 70, 50, 80).curve(34, 70, 26, 56, 26, 32).close(); }
void chevrons(Brush& b, double x)
{
    for (const double at : {0.0, 18.0})
        b.move(x + at, 34).line(x + 16 + at, 51).line(x + at, 68);
}

void sword(Brush& b) { b.move(68, 28).line(38, 62).move(33, 51).line(49, 67).move(38, 62).line(29, 72); }
void drop(Brush& b)
{
    b.move(50, 22).curve(52, 38, 72, 46, 70, 62).curve(68, 82, 32, 82, 30, 62).curve(30, 52, 38, 48, 40, 40)
        .curve(44, 46, 48, 40, 50, 22).close();
}
void brokenShield(Brush& b)
{
    shieldLine(b);
    b.move(56, 28).line(45, 46).line(56, 54).line(46, 74);
}
void piercedRing(Brush& b) { b.ellipse(52, 48, 20, 20).move(74, 26).line(30, 70).move(30, 56).line(30, 70).line(44, 70); }
void burst(Brush& b)
{
    for (int ray = 0; ray < 8; ++ray) {
        // Even rays, which point up, down and to the sides, reach 29 units; the diagonal ones
        // between them reach 19.
        const double angle = ray * M_PI / 4, far = ray % 2 ? 19 : 29;
        b.move(50 + std::cos(angle) * 8, 51 + std::sin(angle) * 8)
            .line(50 + std::cos(angle) * far, 51 + std::sin(angle) * far);
    }
}
// Starting at 33, the two chevrons end at 67 (33 + 18 + 16), so the sign is centred on 50.
void wings(Brush& b) { chevrons(b, 33); }
void starRing(Brush& b) { b.ellipse(50, 51, 27, 27).star(50, 51, 18, 0.4, 4); }
void swirl(Brush& b)
{
    b.move(50, 51).curve(50, 42, 64, 44, 62, 55).curve(60, 70, 36, 68, 36, 50).curve(36, 30, 62, 24, 73, 40)
        .move(74, 26).line(73, 41).line(59, 39);
}
void heart(Brush& b)
{
    b.move(50, 77).curve(16, 54, 24, 28, 38, 29).curve(45, 29, 49, 35, 50, 41).curve(51, 35, 55, 29, 62, 29)
        .curve(76, 28, 84, 54, 50, 77).close();
}
void gemShield(Brush& b)
{
    shieldLine(b);
    b.polygon({{50, 38}, {60, 51}, {50, 65}, {40, 51}});
}

struct Sign {
    void (*path)(Brush&);
    Colour colour;
};
constexpr Sign signs[] = {{sword, Colour(0xff7a3a)}, {drop, Colour(0xc86aff)}, {brokenShield, Colour(0xffa83a)},
    {piercedRing, Colour(0xff6ac8)}, {burst, Colour(0xffd23a)}, {wings, Colour(0x5ae0a0)}, {starRing, Colour(0xffd23a)},
    {swirl, Colour(0x5ae0e0)}, {heart, Colour(0x7ae04a)}, {shieldLine, Colour(0x5ab0ff)},
    {gemShield, Colour(0x8a8aff)}};

void shining(Brush& b, const Sign& sign)
{
    b.halo(50, 51, 40, sign.colour, 0.9);
    sign.path(b);
    b.outline(sign.colour, 8);
    sign.path(b);
    b.outline(lighter(sign.colour, 0.82), 3.4);
}

void tablet(Brush& b, const Path& outside, const Path& inside)
{
    solid(b, outside, Colour(0x767c9c), 3.6, 6);
    solid(b, inside, Colour(0x26244c), 2.6, 4);
}

void glyphTablet(Brush& b, const Box& box, const PictureRequest& request)
{
    b.drawTransformed(box.width * 0.06, box.height * 0.06, box.width * 0.0088, [&] {
        tablet(b, poly({{26, 5}, {74, 5}, {95, 26}, {95, 76}, {74, 97}, {26, 97}, {5, 76}, {5, 26}}),
            poly({{30, 15}, {70, 15}, {85, 30}, {85, 72}, {70, 87}, {30, 87}, {15, 72}, {15, 30}}));
        // Works like number - 1, but without going below 0 when the number is 0: 1 gives (1 + 10)
        // % 11 = 0, the sword, 11 gives 10, the shield with a gem, and 12 starts again at 0. The
        // 10 has to stay one less than the number of signs, or the signs shift.
        shining(b, signs[static_cast<std::size_t>(request.number % 100 + 10) % std::size(signs)]);
    });
}

// Paints a ring of light on the floor, with `marks` jewels along its edge. `middle` paints the symbol in the middle of
// the ring.
void circle(Brush& b, const Box& box, Colour light, int marks, const std::function<void()>& middle)
{
    // `x` serves as both coordinates of the middle, so the box has to be square.
    const double x = box.width / 2, r = box.width * 0.4;
    b.halo(x, x, box.width / 2, light, 0.5);
    const auto ring = [&](double radius, Colour colour, double width) {
        b.ellipse(x, x, radius, radius).outline(colour, width);
    };
    b.ellipse(x, x, r, r)
        .glow(x, x, r, {{0, mixed(light, Colour(0x3d3a90), 0.5)}, {0.6, Colour(0x2c2a6c)}, {1, Colour(0x14153a)}});
    ring(r, palette::ink, 15);
    ring(r, Colour(0x8a5a2b), 11);
    ring(r, Colour(0xd89c46), 7);
    ring(r + 1, Colour(0xffe6a6), 2);
    ring(r * 0.84, light.alpha(0.55), 2.5);
    // The added 0.5 puts the marks half a step away from the top: six marks start at 30 degrees,
    // eight at 22.5.
    for (int mark = 0; mark < marks; ++mark)
        b.drawTransformed(x, x, 1, 1, (mark + 0.5) * 2 * M_PI / marks, [&] {
            jewel(b, 0, -r, 7, light);
            b.move(0, -r * 0.8).line(0, -r * 0.62).move(-7, -r * 0.74).line(7, -r * 0.74)
                .outline(light.alpha(0.6), 2.5);
        });
    // Maps 100 units to the length r, so that `middle` can paint in a square from 0 to 100 around
    // the centre of the ring.
    b.drawTransformed(x - r * 0.5, x - r * 0.5, r * 0.01, middle);
}

void masterSeal(Brush& b, const Box& box)
{
    circle(b, box, Colour(0x5ae0d0), 6, [&b] { paintItem(b, "glyph", Colour(0x5ae0d0), 1); });
}

void enchantCircle(Brush& b, const Box& box)
{
    circle(b, box, Colour(0xc88aff), 8, [&b] { growthIcon(b, {0, 0, 100, 100}, "enchant"); });
}

// Paints the outline of the equipment that belongs into an empty slot.
void shapeOfGear(Brush& b, const Box& box, const PictureRequest& request)
{
    // The kinds of equipment. The column `porp_place` of the items has the number of the kind, from 1 to 6.
    constexpr std::string_view kinds[] = {"necklace", "ring", "sword", "shield", "compass", "cloak"};
    b.drawFaded(0.3, [&] {
        b.drawLit(
            [&] {
                b.drawTransformed(box.width * 0.14, box.height * 0.14, box.width * 0.0072, [&] {
                    // 1 gives 6 % 6 = 0, the necklace, and 6 gives 11 % 6 = 5, the cloak. Adding 5
                    // instead of subtracting 1 keeps 0 from becoming negative before the cast.
                    paintItem(b, kinds[static_cast<std::size_t>(request.number + 5) % 6], Colour(0x9aa0d0), 1);
                });
            },
            [&] { b.rectangle(0, 0, box.width, box.height).fill(Colour(0x9aa4e0)); });
    });
}

// Paints one half of a double door. The number in the picture's name is 1 for the left half, 2 for the right half.
void doorLeaf(Brush& b, const Box& box, const PictureRequest& request)
{
    const double w = box.width, h = box.height, inner = request.number == 1 ? w : 0;
    b.rectangle(0, 0, w, h).fillAcross({{0, Colour(0x55598e)}, {1, Colour(0x3a3d6e)}}, true);
    b.outline(palette::ink, 4);
    b.roundedRectangle(8, 10, w - 16, h - 20, 8).outline(Colour(0x2a2c56), 4);
    b.roundedRectangle(9, 12, w - 18, h - 22, 8).outline(Colour(0x7a80b8, 0.6), 2);
    // This line and the lock are centred on the edge where the two halves meet. Each picture shows
    // one half of them, and the leaves side by side make them whole, so both must use the same
    // sizes and the same height.
    b.rectangle(inner - 3, 0, 6, h).fill(palette::ink);
    b.ellipse(inner, h / 2, 15, 15).fill(palette::ink);
    b.ellipse(inner, h / 2, 11, 11).fill(Colour(0xd89c46));
    b.ellipse(inner, h / 2, 5, 5).fill(Colour(0x6a4a20));
}

} // namespace

PicturePainters glyphsPictures()
{
    static constexpr PicturePainter all[] = {
        {"glyphs/dw_", 112, 112, glyphTablet},
        {"growth/master", 300, 300, painterFrom<masterSeal>},
        {"growth/enchant", 300, 300, painterFrom<enchantCircle>},
        {"growth/gear-", 112, 112, shapeOfGear},
        {"growth/door-", 60, 120, doorLeaf},
    };
    return all;
}

} // namespace standin
