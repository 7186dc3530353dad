#include "standin/effects/effects.h"
#include "standin/effects/pieces.h"

// Effects of the arena: stars and ranks that are won and lost, the machine that draws opponents, and the boxes after a
// fight.

namespace standin {

namespace {

constexpr int blue = 1, gold = 3;
constexpr const char *glow = "effect/glow-4.png", *starOn = "battle/star-on.png";
constexpr double starSize = 58.0 / 160; // scales the picture of a star to the size of the stars on the screen

// A star flies in from the hero's weapon at the left and lands with a flash and a sound, or a star breaks.
std::string starRig()
{
    constexpr double lands = 12;
    Rig rig;
    Pieces comes{{.picture = starOn, .from = 0, .to = lands, .at = {-330, -40}, .way = {330, 40}, .small = starSize * 2.2, .large = starSize, .turn = 360, .in = 2, .out = 0, .thing = true, .curve = "in"},
        {.picture = lit("strike", gold), .from = lands, .to = lands + 10, .small = 0.16, .large = 0.62, .turn = 30, .in = 0, .out = 7},
        {.picture = lit("ring", gold), .from = lands, .to = lands + 14, .small = 0.02, .large = 0.16, .in = 0, .out = 10}};
    for (int spark = 1; spark <= 5; ++spark)
        comes.push_back({.picture = lit("spark", gold), .from = spark * 2.0, .to = spark * 2.0 + 9, .at = {-330 + spark * 52.0, -40 + spark * 6.0}, .way = {-14, -16}, .small = 0.9, .large = 0.2, .turn = 90, .in = 0, .out = 7});
    scatter(comes, 9, lands, {0, 0}, 66, gold);
    rig.play("1_2", 30, comes, {{lands, "xing"}});
    Pieces breaks;
    for (int shake = 0; shake < 4; ++shake)
        breaks.push_back({.picture = starOn, .from = shake * 2.0, .to = shake * 2.0 + 2, .at = {shake % 2 ? 3.0 : -3.0, 0}, .small = starSize, .large = starSize, .in = 0, .out = 0, .tilt = shake % 2 ? 6.0 : -6.0, .thing = true});
    for (int shard = 0; shard < 7; ++shard) {
        const double turn = shard * 0.9;
        breaks.push_back({.picture = "reveal/chip-3.png", .from = 8, .to = 26, .at = {10 * std::cos(turn), 10 * std::sin(turn)}, .way = {60 * std::cos(turn), 40 * std::sin(turn)}, .small = 0.42, .large = 0.3, .turn = 300, .in = 0, .out = 8, .fall = 70, .thing = true});
    }
    rig.play("1_1", 26, breaks);
    return rig.text();
}

// Effects around a portrait: "1_1" when a fight is about to count, "1_2" when somebody steps forward, "1_3" when a band
// of ranks is lost, and "1_4" for a light that stays.
std::string rankRig()
{
    Rig rig;
    rig.play("1_1", 26, {{.picture = glow, .from = 0, .to = 26, .small = 0.64, .large = 1.98, .in = 5, .out = 14}, {.picture = lit("ring", gold), .from = 2, .to = 22, .small = 0.1, .large = 0.42, .in = 0, .out = 14}});
    rig.play("1_2", 22, {{.picture = lit("strike", gold), .from = 0, .to = 12, .small = 0.3, .large = 1.3, .turn = 24, .in = 0, .out = 8}, {.picture = lit("ring", gold), .from = 1, .to = 20, .small = 0.08, .large = 0.36, .in = 0, .out = 12}});
    Pieces feathers;
    for (int feather = 0; feather < 10; ++feather) {
        const double side = feather % 2 ? 1 : -1;
        feathers.push_back({.picture = "reveal/chip-2.png", .from = feather * 0.8, .to = 26.0 + feather, .at = {side * (90 + feather * 6.0), 30 - feather * 8.0}, .way = {side * 70, 40}, .small = 0.7, .large = 0.5, .turn = side * 260, .in = 0, .out = 10, .fall = 190, .thing = true});
    }
    rig.play("1_3", 40, feathers);
    rig.play("1_4", 90, {{.picture = glow, .from = 0, .to = 90, .small = 2.24, .large = 2.24, .turn = 20, .in = 45, .out = 45, .curve = "linear", .strength = 0.8}});
    return rig.text();
}

// The player reaches a new band of ranks: the old wings fold in, and new ones burst open.
std::string bandRig()
{
    Rig rig;
    Pieces burst{{.picture = glow, .from = 0, .to = 30, .small = 2.24, .large = 0.48, .in = 8, .out = 18, .curve = "in"},
        {.picture = "reveal/burst-3.png", .from = 9, .to = 34, .small = 0.15, .large = 0.85, .turn = 40, .in = 0, .out = 18}, {.picture = lit("ring", gold), .from = 10, .to = 30, .small = 0.05, .large = 0.6, .in = 0, .out = 14}};
    scatter(burst, 22, 10, {0, 0}, 260, gold);
    rig.play("1", 46, burst);
    return rig.text();
}

// Effects on the plate with the progress towards a chest: "1_1" light runs over it, "1_2" a star lands on it, "1_3" the
// chest is full.
std::string wayRig()
{
    Rig rig;
    rig.play("1_1", 20, {{.picture = lit("spark", gold), .from = 0, .to = 18, .at = {-250, 0}, .way = {500, 0}, .small = 1.8, .large = 1.8, .turn = 180, .in = 3, .out = 5}});
    Pieces lands{{.picture = lit("strike", gold), .from = 0, .to = 12, .small = 0.2, .large = 0.8, .turn = 30, .in = 0, .out = 8}};
    scatter(lands, 10, 0, {0, 0}, 80, gold);
    rig.play("1_2", 30, lands);
    Pieces full{{.picture = "reveal/burst-3.png", .from = 0, .to = 26, .small = 0.1, .large = 0.42, .turn = 40, .in = 0, .out = 16}};
    scatter(full, 16, 2, {0, 0}, 130, gold);
    rig.play("1_3", 36, full);
    return rig.text();
}

// Effects for a drum of the machine that draws opponents. turnRig(): the drum is the next one to turn. lotRig(): the
// drum has stopped, and names light up. chosenRig(): the opponent has been chosen.
std::string turnRig()
{
    Rig rig;
    rig.play("1_1", 20, {{.picture = glow, .from = 0, .to = 20, .small = 1.98, .large = 1.98, .turn = 12, .in = 0, .out = 0, .curve = "linear"}, {.picture = lit("ring", gold), .from = 0, .to = 20, .small = 0.26, .large = 0.26, .in = 0, .out = 0}});
    return rig.text();
}
std::string lotRig()
{
    constexpr double plate = -128;
    Rig rig;
    rig.play("1", 22, {{.picture = lit("ring", blue), .from = 0, .to = 16, .small = 0.05, .large = 0.28, .in = 0, .out = 10}, {.picture = lit("spark", gold), .from = 4, .to = 18, .at = {-90, plate - 34}, .way = {180, 0}, .small = 1.4, .large = 1.2, .turn = 180, .in = 2, .out = 4},
        {.picture = lit("spark", gold), .from = 8, .to = 22, .at = {90, plate}, .way = {-180, 0}, .small = 1.4, .large = 1.2, .turn = 180, .in = 2, .out = 4}}, {{8, "chuxian_down"}, {13, "chuxian_up"}});
    return rig.text();
}
std::string chosenRig()
{
    Rig rig;
    Pieces chosen{{.picture = "reveal/burst-3.png", .from = 0, .to = 30, .small = 0.1, .large = 0.52, .turn = 30, .in = 0, .out = 18}, {.picture = lit("ring", gold), .from = 0, .to = 18, .small = 0.05, .large = 0.4, .in = 0, .out = 12},
        {.picture = lit("ring", gold), .from = 9, .to = 27, .small = 0.05, .large = 0.34, .in = 0, .out = 12}};
    scatter(chosen, 16, 2, {0, 0}, 150, gold);
    // Stays until the machine disappears.
    chosen.push_back({.picture = lit("ring", gold), .from = 6, .to = 42, .small = 0.24, .large = 0.26, .in = 4, .out = 8});
    rig.play("1", 42, chosen);
    return rig.text();
}

// One of three boxes. "1_1": it shakes, and its lid flies open in light. "1_2": a glow behind the thing that was in the
// box.
std::string boxRig()
{
    constexpr double size = 193.0 / 116, opens = 14;
    Rig rig;
    Pieces box;
    for (int shake = 0; shake < 7; ++shake)
        box.push_back({.picture = "stage/chest-waiting.png", .from = shake * 2.0, .to = shake * 2.0 + 2, .at = {shake % 2 ? 4.0 : -4.0, 0}, .small = size, .large = size * (shake == 6 ? 1.08 : 1), .in = 0, .out = 0, .tilt = shake % 2 ? 5.0 : -5.0, .thing = true});
    box.push_back({.picture = "stage/chest-open.png", .from = opens, .to = 40, .small = size * 1.1, .large = size, .in = 0, .out = 8, .thing = true});
    box.push_back({.picture = "reveal/burst-3.png", .from = opens, .to = 38, .at = {0, 20}, .small = 0.06, .large = 0.4, .turn = 30, .in = 0, .out = 16});
    scatter(box, 16, opens, {0, 20}, 150, gold);
    rig.play("1_1", 40, box);
    rig.play("1_2", 90, {{.picture = glow, .from = 0, .to = 90, .small = 1.15, .large = 1.15, .turn = 30, .in = 45, .out = 45, .curve = "linear"}});
    return rig.text();
}

// Pulsing light in an open gate, and dust that floats in the light.
std::string gateRig()
{
    Rig rig;
    Pieces light{{.picture = glow, .from = 0, .to = 90, .at = {0, -40}, .small = 0.5, .large = 0.5, .in = 45, .out = 45, .curve = "linear", .strength = 0.7}};
    for (int mote = 0; mote < 8; ++mote)
        light.push_back({.picture = lit("spark", gold), .from = mote * 7.0, .to = mote * 7.0 + 38, .at = {-80 + 160 * chance(91, mote), -150 + 70 * chance(92, mote)}, .way = {16 - 32 * chance(93, mote), 130}, .small = 0.25, .large = 0.5, .turn = 60, .in = 10, .out = 14, .curve = "linear"});
    rig.play("1_1", 90, light);
    return rig.text();
}

} // namespace

std::string arenaRig(std::string_view name)
{
    constexpr struct {
        std::string_view name;
        std::string (*made)();
    } rigs[] = {{"ui_0103", gateRig}, {"ui_0107", rankRig}, {"ui_0111", starRig}, {"ui_0113", wayRig}, {"ui_0120", bandRig}, {"ui_0121", turnRig}, {"ui_0125", lotRig}, {"ui_0359", boxRig}, {"ui_0489", chosenRig}};
    for (const auto& rig : rigs)
        if (rig.name == name)
            return rig.made();
    return {};
}

} // namespace standin
