#include "standin/effects/effects.h"

#include "base/json.h"

// Makes effects that are shown on buttons, portraits and other controls. They are mostly light along the edges, so that
// the content stays readable. Names such as "1_2" below are animations of an effect.

namespace standin {

using base::Value;

namespace {

struct Sign {
    std::string_view name;
    const char *picture, *animations;
    bool isSolid = false; // true: covers what is behind it, false: is added to it as light
};

constexpr Sign signs[] = {
    // Light around a skill's button, for example when the skill can be cast. It flashes up and then keeps glowing.
    {"jinengtubiaotexia", "battle/skill-glow.png", R"({
        "jinengtubiaotexia": {"duration": 0.5, "bones": {"light": {"scale": [[0, 1.3, 1.3, "out"], [0.3, 1, 1], [0.5, 1, 1]]}},
            "slots": {"light": {"colour": [[0, "fff0b000"], [0.12, "fff6d0ff"], [0.5, "ffd860c0"]]}}},
        "jinengtubiaotexia1": {"duration": 1.2, "slots": {"light": {"colour": [[0, "ffd86070"], [0.6, "ffe890ff"], [1.2, "ffd86070"]]}}}})"},
    // Light on the portrait of a hero in a battle. The animation 1_2 is shown while the hero's rage is full, 1_3 when
    // the hero is hit, and 1_4 when the rage has increased a little. The light of 1_4 covers only the rage bar.
    {"ui_0307", "battle/portrait-glow.png", R"({
        "1_2": {"duration": 0.9, "bones": {"light": {"scale": [[0, 0.98, 0.98, "sine"], [0.45, 1.05, 1.05, "sine"], [0.9, 0.98, 0.98]]}},
            "slots": {"light": {"colour": [[0, "ffc84090"], [0.45, "ffe070ff"], [0.9, "ffc84090"]]}}},
        "1_3": {"duration": 0.35, "bones": {"light": {"scale": [[0, 0.9, 0.9, "out"], [0.35, 1, 1]]}},
            "slots": {"light": {"colour": [[0, "ff4030ff"], [0.12, "ff4030ff"], [0.35, "ff403000"]]}}},
        "1_4": {"duration": 0.35, "bones": {"light": {"scale": [[0, 0.8, 0.2], [0.35, 0.8, 0.2]]}},
            "slots": {"light": {"colour": [[0, "fff0a0e0"], [0.35, "fff0a000"]]}}}})"},
    // Light on the portrait of a hero who joins the battle.
    {"ui_0213", "battle/portrait-glow.png", R"({
        "1": {"duration": 0.6, "bones": {"light": {"scale": [[0, 1.5, 1.5, "out"], [0.3, 1, 1], [0.6, 1, 1]]}},
            "slots": {"light": {"colour": [[0, "fff0b000"], [0.2, "fff6d0ff"], [0.6, "ffd86000"]]}}}})"},
    // Light on a skill point that the player has gained.
    {"ui_0523", "battle/pip-on.png", R"({
        "1": {"duration": 0.4, "bones": {"light": {"scale": [[0, 0.8, 0.8, "out"], [0.4, 2.2, 2.2]]}},
            "slots": {"light": {"colour": [[0, "ffffffff"], [0.4, "ffffff00"]]}}}})"},
    // The boss is about to use a skill, so a red light flashes on its casting bar.
    {"ui_0348", "battle/danger.png", R"({
        "1_1": {"duration": 0.5, "bones": {"light": {"scale": [[0, 2.1, 1.5, "out"], [0.3, 1.64, 0.87], [0.5, 1.64, 0.87]]}},
            "slots": {"light": {"colour": [[0, "ffffff00"], [0.1, "ffffffff"], [0.5, "ff806000"]]}}}})"},
    // Rays behind the word that shows the result of a battle. They appear ("1_1") and then rotate slowly ("1_2"). After
    // 40 degrees, they look as at the start, so that the rotation can be repeated without a jump.
    {"ui_0394", "battle/rays.png", R"({
        "1_1": {"duration": 0.5, "bones": {"light": {"scale": [[0, 0.2, 0.2, "out"], [0.5, 1, 1]]}}, "slots": {"light": {"colour": [[0, "ffffff00"], [0.5, "ffffffc0"]]}}},
        "1_2": {"duration": 8, "bones": {"light": {"rotate": [[0, 0], [8, 40]]}}, "slots": {"light": {"colour": [[0, "ffffffc0"], [8, "ffffffc0"]]}}}})"},
    {"ui_0518", "battle/rays.png", R"({
        "1": {"duration": 0.5, "bones": {"light": {"scale": [[0, 0.2, 0.2, "out"], [0.5, 1, 1]]}}, "slots": {"light": {"colour": [[0, "c8a0ff00"], [0.5, "c8a0ffc0"]]}}},
        "2": {"duration": 8, "bones": {"light": {"rotate": [[0, 0], [8, 40]]}}, "slots": {"light": {"colour": [[0, "c8a0ffc0"], [8, "c8a0ffc0"]]}}}})"},
    // A flash of light when the reward chests appear after a victory. It is as wide as the row of chests.
    {"ui_0014", "effect/glow-4.png", R"({
        "1": {"duration": 0.5, "bones": {"light": {"scale": [[0, 2, 0.6, "out"], [0.15, 6.4, 2, "out"], [0.5, 7, 1]]}},
            "slots": {"light": {"colour": [[0, "fff6d000"], [0.08, "fff6d0ff"], [0.5, "ffd86000"]]}}}})"},
    // A padlock. The animation "1_2" opens it.
    {"ui_0076", "theme/lock.png", R"({
        "1_1": {"duration": 1, "bones": {"light": {"rotate": [[0, 0], [1, 0]]}}},
        "1_2": {"duration": 0.6, "bones": {"light": {"rotate": [[0, 0], [0.06, 14], [0.12, -14], [0.18, 10], [0.24, 0], [0.6, 40]], "scale": [[0, 1, 1], [0.24, 1.1, 1.1, "out"], [0.6, 2, 2]]}},
            "slots": {"light": {"colour": [[0, "ffffffff"], [0.24, "ffffffff"], [0.6, "ffffff00"]]}}}})", true},
    // Rays of light on the screen on which the player exchanges a hero for the items that were spent on the hero. At
    // the event "xiaoshi", the hero disappears in the light. At "chuxian1", the player can choose the next hero. At
    // "chuxian2", the player gets the items.
    {"ui_0520", "theme/rays.png", R"({
        "1": {"duration": 1.8, "bones": {"light": {"rotate": [[0, 0], [1.8, 90]], "scale": [[0, 0.1, 0.1, "out"], [0.5, 0.7, 0.7], [1.1, 0.8, 0.8, "out"], [1.8, 0.2, 0.2]]}},
            "slots": {"light": {"colour": [[0, "ffffff00"], [0.4, "ffffffff"], [1.1, "fff0c0ff"], [1.8, "ffd86000"]]}},
            "events": [[0.5, "xiaoshi"], [1.1, "chuxian1"], [1.5, "chuxian2"]]}})"},
    // Four effects for the guild's dice game: 1. light on a chip that the player can stake; 2. the dice cup, which
    // comes down, rattles, and sends an event when it is lifted; 3. the word that announces a win; 4. light on the
    // reward.
    {"ui_0056", "unionflag/mark-own.png", R"({
        "1_1": {"duration": 3, "slots": {"light": {"colour": [[0, "80ff8020"], [1.5, "80ff8070"], [3, "80ff8020"]]}}},
        "1_2": {"duration": 3, "slots": {"light": {"colour": [[0, "ffd06020"], [1.5, "ffd06070"], [3, "ffd06020"]]}}},
        "1_3": {"duration": 3, "slots": {"light": {"colour": [[0, "80c0ff20"], [1.5, "80c0ff70"], [3, "80c0ff20"]]}}}})"},
    {"ui_0059", "ui/union/cup.png", R"({
        "1": {"duration": 1.3, "bones": {"light": {"move": [[0, 0, 260, "out"], [0.14, 0, 0], [0.9, 0, 0, "out"], [1.2, 60, 190], [1.3, 60, 190]],
                "rotate": [[0, 0], [0.2, 9], [0.28, -9], [0.36, 9], [0.44, -9], [0.52, 9], [0.6, -9], [0.68, 5], [0.76, 0], [0.9, 0], [1.2, -38]], "scale": [[0, 1.15, 1.15], [0.14, 1.2, 1.05, "out"], [0.22, 1.15, 1.15]]}},
            "slots": {"light": {"colour": [[0, "ffffffff"], [1.05, "ffffffff"], [1.2, "ffffff00"]]}}, "events": [[0.88, "1"]]}})", true},
    {"ui_0060", "ui/union/win.png", R"({
        "1": {"duration": 1.2, "bones": {"light": {"scale": [[0, 1, 1, "sine"], [0.6, 1.08, 1.08, "sine"], [1.2, 1, 1]]}}}})", true},
    {"ui_0409", "theme/rays.png", R"({
        "1": {"duration": 0.6, "bones": {"light": {"scale": [[0, 0.2, 0.1, "out"], [0.6, 1.3, 0.5]]}}, "slots": {"light": {"colour": [[0, "fff0b0ff"], [0.6, "ffd86000"]]}}}})"},
    // Light in the open doors that lead to the guild's two raids. The animation 1 looks like deep water, 2 like embers.
    {"ui_0526", "unionflag/mark-own.png", R"({
        "1": {"duration": 3, "bones": {"light": {"scale": [[0, 2.2, 2], [3, 2.2, 2]]}}, "slots": {"light": {"colour": [[0, "70e0ff30"], [1.5, "90f0ff80"], [3, "70e0ff30"]]}}},
        "2": {"duration": 3, "bones": {"light": {"scale": [[0, 2.2, 2], [3, 2.2, 2]]}}, "slots": {"light": {"colour": [[0, "ff903030"], [1.5, "ffb05080"], [3, "ff903030"]]}}}})"},
    // Pulsing light on a large button of the guild war that the player can press now.
    {"ui_0559", "unionflag/mark-own.png", R"({
        "1": {"duration": 3, "bones": {"light": {"scale": [[0, 2, 0.6], [3, 2, 0.6]]}}, "slots": {"light": {"colour": [[0, "ffe0a000"], [1.5, "ffe0a060"], [3, "ffe0a000"]]}}}})"},
    // Pulsing light behind two buttons of the rankings: 1 behind the button for the list of bows, 2 behind the larger
    // button for the player's own reputation.
    {"ui_0541", "effect/glow-4.png", R"({
        "1": {"duration": 2, "bones": {"light": {"scale": [[0, 1.1, 0.55, "sine"], [1, 1.25, 0.7, "sine"], [2, 1.1, 0.55]]}},
            "slots": {"light": {"colour": [[0, "ffd86050"], [1, "ffe890d0"], [2, "ffd86050"]]}}},
        "2": {"duration": 2, "bones": {"light": {"scale": [[0, 1.7, 0.85, "sine"], [1, 1.9, 1.05, "sine"], [2, 1.7, 0.85]]}},
            "slots": {"light": {"colour": [[0, "ffd86050"], [1, "ffe890d0"], [2, "ffd86050"]]}}}})"},
    // Light on entries of several lists. The animation 1_9 marks the player's own entry or guild. On the pages for
    // friends, 1_1 to 1_3 pulse on buttons that can be used now, and 1_4 to 1_8 flash over a gift.
    {"ui_0061", "unionflag/mark-own.png", R"({
        "1_9": {"duration": 3, "slots": {"light": {"colour": [[0, "ffd86020"], [1.5, "ffd86070"], [3, "ffd86020"]]}}},
        "1_1": {"duration": 2, "bones": {"light": {"scale": [[0, 0.5, 0.4], [2, 0.5, 0.4]]}}, "slots": {"light": {"colour": [[0, "ffd86030"], [1, "ffe890c0"], [2, "ffd86030"]]}}},
        "1_2": {"duration": 2, "bones": {"light": {"scale": [[0, 1, 0.4], [2, 1, 0.4]]}}, "slots": {"light": {"colour": [[0, "ffd86030"], [1, "ffe890c0"], [2, "ffd86030"]]}}},
        "1_3": {"duration": 2, "bones": {"light": {"scale": [[0, 1.6, 0.5], [2, 1.6, 0.5]]}}, "slots": {"light": {"colour": [[0, "ffd86030"], [1, "ffe890c0"], [2, "ffd86030"]]}}},
        "1_4": {"duration": 0.7, "bones": {"light": {"scale": [[0, 0.6, 0.5, "out"], [0.7, 3, 2.4]]}}, "slots": {"light": {"colour": [[0, "fff0b0ff"], [0.7, "ffd86000"]]}}},
        "1_6": {"duration": 0.6, "bones": {"light": {"scale": [[0, 0.4, 0.3, "out"], [0.6, 1.2, 1]]}}, "slots": {"light": {"colour": [[0, "fff0b0ff"], [0.6, "ffd86000"]]}}},
        "1_7": {"duration": 0.6, "bones": {"light": {"scale": [[0, 0.4, 0.3, "out"], [0.6, 1.4, 1.1]]}}, "slots": {"light": {"colour": [[0, "fff0b0ff"], [0.6, "ffd86000"]]}}},
        "1_8": {"duration": 0.6, "bones": {"light": {"scale": [[0, 0.4, 0.3, "out"], [0.6, 1.8, 1.5]]}}, "slots": {"light": {"colour": [[0, "fff0b0ff"], [0.6, "ffd86000"]]}}}})"},
    // Light on the best player in the list that shows the results of a guild's players after a guild war.
    {"ui_0566", "unionflag/mark-own.png", R"({
        "1": {"duration": 3, "bones": {"light": {"scale": [[0, 4.4, 0.5], [3, 4.4, 0.5]]}}, "slots": {"light": {"colour": [[0, "ffd86028"], [1.5, "ffd86070"], [3, "ffd86028"]]}}}})"},
    // Turning rays behind the champion's banner in the bracket of a guild war.
    {"ui_0565", "battle/rays.png", R"({
        "1": {"duration": 12, "bones": {"light": {"rotate": [[0, 0], [12, -40]], "scale": [[0, 0.74, 0.74], [12, 0.74, 0.74]]}},
            "slots": {"light": {"colour": [[0, "ffd88048"], [6, "ffe0a070"], [12, "ffd88048"]]}}}})"},
    // Light behind the plate with the player who dealt the last blow to a world boss.
    {"ui_0503", "unionflag/mark-own.png", R"({
        "1": {"duration": 3, "bones": {"light": {"scale": [[0, 4.2, 0.7], [3, 4.2, 0.7]]}}, "slots": {"light": {"colour": [[0, "ffb06040"], [1.5, "ffb060c0"], [3, "ffb06040"]]}}}})"},
    // Small flames that burn at the left and the right of the guild's screen.
    {"ui_0380", "mall/icon-hot.png", R"({
        "1": {"duration": 0.9, "bones": {"light": {"scale": [[0, 0.42, 0.42, "sine"], [0.3, 0.4, 0.47, "sine"], [0.6, 0.43, 0.41, "sine"], [0.9, 0.42, 0.42]]}}}})", true},
    // Two effects for the screen of the old gods. "ui_0531" is light on the rune that the player can activate next.
    // "ui_0563" is the light behind a god. Its animation 1 is for the last god, who always has a light, and 2 is for
    // all other gods when they have reached the highest level.
    {"ui_0531", "effect/glow-4.png", R"({
        "7": {"duration": 1.4, "bones": {"light": {"scale": [[0, 0.4, 0.4, "sine"], [0.7, 0.46, 0.46, "sine"], [1.4, 0.4, 0.4]]}},
            "slots": {"light": {"colour": [[0, "ffd86050"], [0.7, "ffe890ff"], [1.4, "ffd86050"]]}}}})"},
    {"ui_0563", "battle/rays.png", R"({
        "1": {"duration": 8, "bones": {"light": {"rotate": [[0, 0], [8, -40]]}}, "slots": {"light": {"colour": [[0, "c8a0ff60"], [4, "c8a0ffa0"], [8, "c8a0ff60"]]}}},
        "2": {"duration": 8, "bones": {"light": {"rotate": [[0, 0], [8, -40]]}}, "slots": {"light": {"colour": [[0, "ffd86060"], [4, "ffd860b0"], [8, "ffd86060"]]}}}})"},
    // "ui_0556" is the light behind the ten runes of an old god when all of them are lit. "ui_0557" are small lights for
    // the same screen: 1_3 flashes over the text about the next rune when it has changed, and 1_4 glints on each star.
    {"ui_0556", "unionflag/mark-own.png", R"({
        "20": {"duration": 3, "bones": {"light": {"scale": [[0, 3.8, 0.6], [3, 3.8, 0.6]]}}, "slots": {"light": {"colour": [[0, "ffd86040"], [1.5, "ffe890c0"], [3, "ffd86040"]]}}}})"},
    {"ui_0557", "theme/rays.png", R"({
        "1_3": {"duration": 0.6, "bones": {"light": {"scale": [[0, 0.2, 0.1, "out"], [0.6, 0.45, 0.15]]}}, "slots": {"light": {"colour": [[0, "fff0b0ff"], [0.6, "ffd86000"]]}}},
        "1_4": {"duration": 3, "bones": {"light": {"scale": [[0, 0.02, 0.02], [0.4, 0.05, 0.05], [0.9, 0.02, 0.02], [3, 0.02, 0.02]], "rotate": [[0, 0], [0.9, 60], [3, 60]]}},
            "slots": {"light": {"colour": [[0, "fff0b000"], [0.4, "fff0b0ff"], [0.9, "fff0b000"], [3, "fff0b000"]]}}}})"},
    // Crossed blades, which are shown on a road of the guild war while both sides fight there.
    {"ui_0548", "ui/union/clash.png", R"({
        "1_2": {"duration": 0.8, "bones": {"light": {"scale": [[0, 1, 1], [0.1, 1.3, 1.3, "out"], [0.8, 1, 1]], "rotate": [[0, 0], [0.1, 6], [0.2, -4], [0.8, 0]]}}},
        "2_2": {"duration": 0.9, "bones": {"light": {"scale": [[0, 1, 1], [0.1, 1.3, 1.3, "out"], [0.9, 1, 1]], "rotate": [[0, 0], [0.1, -6], [0.2, 4], [0.9, 0]]}}},
        "3_2": {"duration": 1, "bones": {"light": {"scale": [[0, 1, 1], [0.1, 1.3, 1.3, "out"], [1, 1, 1]], "rotate": [[0, 0], [0.1, 6], [0.2, -4], [1, 0]]}}}})", true},
    // Pale, pulsing light behind the word that announces a defeat.
    {"ui_0396", "battle/rays.png", R"({
        "1_1": {"duration": 0.5, "slots": {"light": {"colour": [[0, "8090d000"], [0.5, "8090d050"]]}}},
        "1_2": {"duration": 4, "slots": {"light": {"colour": [[0, "8090d050"], [2, "8090d080"], [4, "8090d050"]]}}}})"},
};

} // namespace

std::string signSkeleton(std::string_view name)
{
    for (const Sign& sign : signs) {
        if (sign.name != name)
            continue;
        const Value bones = base::readJson(R"([{"name": "root"}, {"name": "light", "parent": "root"}])").value;
        const Value slot = Value::record({{"name", "light"}, {"bone", "light"}, {"picture", sign.picture}});
        const Value slots = Value::list({slot});
        if (!sign.isSolid)
            slot.set("blend", "add");
        const Value animations = base::readJson(sign.animations).value;
        return base::writeJson(Value::record({{"bones", bones}, {"slots", slots},
            {"default", (*animations.fields().begin()).key}, {"animations", animations}}));
    }
    return {};
}

} // namespace standin
