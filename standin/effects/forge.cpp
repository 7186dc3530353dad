/*
 * Turns an effect's name into the JSON text of its skeleton. The sparks are a fixed text, while
 * the hammer's key times are computed for each method of forging, written as JSON, parsed and
 * gathered in one record that is written out again. Nothing is kept between calls.
 */
#include "standin/effects/effects.h"

#include "base/format.h"
#include "base/json.h"

// Makes the effects of the smithy: sparks that rise all the time, and blows of a hammer. The player can choose between
// three methods of forging. More expensive ones get more blows.

namespace standin {

using base::Value;

std::string forgeSkeleton(std::string_view name)
{
    // Both sparks are fully transparent when they jump back down: "a" at the loop's ends, "b" at
    // 1.5 seconds. "b" also ends where it began, so the repeat shows no break.
    if (name == "ui_0196")
        return R"({
            "bones": [{"name": "root"}, {"name": "a", "parent": "root"}, {"name": "b", "parent": "root"}],
            "slots": [{"name": "a", "bone": "a", "picture": "ui/jewel/embers-1.png", "blend": "add"}, {"name": "b", "bone": "b", "picture": "ui/jewel/embers-2.png", "blend": "add"}],
            "default": "1_1",
            "animations": {"1_1": {"duration": 3,
                "bones": {"a": {"move": [[0, -40, -60], [3, 30, 160]]}, "b": {"move": [[0, 50, 60], [1.5, 20, 170], [1.51, -20, -60], [3, 50, 60]]}},
                "slots": {"a": {"colour": [[0, "ffc06000"], [0.8, "ffc060c0"], [3, "ff803000"]]}, "b": {"colour": [[0, "ffc06080"], [1.5, "ff803000"], [2.2, "ffc060c0"], [3, "ffc06080"]]}}}}})";
    // Any other name gives an empty text.
    if (name != "ui_0547")
        return {};
    const Value animations = Value::record({});
    for (int mode = 1; mode <= 3; ++mode) {
        // In each blow, the hammer is raised, comes down in two frames, and stays down for a moment.
        std::string turns = "[0, 0]", lights = R"([0, "ffffff00"])", sizes = "[0, 0.3, 0.3]";
        // Keys must be appended in order of time. Blow 1 starts at 0.5, so its hammer is up at
        // 0.72 and strikes at 0.80, after blow 0's last key at 0.48.
        for (int blow = 0; blow < mode; ++blow) {
            const double at = blow * 0.5;
            turns += base::format(R"(, [%.2f, 62, "in"], [%.2f, -18], [%.2f, -18, "out"])", at + 0.22,
                at + 0.3, at + 0.42);
            // The light grows with each blow: 0.9, 1.3, then 1.7.
            sizes += base::format(R"(, [%.2f, 0.3, 0.3, "out"], [%.2f, %.1f, %.1f])", at + 0.3, at + 0.46,
                0.9 + blow * 0.4, 0.9 + blow * 0.4);
            // The transparent key just before the strike keeps the light from fading in while the
            // hammer is still raised.
            lights += base::format(R"(, [%.2f, "ffffff00"], [%.2f, "ffffffff"], [%.2f, "ffb04000"])",
                at + 0.29, at + 0.3, at + 0.48);
        }
        // Leaves time after the last key: three blows end at 1.48 of 1.6 seconds.
        const double length = mode * 0.5 + 0.1;
        const std::string animation = base::format(R"({"duration": %.2f,
            "bones": {"hammer": {"rotate": [%s]}, "light": {"scale": [%s]}},
            "slots": {"light": {"colour": [%s]}}})", length, turns, sizes, lights);
        animations.set(base::format("%d", mode), base::readJson(animation).value);
    }
    const Value bones = base::readJson(R"([
        {"name": "root"},
        {"name": "light", "parent": "root"},
        {"name": "hammer", "parent": "root", "x": -110, "y": 40}])").value;
    // The hammer's picture is set off from its bone, so it swings around a point away from its
    // middle.
    const Value slots = base::readJson(R"([
        {"name": "light", "bone": "light", "picture": "effect/burst-4.png", "blend": "add"},
        {"name": "hammer", "bone": "hammer", "picture": "ui/jewel/hammer.png", "x": 60, "y": 24}])").value;
    return base::writeJson(Value::record({{"bones", bones}, {"slots", slots}, {"default", "1"},
        {"animations", animations}}));
}

} // namespace standin
