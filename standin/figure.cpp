/*
 * Turns the few facts known of a role into a figure that comes out the same each time it is built.
 * figureOf() decides between person and monster; for a person, lookOf() settles the choices by
 * hashing the id, and the draw functions then only read the resulting Look. personFigure() wraps
 * those functions in parts listed from back to front, each with its own copy of what it needs, so
 * a Figure does not depend on the facts staying alive. paintFigure() and paintPortrait() place and
 * scale those same parts.
 */
#include "standin/figure.h"

#include <array>
#include <cmath>

namespace standin {

// Hashes the name byte by byte in the FNV-1a way, from a start that the id has altered, and
// reduces the result to 0 up to choices - 1. Nothing is stored, so the same id and name give the
// same number in every run. choices is a divisor and must not be 0. Changing a constant, a trait's
// name or its number of choices gives existing roles other looks.
unsigned trait(int id, std::string_view name, unsigned choices)
{
    std::uint64_t mixed = 0xcbf29ce484222325u ^ static_cast<std::uint64_t>(id) * 0x9e3779b97f4a7c15u;
    // The cast to unsigned char keeps the hash equal on platforms where char is signed and where
    // it is not.
    for (const char letter : name)
        mixed = (mixed ^ static_cast<unsigned char>(letter)) * 0x100000001b3u;
    // The remainder for a small number of choices depends heavily on the low bits, so the high
    // bits are folded down into them before and after one more multiplication.
    mixed ^= mixed >> 29;
    mixed *= 0xbf58476d1ce4e5b9u;
    mixed ^= mixed >> 32;
    return static_cast<unsigned>(mixed % choices);
}

namespace {

enum class Ears { None, Elf, Troll, Bull, Horns, Bear };
enum class Weapon { None, Sword, Staff, Axe, Bow, Hammer, Daggers, Spear, Book, Totem, Greatsword };

// The finished decisions about one person. lookOf() fills it once, and the draw functions take it
// as const, so the parts of a figure cannot disagree about a colour or a piece of clothing.
struct Look {
    Colour skin, hair, cloth, trim, eyes{0x3a2a55};
    int hairStyle = 0;
    int beard = 0;
    int helm = 0;
    Ears ears = Ears::None;
    Weapon weapon = Weapon::Sword;
    bool shield = false, cape = true, robe = false, female = false, tusks = false, snout = false, patches = false, bony = false;
    bool glowing = false, mask = false;
    // Runs from 0 to 4. 1 is a scar on men, 2 gives stripes on the cheeks, 3 a chest piece where
    // there is no robe, and an even number lets a mask be worn.
    int mark = 0; // scars and paint
    double wide = 1, size = 1;
};

constexpr Colour steel{0xcfdcea}, wood{0x8a5c34}, brightGold{0xe9c15a};

// Picks one colour of a list by the id. The list's own length is the number of choices, so the
// index always fits, but adding a colour reshuffles who gets which.
template <std::size_t N> Colour pick(const std::array<std::uint32_t, N>& colours, int id, std::string_view trait_)
{
    return Colour(colours[trait(id, trait_, N)]);
}

struct Race {
    std::array<std::uint32_t, 3> skins;
    Ears ears;
    double wide, size;
};

// The race number is the index of its row, so the order of the rows matters. Anything outside 1 to
// 13 gets row 0, which equals an ordinary human build.
const Race& raceOf(int race)
{
    static const Race races[] = {
        {{0xf6cfa8, 0xe9b98e, 0xc98d62}, Ears::None, 1, 1},       // 0: as people
        {{0xf8dcc0, 0xf3d0ae, 0xffe6cf}, Ears::Elf, 0.94, 1},     // 1
        {{0xb9c7a0, 0xa9b8a8, 0xc7c3a5}, Ears::None, 0.92, 0.98}, // 2
        {{0x6fa8c9, 0x5f95bd, 0x7fb5a8}, Ears::Troll, 1, 1.07},   // 3
        {{0xa87450, 0x8a5a3c, 0xc09a78}, Ears::Bull, 1.2, 1.12},  // 4
        {{0x8cb84a, 0x7aa53e, 0x9bb56a}, Ears::None, 1.16, 1.06}, // 5
        {{0xc9a6e8, 0xb493dc, 0xd9bdf0}, Ears::Elf, 0.96, 1.03},  // 6
        {{0x8fb3e6, 0x7a9fdc, 0xa8c3ee}, Ears::Horns, 1.08, 1.07}, // 7
        {{0xf0c196, 0xe3ac7c, 0xf6cfa8}, Ears::None, 1.2, 0.84},  // 8
        {{0xf6cfa8, 0xe9b98e, 0xc98d62}, Ears::None, 1, 1},       // 9
        {{0xf7f4ee, 0xefe9df, 0xf7f4ee}, Ears::Bear, 1.25, 1.04}, // 10
        {{0x9ccb5a, 0x8ab84a, 0xb0d070}, Ears::Troll, 0.95, 0.82}, // 11
        {{0xd8d0e0, 0xc9c0d8, 0xe6e0ee}, Ears::Elf, 1, 1},        // 12
        {{0xd9a07a, 0xc98d62, 0xe9b98e}, Ears::Horns, 1.1, 1.05}, // 13
    };
    return races[race >= 1 && race <= 13 ? race : 0];
}

// Facts that are given win, and those that are 0 are filled in from the id. The order counts: race
// decides camp and build, camp decides the colours, and the job then changes colours that have
// already been picked.
Look lookOf(const RoleFacts& role)
{
    const int id = role.id;
    // A race made up here lies between 1 and 10, so 11 to 13 appear only when the role names them.
    // A made-up job can be any of the 11.
    const int race = role.race ? role.race : static_cast<int>(1 + trait(id, "race", 10));
    const int job = role.job ? role.job : static_cast<int>(1 + trait(id, "job", 11));
    // Without a camp of its own, a role of race 1, 6, 8, 9 or 10 goes to camp 2 and any other race
    // to camp 1.
    const int camp = role.camp ? role.camp : race == 1 || (race >= 6 && race <= 10 && race != 7) ? 2 : 1;
    const Race& kind = raceOf(race);
    constexpr std::array<std::uint32_t, 10> hairs{0x3b2a3a, 0x7a4428, 0xd8572a, 0xe9b04a, 0xf0d9a0, 0x9aa3b5, 0x2f8f8a, 0x4a5fb0, 0x8a3a6a, 0xd8d4e0};
    constexpr std::array<std::uint32_t, 6> hordeCloth{0xb8392f, 0x8a4a2f, 0x6d3a52, 0x9a5a26, 0x56384a, 0xa83a4a};
    constexpr std::array<std::uint32_t, 6> allianceCloth{0x3e6fd0, 0x2f8f6f, 0x4a5fb0, 0x7a3fb8, 0x3a9bb0, 0x5673c8};
    constexpr std::array<std::uint32_t, 4> irons{0x8d8f9c, 0xa3744a, 0xc0a060, 0x77809a};
    constexpr std::array<std::uint32_t, 4> golds{0xe9c15a, 0xd3deeb, 0xf0c860, 0xe0e6f0};

    Look look;
    look.skin = Colour(kind.skins[trait(id, "skin", 3)]);
    look.hair = pick(hairs, id, "hair");
    look.cloth = camp == 1 ? pick(hordeCloth, id, "cloth") : pick(allianceCloth, id, "cloth");
    look.trim = camp == 1 ? pick(irons, id, "trim") : pick(golds, id, "trim");
    look.ears = kind.ears;
    // Varies the race's build slightly: the width by a factor of 0.96 to 1.04, the size by 0.97 to
    // 1.03. Race 8, with a width of 1.2, thus ends between 1.152 and 1.248.
    look.wide = kind.wide * (0.96 + 0.02 * trait(id, "wide", 5));
    look.size = kind.size * (0.97 + 0.02 * trait(id, "size", 4));
    look.female = role.sex == 2 || (role.sex == 0 && trait(id, "sex", 2));
    // Men get styles 0 to 4 and women 4 to 8, so style 4 is shared by both.
    look.hairStyle = static_cast<int>(look.female ? 4 + trait(id, "style", 5) : trait(id, "style", 5));
    // Men of race 8 always have one of the two large beards, 2 or 3. For other men the draws 0 to
    // 5 become 0, 0, 0, 1, 2, 3, so half of the outcomes are beardless. The cast to int comes
    // before the subtraction, because an unsigned 0 - 2 would wrap to a huge number and max()
    // would keep it.
    look.beard = look.female ? 0 : race == 8 ? 2 + static_cast<int>(trait(id, "beard", 2)) : std::max(0, static_cast<int>(trait(id, "beard", 6)) - 2);
    look.mark = static_cast<int>(trait(id, "mark", 5));
    look.tusks = race == 3 || race == 5 || race == 11;
    look.snout = race == 4;
    look.patches = race == 10;
    look.bony = race == 2;
    // Has to follow the choice of beard, which knows nothing of snouts and patches.
    if (look.snout || look.patches)
        look.beard = 0;
    constexpr std::array<std::uint32_t, 5> eyes{0x3a2a55, 0x2f6a9a, 0x3a7a3a, 0x7a4428, 0x8a3a6a};
    look.eyes = pick(eyes, id, "eyes");

    // True for two of the three outcomes. The jobs that wear a metal helmet use it to decide
    // whether this person has one on.
    const bool plate = trait(id, "plate", 3) > 0;
    // Each job sets its weapon and overrides or tints what was chosen above, so this must come
    // after cloth and trim are picked. The default serves job 11 and also any number that is not
    // listed.
    switch (job) {
    case 1: look.weapon = trait(id, "arm", 2) ? Weapon::Axe : Weapon::Sword, look.shield = trait(id, "shield", 2), look.helm = plate ? 1 : 0; break;
    case 2: look.weapon = Weapon::Staff, look.robe = true, look.helm = trait(id, "hat", 3) == 0 ? 3 : 0; break;
    case 3: look.weapon = trait(id, "arm", 2) ? Weapon::Book : Weapon::Staff, look.robe = true, look.cloth = mixed(look.cloth, {1, 1, 1}, 0.55), look.trim = brightGold; break;
    case 4: look.weapon = Weapon::Hammer, look.shield = true, look.trim = brightGold, look.helm = plate ? 2 : 0; break;
    case 5: look.weapon = Weapon::Daggers, look.cloth = darker(look.cloth, 0.4), look.mask = true, look.helm = trait(id, "hood", 2) ? 4 : 0; break;
    case 6: look.weapon = Weapon::Bow, look.cloth = mixed(look.cloth, Colour(0x3f8f5a), 0.5), look.helm = trait(id, "hood", 3) == 0 ? 4 : 0; break;
    case 7: look.weapon = Weapon::Totem, look.trim = Colour(0x6fc3d8); break;
    case 8: look.weapon = Weapon::Greatsword, look.cloth = Colour(0x39405a), look.trim = Colour(0x6f8fb5), look.glowing = true, look.helm = plate ? 1 : 0; break;
    case 9: look.weapon = Weapon::Staff, look.robe = true, look.cloth = mixed(look.cloth, Colour(0x4a2a6a), 0.6), look.trim = Colour(0x9ad84a), look.glowing = trait(id, "glow", 2); break;
    case 10: look.weapon = Weapon::Spear, look.cape = false, look.cloth = mixed(look.cloth, Colour(0xe08a3a), 0.4); break;
    default: look.weapon = Weapon::Totem, look.cloth = mixed(look.cloth, Colour(0x5a8a3a), 0.5), look.robe = trait(id, "robe", 2); break;
    }
    // Can only take a cape away, so the job that has already refused one stays without. Of the
    // others, three of four outcomes keep it.
    look.cape &= trait(id, "cape", 4) > 0;
    return look;
}

// --- the head: its middle is (0, 0), its radius about 46 ---

void drawEars(Brush& b, const Look& l)
{
    for (const double s : {-1.0, 1.0}) {
        switch (l.ears) {
        case Ears::Elf: b.polygon({{s * 38, -6}, {s * 84, -30}, {s * 46, 16}}).shade(l.skin); break;
        case Ears::Troll:
            b.polygon({{s * 38, -10}, {s * 86, -18}, {s * 78, 0}, {s * 44, 16}}).shade(l.skin);
            b.ellipse(s * 74, 2, 4, 5).outline(brightGold, 3);
            break;
        case Ears::Bull:
            b.move(s * 30, -34).curve(s * 70, -36, s * 78, -58, s * 66, -82).curve(s * 60, -58, s * 44, -54, s * 18, -46).close().shade(Colour(0xefe3c8));
            b.ellipse(s * 50, -8, 15, 9, s * 0.3).shade(darker(l.skin, 0.15));
            break;
        case Ears::Horns:
            b.move(s * 26, -34).curve(s * 50, -52, s * 58, -72, s * 40, -92).curve(s * 42, -70, s * 30, -58, s * 10, -44).close().shade(Colour(0xd8cdb5));
            b.polygon({{s * 40, -4}, {s * 62, -14}, {s * 46, 12}}).shade(l.skin);
            break;
        case Ears::Bear: b.ellipse(s * 36, -36, 17, 17).shade(Colour(0x3a3440)); break;
        case Ears::None: break;
        }
    }
}

// Only styles 5 to 8 have hair that shows behind the head; for the rest this paints nothing. It is
// darker than the front hair so that it seems to lie further back.
void drawBackHair(Brush& b, const Look& l)
{
    const Colour back = darker(l.hair, 0.2);
    if (l.hairStyle == 5 || l.hairStyle == 6)
        b.move(-46, -10).curve(-68, 40, -52, 72, -36, 68).line(34, 68).curve(52, 72, 64, 40, 46, -10).close().shade(back);
    if (l.hairStyle == 7) { // a tail at the back
        b.move(-30, -30).curve(-84, -44, -92, 10, -70, 46).curve(-66, 20, -56, 2, -34, 0).close().shade(back);
        b.ellipse(-42, -22, 8, 10).shade(l.trim, 2.5);
    }
    if (l.hairStyle == 8) // two knots
        for (const double s : {-1.0, 1.0})
            b.ellipse(s * 40, -38, 19, 18).shade(back);
}

// Each case only leaves a closed outline, and the shading after the switch paints it, so a new
// case must not paint its own. Style 8 uses the default.
void drawFrontHair(Brush& b, const Look& l)
{
    switch (l.hairStyle) {
    case 0: b.move(-48, -4).curve(-52, -62, 52, -62, 48, -4).curve(30, -26, -30, -26, -48, -4).close(); break;
    case 1:
        b.polygon({{-50, 0}, {-56, -34}, {-40, -30}, {-38, -58}, {-16, -46}, {-2, -70}, {14, -48}, {36, -60}, {38, -34}, {56, -34},
            {48, 2}, {38, -18}, {22, -24}, {8, -14}, {-8, -26}, {-26, -14}, {-38, -20}});
        break;
    case 2: b.polygon({{-14, -36}, {-14, -86}, {4, -64}, {16, -88}, {22, -58}, {36, -66}, {26, -30}, {6, -40}}); break;
    case 3: b.move(-48, -8).curve(-40, -60, 20, -70, 52, -30).curve(58, -14, 46, -6, 46, -6).curve(30, -34, -20, -20, -48, -8).close(); break;
    case 4: b.move(-50, 14).curve(-62, -60, 58, -70, 50, 14).curve(44, -10, 34, -30, 4, -30).curve(-14, -8, -36, -8, -50, 14).close(); break;
    case 5: b.move(-50, 12).curve(-64, -60, 60, -70, 50, 12).curve(44, -14, 30, -26, 10, -28).curve(-4, -8, -34, -10, -50, 12).close(); break;
    case 6: b.move(-49, 20).curve(-66, -62, 62, -70, 49, 20).curve(40, 0, 36, -20, 0, -28).curve(-36, -20, -40, 0, -49, 20).close(); break;
    case 7: b.move(-48, -2).curve(-54, -62, 54, -64, 49, 0).curve(38, -22, 24, -34, -4, -36).curve(-26, -30, -40, -20, -48, -2).close(); break;
    default: b.move(-48, 2).curve(-54, -60, 54, -60, 48, 2).curve(36, -16, 20, -14, 6, -30).curve(-8, -14, -30, -16, -48, 2).close(); break;
    }
    b.shade(l.hair, 3.5);
    // A light streak across the top of the hair. It has the same place for all styles.
    b.move(-30, -34).curve(-16, -48, 4, -50, 18, -46).outline(lighter(l.hair, 0.5).alpha(0.7), 3.5);
}

// Called only when helm is not 0. 3 and 4 are of cloth and return early; 1 and 2 share the metal
// cap below and differ in what sits on it, a plume for 1 and wings for 2.
void drawHelm(Brush& b, const Look& l)
{
    if (l.helm == 3) { // a wizard's hat
        b.move(-36, -28).curve(-22, -80, 10, -98, 44, -92).curve(26, -80, 34, -50, 38, -28).close().shade(l.cloth, 3.5);
        b.ellipse(0, -28, 64, 13).shade(darker(l.cloth, 0.1), 3.5);
        b.rounded(-37, -44, 75, 11, 4).shade(l.trim, 2.5);
        b.star(4, -39, 9).fill(Colour(0xffe08a));
        return;
    }
    if (l.helm == 4) { // a hood
        b.move(-52, 34).curve(-70, -70, 66, -76, 52, 34).curve(50, -16, 30, -32, 4, -32).curve(-24, -32, -46, -16, -44, 34).close();
        b.shade(darker(l.cloth, 0.1), 3.5);
        return;
    }
    b.move(-51, 0).curve(-56, -62, 56, -62, 51, 0).curve(30, -18, -30, -18, -51, 0).close().shade(l.trim, 3.5);
    b.rounded(-6, -58, 12, 46, 5).shade(lighter(l.trim, 0.25));
    if (l.helm == 2) // wings
        for (const double s : {-1.0, 1.0})
            b.move(s * 42, -14).curve(s * 64, -24, s * 76, -56, s * 70, -80).curve(s * 56, -64, s * 42, -50, s * 34, -34).close().shade({1, 0.98, 0.92});
    else
        b.move(0, -56).curve(10, -98, 62, -86, 68, -50).curve(46, -68, 20, -62, 0, -50).close().shade(l.cloth);
}

// Draws from the white inwards, each layer covering the one before. Glowing eyes return first and
// so have neither pupil nor lashes.
void drawEye(Brush& b, double x, double y, const Look& l)
{
    if (l.glowing) {
        b.halo(x, y, 15, Colour(0x7fe8ff), 0.9);
        b.ellipse(x, y, 6, 8).fill({0.9, 1, 1});
        return;
    }
    b.ellipse(x, y, 7.5, 10).fill({1, 1, 1}, true);
    b.outline(palette::ink, 2.2);
    // The iris sits 1.4 to the right of the white's middle, because figures look to the right. The
    // drawing is not mirrored, so both eyes look the same way.
    b.ellipse(x + 1.4, y + 1, 5.2, 7.6).fill(darker(l.eyes, 0.25));
    b.ellipse(x + 1.4, y + 4, 3.6, 3.6).fill(lighter(l.eyes, 0.3));
    b.ellipse(x - 0.8, y - 3, 2.2, 2.8).fill({1, 1, 1});
    if (l.female)
        b.move(x - 8, y - 7).curve(x - 4, y - 13, x + 4, y - 13, x + 9, y - 8).outline(palette::ink, 3.2);
}

// The features are centred a little right of the head's middle, with the eyes at -13 and 19 around
// x = 3, which turns the face to the right. hurt changes the eyes and mouth only, so both versions
// fit the same head.
void drawFace(Brush& b, const Look& l, bool hurt)
{
    b.ellipse(0, 0, 46, 42).shade(l.skin, 3.5);
    if (l.patches)
        for (const double x : {-13.0, 20.0})
            b.ellipse(x, 3, 14, 15, x < 0 ? -0.3 : 0.3).fill(Colour(0x3a3440));
    if (!l.bony && !l.patches)
        for (const double x : {-25.0, 29.0})
            b.ellipse(x, 15, 8, 5).fill({0.95, 0.42, 0.4, 0.34});
    if (l.bony)
        b.move(-34, 14).line(-24, 20).move(-32, 22).line(-24, 26).outline(darker(l.skin, 0.5), 2.5);
    if (l.mark == 1 && !l.female)
        b.move(28, -16).line(20, 16).outline(Colour(0xb8504a), 3);
    if (l.mark == 2)
        for (const double y : {10.0, 17.0})
            b.move(-36, y).line(-24, y + 2).move(28, y + 2).line(40, y).outline(mixed(l.cloth, {1, 1, 1}, 0.2), 4);

    if (hurt) {
        // Shut eyes are two bent lines pointing at each other. At x = -13 the line runs from -20
        // to -7 and back, like >, and at x = 19 from 26 to 13 and back, like <.
        for (const double x : {-13.0, 19.0}) {
            const double s = x < 0 ? 1 : -1;
            b.move(x - 7 * s, -4).line(x + 6 * s, 3).line(x - 7 * s, 10).outline(palette::ink, 3.5);
        }
        b.ellipse(4, 24, 8, 6).fill(Colour(0x6a2530), true);
        b.outline(palette::ink, 2.5);
    } else {
        drawEye(b, -13, 3, l);
        drawEye(b, 19, 3, l);
    }
    // y points down, so adding 3 lowers the inner ends of the brows from -11 to -8 and makes men
    // look sterner.
    const double frown = l.female ? 0 : 3;
    b.move(-23, -13).line(-6, -11 + frown).move(12, -11 + frown).line(29, -14).outline(darker(l.hair, 0.5), l.female ? 3 : 4.5);

    // The snout covers the open mouth that a hurt face has drawn just before, so such a face shows
    // pain by its eyes alone. The return keeps the ordinary mouth from being painted on top.
    if (l.snout) {
        b.ellipse(5, 22, 22, 15).shade(lighter(l.skin, 0.35), 3);
        for (const double x : {-3.0, 13.0})
            b.ellipse(x, 19, 3, 4).fill(palette::ink);
        b.ellipse(5, 32, 7, 6).outline(brightGold, 3);
        return;
    }
    if (l.patches)
        b.ellipse(5, 15, 6, 4).fill(palette::ink);
    // The open mouth is already there, and a smile or tusks would be drawn across it. The nose
    // above is painted first so that a hurt face keeps it.
    if (hurt)
        return;
    if (l.tusks)
        for (const double s : {-1.0, 1.0})
            b.polygon({{4 + s * 9, 26}, {4 + s * 15, 11}, {4 + s * 17, 27}}).shade(Colour(0xfff6e0), 2);
    b.move(-4, 23).curve(1, 28, 7, 28, 12, 22).outline(palette::ink, 3);
}

// 1 is a tuft on the chin, 2 a full beard and 3 a long one with two rings. With 0 it returns
// before the shading, since there is no outline to shade.
void drawBeard(Brush& b, const Look& l)
{
    if (l.beard == 1)
        b.move(-8, 30).curve(-8, 50, 16, 50, 16, 30).curve(10, 34, -2, 34, -8, 30).close();
    else if (l.beard == 2)
        b.move(-38, 8).curve(-42, 58, 0, 66, 6, 64).curve(30, 60, 48, 38, 42, 8).curve(30, 28, 16, 17, 4, 20).curve(-10, 17, -24, 28, -38, 8).close();
    else if (l.beard == 3)
        b.move(-38, 8).curve(-44, 50, -20, 84, 2, 92).curve(24, 84, 50, 48, 42, 8).curve(30, 28, 16, 17, 4, 20).curve(-10, 17, -24, 28, -38, 8).close();
    else
        return;
    b.shade(l.hair, 3.5);
    if (l.beard == 3)
        for (const double x : {-12.0, 14.0})
            b.rounded(x - 5, 60, 10, 9, 3).shade(l.trim, 2);
}

// Paints from back to front: hair behind, ears, face, then mask or beard, then helmet or front
// hair. Swapping two steps would, for instance, put the ears over the cheeks.
void drawHead(Brush& b, const Look& l, bool hurt)
{
    // The hat and the hood, 3 and 4, go without hair at the back, while the metal helmets let it
    // hang out below.
    if (l.helm < 3 && !l.snout && !l.patches)
        drawBackHair(b, l);
    drawEars(b, l);
    drawFace(b, l, hurt);
    // A mask takes the beard's place. The even marks are 0, 2 and 4, so three of five people whose
    // job has a mask wear it.
    if (l.mask && l.mark % 2 == 0) {
        b.move(-45, 12).curve(-20, 18, 30, 18, 46, 10).curve(44, 46, -40, 46, -45, 12).close().shade(darker(l.cloth, 0.2), 3);
    } else {
        drawBeard(b, l);
    }
    // Helmet and front hair exclude each other. A head with a snout gets hair only as the crest of
    // style 2, which is among the men's styles, so women with snouts have none.
    if (l.helm)
        drawHelm(b, l);
    else if (!l.patches && !(l.snout && l.hairStyle != 2))
        drawFrontHair(b, l);
}

// --- weapons: the hand is at (0, 0) ---

void drawWeapon(Brush& b, const Look& l)
{
    const Colour glow = l.glowing ? Colour(0x7fe8ff) : Colour(0x6fe0ff);
    switch (l.weapon) {
    case Weapon::Greatsword:
    case Weapon::Sword:
        b.within(0, 0, 1, 1, 0.35, [&] {
            // w is half the blade's width and h its length above the hand. The point is at -h and
            // the edges start to narrow 18 below it: for a sword of 92, at -74.
            const double w = l.weapon == Weapon::Greatsword ? 14 : 9, h = l.weapon == Weapon::Greatsword ? 112 : 92;
            b.polygon({{-w, 6}, {-w, 18 - h}, {0, -h}, {w, 18 - h}, {w, 6}}).shade(l.glowing ? Colour(0x9fc3dc) : steel);
            // A thin dark layer over the right half of the blade gives it a ridge in the middle.
            b.polygon({{1, 4}, {1, 4 - h}, {w, 18 - h}, {w, 6}}).fill({0.25, 0.35, 0.5, 0.35});
            if (l.glowing)
                b.move(0, -10).line(0, 24 - h).outline(glow, 4);
            b.rounded(-w * 2.2, 4, w * 4.4, 9, 4).shade(l.trim);
            b.rounded(-5, 12, 10, 22, 4).shade(Colour(0x6b4028));
        });
        break;
    case Weapon::Staff:
        b.rounded(-4, -84, 8, 140, 4).shade(wood);
        b.ellipse(0, -94, 16, 16).glow(-4, -98, 21, {{0, {1, 1, 1}}, {0.5, lighter(l.trim, 0.3)}, {1, darker(l.cloth, 0.1)}}, true);
        b.outline(palette::ink, 3);
        for (const double s : {-1.0, 1.0})
            b.move(s * 4, -74).curve(s * 26, -78, s * 28, -104, s * 14, -116).curve(s * 18, -98, s * 12, -86, s * 2, -84).close().shade(l.trim);
        break;
    case Weapon::Axe:
        b.within(0, 0, 1, 1, 0.2, [&] {
            b.rounded(-4, -70, 8, 104, 4).shade(wood);
            b.move(2, -72).curve(48, -92, 52, -30, 2, -36).close().shade(steel);
            b.move(-2, -66).curve(-26, -74, -28, -36, -2, -42).close().shade(darker(steel, 0.1));
        });
        break;
    case Weapon::Bow:
        // The same curve is drawn twice, first 13 wide in ink and then 7 wide in colour, which
        // leaves a dark rim of 3 on either side.
        b.move(6, -62).curve(44, -34, 44, 24, 6, 52).outline(palette::ink, 13);
        b.move(6, -62).curve(44, -34, 44, 24, 6, 52).outline(mixed(wood, l.trim, 0.3), 7);
        b.move(6, -62).line(6, 52).outline({1, 1, 1, 0.9}, 2);
        break;
    case Weapon::Hammer:
        b.within(0, 0, 1, 1, 0.2, [&] {
            b.rounded(-4, -60, 8, 94, 4).shade(wood);
            b.rounded(-28, -86, 56, 34, 7).shade(steel);
            b.rounded(-7, -90, 14, 42, 4).shade(l.trim);
        });
        break;
    case Weapon::Daggers:
        b.within(0, 0, 1, 1, 0.9, [&] {
            b.polygon({{-6, 2}, {-6, -38}, {0, -52}, {6, -38}, {6, 2}}).shade(steel);
            b.rounded(-13, 0, 26, 7, 3).shade(l.trim);
            b.rounded(-4, 6, 8, 14, 3).shade(Colour(0x6b4028));
        });
        break;
    case Weapon::Spear:
        b.within(0, 0, 1, 1, 0.12, [&] {
            b.rounded(-4, -86, 8, 146, 4).shade(wood);
            b.polygon({{0, -124}, {13, -94}, {0, -82}, {-13, -94}}).shade(steel);
            b.rounded(-7, -84, 14, 10, 3).shade(Colour(0xd8432b));
        });
        break;
    case Weapon::Book:
        b.within(4, -6, 1, 1, 0.2, [&] {
            b.rounded(-18, -24, 40, 46, 5).shade(l.cloth);
            b.rounded(-11, -17, 26, 32, 3).outline(brightGold, 2.5);
            b.star(2, -1, 9).fill(Colour(0xffe08a));
        });
        break;
    case Weapon::Totem:
        b.rounded(-5, -70, 10, 124, 4).shade(wood);
        b.move(-4, -62).curve(-30, -70, -28, -100, -12, -104).curve(-18, -90, -8, -80, 0, -78).curve(8, -80, 18, -90, 12, -104).curve(30, -100, 30, -70, 4, -62).close();
        b.shade(mixed(wood, l.trim, 0.35));
        b.ellipse(0, -90, 8, 8).shade(glow, 2.5);
        b.polygon({{6, -58}, {20, -40}, {8, -34}}).shade(Colour(0xd8572a), 2);
        break;
    case Weapon::None: break;
    }
}

// side is 1 for the right arm and -1 for the left, and moves the hand 6 outwards from the
// shoulder. With the shoulder at 38 the hand is at x = 44, y = -42, where personFigure() puts the
// weapon; change them together.
void drawArm(Brush& b, double shoulderX, double side, const Look& l)
{
    const double x = shoulderX, handX = x + side * 6;
    b.move(x - 9, -86).curve(x - 12, -66, handX - 12, -58, handX - 8, -46).line(handX + 9, -46).curve(handX + 13, -60, x + 12, -70, x + 10, -86).close();
    b.shade(l.cloth);
    b.rounded(handX - 11, -55, 22, 9, 4).shade(l.trim, 2.5);
    b.ellipse(handX, -42, 11, 10).shade(l.skin);
    if (!l.robe)
        b.ellipse(x, -85, 17, 13, side * 0.3).shade(l.trim);
    else
        b.ellipse(x, -84, 13, 11, side * 0.3).shade(lighter(l.cloth, 0.12));
}

// The foot reaches from x - 11 to x + 19, so the toes of both legs point right, the way the figure
// looks.
void drawLeg(Brush& b, double x, const Look& l)
{
    b.rounded(x - 11, -38, 22, 32, 8).shade(darker(l.cloth, 0.3));
    b.rounded(x - 11, -16, 30, 16, 7).shade(darker(l.trim, 0.35));
}

// Covers the tops of the legs, which are painted earlier. A robe's hem is at -10 and leaves little
// more than the feet visible; otherwise it is at -24. The belt comes last so that it lies over the
// chest piece or collar.
void drawBody(Brush& b, const Look& l)
{
    const double hem = l.robe ? -10 : -24;
    b.move(-30, -92).curve(-38, -60, -42, -40, -38, hem).curve(-14, hem + 8, 14, hem + 8, 38, hem).curve(42, -40, 38, -60, 30, -92).close();
    b.shade(l.cloth, 3.5);
    if (l.robe)
        b.move(-37, hem - 3).curve(-14, hem + 5, 14, hem + 5, 37, hem - 3).outline(l.trim, 5);
    if (!l.robe && l.mark == 3)
        b.polygon({{-22, -84}, {22, -84}, {16, -54}, {0, -48}, {-16, -54}}).shade(l.trim, 2.5);
    else
        b.move(-14, -90).line(0, -62).line(14, -90).outline(l.trim, 5);
    b.rounded(-38, -48, 76, 11, 4).shade(l.trim);
    b.rounded(-9, -51, 18, 17, 4).shade(lighter(l.trim, 0.3));
}

// Uses the body's coordinates, not those of a hand, and is placed so that it hides the left hand
// near (-44, -42).
void drawShield(Brush& b, const Look& l)
{
    b.polygon({{-64, -82}, {-32, -88}, {-20, -78}, {-22, -48}, {-42, -26}, {-64, -48}}).shade(l.cloth, 4);
    b.polygon({{-58, -76}, {-34, -81}, {-26, -74}, {-28, -50}, {-42, -35}, {-58, -51}}).outline(l.trim, 3.5);
    b.star(-42, -58, 11).shade(l.trim, 2);
}

// The list's order is only that of painting: the cape comes before the body and the weapon before
// the arm that carries it, so a part can come earlier than its parent. \"hip\" is a parent but not
// a part. Each area must hold the whole drawing with its outline, and be widened along with it.
Figure personFigure(const RoleFacts& role)
{
    const Look l = lookOf(role);
    Figure figure;
    figure.scale = l.size;
    figure.height = 196;
    // Stretches a part sideways around x = 0 by the person's width. Joints and areas are not
    // passed through it, which is why their x values are multiplied by w by hand. w is copied,
    // because the returned function is called after this one has ended.
    const auto wide = [w = l.wide](std::function<void(Brush&)> draw) {
        return [w, draw = std::move(draw)](Brush& b) { b.within(0, 0, w, 1, 0, [&] { draw(b); }); };
    };
    const double w = l.wide, hand = 44 * w;
    const auto add = [&](FigurePart part) { figure.parts.push_back(std::move(part)); };

    if (l.cape)
        add({"cape", "body", {-8 * w, -88}, {-74 * w, -100, 104 * w, 102}, wide([l](Brush& b) {
                 b.move(-22, -92).curve(-62, -60, -64, -20, -50, -6).line(22, -8).line(18, -90).close().shade(darker(l.cloth, 0.28), 3.5);
             })});
    // The second dagger is the same drawing with x scaled by -1, at the left hand.
    if (l.weapon == Weapon::Daggers)
        add({"weapon2", "armL", {-44 * w, -42}, {-130, -110, 110, 110}, [l, w](Brush& b) {
                 b.within(-44 * w, -42, -1, 1, 0, [&] { drawWeapon(b, l); });
             }});
    // Only the weapon's position follows the person's width, not its shape, so a broad person
    // carries a sword of normal proportions. It is listed before the arm, and the fist is
    // therefore painted over the grip.
    add({"weapon", "armR", {hand, -42}, {hand - 66, -176, 160, 220}, [l, hand](Brush& b) { b.within(hand, -42, 1, [&] { drawWeapon(b, l); }); }});
    add({"legL", "hip", {-15 * w, -34}, {-34 * w - 4, -42, 50 * w + 4, 46}, wide([l](Brush& b) { drawLeg(b, -15, l); })});
    add({"legR", "hip", {15 * w, -34}, {0, -42, 44 * w + 4, 46}, wide([l](Brush& b) { drawLeg(b, 15, l); })});
    add({"body", "hip", {0, -40}, {-48 * w, -98, 96 * w, 102}, wide([l](Brush& b) { drawBody(b, l); })});
    add({"armR", "body", {36 * w, -84}, {14 * w, -102, 58 * w, 74}, wide([l](Brush& b) { drawArm(b, 38, 1, l); })});
    if (l.shield)
        add({"shield", "armL", {-42 * w, -58}, {-72 * w, -94, 60 * w, 76}, wide([l](Brush& b) { drawShield(b, l); })});
    add({"armL", "body", {-36 * w, -84}, {-66 * w, -102, 54 * w, 74}, wide([l](Brush& b) { drawArm(b, -38, -1, l); })});
    // Exchanges the last two parts, so it has to stay directly behind the adding of armL and
    // before the head is added.
    if (l.shield) // held in front of the arm
        std::swap(figure.parts[figure.parts.size() - 1], figure.parts[figure.parts.size() - 2]);
    // The head is moved to (4, -128) but not widened, so it stays equally round on broad and slim
    // people. Both versions come from the same Look and differ only in hurt.
    const auto head = [l](bool hurt) {
        return [l, hurt](Brush& b) { b.within(4, -128, 1, [&] { drawHead(b, l, hurt); }); };
    };
    add({"head", "body", {2, -94}, {-96, -236, 200, 212}, head(false), head(true)});
    // Tall horns and the hat need more room above. With 14 the square grows from 120 to 136.8 and
    // its top rises from -190 to -204, while its middle stays at x = 4, where the head is.
    const double high = l.ears == Ears::Bull || l.ears == Ears::Horns || l.helm == 3 ? 14 : 0;
    figure.head = {-56 - high * 0.6, -190 - high, 120 + high * 1.2, 120 + high * 1.2};
    return figure;
}

} // namespace

// A stated species decides alone. When it is 0, a job, a race, an id below 100 or one from 30000
// to 39999 makes a person; id 100 with nothing else known becomes a monster.
Figure figureOf(const RoleFacts& role)
{
    const bool person = role.species == 1 || (role.species == 0 && (role.job || role.race || role.id < 100 || (role.id >= 30000 && role.id < 40000)));
    return person ? personFigure(role) : monsterFigure(role);
}

// (x, y) is where the feet stand. The caller's scale is multiplied by the figure's own, so people
// keep their differences in size when drawn side by side. The shadow comes first to lie under all
// parts.
void paintFigure(Brush& brush, const Figure& figure, double x, double y, double scale, bool shadow)
{
    brush.within(x, y, scale * figure.scale, [&] {
        if (shadow)
            brush.ellipse(0, 0, 56, 11).fill({0, 0, 0, 0.3});
        for (const FigurePart& part : figure.parts)
            part.draw(brush);
    });
}

void paintPortrait(Brush& brush, const Figure& figure, const Box& box)
{
    brush.rectangle(box.x, box.y, box.width, box.height).clipped([&] {
        // The smaller ratio keeps the whole head area visible, and a box of another shape shows
        // more of the figure along its longer side. For a box of 60 by 120 and a head area of 120
        // by 120 the scale is 0.5. figure.scale is left out, so large and small figures fill a
        // portrait equally.
        const double scale = std::min(box.width / figure.head.width, box.height / figure.head.height);
        // Brings the middle of the head area to the middle of the box. In the same example the
        // area's middle is (4, -130), so the feet go to 28 right of the box's left edge and 125
        // below its top.
        brush.within(box.x + box.width / 2 - (figure.head.x + figure.head.width / 2) * scale,
            box.y + box.height / 2 - (figure.head.y + figure.head.height / 2) * scale, scale, [&] {
                for (const FigurePart& part : figure.parts)
                    if (part.name != "weapon" && part.name != "weapon2" && part.name != "shield")
                        part.draw(brush);
            });
    });
}

} // namespace standin
