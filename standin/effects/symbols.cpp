#include "standin/effects/effects.h"

#include "base/format.h"
#include "base/json.h"

// Makes the symbols on buttons in the main city, which open features of the game, such as the shop and the arena. A
// symbol sways if there is something for the player to do in this feature. Otherwise, it does not move.

namespace standin {

using base::Value;

namespace {

struct Symbol {
    std::string_view name;
    const char* picture;
    double scale; // scale of the picture
    const char *motionless, *swaying; // names of the two animations
    const char* horde = "";     // picture for players of the horde, stored as a skin; "": they see `picture`, too
};

constexpr double medal = 0.68, above = 0.6, object = 88.0 / 120;

constexpr Symbol symbols[] = {
    {"ui_0438", "system/object-handbook.png", object, "2", "1"}, {"ui_0440", "system/object-expedition.png", object, "2", "1"},
    {"ui_0434", "system/object-arena.png", object, "2", "1"}, {"ui_0424", "system/object-bag.png", object, "2", "1"},
    {"ui_0472", "system/object-dig.png", object, "2", "1"}, {"ui_0436", "system/object-mall.png", object, "2", "1"},
    {"ui_0422", "system/object-guild.png", object, "2", "1"}, {"ui_0426", "city/dungeon-alliance.png", 1, "2", "1", "city/dungeon-horde.png"},
    {"ui_0530", "system/treasure.png", above, "1", "2"}, {"ui_0545", "system/rank.png", above, "1", "2"},
    {"ui_0020", "system/first.png", medal, "1_1", ""}, {"ui_0161", "system/seven.png", medal, "1_1", "1_2"}, {"ui_0168", "system/activity.png", medal, "1_1", "1_2"},
    {"ui_0484", "system/shops.png", medal, "1", "2"}, {"ui_0558", "system/god.png", medal, "1", "2"},
    {"ui_0528", "duty/chest-3.png", 1, "2", "1"}, {"ui_0532", "mine/digger-31005.png", 1, "2", "1"},
};

} // namespace

std::string symbolSkeleton(std::string_view name)
{
    for (const Symbol& symbol : symbols) {
        if (symbol.name != name)
            continue;
        const Value slot = Value::record({{"name", "symbol"}, {"bone", "symbol"}, {"picture", symbol.picture},
            {"scaleX", symbol.scale}, {"scaleY", symbol.scale}});
        const Value animations = Value::record({{symbol.motionless, base::readJson(R"({"duration": 1})").value}});
        if (*symbol.swaying)
            animations.set(symbol.swaying, base::readJson(R"({"duration": 2.8, "bones": {"symbol": {
                "rotate": [[0, 0], [0.09, 7, "sine"], [0.27, -7, "sine"], [0.45, 7, "sine"], [0.54, 0]]}}})").value);
        const Value bones = base::readJson(R"([{"name": "root"}, {"name": "symbol", "parent": "root"}])").value;
        const Value skeleton = Value::record({{"bones", bones}, {"slots", Value::list({slot})},
            {"default", symbol.motionless}, {"animations", animations}});
        if (*symbol.horde)
            skeleton.set("skins", Value::record({{"horde", Value::record({{"symbol", symbol.horde}})}}));
        return base::writeJson(skeleton);
    }
    return {};
}

} // namespace standin
