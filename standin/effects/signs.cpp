#include "standin/effects/effects.h"

#include "base/json.h"

// What lies over controls: light along their edges, so that what they show stays plain, and locks that open.

namespace standin {

using base::Value;

namespace {

struct Sign {
    std::string_view name;
    const char *picture, *animations;
    bool thing = false; // no light
};

constexpr Sign signs[] = {
    // A skill that can be cast, or better than usual: it lights up, and goes on glowing.
    {"jinengtubiaotexia", "battle/skill-glow.png", R"({
        "jinengtubiaotexia": {"duration": 0.5, "bones": {"light": {"scale": [[0, 1.3, 1.3, "out"], [0.3, 1, 1], [0.5, 1, 1]]}},
            "slots": {"light": {"colour": [[0, "fff0b000"], [0.12, "fff6d0ff"], [0.5, "ffd860c0"]]}}},
        "jinengtubiaotexia1": {"duration": 1.2, "slots": {"light": {"colour": [[0, "ffd86070"], [0.6, "ffe890ff"], [1.2, "ffd86070"]]}}}})"},
    // A hero's portrait: 1_2 full of rage, 1_3 hurt, 1_4 a little more rage, which fits into its bar.
    {"ui_0307", "battle/portrait-glow.png", R"({
        "1_2": {"duration": 0.9, "bones": {"light": {"scale": [[0, 0.98, 0.98, "sine"], [0.45, 1.05, 1.05, "sine"], [0.9, 0.98, 0.98]]}},
            "slots": {"light": {"colour": [[0, "ffc84090"], [0.45, "ffe070ff"], [0.9, "ffc84090"]]}}},
        "1_3": {"duration": 0.35, "bones": {"light": {"scale": [[0, 0.9, 0.9, "out"], [0.35, 1, 1]]}},
            "slots": {"light": {"colour": [[0, "ff4030ff"], [0.12, "ff4030ff"], [0.35, "ff403000"]]}}},
        "1_4": {"duration": 0.35, "bones": {"light": {"scale": [[0, 0.8, 0.2], [0.35, 0.8, 0.2]]}},
            "slots": {"light": {"colour": [[0, "fff0a0e0"], [0.35, "fff0a000"]]}}}})"},
    // A hero joins.
    {"ui_0213", "battle/portrait-glow.png", R"({
        "1": {"duration": 0.6, "bones": {"light": {"scale": [[0, 1.5, 1.5, "out"], [0.3, 1, 1], [0.6, 1, 1]]}},
            "slots": {"light": {"colour": [[0, "fff0b000"], [0.2, "fff6d0ff"], [0.6, "ffd86000"]]}}}})"},
    // A skill point has been won.
    {"ui_0523", "battle/pip-on.png", R"({
        "1": {"duration": 0.4, "bones": {"light": {"scale": [[0, 0.8, 0.8, "out"], [0.4, 2.2, 2.2]]}},
            "slots": {"light": {"colour": [[0, "ffffffff"], [0.4, "ffffff00"]]}}}})"},
    // The boss is about to do something: his bar flares up.
    {"ui_0348", "battle/danger.png", R"({
        "1_1": {"duration": 0.5, "bones": {"light": {"scale": [[0, 2.1, 1.5, "out"], [0.3, 1.64, 0.87], [0.5, 1.64, 0.87]]}},
            "slots": {"light": {"colour": [[0, "ffffff00"], [0.1, "ffffffff"], [0.5, "ff806000"]]}}}})"},
    // Light behind the great word of a result: it opens, and then turns. The rays repeat each 40 degrees.
    {"ui_0394", "battle/rays.png", R"({
        "1_1": {"duration": 0.5, "bones": {"light": {"scale": [[0, 0.2, 0.2, "out"], [0.5, 1, 1]]}}, "slots": {"light": {"colour": [[0, "ffffff00"], [0.5, "ffffffc0"]]}}},
        "1_2": {"duration": 8, "bones": {"light": {"rotate": [[0, 0], [8, 40]]}}, "slots": {"light": {"colour": [[0, "ffffffc0"], [8, "ffffffc0"]]}}}})"},
    {"ui_0518", "battle/rays.png", R"({
        "1": {"duration": 0.5, "bones": {"light": {"scale": [[0, 0.2, 0.2, "out"], [0.5, 1, 1]]}}, "slots": {"light": {"colour": [[0, "c8a0ff00"], [0.5, "c8a0ffc0"]]}}},
        "2": {"duration": 8, "bones": {"light": {"rotate": [[0, 0], [8, 40]]}}, "slots": {"light": {"colour": [[0, "c8a0ffc0"], [8, "c8a0ffc0"]]}}}})"},
    // What is locked: 1_2 opens it.
    {"ui_0076", "theme/lock.png", R"({
        "1_1": {"duration": 1, "bones": {"light": {"rotate": [[0, 0], [1, 0]]}}},
        "1_2": {"duration": 0.6, "bones": {"light": {"rotate": [[0, 0], [0.06, 14], [0.12, -14], [0.18, 10], [0.24, 0], [0.6, 40]], "scale": [[0, 1, 1], [0.24, 1.1, 1.1, "out"], [0.6, 2, 2]]}},
            "slots": {"light": {"colour": [[0, "ffffffff"], [0.24, "ffffffff"], [0.6, "ffffff00"]]}}}})", true},
    // Somebody begins anew: the old one goes in the light, and out of it comes what remains.
    {"ui_0520", "theme/rays.png", R"({
        "1": {"duration": 1.8, "bones": {"light": {"rotate": [[0, 0], [1.8, 90]], "scale": [[0, 0.1, 0.1, "out"], [0.5, 0.7, 0.7], [1.1, 0.8, 0.8, "out"], [1.8, 0.2, 0.2]]}},
            "slots": {"light": {"colour": [[0, "ffffff00"], [0.4, "ffffffff"], [1.1, "fff0c0ff"], [1.8, "ffd86000"]]}},
            "events": [[0.5, "xiaoshi"], [1.1, "chuxian1"], [1.5, "chuxian2"]]}})"},
    // Behind a defeat it is pale, and breathes.
    {"ui_0396", "battle/rays.png", R"({
        "1_1": {"duration": 0.5, "slots": {"light": {"colour": [[0, "8090d000"], [0.5, "8090d050"]]}}},
        "1_2": {"duration": 4, "slots": {"light": {"colour": [[0, "8090d050"], [2, "8090d080"], [4, "8090d050"]]}}}})"},
};

} // namespace

std::string signRig(std::string_view name)
{
    for (const Sign& sign : signs) {
        if (sign.name != name)
            continue;
        const Value bones = base::readJson(R"([{"name": "root"}, {"name": "light", "parent": "root"}])").value;
        const Value slot = Value::record({{"name", "light"}, {"bone", "light"}, {"picture", sign.picture}}), slots = Value::list({slot});
        if (!sign.thing)
            slot.set("blend", "add");
        const Value animations = base::readJson(sign.animations).value;
        return base::writeJson(Value::record({{"bones", bones}, {"slots", slots}, {"default", (*animations.fields().begin()).key}, {"animations", animations}}));
    }
    return {};
}

} // namespace standin
