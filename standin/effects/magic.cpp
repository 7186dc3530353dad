#include "standin/effects/effects.h"

#include "base/format.h"
#include "base/json.h"

// Makes the effects of spells and blows, which have a school, such as "fire", and a form, such as "bolt". Each form has
// the animation "1", which is played once, and "xunhuan", which is repeated. "1" is short, so that it does not hide the
// next effect.

namespace standin {

using base::Value;

namespace {

struct School {
    std::string_view name;
    Colour colour;
};
constexpr School schools[] = {{"fire", Colour(0xff7a1f)}, {"frost", Colour(0x58b7ff)}, {"storm", Colour(0xffdc3a)},
    {"nature", Colour(0x6fd63e)}, {"shadow", Colour(0xa24fe8)}, {"holy", Colour(0xffc83a)}, {"star", Colour(0x7f7bff)},
    {"blade", Colour(0x3fa0ff)}, {"bow", Colour(0x7af07a)}, {"earth", Colour(0xb8895a)}};

struct Form {
    std::string_view name;
    double x, y;            // where the middle of the picture is, relative to the effect's position
    double length;          // length of the animation "1" in seconds
    const char* playedOnce; // JSON text with the movement and the colour in the animation "1"; times are from 0 to 1
    const char* looped;     // the same for the repeated animation "xunhuan"
};

constexpr const char* breathes
    = R"({"bone": {"scale": [[0, 0.94, 0.94, "sine"], [0.5, 1.06, 1.06, "sine"], [1, 0.94, 0.94]]}})";
constexpr const char* flickers
    = R"({"bone": {"scale": [[0, 1, 1, "sine"], [0.25, 1.08, 0.9, "sine"], [0.5, 0.96, 1.06, "sine"],
    [0.75, 1.06, 0.94, "sine"], [1, 1, 1]]}})";
constexpr const char* wavers = R"({"bone": {"scale": [[0, 1, 0.8, "sine"], [0.5, 1, 1.2, "sine"], [1, 1, 0.8]]}})";
constexpr const char* flashes
    = R"({"bone": {"scale": [[0, 0.5, 0.5, "out"], [0.2, 1.15, 1.15, "out"], [1, 0.95, 0.95]], "rotate": [[0, 0], [1, 16]]},
    "colour": [[0, "ffffffff"], [0.35, "ffffffff"], [1, "ffffff00"]]})";
constexpr const char* bursts
    = R"({"bone": {"scale": [[0, 0.3, 0.3, "out"], [0.22, 1.1, 1.1, "out"], [1, 1.3, 1.3]], "rotate": [[0, -8], [1, 8]]},
    "colour": [[0, "ffffffff"], [0.6, "ffffffff"], [1, "ffffff00"]]})";
constexpr const char* rises
    = R"({"bone": {"scale": [[0, 0.8, 0.05, "out"], [0.18, 1.04, 1.12, "out"], [0.3, 1, 1], [1, 1, 1.04]]},
    "colour": [[0, "ffffffff"], [0.6, "ffffffff"], [1, "ffffff00"]]})";
constexpr const char* opens = R"({"bone": {"scale": [[0, 0.2, 0.2, "out"], [0.35, 1.05, 1.05, "out"], [1, 1.2, 1.2]]},
    "colour": [[0, "ffffff00"], [0.15, "ffffffff"], [0.6, "ffffffff"], [1, "ffffff00"]]})";
constexpr const char* sweeps
    = R"({"bone": {"rotate": [[0, 52, "out"], [0.4, -6, "out"], [1, -22]],
    "scale": [[0, 0.7, 0.7, "out"], [0.4, 1, 1], [1, 1.05, 1.05]]},
    "colour": [[0, "ffffffff"], [0.7, "ffffffff"], [1, "ffffff00"]]})";

constexpr Form forms[] = {
    {"gather", 0, 0, 0.4, opens, breathes},
    {"bolt", -102, 0, 0.4, opens, flickers},
    {"arrow", -104, 0, 0.4, opens, flickers},
    {"burst", 0, 0, 0.55, bursts, breathes},
    {"hit", 0, 0, 0.2, flashes, breathes},
    {"arc", 50, 0, 0.36, sweeps, breathes},
    {"spikes", 0, 100, 0.7, rises, breathes},
    {"pillar", 0, 120, 0.8, rises, breathes},
    {"circle", 0, 26, 0.6, opens, breathes},
    {"dome", 0, 0, 0.7, opens, breathes},
    {"stones", 0, 50, 0.6, rises, breathes},
    {"mend", 0, 60, 0.8, rises, breathes},
    {"dust", 0, 24, 0.5, bursts, breathes},
    {"beam", 600, 0, 0.4, opens, wavers}, // the beam begins at the caster and is long enough to reach every fighter
};

// Returns the animation for a JSON text such as `flashes`. The times in the text are from 0 to 1, and are multiplied by
// `length`, which is in seconds.
Value animation(const char* motion, double length)
{
    const Value parsed = base::readJson(motion).value;
    const auto stretch = [length](const Value& keys) {
        for (const Value& key : keys.items())
            key.set(0, key[0].number() * length);
    };
    for (const Value& keys : parsed["bone"].items())
        stretch(keys);
    stretch(parsed["colour"]);
    const Value made = Value::record({{"duration", length}, {"bones", Value::record({{"form", parsed["bone"]}})}});
    if (parsed.has("colour"))
        made.set("slots", Value::record({{"form", Value::record({{"colour", parsed["colour"]}})}}));
    return made;
}

} // namespace

Colour schoolColour(std::string_view school)
{
    for (const School& one : schools)
        if (one.name == school)
            return one.colour;
    return {1, 1, 1};
}

std::string spellSkeleton(std::string_view name)
{
    const std::size_t underscore = name.find('_');
    const std::string_view school = name.substr(0, underscore);
    const std::string_view formName = underscore == name.npos ? "" : name.substr(underscore + 1);
    bool isSchool = false;
    for (const School& one : schools)
        isSchool |= one.name == school;
    for (const Form& form : forms) {
        if (!isSchool || form.name != formName)
            continue;
        const Value bones = Value::list({Value::record({{"name", "root"}}),
            Value::record({{"name", "form"}, {"parent", "root"}})});
        const Value slots = Value::list({Value::record({{"name", "form"}, {"bone", "form"},
            {"picture", base::format("spell/%s-%s.png", form.name, school)}, {"x", form.x}, {"y", form.y}})});
        const Value animations = Value::record({{"1", animation(form.playedOnce, form.length)},
            {"xunhuan", animation(form.looped, 0.8)}});
        // The animation with the effect's own name is played at the beginning of a skill. For bolts, it is also played
        // while a buff flies from one fighter to another. Because the flight takes longer than the animation "1", bolts
        // use the movement of the repeated animation "xunhuan" here.
        animations.set(name,
            form.name == "bolt" ? animation(form.looped, 0.8) : animation(form.playedOnce, form.length));
        return base::writeJson(Value::record({{"bones", bones}, {"slots", slots}, {"default", "1"},
            {"animations", animations}}));
    }
    return {};
}

} // namespace standin
