/*
 * Plays the flight of claimed rewards on the city's ActionNode. propAwardEffect() gives each
 * reward an icon with an action sequence of its own, each starting a little later than the one
 * before, and targetOf() picks the landing place. A timer on the same node, added up from the same
 * durations, opens the box with all rewards.
 */
#include "scene/maincity/propawardmoveeffect.h"

#include "common/spine.h"
#include "data/cfgloader.h"
#include "scene/common/items/new_get_reward_box.h"
#include "scene/common/items/prop_icon_x.h"
#include "scene/common/shops/goldandtoken.h"
#include "scene/maincity/mainbottomui.h"
#include "scene/maincity/mainscene.h"
#include "scene/maincity/mainui.h"
#include "timeupdate/timeupdate.h"

namespace {

void burst(Node& layer, Vec2 place) { SP::playOnce(layer, "ui_0099", "1_1", place, 1); }

Vec2 targetOf(const mainScene& city, const Value& itemId)
{
    constexpr int gold = 21, premium = 22;
    // The item's type in the table object decides, not its id.
    const std::int64_t type = cfg("object", itemId)["type"].integer();
    if (type == gold || type == premium)
        return city.mainui->money().symbol(type == premium).centreInScreenSpace();
    return city.bottomNode->button(mainBottomUI::Bag).centreInScreenSpace();
}

} // namespace

// `starts` is read with the index of the reward, so it needs at least as many entries as
// `rewards`.
void propAwardEffect(mainScene& city, const std::vector<Vec2>& starts, const Value& rewards)
{
    constexpr double secondsBetween = 0.06, bursting = 0.3, appearing = 0.3, shownSeconds = 0.5, flight = 0.6;
    Node& layer = *city.ActionNode;
    double startDelay = 0;
    for (std::size_t at = 0; at < rewards.size(); ++at, startDelay += secondsBetween) {
        const Value reward = rewards[at];
        const Vec2 start = layer.fromScreen(starts[at]), home = layer.fromScreen(targetOf(city, reward["id"]));
        Prop_icon_x& icon = createWidget<Prop_icon_x>(layer);
        icon.setIcon(reward["id"], reward["count"]);
        Node& flying = icon.node();
        flying.setPosition(start);
        flying.setScale(1.2);
        flying.setOpacity(0);
        flying.run(sequence({delay(startDelay), [&layer, start] { burst(layer, start); }, delay(bursting),
            together({fadeIn(appearing), scaleTo(appearing, 1.4)}), delay(shownSeconds),
            together({moveTo(flight, home), scaleTo(flight, 0.5)}).ease(powerOut(2)),
            [&layer, &flying, home] {
                flying.remove();
                burst(layer, home);
                gTime.registerEvent("goldChange", "mainScene");
            }}));
    }
    // After the loop, startDelay is one step past the delay of the last icon. With three rewards
    // it is 0.18, so the box opens at 1.88 s, just after the third icon lands at 1.82 s.
    layer.after(startDelay + bursting + appearing + shownSeconds + flight, [rewards] { NewGetPropsUI::open(rewards); });
}
