#include "standin/effects/effects.h"
#include "standin/effects/pieces.h"

// Makes the effects of the arena: stars and tiers that are won and lost, the machine that chooses opponents at random,
// and the boxes with rewards after a fight. Names such as "1_2" are animations of an effect.

namespace standin {

namespace {

constexpr int blue = 1, gold = 3;
constexpr const char *glow = "effect/glow-4.png", *starOn = "battle/star-on.png";
constexpr double starSize = 58.0 / 160; // scales the picture of a star to the size of the stars on the screen

// Makes the effects for a star of the player's rank. In the animation "1_2", the star is won: it flies in from the left
// and lands with a flash and a sound. In "1_1", the star is lost and breaks.
std::string starSkeleton()
{
    constexpr double lands = 12;
    EffectSkeletonBuilder skeleton;
    Pieces comes{{.picture = starOn, .from = 0, .to = lands, .at = {-330, -40}, .distance = {330, 40},
                     .startScale = starSize * 2.2, .endScale = starSize, .turn = 360, .fadeInFrames = 2,
                     .fadeOutFrames = 0, .isSolid = true, .curve = "in"},
        {.picture = lightPicture("strike", gold), .from = lands, .to = lands + 10, .startScale = 0.16, .endScale = 0.62,
            .turn = 30, .fadeInFrames = 0, .fadeOutFrames = 7},
        {.picture = lightPicture("ring", gold), .from = lands, .to = lands + 14, .startScale = 0.02, .endScale = 0.16,
            .fadeInFrames = 0, .fadeOutFrames = 10}};
    for (int spark = 1; spark <= 5; ++spark)
        comes.push_back({.picture = lightPicture("spark", gold), .from = spark * 2.0, .to = spark * 2.0 + 9,
            .at = {-330 + spark * 52.0, -40 + spark * 6.0}, .distance = {-14, -16}, .startScale = 0.9, .endScale = 0.2,
            .turn = 90, .fadeInFrames = 0, .fadeOutFrames = 7});
    addSparks(comes, 9, lands, {0, 0}, 66, gold);
    skeleton.addAnimation("1_2", 30, comes, {{lands, "xing"}});
    Pieces breaks;
    for (int shake = 0; shake < 4; ++shake)
        breaks.push_back({.picture = starOn, .from = shake * 2.0, .to = shake * 2.0 + 2,
            .at = {shake % 2 ? 3.0 : -3.0, 0}, .startScale = starSize, .endScale = starSize, .fadeInFrames = 0,
            .fadeOutFrames = 0, .startAngle = shake % 2 ? 6.0 : -6.0, .isSolid = true});
    for (int shard = 0; shard < 7; ++shard) {
        const double turn = shard * 0.9;
        breaks.push_back({.picture = "reveal/chip-3.png", .from = 8, .to = 26,
            .at = {10 * std::cos(turn), 10 * std::sin(turn)}, .distance = {60 * std::cos(turn), 40 * std::sin(turn)},
            .startScale = 0.42, .endScale = 0.3, .turn = 300, .fadeInFrames = 0, .fadeOutFrames = 8, .fallDistance = 70,
            .isSolid = true});
    }
    skeleton.addAnimation("1_1", 26, breaks);
    return skeleton.text();
}

// Makes the effects around a player's portrait. The animation "1_1" is shown before the player wins or loses stars, and
// "1_2" is shown when the opponent appears. In "1_3", the portrait's frame loses feathers, because the player falls
// back to a lower group of tiers. "1_4" is a pulsing light behind the portrait on the result screen.
std::string tierSkeleton()
{
    EffectSkeletonBuilder skeleton;
    skeleton.addAnimation("1_1", 26,
        {{.picture = glow, .from = 0, .to = 26, .startScale = 0.64, .endScale = 1.98, .fadeInFrames = 5,
             .fadeOutFrames = 14},
            {.picture = lightPicture("ring", gold), .from = 2, .to = 22, .startScale = 0.1, .endScale = 0.42,
                .fadeInFrames = 0, .fadeOutFrames = 14}});
    skeleton.addAnimation("1_2", 22,
        {{.picture = lightPicture("strike", gold), .from = 0, .to = 12, .startScale = 0.3, .endScale = 1.3, .turn = 24,
             .fadeInFrames = 0, .fadeOutFrames = 8},
            {.picture = lightPicture("ring", gold), .from = 1, .to = 20, .startScale = 0.08, .endScale = 0.36,
                .fadeInFrames = 0, .fadeOutFrames = 12}});
    Pieces feathers;
    for (int feather = 0; feather < 10; ++feather) {
        const double side = feather % 2 ? 1 : -1;
        feathers.push_back({.picture = "reveal/chip-2.png", .from = feather * 0.8, .to = 26.0 + feather,
            .at = {side * (90 + feather * 6.0), 30 - feather * 8.0}, .distance = {side * 70, 40}, .startScale = 0.7,
            .endScale = 0.5, .turn = side * 260, .fadeInFrames = 0, .fadeOutFrames = 10, .fallDistance = 190,
            .isSolid = true});
    }
    skeleton.addAnimation("1_3", 40, feathers);
    skeleton.addAnimation("1_4", 90,
        {{.picture = glow, .from = 0, .to = 90, .startScale = 2.24, .endScale = 2.24, .turn = 20, .fadeInFrames = 45,
            .fadeOutFrames = 45, .curve = "linear", .strength = 0.8}});
    return skeleton.text();
}

// Makes the effect for a player who reaches a higher group of tiers, for which the portrait gets a new frame with
// wings. Light gathers while the old wings fold in, and bursts out when the new wings open.
std::string tierGroupSkeleton()
{
    EffectSkeletonBuilder skeleton;
    Pieces burst{{.picture = glow, .from = 0, .to = 30, .startScale = 2.24, .endScale = 0.48, .fadeInFrames = 8,
                     .fadeOutFrames = 18, .curve = "in"},
        {.picture = "reveal/burst-3.png", .from = 9, .to = 34, .startScale = 0.15, .endScale = 0.85, .turn = 40,
            .fadeInFrames = 0, .fadeOutFrames = 18},
        {.picture = lightPicture("ring", gold), .from = 10, .to = 30, .startScale = 0.05, .endScale = 0.6,
            .fadeInFrames = 0, .fadeOutFrames = 14}};
    addSparks(burst, 22, 10, {0, 0}, 260, gold);
    skeleton.addAnimation("1", 46, burst);
    return skeleton.text();
}

// Makes the effects for the panel that shows how many victories the player still needs for a chest. It has a star for
// each victory. In the animation "1_1", light runs over the panel. In "1_2", a new star lands on it. "1_3" is shown on
// the chest when the player has all stars.
std::string chestProgressSkeleton()
{
    EffectSkeletonBuilder skeleton;
    skeleton.addAnimation("1_1", 20,
        {{.picture = lightPicture("spark", gold), .from = 0, .to = 18, .at = {-250, 0}, .distance = {500, 0},
            .startScale = 1.8, .endScale = 1.8, .turn = 180, .fadeInFrames = 3, .fadeOutFrames = 5}});
    Pieces lands{{.picture = lightPicture("strike", gold), .from = 0, .to = 12, .startScale = 0.2, .endScale = 0.8,
        .turn = 30, .fadeInFrames = 0, .fadeOutFrames = 8}};
    addSparks(lands, 10, 0, {0, 0}, 80, gold);
    skeleton.addAnimation("1_2", 30, lands);
    Pieces full{{.picture = "reveal/burst-3.png", .from = 0, .to = 26, .startScale = 0.1, .endScale = 0.42, .turn = 40,
        .fadeInFrames = 0, .fadeOutFrames = 16}};
    addSparks(full, 16, 2, {0, 0}, 130, gold);
    skeleton.addAnimation("1_3", 36, full);
    return skeleton.text();
}

// The following three functions make effects for the machine that chooses an opponent at random. It has several reels,
// like a slot machine. reelLightSkeleton() is a light that moves from reel to reel, stoppedReelSkeleton() is shown when
// a reel stops, and chosenOpponentSkeleton() when the light has stopped at the chosen opponent.
std::string reelLightSkeleton()
{
    EffectSkeletonBuilder skeleton;
    skeleton.addAnimation("1_1", 20,
        {{.picture = glow, .from = 0, .to = 20, .startScale = 1.98, .endScale = 1.98, .turn = 12, .fadeInFrames = 0,
             .fadeOutFrames = 0, .curve = "linear"},
            {.picture = lightPicture("ring", gold), .from = 0, .to = 20, .startScale = 0.26, .endScale = 0.26,
                .fadeInFrames = 0, .fadeOutFrames = 0}});
    return skeleton.text();
}
std::string stoppedReelSkeleton()
{
    constexpr double plate = -128;
    EffectSkeletonBuilder skeleton;
    skeleton.addAnimation("1", 22,
        {{.picture = lightPicture("ring", blue), .from = 0, .to = 16, .startScale = 0.05, .endScale = 0.28,
             .fadeInFrames = 0, .fadeOutFrames = 10},
            {.picture = lightPicture("spark", gold), .from = 4, .to = 18, .at = {-90, plate - 34}, .distance = {180, 0},
                .startScale = 1.4, .endScale = 1.2, .turn = 180, .fadeInFrames = 2, .fadeOutFrames = 4},
            {.picture = lightPicture("spark", gold), .from = 8, .to = 22, .at = {90, plate}, .distance = {-180, 0},
                .startScale = 1.4, .endScale = 1.2, .turn = 180, .fadeInFrames = 2, .fadeOutFrames = 4}},
        {{8, "chuxian_down"}, {13, "chuxian_up"}});
    return skeleton.text();
}
std::string chosenOpponentSkeleton()
{
    EffectSkeletonBuilder skeleton;
    Pieces chosen{{.picture = "reveal/burst-3.png", .from = 0, .to = 30, .startScale = 0.1, .endScale = 0.52,
                      .turn = 30, .fadeInFrames = 0, .fadeOutFrames = 18},
        {.picture = lightPicture("ring", gold), .from = 0, .to = 18, .startScale = 0.05, .endScale = 0.4,
            .fadeInFrames = 0, .fadeOutFrames = 12},
        {.picture = lightPicture("ring", gold), .from = 9, .to = 27, .startScale = 0.05, .endScale = 0.34,
            .fadeInFrames = 0, .fadeOutFrames = 12}};
    addSparks(chosen, 16, 2, {0, 0}, 150, gold);
    // This ring of light around the chosen opponent is visible until the machine that chooses opponents disappears.
    chosen.push_back({.picture = lightPicture("ring", gold), .from = 6, .to = 42, .startScale = 0.24, .endScale = 0.26,
        .fadeInFrames = 4, .fadeOutFrames = 8});
    skeleton.addAnimation("1", 42, chosen);
    return skeleton.text();
}

// Makes the effects for a box with a reward. In the animation "1_1", the box shakes, and its lid flies open in light.
// The animation "1_2" is a glow behind the reward.
std::string boxSkeleton()
{
    constexpr double size = 193.0 / 116, opens = 14;
    EffectSkeletonBuilder skeleton;
    Pieces box;
    for (int shake = 0; shake < 7; ++shake)
        box.push_back({.picture = "stage/chest-waiting.png", .from = shake * 2.0, .to = shake * 2.0 + 2,
            .at = {shake % 2 ? 4.0 : -4.0, 0}, .startScale = size, .endScale = size * (shake == 6 ? 1.08 : 1),
            .fadeInFrames = 0, .fadeOutFrames = 0, .startAngle = shake % 2 ? 5.0 : -5.0, .isSolid = true});
    box.push_back({.picture = "stage/chest-open.png", .from = opens, .to = 40, .startScale = size * 1.1,
        .endScale = size, .fadeInFrames = 0, .fadeOutFrames = 8, .isSolid = true});
    box.push_back({.picture = "reveal/burst-3.png", .from = opens, .to = 38, .at = {0, 20}, .startScale = 0.06,
        .endScale = 0.4, .turn = 30, .fadeInFrames = 0, .fadeOutFrames = 16});
    addSparks(box, 16, opens, {0, 20}, 150, gold);
    skeleton.addAnimation("1_1", 40, box);
    skeleton.addAnimation("1_2", 90,
        {{.picture = glow, .from = 0, .to = 90, .startScale = 1.15, .endScale = 1.15, .turn = 30, .fadeInFrames = 45,
            .fadeOutFrames = 45, .curve = "linear"}});
    return skeleton.text();
}

// Makes a pulsing light in the open gate of the arena, and dust that floats in the light.
std::string gateSkeleton()
{
    EffectSkeletonBuilder skeleton;
    Pieces light{{.picture = glow, .from = 0, .to = 90, .at = {0, -40}, .startScale = 0.5, .endScale = 0.5,
        .fadeInFrames = 45, .fadeOutFrames = 45, .curve = "linear", .strength = 0.7}};
    for (int mote = 0; mote < 8; ++mote)
        light.push_back({.picture = lightPicture("spark", gold), .from = mote * 7.0, .to = mote * 7.0 + 38,
            .at = {-80 + 160 * stableRandom(91, mote), -150 + 70 * stableRandom(92, mote)},
            .distance = {16 - 32 * stableRandom(93, mote), 130}, .startScale = 0.25, .endScale = 0.5, .turn = 60,
            .fadeInFrames = 10, .fadeOutFrames = 14, .curve = "linear"});
    skeleton.addAnimation("1_1", 90, light);
    return skeleton.text();
}

} // namespace

std::string arenaSkeleton(std::string_view name)
{
    constexpr struct {
        std::string_view name;
        std::string (*made)();
    } skeletons[] = {{"ui_0103", gateSkeleton}, {"ui_0107", tierSkeleton}, {"ui_0111", starSkeleton},
        {"ui_0113", chestProgressSkeleton}, {"ui_0120", tierGroupSkeleton}, {"ui_0121", reelLightSkeleton},
        {"ui_0125", stoppedReelSkeleton}, {"ui_0359", boxSkeleton}, {"ui_0489", chosenOpponentSkeleton}};
    for (const auto& skeleton : skeletons)
        if (skeleton.name == name)
            return skeleton.made();
    return {};
}

} // namespace standin
