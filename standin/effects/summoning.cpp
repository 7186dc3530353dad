#include "standin/effects/effects.h"
#include "standin/effects/pieces.h"

#include <tuple>

// Effects for summoned cards and packs. Times are in frames, 30 per second. Positions are relative to the middle of a
// card of 199 x 239, with y up. The game itself moves the cards, and these effects match the timing of its movements.

namespace standin {

using base::Value;

std::string lit(const char* what, int rarity) { return base::format("reveal/%s-%d.png", what, rarity); }

void scatter(Pieces& pieces, int count, double frame, Point from, double reach, int rarity)
{
    for (int at = 0; at < count; ++at) {
        const double turn = (at + 0.6 * chance(rarity + 40, at)) * 2 * M_PI / count, far = reach * (0.5 + 0.5 * chance(rarity + 50, at));
        pieces.push_back({lit("spark", rarity), frame, frame + 16 + 16 * chance(60, at), from, {far * std::cos(turn), far * std::sin(turn)}, 0.5 + 0.9 * chance(70, at), 0.2, 120, 0, 8, far * 0.3});
    }
}

namespace {

// Positions of the parts of a card.
constexpr Point classSign{-69, -85}, level{-65, 94}, plate{0, -74}, crest{0, 106};

// The stone around a card breaks. Class, level, face, name and crest hit the card one after another, each in its place.
// The last hit is the strongest.
Pieces waking(int rarity)
{
    const bool gold = rarity == 3;
    const double end = gold ? 120 : 88;
    const auto crack = [rarity](int stage) { return base::format("reveal/cracks-%d-%d.png", stage, rarity); };
    Pieces pieces{{.picture = "reveal/dusk.png", .from = 2, .to = end, .small = 5, .large = 5, .in = 14, .out = 18, .thing = true, .strength = gold ? 0.84 : 0.5}};
    const int chips = gold ? 14 : 9;
    for (int at = 0; at < chips; ++at) { // the stone flies off in pieces
        const double turn = at * 2 * M_PI / chips, x = std::cos(turn), y = std::sin(turn);
        pieces.push_back({.picture = base::format("reveal/chip-%d.png", at % 6 + 1), .from = 46, .to = 72 + 10 * chance(3, at), .at = {x * 70, y * 90}, .way = {x * (120 + 110 * chance(4, at)), 20 + y * 70 + 70 * chance(5, at)},
            .small = 0.8 + 0.8 * chance(6, at), .large = 0.7, .turn = 260 - 520 * chance(7, at), .in = 0, .out = 4, .fall = 340, .thing = true});
    }
    const auto light = [&pieces, rarity](const char* what, double from, double to, Piece piece) {
        piece.picture = lit(what, rarity), piece.from = from, piece.to = to;
        pieces.push_back(std::move(piece));
    };
    light("white", 2, 7, {.small = 0.9, .in = 1, .out = 3, .strength = 0.5}); // the card turns over
    for (int stage = 1; stage <= 3; ++stage)
        pieces.push_back({.picture = crack(stage), .from = stage == 1 ? 24.0 : stage == 2 ? 39 : 42, .to = 48, .in = 1, .out = 2});
    // Light comes from inside, and then the face has its colours.
    light("white", 41, 54, {.small = 0.95, .large = 1.02, .in = 6, .out = 6, .strength = gold ? 0.9 : 0.7});
    light("strike", 47, 56, {.small = 0.8, .large = gold ? 1.9 : 1.5, .turn = 20, .in = 0, .strength = 0.7});
    light("streak", 56, 66, {.at = plate, .small = 0.10, .large = 0.24, .in = 1}); // the name
    light("aura", gold ? 24 : 42, end - 2, {.small = 0.93, .large = 1.0, .in = gold ? 36.0 : 8, .out = gold ? 22.0 : 16, .curve = "in", .strength = gold ? 0.85 : 0.6});
    light("strike", 65, 75, {.at = crest, .small = 0.5, .large = gold ? 1.7 : 1.3, .turn = 30, .in = 0, .out = 7}); // the crest
    light("ring", 65, gold ? 86 : 80, {.at = crest, .way = {0, -60}, .small = 0.08, .large = gold ? 1.5 : 0.7, .in = 0, .out = 12});
    if (gold) {
        light("streak", 65, 76, {.at = crest, .small = 0.5, .large = 1.25, .in = 0, .out = 9, .strength = 0.7});
        light("burst", 65, 116, {.small = 0.6, .large = 1.5, .turn = 16, .in = 1, .out = 36});
        scatter(pieces, 30, 65, {0, 40}, 460, rarity);
    }
    scatter(pieces, 7, 24, classSign, 120, rarity);
    scatter(pieces, 7, 39, level, 120, rarity);
    scatter(pieces, 10, 57, plate, 170, rarity);
    return pieces;
}

// A common card only turns over, with a short flash.
Pieces turning() { return {{lit("white", 1), 1, 9, {}, {}, 0.92, 1.02, 0, 2, 5, 0, 0, false, "out", 0.7}, {lit("aura", 1), 6, 26, {}, {}, 0.86, 0.96, 0, 2, 14, 0, 0, false, "out", 0.55},
    {lit("spark", 1), 8, 24, {84, 104}, {}, 0.6, 1.6, 90, 3, 9}}; }

// Lightning runs around the frame. It has another shape each time.
Pieces lightning(int rarity)
{
    Pieces pieces;
    for (int at = 0; at < (rarity == 3 ? 13 : 9); ++at)
        pieces.push_back({base::format("reveal/bolt-%d-%d.png", at % 5 + 1, rarity), at * 3.0, at * 3.0 + (at % 3 == 2 ? 2 : 3), {}, {}, 1, 1, 0, 0, 1, 0, at % 2 * 180.0});
    return pieces;
}

// Something closes around a sign while the sign drops onto the card. It opens when the sign lands, after nine frames.
Pieces landing(const char* shape, int rarity)
{
    return {{lit(shape, rarity), 0, 9, {}, {}, 2.6, 0.5, 90, 3, 0, 0, 0, false, "in"}, {lit("strike", rarity), 9, 18, {}, {}, 0.4, 1.1, 20, 0, 6}, {lit(shape, rarity), 9, 20, {}, {}, 0.5, 1.3, 30, 0, 9}};
}

std::string cardRig()
{
    constexpr const char* words[] = {"", "putong", "yinse", "jinse"};
    // Older names of the same animations.
    constexpr const char* numbers[][5] = {{}, {"1_5", "", "", "", ""}, {"1_9", "1_6", "1_8", "1_7"}, {"1_4", "1_1", "1_3", "1_2"}};
    Rig rig;
    for (int rarity = 1; rarity <= 3; ++rarity) {
        const auto both = [&](const char* piece, int number, double length, const Pieces& pieces) {
            rig.play(std::string(words[rarity]) + piece, length, pieces);
            rig.play(numbers[rarity][number], length, pieces);
        };
        both("_zhengti", 0, rarity == 1 ? 26 : rarity == 2 ? 88 : 120, rarity == 1 ? turning() : waking(rarity));
        if (rarity == 1)
            continue;
        both("_shandian", 1, rarity == 2 ? 27 : 39, lightning(rarity));
        both("_yuan", 2, 20, landing("circle", rarity));
        both("_sijiao", 3, 20, landing("corners", rarity));
    }
    return rig.text();
}

// The words for the card's rarity, which are at the lower edge of the card. They drop in, and then gleam as long as the
// card is shown.
Pieces title(int which, bool stays)
{
    const int rarity = which > 3 ? which - 3 : which;
    const std::string words = base::format("summon/title-%d.png", which);
    if (stays)
        return {{.picture = words, .from = 0, .to = 91, .small = 0.58, .large = 0.58, .in = 0, .out = 0, .thing = true}, {.picture = lit("spark", rarity), .from = 6, .to = 26, .at = {-84, 16}, .small = 0.4, .large = 1.4, .turn = 90, .in = 8, .out = 10},
            {.picture = lit("spark", rarity), .from = 40, .to = 60, .at = {62, 12}, .small = 0.4, .large = 1.2, .turn = 90, .in = 8, .out = 10}};
    Pieces pieces{{.picture = words, .from = 0, .to = 6, .small = 1.5, .large = 0.56, .in = 4, .out = 0, .thing = true, .curve = "in"}, {.picture = words, .from = 6, .to = 31, .small = 0.56, .large = 0.58, .in = 0, .out = 0, .thing = true},
        {.picture = lit("streak", rarity), .from = 6, .to = 18, .small = 0.16, .large = 0.42, .in = 0, .out = 9}, {.picture = lit("strike", rarity), .from = 6, .to = 13, .small = 0.6, .large = 1.4, .in = 0}};
    scatter(pieces, 10, 6, {0, 0}, 210, rarity);
    return pieces;
}

// The player takes a card, which dissolves into sparks.
Pieces taken()
{
    Pieces pieces{{.picture = lit("aura", 3), .from = 0, .to = 18, .small = 1.2, .large = 1.36, .in = 3, .out = 12, .strength = 0.7}};
    scatter(pieces, 16, 4, {0, 0}, 240, 3);
    return pieces;
}

std::string titleRig()
{
    // Titles of heroes and then of creatures, each with one animation for appearing and one for staying.
    constexpr struct {
        int which;
        const char *comes, *stays;
    } all[] = {{2, "1_3", "1_7"}, {3, "1_5", "1_9"}, {5, "1_2", "1_6"}, {6, "1_4", "1_8"}};
    Rig rig;
    for (const auto& [which, comes, stays] : all) {
        rig.play(comes, 30, title(which, false));
        rig.play(stays, 90, title(which, true));
    }
    rig.play("1_1", 34, taken(), {{4, "xiaoshi"}});
    return rig.text();
}

// A creature wakes up: nature's light gathers around it and flashes. "1_4" is the light that remains.
std::string wakingCreatureRig()
{
    Rig rig;
    for (int rarity = 1; rarity <= 3; ++rarity) {
        Pieces pieces{{.picture = lit("circle", 4), .from = 0, .to = 14, .small = 4.2, .large = 1.2, .turn = 120, .in = 5, .out = 1, .curve = "in"}, {.picture = lit("white", 4), .from = 6, .to = 20, .small = 1.2, .large = 1.34, .in = 8, .out = 5, .curve = "in", .strength = 0.7},
            {.picture = lit("strike", 4), .from = 14, .to = 26, .small = 1, .large = 1.6 + 0.5 * rarity, .turn = 20, .in = 0, .out = 9}, {.picture = lit("ring", 4), .from = 14, .to = 30, .small = 0.2, .large = 0.5 + 0.25 * rarity, .in = 0, .out = 12}};
        for (int mote = 0; mote < 10 + 6 * rarity; ++mote) {
            const double turn = mote * 2.4, far = 240 + 160 * chance(90, mote), from = 8 * chance(91, mote);
            pieces.push_back({.picture = lit("spark", 4), .from = from, .to = 14, .at = {far * std::cos(turn), far * std::sin(turn)}, .way = {-far * std::cos(turn), -far * std::sin(turn)}, .small = 1.3, .large = 0.5, .turn = 90, .in = 3, .out = 0, .curve = "in"});
        }
        scatter(pieces, 8 + 6 * rarity, 14, {0, 0}, 220 + 80 * rarity, 4);
        rig.play(base::format("1_%d", rarity), 32, pieces, {{14, "awake"}});
    }
    Pieces lingers{{.picture = lit("aura", 4), .from = 0, .to = 38, .small = 0.94, .large = 1.1, .in = 6, .out = 24, .strength = 0.8}};
    scatter(lingers, 10, 2, {0, -60}, 200, 4);
    rig.play("1_4", 40, lingers);
    return rig.text();
}

// The bonus of a creature becomes active: light runs along the text.
std::string giftRig()
{
    Pieces pieces;
    for (int at = 0; at < 5; ++at)
        pieces.push_back({.picture = lit("spark", 4), .from = at * 2.0, .to = 16.0 + at, .at = {-250, 6.0 - at * 3}, .way = {500, 0}, .small = 1.4 - at * 0.2, .large = 1, .turn = 180, .in = 2, .out = 4, .curve = "sine"});
    pieces.push_back({.picture = lit("streak", 4), .from = 8, .to = 26, .small = 0.3, .large = 0.46, .in = 3, .out = 14, .strength = 0.8});
    Rig rig;
    rig.play("1", 28, pieces, {{10, "counts"}});
    return rig.text();
}

constexpr Point slots[] = {{-291, -71.5}, {0, 106}, {287.5, -70.5}}; // where the three cards of a pack lie

// A pack drops in and shakes, as if something inside wanted to get out.
Pieces arriving(const std::string& picture, int shine, double scale)
{
    constexpr struct {
        double from, to, tilt, turn;
    } sways[] = {{9, 16, 0, 4}, {16, 20, 4, -8}, {20, 26, -4, 4}, {26, 29, 0, 6}, {29, 32, 6, -12}, {32, 35, -6, 12}, {35, 38, 6, -12}, {38, 41, -6, 12}, {41, 45, 6, -6}};
    Pieces pieces{{.picture = picture, .from = 0, .to = 9, .at = {0, 620}, .way = {0, -620}, .small = scale * 1.1, .large = scale, .turn = -14, .in = 0, .out = 0, .tilt = 14, .thing = true, .curve = "in"}};
    for (const auto& [from, to, tilt, turn] : sways)
        pieces.push_back({.picture = picture, .from = from, .to = to, .small = scale, .large = scale, .turn = turn, .in = 0, .out = 0, .tilt = tilt, .thing = true, .curve = "sine"});
    pieces.push_back({.picture = lit("ring", shine), .from = 9, .to = 20, .at = {0, -150}, .small = 0.1, .large = 0.5, .in = 0, .out = 9, .strength = 0.6});
    pieces.push_back({.picture = lit("aura", shine), .from = 20, .to = 45, .small = scale * 0.86, .large = scale * 1.06, .in = 20, .out = 0, .curve = "in", .strength = 0.8});
    return pieces;
}

// Three cards come out of a pack and land in their places, the middle one last.
void deal(Pieces& pieces, int pack, double frame)
{
    constexpr double wait[] = {0, 6, 3};
    for (int at = 0; at < 3; ++at) {
        const auto [x, y] = slots[at];
        const double from = frame + wait[at];
        pieces.push_back({.picture = base::format("ui/tujian/kapai_%d.png", pack), .from = from, .to = from + 11, .at = {0, 90}, .way = {x, y - 90}, .small = 0.3, .large = 1.3, .turn = x < 0 ? -354.0 : 354, .in = 0, .out = 0, .tilt = x < 0 ? -6.0 : 6, .thing = true});
        pieces.push_back({.picture = base::format("ui/tujian/kapai_%d.png", pack), .from = from + 11, .to = frame + 19, .at = slots[at], .small = 1.3, .large = 1.3, .in = 0, .out = 0, .thing = true});
        pieces.push_back({.picture = lit("ring", 3), .from = from + 11, .to = from + 20, .at = {x, y - 120}, .small = 0.14, .large = 0.34, .in = 0, .out = 8, .strength = 0.5});
    }
}

// The strip of a pack is torn off, and light and cards come out.
Pieces tearing(int pack)
{
    Pieces pieces{{.picture = base::format("pack/torn-%d.png", pack), .from = 0, .to = 16, .small = 1.24, .large = 1.2, .in = 0, .out = 0, .thing = true},
        {.picture = base::format("pack/torn-%d.png", pack), .from = 16, .to = 30, .way = {0, -640}, .small = 1.2, .large = 1, .turn = 24, .in = 0, .out = 3, .thing = true, .curve = "in"},
        {.picture = base::format("pack/strip-%d.png", pack), .from = 0, .to = 18, .way = {330, 210}, .small = 1.24, .large = 1.1, .turn = -220, .in = 0, .out = 4, .fall = 420, .thing = true}};
    deal(pieces, pack, 8);
    pieces.push_back({.picture = lit("streak", 3), .from = 0, .to = 22, .at = {0, 330}, .small = 0.5, .large = 0.9, .in = 2, .out = 12, .tilt = 90});
    pieces.push_back({.picture = lit("strike", 3), .from = 0, .to = 10, .at = {0, 104}, .small = 0.6, .large = 2.4, .turn = 20, .in = 0, .out = 8});
    scatter(pieces, 22, 2, {0, 110}, 420, 3);
    return pieces;
}

// A card turns its face up. Better cards shake longer before that.
Pieces flipping(int quality, int pack, double turns)
{
    const std::string back = base::format("ui/tujian/kapai_%d.png", pack);
    Pieces pieces;
    double from = 0;
    for (int sway = 0; from < turns - 5; ++sway, from += 2)
        pieces.push_back({.picture = back, .from = from, .to = from + 2, .small = 1.3, .large = 1.3, .turn = sway % 2 ? -6.0 : 6, .in = 0, .out = 0, .tilt = sway % 2 ? 3.0 : -3, .thing = true});
    pieces.push_back({.picture = back, .from = from, .to = turns, .small = 1.3, .large = 1.4, .in = 0, .out = 0, .thing = true, .curve = "in", .edge = 0.02});
    if (quality > 3) {
        pieces.push_back({.picture = lit("aura", 10 + quality), .from = 0, .to = turns + 1, .small = 1.18, .large = 1.34, .in = turns * 0.7, .out = 4, .curve = "in"});
        pieces.push_back({.picture = lit("white", 10 + quality), .from = turns - 7, .to = turns + 5, .small = 1.28, .large = 1.34, .in = 5, .out = 5, .strength = 0.9});
    }
    pieces.push_back({.picture = lit("strike", 10 + quality), .from = turns - 1, .to = turns + 9, .small = 0.8, .large = 1.2 + 0.3 * quality, .turn = 20, .in = 1, .out = 8, .strength = 0.5 + 0.1 * quality});
    pieces.push_back({.picture = lit("aura", 10 + quality), .from = turns + 9, .to = turns + 26, .small = 1.24, .large = 1.3, .in = 3, .out = 12, .strength = 0.3 + 0.1 * quality});
    scatter(pieces, 4 + 3 * quality, turns, {0, 0}, 160 + 40 * quality, 10 + quality);
    return pieces;
}

void addFlip(Rig& rig, const std::string& name, int quality, int pack)
{
    constexpr double turns[] = {0, 5, 5, 7, 15, 25};
    rig.play(name, turns[quality] + 27, flipping(quality, pack, turns[quality]), {{turns[quality], "huankapai"}});
}

std::string shutBook(int kind)
{
    constexpr const char* colours[] = {"", "lv", "lan", "zi", "cheng"};
    return base::format("ui/common/kb_%s.png", colours[kind]);
}

// The clasp of a summoning book opens, and then its cover. The pages are only light.
Pieces bookOpens(int kind)
{
    const std::string shut = shutBook(kind), open = base::format("ui/common/kb_open-%d.png", kind);
    Pieces pieces{{.picture = shut, .from = 0, .to = 8, .small = 1.2, .large = 1.3, .in = 0, .out = 0, .thing = true}, {.picture = shut, .from = 8, .to = 13, .small = 1.3, .large = 1.3, .in = 0, .out = 0, .thing = true, .curve = "in", .edge = 0.1},
        {.picture = open, .from = 13, .to = 31, .small = 1.1, .large = 1.2, .in = 0, .out = 0, .thing = true}, {.picture = lit("strike", 3), .from = 6, .to = 14, .at = {88, -12}, .small = 0.3, .large = 1, .in = 0},
        {.picture = lit("strike", 3), .from = 13, .to = 24, .small = 1, .large = 2.6, .turn = 16, .in = 0, .out = 9}, {.picture = lit("streak", 3), .from = 14, .to = 31, .at = {0, 300}, .small = 0.4, .large = 0.9, .in = 6, .out = 0, .tilt = 90}};
    scatter(pieces, 14, 13, {0, 30}, 320, 3);
    return pieces;
}
Pieces bookGives(int kind)
{
    const std::string open = base::format("ui/common/kb_open-%d.png", kind);
    Pieces pieces{{.picture = open, .from = 0, .to = 14, .small = 1.2, .large = 1.1, .in = 0, .out = 0, .thing = true}, {.picture = open, .from = 14, .to = 27, .way = {0, -620}, .small = 1.1, .large = 0.9, .in = 0, .out = 3, .thing = true, .curve = "in"}};
    deal(pieces, kind, 6);
    pieces.push_back({.picture = lit("streak", 3), .from = 0, .to = 20, .at = {0, 300}, .small = 0.9, .large = 1.1, .in = 0, .out = 12, .tilt = 90});
    scatter(pieces, 22, 4, {0, 60}, 420, 3);
    return pieces;
}

// A duplicate card of a hero turns into dust, and the dust turns into a thing. The game must hide the card at frame 14
// and show the thing at frame 26, so there are events at these times.
std::string dustRig()
{
    Pieces pieces{{.picture = lit("white", 14), .from = 0, .to = 18, .small = 1.26, .large = 1.34, .in = 13, .out = 4, .curve = "in"}, {.picture = lit("white", 14), .from = 22, .to = 34, .small = 1.2, .large = 1.3, .in = 4, .out = 8, .strength = 0.8},
        {.picture = lit("circle", 14), .from = 14, .to = 26, .small = 3.4, .large = 0.6, .turn = 160, .in = 4, .out = 2, .curve = "in"}, {.picture = lit("strike", 14), .from = 25, .to = 36, .small = 0.7, .large = 1.8, .in = 0, .out = 8}};
    for (int at = 0; at < 26; ++at) { // the dust flies out and back again
        const double turn = at * 2.4, far = 110 + 110 * chance(80, at), x = far * std::cos(turn), y = far * std::sin(turn);
        pieces.push_back({.picture = lit("spark", 14), .from = 12 + 4 * chance(81, at), .to = 20, .at = {x * 0.5, y * 0.6}, .way = {x * 0.5, y * 0.5}, .small = 0.6, .large = 1.1, .turn = 90, .in = 1, .out = 0});
        pieces.push_back({.picture = lit("spark", 14), .from = 20, .to = 27, .at = {x, y * 1.1}, .way = {-x, -y * 1.1}, .small = 1.1, .large = 0.4, .turn = 90, .in = 0, .out = 0, .curve = "in"});
    }
    Rig rig;
    rig.play("ui_0126", 40, pieces, {{14, "xiaoshi"}, {26, "chuxian1"}, {32, "chuxian2"}});
    return rig.text();
}

// Effects for ten packs at once: the packs arrive, and a flood of light hides the change to thirty cards.
std::string tenPacksRig()
{
    Rig rig;
    for (const auto& [name, number] : {std::pair{"ui_0475", 30}, {"ui_0475_2", 31}})
        rig.play(name, 45, arriving(base::format("pack/%d.png", number), 3, 1.5));
    return rig.text();
}
Pieces floodOfLight()
{
    Pieces pieces{{.picture = lit("streak", 3), .from = 0, .to = 24, .small = 0.6, .large = 2.2, .in = 2, .out = 14}, {.picture = lit("burst", 3), .from = 0, .to = 34, .small = 0.4, .large = 2.4, .turn = 20, .in = 2, .out = 22},
        {.picture = lit("ring", 3), .from = 2, .to = 26, .small = 0.1, .large = 1.8, .in = 0, .out = 14}};
    scatter(pieces, 40, 2, {0, 0}, 620, 3);
    return pieces;
}

// Something that was bought appears with a flash. Rays stay behind it as long as it is shown.
std::string boughtRig()
{
    Rig rig;
    Pieces flash{{.picture = lit("circle", 3), .from = 0, .to = 10, .small = 5, .large = 0.6, .turn = 90, .in = 4, .out = 1, .curve = "in"}, {.picture = lit("strike", 3), .from = 9, .to = 22, .small = 0.8, .large = 3, .turn = 20, .in = 0, .out = 10},
        {.picture = lit("ring", 3), .from = 9, .to = 26, .small = 0.1, .large = 1.1, .in = 0, .out = 12}, {.picture = lit("streak", 3), .from = 9, .to = 22, .small = 0.4, .large = 1.3, .in = 0, .out = 11}};
    scatter(flash, 24, 9, {0, 0}, 460, 3);
    rig.play("1_1", 42, flash, {{9, "comes"}});
    rig.play("1_2", 90, {{.picture = lit("burst", 3), .from = 0, .to = 91, .small = 1.3, .large = 1.3, .turn = 360.0 / 11, .in = 0, .out = 0, .curve = "linear", .strength = 0.8}});
    return rig.text();
}

// The player's luck has grown: sparks from all sides meet, and a star appears for a moment.
std::string luckRig()
{
    Pieces pieces{{.picture = "theme/star.png", .from = 16, .to = 48, .small = 2.2, .large = 2.6, .in = 1, .out = 8, .thing = true}, {.picture = lit("strike", 3), .from = 16, .to = 28, .small = 0.8, .large = 2.2, .turn = 20, .in = 0, .out = 9},
        {.picture = lit("ring", 3), .from = 16, .to = 34, .small = 0.1, .large = 0.8, .in = 0, .out = 12}};
    for (int at = 0; at < 20; ++at) {
        const double turn = at * 2.4, far = 300 + 160 * chance(95, at);
        pieces.push_back({.picture = lit("spark", 3), .from = 6 * chance(96, at), .to = 16, .at = {far * std::cos(turn), far * std::sin(turn) * 0.7}, .way = {-far * std::cos(turn), -far * std::sin(turn) * 0.7}, .small = 1.5, .large = 0.6, .turn = 90, .in = 3, .out = 0, .curve = "in"});
    }
    scatter(pieces, 16, 16, {0, 0}, 260, 3);
    Rig rig;
    rig.play("1", 50, pieces);
    return rig.text();
}

// A card turns into dust, and the dust arrives at its new place. There are colours for gold, bronze and silver cards.
std::string puffRig()
{
    Rig rig;
    for (const auto& [goes, comes, rarity] : {std::tuple{"1_1", "1_2", 3}, {"1_3", "1_4", 1}, {"1_5", "1_6", 2}}) {
        Pieces puff{{.picture = lit("strike", rarity), .from = 0, .to = 10, .small = 0.3, .large = 0.9, .in = 0, .out = 7}};
        scatter(puff, 7, 0, {0, 0}, 80, rarity);
        rig.play(goes, 26, puff);
        Pieces splash{{.picture = lit("strike", 14), .from = 0, .to = 9, .small = 0.4, .large = 0.8, .in = 0, .out = 6}};
        scatter(splash, 5, 0, {0, 0}, 60, 14);
        rig.play(comes, 26, splash);
    }
    return rig.text();
}

// A button appears in light, and disappears in light.
void addButton(Rig& rig, const char* comes, const char* goes)
{
    Pieces pieces{{.picture = lit("streak", 3), .from = 0, .to = 14, .small = 0.1, .large = 0.34, .in = 3, .out = 5}, {.picture = lit("strike", 3), .from = 6, .to = 14, .small = 0.4, .large = 1, .in = 1, .out = 5, .strength = 0.7}};
    rig.play(comes, 12, pieces);
    rig.play(goes, 24, pieces);
}

constexpr const char* qualities[] = {"", "baise", "lvse", "lanse", "zise", "huangse"};

// Effects for packs. In "ui_0221" to "ui_0225", a pack arrives. In "ui_0225_1" and so on, it is torn open.
std::string packRig(std::string_view name)
{
    Rig rig;
    for (int pack = 1; pack <= 5; ++pack) {
        if (name == base::format("ui_022%d", pack))
            rig.play(std::string(name), 45, arriving(base::format("pack/shut-%d.png", pack), 3, 1.24));
        // The event makes the game show the cards; it is sent shortly before the end, so that there is no gap without
        // cards.
        if (name == "ui_0225")
            rig.play(base::format("ui_0225_%d", pack), 32, tearing(pack), {{26, "diankapai"}});
    }
    return rig.text();
}

// Effects for summoning books have older names with a number: in 01 a book arrives, in 02 to 05 it opens, in 06 it
// releases its cards, in 07 to 11 a card turns over, in 12 the player takes a card, and 13 is the button.
std::string callBookRig(int number)
{
    Rig rig;
    for (int kind = 1; kind <= 4; ++kind) {
        if (number == 1)
            rig.play(base::format("kabao_chuxian%d", kind), 45, arriving(shutBook(kind), 3, 1.2));
        else if (number == kind + 1)
            rig.play(base::format("tujian_zhaohuanshu0%d", number), 30, bookOpens(kind));
        else if (number == 6)
            rig.play(base::format("kabao_baokai%d", kind), 28, bookGives(kind), {{24, "diankapai"}});
        else if (number >= 7 && number <= 11)
            addFlip(rig, base::format("kaipai_%s%d", qualities[number - 6], kind), number - 6, kind);
    }
    if (number == 12)
        rig.play("tujian_zhaohuanshu12", 34, taken(), {{4, "xiaoshi"}});
    else if (number == 13)
        addButton(rig, "wezi_chuxian", "wezi_xiaoshi");
    return rig.text();
}

} // namespace

std::string summonRig(std::string_view name)
{
    constexpr std::string_view flips[] = {"", "ui_0229", "ui_0233", "ui_0237", "ui_0241", "ui_0245"}, book = "tujian_zhaohuanshu";
    Rig rig;
    if (name == "ui_0315")
        return cardRig();
    if (name == "ui_0249")
        return titleRig();
    if (name == "ui_0083")
        return wakingCreatureRig();
    if (name == "ui_0379")
        return giftRig();
    if (name == "ui_0180")
        return boughtRig();
    if (name == "ui_0488")
        return luckRig();
    if (name >= "ui_0221" && name <= "ui_0225")
        return packRig(name);
    if (name == "ui_0126")
        return dustRig();
    if (name == "ui_0041")
        return puffRig();
    if (name == "ui_0475")
        return tenPacksRig();
    if (name.starts_with(book) && name.size() == book.size() + 2)
        return callBookRig((name[book.size()] - '0') * 10 + name[book.size() + 1] - '0');
    for (int quality = 1; quality <= 5; ++quality)
        if (name == flips[quality])
            for (int pack = 1; pack <= 5; ++pack)
                addFlip(rig, base::format("%s_%d", name, pack), quality, pack);
    if (name == "ui_0258")
        addButton(rig, "ui_0258_1", "ui_0258_2");
    else if (name == "ui_0260") {
        // Experience, gold, diamonds or dust arrive.
        for (const auto& [gained, quality] : {std::pair{"1_3", 12}, {"1_4", 15}, {"1_5", 13}, {"1_6", 14}}) {
            Pieces gain{{.picture = lit("strike", quality), .from = 0, .to = 12, .small = 0.3, .large = 0.8, .in = 0, .out = 8}};
            scatter(gain, 8, 0, {0, 0}, 90, quality);
            rig.play(gained, 24, gain);
        }
        Pieces notice{{.picture = lit("streak", 3), .from = 0, .to = 16, .small = 0.2, .large = 0.6, .in = 0, .out = 12}, {.picture = lit("strike", 3), .from = 0, .to = 10, .small = 0.8, .large = 1.8, .in = 0}};
        scatter(notice, 18, 2, {0, 0}, 300, 3);
        rig.play("1_2", 36, notice); // behind a word that has just appeared
    } else if (name == "ui_0477")
        rig.play("ui_0477", 36, floodOfLight(), {{14, "ui_0477_1"}});
    else if (name == "ui_0476")
        rig.play("ui_0476", 30, {{.picture = lit("streak", 3), .from = 0, .to = 28, .at = {0, 0}, .small = 0.5, .large = 1.4, .in = 4, .out = 18, .tilt = 90}});
    return rig.empty() ? "" : rig.text();
}

} // namespace standin
