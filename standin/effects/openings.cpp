#include "standin/effects/effects.h"
#include "standin/effects/pieces.h"

// Makes the effects for three screens: a new difficulty of the trials, boiling soup in the kitchen, and the curtain of
// the playhouse.

namespace standin {

namespace {

// Makes the effect for a difficulty of the trials that the player has just unlocked. Its symbol is a skull in chains.
// The chains shake and break (animations "1_0" to "5_0"), the skull shines in the difficulty's colour ("1_1" to "5_1"),
// and sparks fly ("6_0"). "1_12" is a pulsing light on rewards that the player can collect.
std::string difficultySkeleton()
{
    constexpr Point skull{0, 23};
    EffectSkeletonBuilder skeleton;
    for (int step = 1; step <= 5; ++step) {
        Pieces chains;
        for (const double side : {-1.0, 1.0})
            for (const double end : {-1.0, 1.0}) { // each of the two chains breaks into two halves
                const double turn = side * 32 * M_PI / 180;
                const Point at{skull.first + end * 23 * std::cos(turn), skull.second + end * 23 * std::sin(turn)};
                for (int pull = 0; pull < 6; ++pull)
                    chains.push_back({.picture = "theme/chain.png", .from = pull * 2.0, .to = pull * 2.0 + 2,
                        .at = {at.first + pull % 2 * 3, at.second}, .startScale = 0.4, .endScale = 0.4,
                        .fadeInFrames = 0, .fadeOutFrames = 0, .startAngle = side * 32 + pull % 2 * 5,
                        .isSolid = true});
                chains.push_back({.picture = "theme/chain.png", .from = 12, .to = 34, .at = at,
                    .distance = {end * 110, 50 + side * 20}, .startScale = 0.4, .endScale = 0.36, .turn = end * 240,
                    .fadeInFrames = 0, .fadeOutFrames = 5, .fallDistance = 190, .startAngle = side * 32,
                    .isSolid = true});
            }
        skeleton.addAnimation(base::format("%d_0", step), 36, chains);
        const int shine = step + 10;
        skeleton.addAnimation(base::format("%d_1", step), 46,
            {{.picture = lightPicture("burst", shine), .from = 4, .to = 46, .at = skull, .startScale = 0.16,
                 .endScale = 0.26, .fadeInFrames = 9, .fadeOutFrames = 26},
                {.picture = lightPicture("strike", shine), .from = 12, .to = 24, .at = skull, .startScale = 0.4,
                    .endScale = 1.1, .turn = 30, .fadeInFrames = 0, .fadeOutFrames = 8},
                {.picture = lightPicture("ring", shine), .from = 12, .to = 32, .at = skull, .startScale = 0.05,
                    .endScale = 0.3, .fadeInFrames = 0, .fadeOutFrames = 14}});
    }
    Pieces sparks;
    addSparks(sparks, 18, 12, skull, 170, 3);
    skeleton.addAnimation("6_0", 46, sparks);
    skeleton.addAnimation("1_12", 90,
        {{.picture = lightPicture("burst", 3), .from = 0, .to = 90, .startScale = 0.4, .endScale = 0.46,
             .fadeInFrames = 45, .fadeOutFrames = 45, .curve = "linear", .strength = 0.7},
            {.picture = lightPicture("spark", 3), .from = 10, .to = 34, .at = {-50, 22}, .distance = {0, 20},
                .startScale = 0.4, .endScale = 1.3, .turn = 90, .fadeInFrames = 10, .fadeOutFrames = 12},
            {.picture = lightPicture("spark", 3), .from = 52, .to = 78, .at = {46, 10}, .distance = {0, 24},
                .startScale = 0.4, .endScale = 1.1, .turn = 90, .fadeInFrames = 10, .fadeOutFrames = 12}});
    return skeleton.text();
}

// Makes the effect for boiling soup: bubbles grow and burst at different times, and steam rises. (0, 0) is the middle
// of the soup.
std::string cauldronSkeleton()
{
    Pieces soup;
    for (int bubble = 0; bubble < 9; ++bubble) {
        const double from = bubble * 9.0, x = -96 + 192 * stableRandom(81, bubble);
        const double size = 0.5 + 0.7 * stableRandom(83, bubble);
        soup.push_back({.picture = "mastery/bubble.png", .from = from, .to = from + 16,
            .at = {x, -6 + 14 * stableRandom(82, bubble)}, .distance = {0, 5}, .startScale = 0.1, .endScale = size,
            .fadeInFrames = 1, .fadeOutFrames = 1, .isSolid = true});
        soup.push_back({.picture = "mastery/drop.png", .from = from + 16, .to = from + 24, .at = {x, 6},
            .distance = {-14 + 28 * stableRandom(84, bubble), 34}, .startScale = size, .endScale = 0.4,
            .fadeInFrames = 0, .fadeOutFrames = 2, .fallDistance = 26, .isSolid = true});
    }
    for (int puff = 0; puff < 4; ++puff)
        soup.push_back({.picture = "mastery/steam.png", .from = puff * 22.0, .to = std::min(90.0, puff * 22.0 + 44),
            .at = {-66 + puff * 44.0, 40}, .distance = {-16 + puff % 2 * 32.0, 120}, .startScale = 0.5, .endScale = 1.3,
            .turn = 20, .fadeInFrames = 12, .fadeOutFrames = 22, .isSolid = true, .curve = "linear", .strength = 0.5});
    EffectSkeletonBuilder skeleton;
    skeleton.addAnimation("1", 90, soup);
    return skeleton.text();
}

// Makes the curtain of the playhouse. It trembles, opens in the middle, and both halves reach the sides within a
// second. (0, 0) is the middle of the stage.
std::string curtainSkeleton()
{
    Pieces cloth;
    for (const double side : {-1.0, 1.0}) {
        const char* half = side < 0 ? "mall/curtain-left.png" : "mall/curtain-right.png";
        cloth.push_back({.picture = half, .from = 0, .to = 9, .at = {side * 165, 0}, .distance = {side * -5, 0},
            .fadeInFrames = 0, .fadeOutFrames = 0, .isSolid = true, .curve = "sine"});
        cloth.push_back({.picture = half, .from = 9, .to = 33, .at = {side * 160, 0},
            .distance = {side * (side < 0 ? 190 : 146), 0}, .fadeInFrames = 0, .fadeOutFrames = 3, .isSolid = true,
            .curve = "sine", .endWidth = side < 0 ? 0.2 : 0.08});
    }
    cloth.push_back({.picture = lightPicture("streak", 3), .from = 12, .to = 40, .at = {0, -180}, .startScale = 0.1,
        .endScale = 0.6, .fadeInFrames = 8, .fadeOutFrames = 16});
    EffectSkeletonBuilder skeleton;
    skeleton.addAnimation("1", 42, cloth, {{9, "kaimu"}});
    return skeleton.text();
}

} // namespace

std::string openingSkeleton(std::string_view name)
{
    if (name == "ui_0200")
        return difficultySkeleton();
    if (name == "cauldron")
        return cauldronSkeleton();
    return name == "curtain" ? curtainSkeleton() : "";
}

} // namespace standin
