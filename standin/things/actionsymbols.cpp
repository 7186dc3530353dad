/*
 * Draws symbols as layered vector shapes, with coordinates that run from about 0 to 100 both
 * across and down, and lists them in one table. The painters share nothing but the Brush they are
 * given, so a picture depends only on the order of calls: what is painted later covers what came
 * before. Several build a path and then fill or outline it, and a path must be built again once it
 * is used up. actionSymbols() ties a name and a school to a painter; twelve of its entries reuse
 * item pictures through itemSymbol.
 */
#include "standin/shine.h"
#include "standin/things/items.h"
#include "standin/things/schools.h"

#include <cmath>

// Paints more symbols for the pictures of skills, such as weapons, buildings and the moon. The other symbols are in
// skills.cpp.

namespace standin {

using namespace material;

namespace {

// The item is a template argument, so that itemSymbol<5> is an ordinary function taking only a
// Brush and fits in the same table as the hand-drawn symbols.
template <int Kind> void itemSymbol(Brush& b)
{
    // The position in this list is the number used in actionSymbols(): itemSymbol<5> paints the
    // green potion. Add new items at the end, because one put in the middle would shift the
    // pictures of those after it.
    constexpr std::pair<const char*, std::uint32_t> items[] = {{"axe", 0xc0453f}, {"bow", 0x4fb84a},
        {"armour", 0x8fb4d8}, {"feather", 0xf0603a}, {"crown", 0xf0b03a}, {"potion", 0x8ad84a}, {"claw", 0xf2e0c0},
        {"herb", 0x6ac85a}, {"glyph", 0x8ae0ff}, {"food", 0xd8a05a}, {"helmet", 0x9ab0d0}, {"staff", 0x8a5ad8}};
    paintItem(b, items[Kind].first, Colour(items[Kind].second), 3);
}

// Paints the symbol for skills that hit all enemies in front of the fighter: an axe.
void cleave(Brush& b)
{
    // Paints the same crescent three times, each smaller than the last, so the biggest must come
    // first. Its left tip moves from x = 4 to 10 and then 17, which leaves an ink rim and an
    // orange band around the pale middle. Only the first pair names its type; the other two take
    // theirs from it.
    for (const auto& [grow, colour] : {std::pair{0.0, palette::ink}, {6.0, Colour(0xff9a6a)}, {13.0, Colour(0xfff0d8)}})
        b.move(4 + grow, 70).curve(10 + grow, 14 + grow, 70, -4 + grow, 98 - grow, 34)
            .curve(70, 20 + grow * 0.6, 38, 34, 4 + grow, 70).close().fill(colour);
    // The handle comes first, so that the blade covers its upper end.
    b.drawTransformed(46, 66, 0.9, 0.9, 0.3, [&] {
        stroke(b, [](Brush& p) { p.move(-40, 26).line(14, -10); }, wood, 8);
        metal(b, [](Brush& p) {
            p.move(6, -20).curve(18, -44, 44, -40, 50, -18).curve(40, -10, 30, 4, 28, 22)
                .curve(14, 16, 8, 2, 6, -20).close();
        }, steel);
    });
}

void knives(Brush& b)
{
    // The knives turn by 0, 0.42 and 0.84 radians around their shared point (34, 96), which
    // spreads them like a fan.
    for (int knife = -1; knife <= 1; ++knife)
        b.drawTransformed(34, 96, 1, 1, 0.42 + knife * 0.42, [&] {
            metal(b, poly({{-7, -40}, {-5, -86}, {0, -100}, {5, -86}, {7, -40}}), steel, 3.2);
            // The guard reaches from -42 to -35 and hides the blade's lower edge at -40. The grip
            // starts at -36, so it overlaps the guard and leaves no gap.
            solid(b, block(-11, -42, 22, 7, 3), gold, 2.6, 2);
            solid(b, block(-5, -36, 10, 22, 4), Colour(0x8a3a3a), 2.8, 3);
        });
}

// Paints the symbol for skills that shoot a magic missile: a ball of light with a tail.
void bolt(Brush& b)
{
    b.move(2, 8).curve(34, 14, 70, 30, 78, 54).curve(86, 78, 62, 90, 46, 78).curve(30, 64, 18, 36, 2, 8).close()
        .fillSlanted({{0, {1, 1, 1, 0}}, {1, {1, 1, 1, 0.85}}});
    // Both streaks belong to one path, as the second move() starts a new line without ending the
    // path, and one outline() draws them together.
    b.move(14, 40).curve(30, 48, 40, 60, 46, 72).move(44, 14).curve(58, 22, 70, 32, 76, 46).outline({1, 1, 1, 0.7}, 4);
    lightBall(b, 62, 62, 20, Colour(0xe8d8ff));
    // The star has the same centre as the ball of light. Move both together.
    b.star(62, 62, 26, 0.22, 4).fill({1, 1, 1});
}

// Paints the symbol for skills that send a wave in all directions: two rings of light.
void nova(Brush& b)
{
    for (const double r : {46.0, 31.0}) {
        // The ink is 9 wide and the white line over it 5, so 2 units of ink stay visible on either
        // side.
        b.ellipse(50, 50, r, r).outline(palette::ink, 9);
        b.ellipse(50, 50, r, r).outline({1, 1, 1, r > 40 ? 0.75 : 1}, 5);
    }
    // Eight rays, 45 degrees apart, reach from 18 to 46 units from the centre. They cross the
    // inner ring at 31 and end on the outer one at 46.
    for (int ray = 0; ray < 8; ++ray)
        b.drawTransformed(50, 50, 1, 1, ray * M_PI / 4,
            [&] { b.polygon({{-4, -18}, {0, -46}, {4, -18}}).fill({1, 1, 1, 0.9}); });
    lightBall(b, 50, 50, 13, Colour(0xd0f0ff));
}

void hammer(Brush& b)
{
    // Passing true keeps the path after filling, and the outline in the next line needs it. The
    // hammer is painted last, in front of this flash.
    b.star(66, 76, 34, 0.5, 8).fill(Colour(0xffe08a), true);
    b.outline(palette::ink, 3);
    paintItem(b, "hammer", Colour(0xc0453f), 2);
}

void bell(Brush& b)
{
    // Two arcs on either side stand for the sound. The right ones span -0.5 to 0.5 radians and the
    // left ones the same range around M_PI; the outer arcs, at radius 48, are fainter.
    for (const double s : {-1.0, 1.0})
        for (const double r : {36.0, 48.0})
            b.arc(50, 50, r, s > 0 ? -0.5 : M_PI - 0.5, s > 0 ? 0.5 : M_PI + 0.5)
                .outline({1, 1, 0.9, r > 40 ? 0.5 : 0.85}, 4.5);
    paintItem(b, "bell", Colour(0x8a4ac8), 1);
}

void moon(Brush& b)
{
    b.halo(46, 48, 50, Colour(0xd8e8ff), 0.7);
    solid(b, [](Brush& p) {
        // The path runs from the upper tip down the outer left edge to the other tip at (92, 72).
        // The last curve returns inside it, which makes the crescent hollow.
        p.move(62, 6).curve(14, 2, -4, 62, 30, 88).curve(54, 104, 84, 92, 92, 72).curve(58, 80, 38, 46, 62, 6).close();
    }, Colour(0xf0f4ff), 3.8, 7);
    for (const auto& [x, y, r] : {std::array{78.0, 30.0, 12.0}, {62.0, 50.0, 7.0}})
        b.star(x, y, r, 0.36, 4).fill({1, 1, 0.8});
}

// Paints the rising sun as the symbol of a skill.
void dawn(Brush& b)
{
    // Nine rays fan over half a circle in steps of 22.5 degrees: ray 0 points left, ray 4 up and
    // ray 8 right. Those with even numbers are longer, so both ends and the middle get a long one.
    for (int ray = 0; ray < 9; ++ray)
        b.drawTransformed(50, 70, 1, 1, -M_PI / 2 + ray * M_PI / 8,
            [&] { b.polygon({{-5, -40}, {0, ray % 2 ? -56.0 : -68.0}, {5, -40}}).fill(Colour(0xfff2b0)); });
    // The arc from M_PI to 2 * M_PI is the upper half of the circle, and close() adds the flat
    // lower edge.
    solid(b, [](Brush& p) { p.arc(50, 70, 34, M_PI, 2 * M_PI).close(); }, Colour(0xffd23a), 3.8, 7);
    solid(b, poly({{0, 72}, {26, 66}, {50, 72}, {76, 66}, {100, 72}, {100, 100}, {0, 100}}), Colour(0xb8603a), 3.4, 5);
}

void wings(Brush& b)
{
    b.halo(50, 46, 46, {1, 1, 0.85}, 0.7);
    // Feathers are drawn for a right wing only. With s = -1 the horizontal scale is negative,
    // which mirrors them into the left wing.
    for (const double s : {-1.0, 1.0})
        b.drawTransformed(50 + s * 10, 74, s, 1, 0, [&] {
            // Counts down so that the longest feather lies on top: feather 4 is 30 long and nearly
            // level, feather 0 is 70 long and the steepest.
            for (int feather = 4; feather >= 0; --feather)
                b.drawTransformed(0, -feather * 2, 1, 1, -1.12 + feather * 0.24, [&] {
                    const double far = 70 - feather * 10;
                    solid(b, [=](Brush& p) {
                        p.move(0, -7).curve(far * 0.5, -15, far * 0.9, -11, far, 0)
                            .curve(far * 0.8, 7, far * 0.4, 9, 0, 7).close();
                    }, feather % 2 ? Colour(0xfff0c8) : Colour(0xffffff), 2.8, 3);
                });
        });
    lightBall(b, 50, 64, 9, Colour(0xffe27a));
}

void gate(Brush& b)
{
    solid(b, [](Brush& p) { p.move(8, 96).line(8, 40).curve(14, -4, 86, -4, 92, 40).line(92, 96).close(); },
        Colour(0x9aa8c8), 3.8, 8);
    solid(b, [](Brush& p) { p.move(26, 96).line(26, 46).curve(30, 20, 70, 20, 74, 46).line(74, 96).close(); },
        Colour(0x8a5a34), 3.4, 5);
    b.move(50, 28).line(50, 96).outline(palette::ink, 3.4);
    // The iron bands go over the door and its middle line. They run from x = 24 to 76 and so stick
    // out 2 units beyond the door on both sides.
    for (const double y : {46.0, 76.0})
        metal(b, block(24, y, 52, 8, 2), iron, 2.8);
}

void wall(Brush& b)
{
    for (int row = 0; row < 4; ++row)
        for (int stone = -1; stone < 4; ++stone) {
            // Odd rows are shifted by half a stone. The loop starts at -1 because such a row needs
            // a stone at x = -15 to fill its left end.
            const double x = stone * 30 + row % 2 * 15;
            // Leaves out stones that lie outside the wall, and in row 0 those with odd numbers, so
            // only x = 0 and 60 remain there as battlements. Stones are cut to fit between 2 and
            // 98: one at x = -15 is painted from 2 to 30, and its neighbour at 15 then covers its
            // right part.
            if (x > -16 && x < 92 && !(row == 0 && stone % 2))
                solid(b, block(std::max(2.0, x), 14 + row * 21, std::min(28.0, 98 - x), 20, 3),
                    mixed(Colour(0x9aa8c8), Colour(0x6f7fa8), stableRandom(row, stone + 3)), 3, 4);
        }
}

void ghost(Brush& b)
{
    b.halo(50, 46, 50, Colour(0xd8b0ff), 0.7);
    solid(b, [](Brush& p) {
        // After the right side the path goes back to the left in three scallops, by way of (62,
        // 94) and (40, 94), which form the ragged hem.
        p.move(18, 92).curve(12, 40, 18, 6, 50, 6).curve(82, 6, 88, 40, 82, 92).curve(74, 80, 68, 82, 62, 94)
            .curve(56, 82, 46, 82, 40, 94).curve(34, 82, 26, 80, 18, 92).close();
    }, Colour(0xf0e4ff), 3.6, 7);
    for (const double x : {36.0, 62.0})
        b.ellipse(x, 42, 7, 10).fill(Colour(0x3a1f5a));
    b.ellipse(49, 64, 7, 9).fill(Colour(0x3a1f5a));
}

// Paints the symbol for skills that use rotating blades.
void whirl(Brush& b)
{
    for (int blade = 0; blade < 3; ++blade)
        b.drawTransformed(50, 50, 1, 1, blade * 2 * M_PI / 3, [&] {
            b.arc(0, 0, 40, -2.6, -1.5).outline({1, 1, 1, 0.7}, 7);
            metal(b, [](Brush& p) {
                p.move(4, -8).curve(10, -34, 30, -46, 48, -40).curve(36, -26, 26, -8, 8, 4).close();
            }, steel, 3.4);
        });
    // The blades begin about 9 units from the centre, so this hub of radius 10 must come last to
    // hide their inner ends.
    solid(b, disc(50, 50, 10, 10), Colour(0xc0453f), 3.2, 3);
}

void trap(Brush& b)
{
    // The upper jaw is drawn first, then mirrored downwards by s = -1, with teeth that reach 50
    // units instead of 60.
    for (const double s : {1.0, -1.0})
        b.drawTransformed(50, 62, 1, s, 0, [&] {
            for (int tooth = 0; tooth < 6; ++tooth)
                b.drawTransformed(0, 0, 1, 1, -1.25 + tooth * 0.5,
                    [&] { metal(b, poly({{-6, -34}, {0, s > 0 ? -60.0 : -50.0}, {6, -34}}), steel, 2.8); });
            // The ink covers radii 29 to 43 and with them the feet of the teeth at 34. The iron
            // over it is 8 wide and leaves 3 units of ink at both edges.
            b.arc(0, 0, 36, M_PI * 1.04, M_PI * 1.96).outline(palette::ink, 14);
            b.arc(0, 0, 36, M_PI * 1.04, M_PI * 1.96).outline(iron, 8);
        });
    solid(b, disc(50, 62, 9, 9), gold, 3, 3);
}

void fangs(Brush& b)
{
    solid(b, [](Brush& p) {
        p.move(4, 20).curve(30, 4, 70, 4, 96, 20).curve(88, 44, 70, 40, 50, 40).curve(30, 40, 12, 44, 4, 20).close();
    }, Colour(0xc02a4a), 3.6, 6);
    solid(b, [](Brush& p) {
        p.move(12, 84).curve(34, 100, 66, 100, 88, 84)
            .curve(80, 66, 66, 70, 50, 70).curve(34, 70, 20, 66, 12, 84).close();
    }, Colour(0xc02a4a), 3.6, 6);
    // The second number is the height at which the tooth's tip ends: the outer teeth reach down to
    // 74, the inner ones only to 52. They start at 34, on top of the upper lip.
    for (const auto& [x, low] : {Point{24, 74}, {76, 74}, {42, 52}, {58, 52}})
        solid(b, poly({{x - 8, 34}, {x + 8, 34}, {x, low}}), bone, 2.8, 3);
    for (const double x : {36.0, 64.0})
        solid(b, poly({{x - 7, 76}, {x + 7, 76}, {x, 54}}), bone, 2.8, 3);
}

void tree(Brush& b)
{
    solid(b, [](Brush& p) {
        p.move(38, 98).curve(46, 74, 40, 58, 36, 48).line(62, 48).curve(58, 60, 56, 76, 66, 98).close();
    }, wood, 3.4, 5);
    // Only builds the path, since it is needed twice: for the outline and for the leaves.
    const auto crown = [](Brush& p) { p.ellipse(28, 42, 24, 21).ellipse(72, 42, 24, 21).ellipse(50, 24, 28, 22); };
    crown(b);
    // The outline comes before the leaves. Their fill then hides the lines where the three
    // ellipses overlap and leaves a single rim of about 3.5 units around the whole crown.
    b.outline(palette::ink, 7);
    solid(b, crown, Colour(0x7ad04a), 0.1, 5);
    for (const auto& [x, y] : {Point{34, 30}, {62, 20}, {74, 44}})
        b.ellipse(x, y, 5, 5).fill(Colour(0xfff0a0));
}

void mist(Brush& b)
{
    // The third number is half the width of the bank: the first one runs from x = 16 to 84. Each
    // bank is finished before the next, so lower banks lie in front.
    for (const auto& [x, y, w] : {std::array{50.0, 26.0, 34.0}, {40.0, 50.0, 40.0}, {60.0, 74.0, 38.0}}) {
        const auto cloud = [=](Brush& p) {
            p.roundedRectangle(x - w, y - 10, w * 2, 20, 10)
                .ellipse(x - w * 0.3, y - 10, w * 0.42, 14).ellipse(x + w * 0.36, y - 7, w * 0.34, 11);
        };
        cloud(b);
        b.outline(palette::ink, 6);
        // The outline has used up the path, so it is built again for the fill, which covers the
        // inner lines as in tree().
        cloud(b);
        b.fillDown({{0, {1, 1, 1}}, {1, Colour(0xb8a8d8)}});
    }
}

void stars(Brush& b)
{
    for (const auto& [x, y, r] : {std::array{30.0, 68.0, 25.0}, {50.0, 26.0, 27.0}, {76.0, 64.0, 21.0}}) {
        // A pale trail to the lower left. It is painted first, so that the star hides its upper
        // end.
        b.polygon({{x - 34, y + 26}, {x - 28, y + 32}, {x + 4, y + 8}, {x - 8, y - 6}}).fill({1, 1, 1, 0.45});
        solid(b, [=](Brush& p) { p.star(x, y, r, 0.48, 5); }, Colour(0xffd84a), 3.2, 5);
    }
}

// Paints the symbol for skills that let fire fall from the sky: a burning rock.
void meteor(Brush& b)
{
    // Two tails, a wide orange one and a narrow white one inside it. The rock is painted after
    // them and covers the ends of both.
    b.polygon({{-6, -10}, {20, -18}, {86, 52}, {48, 84}})
        .fillSlanted({{0, Colour(0xffd27a, 0.3)}, {1, Colour(0xffe08a)}});
    b.polygon({{6, -6}, {18, -12}, {78, 52}, {54, 74}}).fillSlanted({{0, {1, 1, 0.9, 0.4}}, {1, {1, 1, 0.92}}});
    solid(b, poly({{44, 58}, {58, 42}, {80, 44}, {94, 60}, {90, 82}, {70, 94}, {50, 84}}), Colour(0x7a4a44), 3.8, 7);
    b.move(58, 56).line(70, 66).line(64, 82).move(70, 66).line(84, 62).outline(Colour(0xffb03a), 4);
}

void hand(Brush& b)
{
    b.halo(50, 60, 46, Colour(0x9aff9a), 0.55);
    // The fingers turn from -0.95 to 0.89 radians around (50, 70). They start 14 units from that
    // point, where the palm, painted afterwards, hides their roots.
    for (int finger = 0; finger < 5; ++finger)
        b.drawTransformed(50, 70, 1, 1, -0.95 + finger * 0.46, [&] {
            solid(b, [](Brush& p) {
                p.move(-7, -14).curve(-10, -40, -8, -50, 2, -64).curve(6, -50, 10, -40, 7, -14).close();
            }, bone, 3, 4);
        });
    solid(b, [](Brush& p) { p.roundedRectangle(26, 52, 48, 42, 14); }, bone, 3.4, 6);
    b.ellipse(50, 72, 9, 9).fill(Colour(0x5ad07a));
}

void spikes(Brush& b)
{
    // Goes from the outer spikes to the middle one, so that the tallest, 98 high, stands in front.
    for (const auto& [x, lean, high] : {std::array{18.0, -0.4, 60.0}, {82.0, 0.4, 62.0}, {34.0, -0.16, 84.0},
             {66.0, 0.16, 78.0}, {50.0, 0.0, 98.0}})
        b.drawTransformed(x, 98, 1, 1, lean, [&, high = high] {
            glass(b, poly({{-12, 0}, {-11, -high * 0.55}, {0, -high}, {11, -high * 0.5}, {12, 0}}),
                Colour(0x7ad8ff), 3.2);
        });
}

void quake(Brush& b)
{
    solid(b, poly({{0, 60}, {26, 48}, {44, 64}, {34, 98}, {0, 98}}), Colour(0xb8824f), 3.6, 7);
    solid(b, poly({{54, 62}, {76, 46}, {100, 58}, {100, 98}, {46, 98}}), Colour(0xb8824f), 3.6, 7);
    // One five-cornered shape, scaled by s, serves for the four flying stones. The first, with s =
    // 13, reaches from x = 9 to 35 and from y = 11 to 37.
    for (const auto& [x, y, s] :
        {std::array{22.0, 24.0, 13.0}, {50.0, 14.0, 16.0}, {78.0, 26.0, 11.0}, {50.0, 42.0, 8.0}})
        solid(b,
            poly({{x - s, y + s * 0.3}, {x - s * 0.3, y - s}, {x + s * 0.9, y - s * 0.5}, {x + s, y + s * 0.6},
                {x, y + s}}),
            Colour(0xd8a870), 3, 4);
}

void mask(Brush& b)
{
    solid(b, [](Brush& p) {
        p.move(12, 14).curve(34, 4, 66, 4, 88, 14).curve(94, 56, 74, 90, 50, 98).curve(26, 90, 6, 56, 12, 14).close();
    }, Colour(0x5a3f8a), 3.8, 8);
    // One eye is drawn, with its outer corner raised, and mirrored, so that both slant towards the
    // nose. The centres are x = 31 and 69.
    for (const double s : {-1.0, 1.0})
        b.drawTransformed(50 + s * 19, 42, s, 1, 0, [&] {
            b.move(-12, 4).curve(-4, -10, 10, -10, 16, -14).curve(14, 8, 0, 14, -12, 4).close().fill(Colour(0xffe27a));
        });
    b.move(32, 70).curve(42, 78, 58, 78, 68, 70).outline(palette::ink, 5);
}

} // namespace

// The span points to the table without copying it, which is why the table is static: it must
// outlive the call.
std::span<const Symbol> actionSymbols()
{
    // The name need not match the function: "constellation" is painted by stars(). The numbers in
    // itemSymbol<...> must agree with the order of the list in that template.
    static const Symbol all[] = {{"cleave", steelSchool, cleave}, {"knives", steelSchool, knives},
        {"bolt", shadowSchool, bolt}, {"nova", stormSchool, nova}, {"hammer", steelSchool, hammer},
        {"bell", shadowSchool, bell}, {"moon", stormSchool, moon}, {"dawn", lightSchool, dawn},
        {"wings", lightSchool, wings}, {"gate", guardSchool, gate}, {"wall", guardSchool, wall},
        {"ghost", shadowSchool, ghost}, {"whirl", steelSchool, whirl}, {"trap", huntSchool, trap},
        {"fangs", bloodSchool, fangs}, {"tree", wildSchool, tree}, {"mist", shadowSchool, mist},
        {"constellation", stormSchool, stars}, {"meteor", fireSchool, meteor}, {"hand", shadowSchool, hand},
        {"spikes", frostSchool, spikes}, {"quake", earthSchool, quake}, {"mask", shadowSchool, mask},
        {"axe", steelSchool, itemSymbol<0>}, {"bow", huntSchool, itemSymbol<1>}, {"armour", guardSchool, itemSymbol<2>},
        {"feather", fireSchool, itemSymbol<3>}, {"crown", shadowSchool, itemSymbol<4>},
        {"potion", wildSchool, itemSymbol<5>}, {"claw", bloodSchool, itemSymbol<6>},
        {"herb", wildSchool, itemSymbol<7>}, {"glyph", stormSchool, itemSymbol<8>},
        {"food", lightSchool, itemSymbol<9>}, {"helmet", guardSchool, itemSymbol<10>},
        {"staff", stormSchool, itemSymbol<11>}};
    return all;
}

} // namespace standin
