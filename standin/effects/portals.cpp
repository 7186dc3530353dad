#include "standin/effects/effects.h"

#include "base/json.h"

// Makes the light in the doors of the dreamland, a part of the game in which the player opens a door to enter a dream.
// The light rotates while a door is closed, and bursts out when the door opens.

namespace standin {

using base::Value;

std::string portalSkeleton(std::string_view name)
{
    struct Portal {
        std::string_view name, colour;
    };
    constexpr Portal portals[] = {{"ui_0069", "ffd870"}, {"ui_0071", "8af0e0"}, {"ui_0073", "ffa060"}};
    for (const Portal& portal : portals) {
        if (portal.name != name)
            continue;
        std::string skeleton = R"({
            "bones": [{"name": "root"}, {"name": "door", "parent": "root", "scaleX": 1.06, "scaleY": 0.78}, {"name": "light", "parent": "door"}],
            "slots": [{"name": "light", "bone": "light", "picture": "ui/huanjing/swirl.png", "blend": "add"}],
            "default": "1_1",
            "animations": {
                "1_1": {"duration": 12, "bones": {"light": {"rotate": [[0, 0], [12, 360]]}},
                    "slots": {"light": {"colour": [[0, "COLOUR30"], [3, "COLOUR60"], [6, "COLOUR30"], [9, "COLOUR60"], [12, "COLOUR30"]]}}},
                "1_2": {"duration": 0.9, "bones": {"light": {"rotate": [[0, 0, "in"], [0.9, 420]], "scale": [[0, 0.3, 0.3, "out"], [0.5, 1.1, 1.1], [0.9, 1.7, 1.7]]}},
                    "slots": {"light": {"colour": [[0, "COLOUR00"], [0.2, "COLOURc0"], [0.6, "ffffffff"], [0.9, "COLOUR00"]]}},
                    "events": [[0.6, "chuxian_1"]]}}})";
        for (std::size_t at; (at = skeleton.find("COLOUR")) != skeleton.npos;)
            skeleton.replace(at, 6, portal.colour);
        return skeleton;
    }
    return {};
}

} // namespace standin
