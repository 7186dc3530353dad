#include "standin/effects/effects.h"
#include "standin/effects/pieces.h"

#include <tuple>

// Makes the effects for the cards of summoned heroes and for card packs. Times are in frames, 30 per second. Positions
// are relative to the middle of a card of 199 x 239, with y up. The game itself moves the cards, and these effects
// match the timing of its movements.

namespace standin {

using base::Value;

std::string lightPicture(const char* shape, int rarity) { return base::format("reveal/%s-%d.png", shape, rarity); }

void addSparks(Pieces& pieces, int count, double frame, Point from, double reach, int rarity)
{
    for (int at = 0; at < count; ++at) {
        const double turn = (at + 0.6 * stableRandom(rarity + 40, at)) * 2 * M_PI / count;
        const double far = reach * (0.5 + 0.5 * stableRandom(rarity + 50, at));
        pieces.push_back({lightPicture("spark", rarity), frame, frame + 16 + 16 * stableRandom(60, at), from,
            {far * std::cos(turn), far * std::sin(turn)}, 0.5 + 0.9 * stableRandom(70, at), 0.2, 120, 0, 8, far * 0.3});
    }
}

namespace {

// Positions on a hero's card: the symbol of the hero's class, the level, the plate with the name, and the crest at the
// top, a coat of arms that shows the rarity.
constexpr Point classSign{-69, -85}, level{-65, 94}, plate{0, -74}, crest{0, 106};

// Makes the effects for a hero's new card. At first the card is covered with stone, which breaks. Then the symbol of
// the class, the level, the face, the name and the crest appear on the card one after another. The crest appears with
// the largest flash.
Pieces cardReveal(int rarity)
{
    const bool gold = rarity == 3;
    const double end = gold ? 120 : 88;
    const auto crack = [rarity](int stage) { return base::format("reveal/cracks-%d-%d.png", stage, rarity); };
    Pieces pieces{{.picture = "reveal/dusk.png", .from = 2, .to = end, .startScale = 5, .endScale = 5,
        .fadeInFrames = 14, .fadeOutFrames = 18, .isSolid = true, .strength = gold ? 0.84 : 0.5}};
    const int chips = gold ? 14 : 9;
    for (int at = 0; at < chips; ++at) { // the stone that covers the card flies off in pieces
        const double turn = at * 2 * M_PI / chips, x = std::cos(turn), y = std::sin(turn);
        pieces.push_back({.picture = base::format("reveal/chip-%d.png", at % 6 + 1), .from = 46,
            .to = 72 + 10 * stableRandom(3, at), .at = {x * 70, y * 90},
            .distance = {x * (120 + 110 * stableRandom(4, at)), 20 + y * 70 + 70 * stableRandom(5, at)},
            .startScale = 0.8 + 0.8 * stableRandom(6, at), .endScale = 0.7, .turn = 260 - 520 * stableRandom(7, at),
            .fadeInFrames = 0, .fadeOutFrames = 4, .fallDistance = 340, .isSolid = true});
    }
    const auto light = [&pieces, rarity](const char* shape, double from, double to, Piece piece) {
        piece.picture = lightPicture(shape, rarity), piece.from = from, piece.to = to;
        pieces.push_back(std::move(piece));
    };
    // Adds a flash of light while the card turns over.
    light("white", 2, 7, {.startScale = 0.9, .fadeInFrames = 1, .fadeOutFrames = 3, .strength = 0.5});
    for (int stage = 1; stage <= 3; ++stage) {
        const double from = stage == 1 ? 24 : stage == 2 ? 39 : 42;
        pieces.push_back({.picture = crack(stage), .from = from, .to = 48, .fadeInFrames = 1, .fadeOutFrames = 2});
    }
    // Light breaks out of the stone that covers the card. It hides the moment in which the game replaces the grey
    // picture of the hero with the coloured one.
    light("white", 41, 54,
        {.startScale = 0.95, .endScale = 1.02, .fadeInFrames = 6, .fadeOutFrames = 6, .strength = gold ? 0.9 : 0.7});
    light("strike", 47, 56,
        {.startScale = 0.8, .endScale = gold ? 1.9 : 1.5, .turn = 20, .fadeInFrames = 0, .strength = 0.7});
    // Light where the name appears.
    light("streak", 56, 66, {.at = plate, .startScale = 0.10, .endScale = 0.24, .fadeInFrames = 1});
    light("aura", gold ? 24 : 42, end - 2,
        {.startScale = 0.93, .endScale = 1.0, .fadeInFrames = gold ? 36.0 : 8, .fadeOutFrames = gold ? 22.0 : 16,
            .curve = "in", .strength = gold ? 0.85 : 0.6});
    // Light where the crest appears.
    light("strike", 65, 75,
        {.at = crest, .startScale = 0.5, .endScale = gold ? 1.7 : 1.3, .turn = 30, .fadeInFrames = 0,
            .fadeOutFrames = 7});
    light("ring", 65, gold ? 86 : 80,
        {.at = crest, .distance = {0, -60}, .startScale = 0.08, .endScale = gold ? 1.5 : 0.7, .fadeInFrames = 0,
            .fadeOutFrames = 12});
    if (gold) {
        light("streak", 65, 76,
            {.at = crest, .startScale = 0.5, .endScale = 1.25, .fadeInFrames = 0, .fadeOutFrames = 9, .strength = 0.7});
        light("burst", 65, 116,
            {.startScale = 0.6, .endScale = 1.5, .turn = 16, .fadeInFrames = 1, .fadeOutFrames = 36});
        addSparks(pieces, 30, 65, {0, 40}, 460, rarity);
    }
    addSparks(pieces, 7, 24, classSign, 120, rarity);
    addSparks(pieces, 7, 39, level, 120, rarity);
    addSparks(pieces, 10, 57, plate, 170, rarity);
    return pieces;
}

// Makes the effects for a new card of the lowest rarity, which only turns over with a short flash.
Pieces cardTurn()
{
    return {{lightPicture("white", 1), 1, 9, {}, {}, 0.92, 1.02, 0, 2, 5, 0, 0, false, "out", 0.7},
        {lightPicture("aura", 1), 6, 26, {}, {}, 0.86, 0.96, 0, 2, 14, 0, 0, false, "out", 0.55},
        {lightPicture("spark", 1), 8, 24, {84, 104}, {}, 0.6, 1.6, 90, 3, 9}};
}

// Makes lightning that runs around the frame of a card. It flickers between five pictures.
Pieces lightning(int rarity)
{
    Pieces pieces;
    for (int at = 0; at < (rarity == 3 ? 13 : 9); ++at)
        pieces.push_back({base::format("reveal/bolt-%d-%d.png", at % 5 + 1, rarity), at * 3.0,
            at * 3.0 + (at % 3 == 2 ? 2 : 3), {}, {}, 1, 1, 0, 0, 1, 0, at % 2 * 180.0});
    return pieces;
}

// Makes the light for the level or the class symbol that drops onto a hero's new card. A shape of light, such as a
// ring, gets smaller around the symbol until the symbol lands after nine frames, and then gets larger again.
Pieces signLanding(const char* shape, int rarity)
{
    return {{lightPicture(shape, rarity), 0, 9, {}, {}, 2.6, 0.5, 90, 3, 0, 0, 0, false, "in"},
        {lightPicture("strike", rarity), 9, 18, {}, {}, 0.4, 1.1, 20, 0, 6},
        {lightPicture(shape, rarity), 9, 20, {}, {}, 0.5, 1.3, 30, 0, 9}};
}

std::string cardSkeleton()
{
    constexpr const char* words[] = {"", "putong", "yinse", "jinse"};
    // The game plays these animations by names such as "1_4", so each animation is also added under such a name.
    constexpr const char* numbers[][5] = {
        {}, {"1_5", "", "", "", ""}, {"1_9", "1_6", "1_8", "1_7"}, {"1_4", "1_1", "1_3", "1_2"}};
    EffectSkeletonBuilder skeleton;
    for (int rarity = 1; rarity <= 3; ++rarity) {
        const auto both = [&](const char* piece, int number, double length, const Pieces& pieces) {
            skeleton.addAnimation(std::string(words[rarity]) + piece, length, pieces);
            skeleton.addAnimation(numbers[rarity][number], length, pieces);
        };
        both("_zhengti", 0, rarity == 1 ? 26 : rarity == 2 ? 88 : 120, rarity == 1 ? cardTurn() : cardReveal(rarity));
        if (rarity == 1)
            continue;
        both("_shandian", 1, rarity == 2 ? 27 : 39, lightning(rarity));
        both("_yuan", 2, 20, signLanding("circle", rarity));
        both("_sijiao", 3, 20, signLanding("corners", rarity));
    }
    return skeleton.text();
}

// Makes the words at the lower edge of a card, which name its rarity. If `stays` is false, the words drop onto the
// card. If it is true, they do not move, and light runs over them.
Pieces rarityTitle(int which, bool stays)
{
    const int rarity = which > 3 ? which - 3 : which;
    const std::string words = base::format("summon/title-%d.png", which);
    if (stays)
        return {{.picture = words, .from = 0, .to = 91, .startScale = 0.58, .endScale = 0.58, .fadeInFrames = 0,
                    .fadeOutFrames = 0, .isSolid = true},
            {.picture = lightPicture("spark", rarity), .from = 6, .to = 26, .at = {-84, 16}, .startScale = 0.4,
                .endScale = 1.4, .turn = 90, .fadeInFrames = 8, .fadeOutFrames = 10},
            {.picture = lightPicture("spark", rarity), .from = 40, .to = 60, .at = {62, 12}, .startScale = 0.4,
                .endScale = 1.2, .turn = 90, .fadeInFrames = 8, .fadeOutFrames = 10}};
    Pieces pieces{{.picture = words, .from = 0, .to = 6, .startScale = 1.5, .endScale = 0.56, .fadeInFrames = 4,
                      .fadeOutFrames = 0, .isSolid = true, .curve = "in"},
        {.picture = words, .from = 6, .to = 31, .startScale = 0.56, .endScale = 0.58, .fadeInFrames = 0,
            .fadeOutFrames = 0, .isSolid = true},
        {.picture = lightPicture("streak", rarity), .from = 6, .to = 18, .startScale = 0.16, .endScale = 0.42,
            .fadeInFrames = 0, .fadeOutFrames = 9},
        {.picture = lightPicture("strike", rarity), .from = 6, .to = 13, .startScale = 0.6, .endScale = 1.4,
            .fadeInFrames = 0}};
    addSparks(pieces, 10, 6, {0, 0}, 210, rarity);
    return pieces;
}

// Makes the effect for a card that the player takes: the card turns into sparks.
Pieces cardTaken()
{
    Pieces pieces{{.picture = lightPicture("aura", 3), .from = 0, .to = 18, .startScale = 1.2, .endScale = 1.36,
        .fadeInFrames = 3, .fadeOutFrames = 12, .strength = 0.7}};
    addSparks(pieces, 16, 4, {0, 0}, 240, 3);
    return pieces;
}

std::string titleSkeleton()
{
    // The words for the rarity of heroes (2 and 3) and of creatures (5 and 6). `comes` is the animation in which the
    // words appear, and `stays` the one that is repeated afterwards.
    constexpr struct {
        int which;
        const char *comes, *stays;
    } all[] = {{2, "1_3", "1_7"}, {3, "1_5", "1_9"}, {5, "1_2", "1_6"}, {6, "1_4", "1_8"}};
    EffectSkeletonBuilder skeleton;
    for (const auto& [which, comes, stays] : all) {
        skeleton.addAnimation(comes, 30, rarityTitle(which, false));
        skeleton.addAnimation(stays, 90, rarityTitle(which, true));
    }
    skeleton.addAnimation("1_1", 34, cardTaken(), {{4, "xiaoshi"}});
    return skeleton.text();
}

// Makes the effect for a creature that is activated: green light gathers around it and flashes. The animation "1_4" is
// the light that is still visible after the flash.
std::string creatureActivationSkeleton()
{
    EffectSkeletonBuilder skeleton;
    for (int rarity = 1; rarity <= 3; ++rarity) {
        Pieces pieces{{.picture = lightPicture("circle", 4), .from = 0, .to = 14, .startScale = 4.2, .endScale = 1.2,
                          .turn = 120, .fadeInFrames = 5, .fadeOutFrames = 1, .curve = "in"},
            {.picture = lightPicture("white", 4), .from = 6, .to = 20, .startScale = 1.2, .endScale = 1.34,
                .fadeInFrames = 8, .fadeOutFrames = 5, .curve = "in", .strength = 0.7},
            {.picture = lightPicture("strike", 4), .from = 14, .to = 26, .startScale = 1,
                .endScale = 1.6 + 0.5 * rarity, .turn = 20, .fadeInFrames = 0, .fadeOutFrames = 9},
            {.picture = lightPicture("ring", 4), .from = 14, .to = 30, .startScale = 0.2,
                .endScale = 0.5 + 0.25 * rarity, .fadeInFrames = 0, .fadeOutFrames = 12}};
        for (int mote = 0; mote < 10 + 6 * rarity; ++mote) {
            const double turn = mote * 2.4, far = 240 + 160 * stableRandom(90, mote), from = 8 * stableRandom(91, mote);
            pieces.push_back({.picture = lightPicture("spark", 4), .from = from, .to = 14,
                .at = {far * std::cos(turn), far * std::sin(turn)},
                .distance = {-far * std::cos(turn), -far * std::sin(turn)}, .startScale = 1.3, .endScale = 0.5,
                .turn = 90, .fadeInFrames = 3, .fadeOutFrames = 0, .curve = "in"});
        }
        addSparks(pieces, 8 + 6 * rarity, 14, {0, 0}, 220 + 80 * rarity, 4);
        skeleton.addAnimation(base::format("1_%d", rarity), 32, pieces, {{14, "awake"}});
    }
    Pieces lingers{{.picture = lightPicture("aura", 4), .from = 0, .to = 38, .startScale = 0.94, .endScale = 1.1,
        .fadeInFrames = 6, .fadeOutFrames = 24, .strength = 0.8}};
    addSparks(lingers, 10, 2, {0, -60}, 200, 4);
    skeleton.addAnimation("1_4", 40, lingers);
    return skeleton.text();
}

// Makes the effect for a bonus that a creature gives to the player: light runs along the text that describes the bonus.
std::string giftSkeleton()
{
    Pieces pieces;
    for (int at = 0; at < 5; ++at)
        pieces.push_back({.picture = lightPicture("spark", 4), .from = at * 2.0, .to = 16.0 + at,
            .at = {-250, 6.0 - at * 3}, .distance = {500, 0}, .startScale = 1.4 - at * 0.2, .endScale = 1, .turn = 180,
            .fadeInFrames = 2, .fadeOutFrames = 4, .curve = "sine"});
    pieces.push_back({.picture = lightPicture("streak", 4), .from = 8, .to = 26, .startScale = 0.3, .endScale = 0.46,
        .fadeInFrames = 3, .fadeOutFrames = 14, .strength = 0.8});
    EffectSkeletonBuilder skeleton;
    skeleton.addAnimation("1", 28, pieces, {{10, "counts"}});
    return skeleton.text();
}

constexpr Point slots[] = {{-291, -71.5}, {0, 106}, {287.5, -70.5}}; // positions of the three cards of a pack

// Makes the effect for a card pack that appears: it falls onto the screen from above and shakes.
Pieces packArrival(const std::string& picture, int shine, double scale)
{
    constexpr struct {
        double from, to, tilt, turn;
    } sways[] = {{9, 16, 0, 4}, {16, 20, 4, -8}, {20, 26, -4, 4}, {26, 29, 0, 6}, {29, 32, 6, -12}, {32, 35, -6, 12},
        {35, 38, 6, -12}, {38, 41, -6, 12}, {41, 45, 6, -6}};
    Pieces pieces{{.picture = picture, .from = 0, .to = 9, .at = {0, 620}, .distance = {0, -620},
        .startScale = scale * 1.1, .endScale = scale, .turn = -14, .fadeInFrames = 0, .fadeOutFrames = 0,
        .startAngle = 14, .isSolid = true, .curve = "in"}};
    for (const auto& [from, to, tilt, turn] : sways)
        pieces.push_back({.picture = picture, .from = from, .to = to, .startScale = scale, .endScale = scale,
            .turn = turn, .fadeInFrames = 0, .fadeOutFrames = 0, .startAngle = tilt, .isSolid = true, .curve = "sine"});
    pieces.push_back({.picture = lightPicture("ring", shine), .from = 9, .to = 20, .at = {0, -150}, .startScale = 0.1,
        .endScale = 0.5, .fadeInFrames = 0, .fadeOutFrames = 9, .strength = 0.6});
    pieces.push_back({.picture = lightPicture("aura", shine), .from = 20, .to = 45, .startScale = scale * 0.86,
        .endScale = scale * 1.06, .fadeInFrames = 20, .fadeOutFrames = 0, .curve = "in", .strength = 0.8});
    return pieces;
}

// Adds the three cards that come out of a pack and land side by side, the middle one last.
void dealCards(Pieces& pieces, int pack, double frame)
{
    constexpr double wait[] = {0, 6, 3};
    for (int at = 0; at < 3; ++at) {
        const auto [x, y] = slots[at];
        const double from = frame + wait[at];
        pieces.push_back({.picture = base::format("ui/tujian/kapai_%d.png", pack), .from = from, .to = from + 11,
            .at = {0, 90}, .distance = {x, y - 90}, .startScale = 0.3, .endScale = 1.3, .turn = x < 0 ? -354.0 : 354,
            .fadeInFrames = 0, .fadeOutFrames = 0, .startAngle = x < 0 ? -6.0 : 6, .isSolid = true});
        pieces.push_back({.picture = base::format("ui/tujian/kapai_%d.png", pack), .from = from + 11, .to = frame + 19,
            .at = slots[at], .startScale = 1.3, .endScale = 1.3, .fadeInFrames = 0, .fadeOutFrames = 0,
            .isSolid = true});
        pieces.push_back({.picture = lightPicture("ring", 3), .from = from + 11, .to = from + 20, .at = {x, y - 120},
            .startScale = 0.14, .endScale = 0.34, .fadeInFrames = 0, .fadeOutFrames = 8, .strength = 0.5});
    }
}

// Makes the effect for a card pack that is opened: its upper edge is torn off, and light and cards come out.
Pieces packOpening(int pack)
{
    Pieces pieces{{.picture = base::format("pack/torn-%d.png", pack), .from = 0, .to = 16, .startScale = 1.24,
                      .endScale = 1.2, .fadeInFrames = 0, .fadeOutFrames = 0, .isSolid = true},
        {.picture = base::format("pack/torn-%d.png", pack), .from = 16, .to = 30, .distance = {0, -640},
            .startScale = 1.2, .endScale = 1, .turn = 24, .fadeInFrames = 0, .fadeOutFrames = 3, .isSolid = true,
            .curve = "in"},
        {.picture = base::format("pack/strip-%d.png", pack), .from = 0, .to = 18, .distance = {330, 210},
            .startScale = 1.24, .endScale = 1.1, .turn = -220, .fadeInFrames = 0, .fadeOutFrames = 4,
            .fallDistance = 420, .isSolid = true}};
    dealCards(pieces, pack, 8);
    pieces.push_back({.picture = lightPicture("streak", 3), .from = 0, .to = 22, .at = {0, 330}, .startScale = 0.5,
        .endScale = 0.9, .fadeInFrames = 2, .fadeOutFrames = 12, .startAngle = 90});
    pieces.push_back({.picture = lightPicture("strike", 3), .from = 0, .to = 10, .at = {0, 104}, .startScale = 0.6,
        .endScale = 2.4, .turn = 20, .fadeInFrames = 0, .fadeOutFrames = 8});
    addSparks(pieces, 22, 2, {0, 110}, 420, 3);
    return pieces;
}

// Makes the effect for a card that is turned over. Cards with a higher quality shake longer before that.
Pieces cardFlip(int quality, int pack, double turns)
{
    const std::string back = base::format("ui/tujian/kapai_%d.png", pack);
    Pieces pieces;
    double from = 0;
    for (int sway = 0; from < turns - 5; ++sway, from += 2)
        pieces.push_back({.picture = back, .from = from, .to = from + 2, .startScale = 1.3, .endScale = 1.3,
            .turn = sway % 2 ? -6.0 : 6, .fadeInFrames = 0, .fadeOutFrames = 0, .startAngle = sway % 2 ? 3.0 : -3,
            .isSolid = true});
    pieces.push_back({.picture = back, .from = from, .to = turns, .startScale = 1.3, .endScale = 1.4, .fadeInFrames = 0,
        .fadeOutFrames = 0, .isSolid = true, .curve = "in", .endWidth = 0.02});
    if (quality > 3) {
        pieces.push_back({.picture = lightPicture("aura", 10 + quality), .from = 0, .to = turns + 1, .startScale = 1.18,
            .endScale = 1.34, .fadeInFrames = turns * 0.7, .fadeOutFrames = 4, .curve = "in"});
        pieces.push_back({.picture = lightPicture("white", 10 + quality), .from = turns - 7, .to = turns + 5,
            .startScale = 1.28, .endScale = 1.34, .fadeInFrames = 5, .fadeOutFrames = 5, .strength = 0.9});
    }
    pieces.push_back({.picture = lightPicture("strike", 10 + quality), .from = turns - 1, .to = turns + 9,
        .startScale = 0.8, .endScale = 1.2 + 0.3 * quality, .turn = 20, .fadeInFrames = 1, .fadeOutFrames = 8,
        .strength = 0.5 + 0.1 * quality});
    pieces.push_back({.picture = lightPicture("aura", 10 + quality), .from = turns + 9, .to = turns + 26,
        .startScale = 1.24, .endScale = 1.3, .fadeInFrames = 3, .fadeOutFrames = 12, .strength = 0.3 + 0.1 * quality});
    addSparks(pieces, 4 + 3 * quality, turns, {0, 0}, 160 + 40 * quality, 10 + quality);
    return pieces;
}

void addCardFlip(EffectSkeletonBuilder& skeleton, const std::string& name, int quality, int pack)
{
    constexpr double turns[] = {0, 5, 5, 7, 15, 25};
    skeleton.addAnimation(name, turns[quality] + 27, cardFlip(quality, pack, turns[quality]),
        {{turns[quality], "huankapai"}});
}

std::string closedBookPicture(int kind)
{
    constexpr const char* colours[] = {"", "lv", "lan", "zi", "cheng"};
    return base::format("ui/common/kb_%s.png", colours[kind]);
}

// Makes the effect for a summoning book that is opened: first its clasp opens, and then its cover. Light shines out of
// it.
Pieces bookOpens(int kind)
{
    const std::string shut = closedBookPicture(kind), open = base::format("ui/common/kb_open-%d.png", kind);
    Pieces pieces{{.picture = shut, .from = 0, .to = 8, .startScale = 1.2, .endScale = 1.3, .fadeInFrames = 0,
                      .fadeOutFrames = 0, .isSolid = true},
        {.picture = shut, .from = 8, .to = 13, .startScale = 1.3, .endScale = 1.3, .fadeInFrames = 0,
            .fadeOutFrames = 0, .isSolid = true, .curve = "in", .endWidth = 0.1},
        {.picture = open, .from = 13, .to = 31, .startScale = 1.1, .endScale = 1.2, .fadeInFrames = 0,
            .fadeOutFrames = 0, .isSolid = true},
        {.picture = lightPicture("strike", 3), .from = 6, .to = 14, .at = {88, -12}, .startScale = 0.3, .endScale = 1,
            .fadeInFrames = 0},
        {.picture = lightPicture("strike", 3), .from = 13, .to = 24, .startScale = 1, .endScale = 2.6, .turn = 16,
            .fadeInFrames = 0, .fadeOutFrames = 9},
        {.picture = lightPicture("streak", 3), .from = 14, .to = 31, .at = {0, 300}, .startScale = 0.4, .endScale = 0.9,
            .fadeInFrames = 6, .fadeOutFrames = 0, .startAngle = 90}};
    addSparks(pieces, 14, 13, {0, 30}, 320, 3);
    return pieces;
}
Pieces bookReleasesCards(int kind)
{
    const std::string open = base::format("ui/common/kb_open-%d.png", kind);
    Pieces pieces{{.picture = open, .from = 0, .to = 14, .startScale = 1.2, .endScale = 1.1, .fadeInFrames = 0,
                      .fadeOutFrames = 0, .isSolid = true},
        {.picture = open, .from = 14, .to = 27, .distance = {0, -620}, .startScale = 1.1, .endScale = 0.9,
            .fadeInFrames = 0, .fadeOutFrames = 3, .isSolid = true, .curve = "in"}};
    dealCards(pieces, kind, 6);
    pieces.push_back({.picture = lightPicture("streak", 3), .from = 0, .to = 20, .at = {0, 300}, .startScale = 0.9,
        .endScale = 1.1, .fadeInFrames = 0, .fadeOutFrames = 12, .startAngle = 90});
    addSparks(pieces, 22, 4, {0, 60}, 420, 3);
    return pieces;
}

// Makes the effect for the card of a hero whom the player already has. The card turns into dust, and the dust into an
// item. The game must hide the card at frame 14 and show the item at frame 26, so there are events at these times.
std::string dustSkeleton()
{
    Pieces pieces{{.picture = lightPicture("white", 14), .from = 0, .to = 18, .startScale = 1.26, .endScale = 1.34,
                      .fadeInFrames = 13, .fadeOutFrames = 4, .curve = "in"},
        {.picture = lightPicture("white", 14), .from = 22, .to = 34, .startScale = 1.2, .endScale = 1.3,
            .fadeInFrames = 4, .fadeOutFrames = 8, .strength = 0.8},
        {.picture = lightPicture("circle", 14), .from = 14, .to = 26, .startScale = 3.4, .endScale = 0.6, .turn = 160,
            .fadeInFrames = 4, .fadeOutFrames = 2, .curve = "in"},
        {.picture = lightPicture("strike", 14), .from = 25, .to = 36, .startScale = 0.7, .endScale = 1.8,
            .fadeInFrames = 0, .fadeOutFrames = 8}};
    for (int at = 0; at < 26; ++at) { // points of dust, which fly away from the middle and back
        const double turn = at * 2.4, far = 110 + 110 * stableRandom(80, at), x = far * std::cos(turn);
        const double y = far * std::sin(turn);
        pieces.push_back({.picture = lightPicture("spark", 14), .from = 12 + 4 * stableRandom(81, at), .to = 20,
            .at = {x * 0.5, y * 0.6}, .distance = {x * 0.5, y * 0.5}, .startScale = 0.6, .endScale = 1.1, .turn = 90,
            .fadeInFrames = 1, .fadeOutFrames = 0});
        pieces.push_back({.picture = lightPicture("spark", 14), .from = 20, .to = 27, .at = {x, y * 1.1},
            .distance = {-x, -y * 1.1}, .startScale = 1.1, .endScale = 0.4, .turn = 90, .fadeInFrames = 0,
            .fadeOutFrames = 0, .curve = "in"});
    }
    EffectSkeletonBuilder skeleton;
    skeleton.addAnimation("ui_0126", 40, pieces, {{14, "xiaoshi"}, {26, "chuxian1"}, {32, "chuxian2"}});
    return skeleton.text();
}

// Makes the effect for ten card packs that appear and are opened together. Afterwards, floodOfLight() covers the screen
// for the moment in which thirty cards replace the packs.
std::string tenPacksSkeleton()
{
    EffectSkeletonBuilder skeleton;
    for (const auto& [name, number] : {std::pair{"ui_0475", 30}, {"ui_0475_2", 31}, {"ui_0475_3", 32}})
        skeleton.addAnimation(name, 45, packArrival(base::format("pack/%d.png", number), 3, 1.5));
    return skeleton.text();
}
Pieces floodOfLight()
{
    Pieces pieces{{.picture = lightPicture("streak", 3), .from = 0, .to = 24, .startScale = 0.6, .endScale = 2.2,
                      .fadeInFrames = 2, .fadeOutFrames = 14},
        {.picture = lightPicture("burst", 3), .from = 0, .to = 34, .startScale = 0.4, .endScale = 2.4, .turn = 20,
            .fadeInFrames = 2, .fadeOutFrames = 22},
        {.picture = lightPicture("ring", 3), .from = 2, .to = 26, .startScale = 0.1, .endScale = 1.8, .fadeInFrames = 0,
            .fadeOutFrames = 14}};
    addSparks(pieces, 40, 2, {0, 0}, 620, 3);
    return pieces;
}

// Makes the effect for a bought item, which appears with a flash. Rays are visible behind the item as long as it is
// shown.
std::string boughtSkeleton()
{
    EffectSkeletonBuilder skeleton;
    Pieces flash{{.picture = lightPicture("circle", 3), .from = 0, .to = 10, .startScale = 5, .endScale = 0.6,
                     .turn = 90, .fadeInFrames = 4, .fadeOutFrames = 1, .curve = "in"},
        {.picture = lightPicture("strike", 3), .from = 9, .to = 22, .startScale = 0.8, .endScale = 3, .turn = 20,
            .fadeInFrames = 0, .fadeOutFrames = 10},
        {.picture = lightPicture("ring", 3), .from = 9, .to = 26, .startScale = 0.1, .endScale = 1.1, .fadeInFrames = 0,
            .fadeOutFrames = 12},
        {.picture = lightPicture("streak", 3), .from = 9, .to = 22, .startScale = 0.4, .endScale = 1.3,
            .fadeInFrames = 0, .fadeOutFrames = 11}};
    addSparks(flash, 24, 9, {0, 0}, 460, 3);
    skeleton.addAnimation("1_1", 42, flash, {{9, "comes"}});
    skeleton.addAnimation("1_2", 90,
        {{.picture = lightPicture("burst", 3), .from = 0, .to = 91, .startScale = 1.3, .endScale = 1.3,
            .turn = 360.0 / 11, .fadeInFrames = 0, .fadeOutFrames = 0, .curve = "linear", .strength = 0.8}});
    return skeleton.text();
}

// Makes the effect for luck points that the player gets for buying a pack: sparks from all sides meet, and a star
// appears for a moment.
std::string luckSkeleton()
{
    Pieces pieces{{.picture = "theme/star.png", .from = 16, .to = 48, .startScale = 2.2, .endScale = 2.6,
                      .fadeInFrames = 1, .fadeOutFrames = 8, .isSolid = true},
        {.picture = lightPicture("strike", 3), .from = 16, .to = 28, .startScale = 0.8, .endScale = 2.2, .turn = 20,
            .fadeInFrames = 0, .fadeOutFrames = 9},
        {.picture = lightPicture("ring", 3), .from = 16, .to = 34, .startScale = 0.1, .endScale = 0.8,
            .fadeInFrames = 0, .fadeOutFrames = 12}};
    for (int at = 0; at < 20; ++at) {
        const double turn = at * 2.4, far = 300 + 160 * stableRandom(95, at);
        pieces.push_back({.picture = lightPicture("spark", 3), .from = 6 * stableRandom(96, at), .to = 16,
            .at = {far * std::cos(turn), far * std::sin(turn) * 0.7},
            .distance = {-far * std::cos(turn), -far * std::sin(turn) * 0.7}, .startScale = 1.5, .endScale = 0.6,
            .turn = 90, .fadeInFrames = 3, .fadeOutFrames = 0, .curve = "in"});
    }
    addSparks(pieces, 16, 16, {0, 0}, 260, 3);
    EffectSkeletonBuilder skeleton;
    skeleton.addAnimation("1", 50, pieces);
    return skeleton.text();
}

// Makes the effects for cards that the player turns into dust. There are two for each colour of cards (gold, bronze,
// silver): one where the card was, and one where the dust arrives.
std::string puffSkeleton()
{
    EffectSkeletonBuilder skeleton;
    for (const auto& [goes, comes, rarity] : {std::tuple{"1_1", "1_2", 3}, {"1_3", "1_4", 1}, {"1_5", "1_6", 2}}) {
        Pieces puff{{.picture = lightPicture("strike", rarity), .from = 0, .to = 10, .startScale = 0.3, .endScale = 0.9,
            .fadeInFrames = 0, .fadeOutFrames = 7}};
        addSparks(puff, 7, 0, {0, 0}, 80, rarity);
        skeleton.addAnimation(goes, 26, puff);
        Pieces splash{{.picture = lightPicture("strike", 14), .from = 0, .to = 9, .startScale = 0.4, .endScale = 0.8,
            .fadeInFrames = 0, .fadeOutFrames = 6}};
        addSparks(splash, 5, 0, {0, 0}, 60, 14);
        skeleton.addAnimation(comes, 26, splash);
    }
    return skeleton.text();
}

// Adds two animations with flashes of light: one for a button that appears, and one for a button that disappears.
void addButton(EffectSkeletonBuilder& skeleton, const char* comes, const char* goes)
{
    Pieces pieces{{.picture = lightPicture("streak", 3), .from = 0, .to = 14, .startScale = 0.1, .endScale = 0.34,
                      .fadeInFrames = 3, .fadeOutFrames = 5},
        {.picture = lightPicture("strike", 3), .from = 6, .to = 14, .startScale = 0.4, .endScale = 1, .fadeInFrames = 1,
            .fadeOutFrames = 5, .strength = 0.7}};
    skeleton.addAnimation(comes, 14, pieces);
    // The screen closes when this animation ends. By then, the cards above the button must have faded out.
    skeleton.addAnimation(goes, 20, pieces);
}

constexpr const char* qualities[] = {"", "baise", "lvse", "lanse", "zise", "huangse"};

// Makes the effects for card packs. In the animations "ui_0221" to "ui_0225", a pack appears. In "ui_0225_1" to
// "ui_0225_5", it is torn open.
std::string packSkeleton(std::string_view name)
{
    EffectSkeletonBuilder skeleton;
    for (int pack = 1; pack <= 5; ++pack) {
        if (name == base::format("ui_022%d", pack))
            skeleton.addAnimation(std::string(name), 45, packArrival(base::format("pack/shut-%d.png", pack), 3, 1.24));
        // When the game receives the event "diankapai", it shows the cards. The event is sent shortly before the
        // animation ends, because no cards would be visible for a moment otherwise.
        if (name == "ui_0225")
            skeleton.addAnimation(base::format("ui_0225_%d", pack), 32, packOpening(pack), {{26, "diankapai"}});
    }
    return skeleton.text();
}

// Makes the effects for summoning books, "tujian_zhaohuanshu01" to "13". In 01, a book appears. In 02 to 05, it opens.
// In 06, cards fly out of it. In 07 to 11, a card turns over. In 12, the player takes a card. In 13, a button appears
// or disappears.
std::string summoningBookSkeleton(int number)
{
    EffectSkeletonBuilder skeleton;
    for (int kind = 1; kind <= 4; ++kind) {
        if (number == 1)
            skeleton.addAnimation(base::format("kabao_chuxian%d", kind), 45,
                packArrival(closedBookPicture(kind), 3, 1.2));
        else if (number == kind + 1)
            skeleton.addAnimation(base::format("tujian_zhaohuanshu0%d", number), 30, bookOpens(kind));
        else if (number == 6)
            skeleton.addAnimation(base::format("kabao_baokai%d", kind), 28, bookReleasesCards(kind),
                {{24, "diankapai"}});
        else if (number >= 7 && number <= 11)
            addCardFlip(skeleton, base::format("kaipai_%s%d", qualities[number - 6], kind), number - 6, kind);
    }
    if (number == 12)
        skeleton.addAnimation("tujian_zhaohuanshu12", 34, cardTaken(), {{4, "xiaoshi"}});
    else if (number == 13)
        addButton(skeleton, "wezi_chuxian", "wezi_xiaoshi");
    return skeleton.text();
}

} // namespace

std::string summonSkeleton(std::string_view name)
{
    constexpr std::string_view flips[] = {"", "ui_0229", "ui_0233", "ui_0237", "ui_0241", "ui_0245"};
    constexpr std::string_view book = "tujian_zhaohuanshu";
    EffectSkeletonBuilder skeleton;
    if (name == "ui_0315")
        return cardSkeleton();
    if (name == "ui_0249")
        return titleSkeleton();
    if (name == "ui_0083")
        return creatureActivationSkeleton();
    if (name == "ui_0379")
        return giftSkeleton();
    if (name == "ui_0180")
        return boughtSkeleton();
    if (name == "ui_0488")
        return luckSkeleton();
    if (name >= "ui_0221" && name <= "ui_0225")
        return packSkeleton(name);
    if (name == "ui_0126")
        return dustSkeleton();
    if (name == "ui_0041")
        return puffSkeleton();
    if (name == "ui_0475")
        return tenPacksSkeleton();
    if (name.starts_with(book) && name.size() == book.size() + 2)
        return summoningBookSkeleton((name[book.size()] - '0') * 10 + name[book.size() + 1] - '0');
    for (int quality = 1; quality <= 5; ++quality)
        if (name == flips[quality])
            for (int pack = 1; pack <= 5; ++pack)
                addCardFlip(skeleton, base::format("%s_%d", name, pack), quality, pack);
    if (name == "ui_0258")
        addButton(skeleton, "ui_0258_1", "ui_0258_2");
    else if (name == "ui_0260") {
        // A flash on the number that shows the player's experience, gold, diamonds or dust, when it increases.
        for (const auto& [gained, quality] : {std::pair{"1_3", 12}, {"1_4", 15}, {"1_5", 13}, {"1_6", 14}}) {
            Pieces gain{{.picture = lightPicture("strike", quality), .from = 0, .to = 12, .startScale = 0.3,
                .endScale = 0.8, .fadeInFrames = 0, .fadeOutFrames = 8}};
            addSparks(gain, 8, 0, {0, 0}, 90, quality);
            skeleton.addAnimation(gained, 24, gain);
        }
        Pieces notice{{.picture = lightPicture("streak", 3), .from = 0, .to = 16, .startScale = 0.2, .endScale = 0.6,
                          .fadeInFrames = 0, .fadeOutFrames = 12},
            {.picture = lightPicture("strike", 3), .from = 0, .to = 10, .startScale = 0.8, .endScale = 1.8,
                .fadeInFrames = 0}};
        addSparks(notice, 18, 2, {0, 0}, 300, 3);
        skeleton.addAnimation("1_2", 36, notice); // light where a reward appears on the screen for a finished task
    } else if (name == "ui_0477")
        skeleton.addAnimation("ui_0477", 36, floodOfLight(), {{14, "ui_0477_1"}});
    else if (name == "ui_0476")
        skeleton.addAnimation("ui_0476", 30,
            {{.picture = lightPicture("streak", 3), .from = 0, .to = 28, .at = {0, 0}, .startScale = 0.5,
                .endScale = 1.4, .fadeInFrames = 4, .fadeOutFrames = 18, .startAngle = 90}});
    return skeleton.empty() ? "" : skeleton.text();
}

} // namespace standin
