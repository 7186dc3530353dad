#include "scene/achievement/achievementpopups.h"

#include "common/gfun.h"
#include "common/screens.h"
#include "common/spine.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "engine/label.h"
#include "scene/common/items/rewardlistnode.h"
#include "timeupdate/timeupdate.h"

namespace {

// Rotates the light. Each rotation is a little less than half a turn, so that the rays do not look the same after every
// rotation.
void rotateLight(Node& light) { light.run(forever(rotateBy(3, 179.22))); }

// Returns the rarest of several achievements. If they are announced together, only this one is shown.
Value rarestOf(const Value& achievements)
{
    const auto rarity = [](const Value& id) { return cfg("achievement", id)["rarity"].integer(); };
    Value best = achievements.isList() ? achievements[0] : achievements;
    for (const Value& achievement : achievements.isList() ? achievements.items() : Value().items())
        if (rarity(achievement) > rarity(best))
            best = achievement;
    return best;
}

} // namespace

// --- announcing an achievement that has been reached ---

const screens::Registered<ach_get_ach_layer> registered("ach_get_ach_layer");

ach_get_ach_layer::ach_get_ach_layer(Node* scene, const Value& achievements)
    : baseUI("ui_achievement/l_ach_get_ach_layer", scene), chengjiuId_(rarestOf(achievements))
{
    const Value row = cfg("achievement", chengjiuId_);
    for (const char* name : {"Panel_main", "Panel_mask"}) {
        getChildByName<Widget>(name).setSwallows(false); // the touch also reaches the nodes behind this announcement
        getChildByName<Widget>(name).onTouch([this](Widget&, TouchPhase phase) {
            if (phase == TouchPhase::Began)
                closeEarly();
        });
    }
    Node& panel = getChildByName("Panel_main");
    child<Sprite>(panel, "Image_bg").setPicture(format("images/ui/achievement/get%d.png", row["rarity"].integer()));
    const std::string name = row["name"].toText();
    child<Label>(panel, "Text_name")
        .setText(achievements.isList() ? format("%s 等%d项", name, achievements.size()) : name);
    childNode(panel, "parts").setOpacity(0);
    showAchievement(row);
}

// Announces the achievement with a light effect. The achievement's picture and text appear when the effect's animation
// sends the event "chuxian_1".
void ach_get_ach_layer::showAchievement(const Value& row)
{
    constexpr double fadeSeconds = 0.3;
    constexpr int greatRarity = 4;
    Node& panel = getChildByName("Panel_main");
    SP& light = childNode(panel, "effect").add(SP::create("ui_0015"));
    const auto unfold = [&panel] {
        childNode(panel, "parts").run(fadeIn(fadeSeconds));
        rotateLight(childNode(panel, "Image_guang"));
    };
    light.registerSpineEventHandler([unfold](const Skeleton::EventInfo& event) {
        if (event.name == "chuxian_1")
            unfold();
    }, SP::Event::Custom);
    light.onComplete([this] {
        if (const auto ended = std::exchange(openEndFun_, nullptr))
            ended();
    });
    light.setAnimation(0, row["rarity"].integer() == greatRarity ? "1_1" : "1_2");
}

void ach_get_ach_layer::closeEarly()
{
    if (!parent())
        return;
    stopActions();
    // Makes the main city announce the next achievement that the player has reached. But after the achievement for
    // finishing the introduction, no other one follows at once.
    if (chengjiuId_.id() != NEWBIE_END_CHENGJIU)
        gTime.registerEvent("UpdateChengJiu", "mainScene");
    remove();
}

// --- showing the reward that has been taken ---

ach_get_reward_layer::ach_get_reward_layer(Node* scene, const Value& achievementId)
    : baseUI("ui_achievement/l_ach_get_reward_layer", scene)
{
    const Value row = cfg("achievement", achievementId);
    Node& panel = getChildByName("panel_main");
    rotateLight(childNode(panel, "Image_guang"));
    binding<rewardListNode>(childNode(panel, "reward_effect"))
        .setInfo(Value::list({Value::list({row["reward_id"], row["reward_num"]})}));
    closedBy(panel, {"Panel_mask", "Button_sure"});
}

void ach_get_reward_layer::open(const Value& achievementId)
{
    Node* const scene = gFun.scene->getCurScene();
    ach_get_reward_layer& popup = scene->add(make<ach_get_reward_layer>(scene, achievementId),
        LOCAL_ZORDER_SCENE_UI_TOP);
    popup.showScaleEffect(&popup.getChildByName("panel_main"));
}
