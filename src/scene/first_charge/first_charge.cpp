#include "common/gotosw.h"
#include "common/screens.h"
#include "common/spine.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "scene/base/baseui.h"
#include "scene/base/press.h"
#include "scene/common/items/prop_icon_x.h"
#include "scene/maincity/mainleftui.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"
#include "tools/soundtools.h"

#include <array>

// Box with a gift for each of the player's first three payments. The chest in the middle is the next gift.
class FirstCharge : public baseUI, public PaymentPanel {
public:
    explicit FirstCharge(Node* scene);
    void onEnter() override;
    void redraw() override;
    void close() override;

private:
    static constexpr int tiers = 3, maxItems = 4;
    enum State { Unpaid, Waiting, Taken };
    static State state(int tier) { return static_cast<State>(gROLEDATA["DataBuff"]["ShouChong"][tier - 1].integer()); }
    void setUIById();
    void setPack();
    void claim();
    Node& part(std::string_view name) const { return child(getChildByName("Panel_main"), name); }
    Node& pack(std::string_view name) const { return child(part("Panel_pack"), name); }

    int tier_ = 0; // the gift that is shown (1 to 3)
    std::array<Vec2, tiers> places_;
};

const screens::Registered<FirstCharge> registered("FirstCharge");

FirstCharge::FirstCharge(Node* scene) : baseUI("ui_firstcharge/l_first_charge_ui", scene)
{
    for (int at = 1; at <= tiers; ++at)
        places_[static_cast<std::size_t>(at) - 1] = pack(format("Image_pack_%d", at)).position();
    const auto onTap = [this](const char* button, std::function<void()> act) {
        onTapWithSound(part(button), std::move(act));
    };
    onTap("Button_charge", [this] { setVisible(!pushMall(MALL_PAGE_TYPE::CHARGE)); });
    onTap("Button_get", [this] { claim(); });
    closedBy(*rootLayout(), {"Panel_mask"});
    setUIById();
    showScaleEffect(&getChildByName("Panel_main"));
}

// Asks the server which gifts the player can claim. This also happens when the player comes back from the mall, because
// a payment there may have unlocked another gift.
void FirstCharge::onEnter()
{
    gNet.SendPack(Value::record({{"cmd", CLI_GET_FIRST_CHARGE_STATE}}), GameConnection::withoutLock);
}

void FirstCharge::redraw()
{
    setVisible(state(tiers) != Taken);
    setUIById();
}

void FirstCharge::close()
{
    gTime.registerEvent("updateAllButton", "mainScene");
    baseUI::close();
}

void FirstCharge::setUIById()
{
    int tier = 1;
    while (tier < tiers && state(tier) == Taken)
        ++tier;
    part("Button_charge").setVisible(state(tier) == Unpaid);
    part("Button_get").setVisible(state(tier) == Waiting);
    if (std::exchange(tier_, tier) == tier)
        return;
    const Value row = cfg("firstCharge", tier);
    for (int at = 1; at <= maxItems; ++at) {
        Node& place = child(part("Panel_prop"), format("Node_%d", at));
        place.removeChildren();
        place.add(SP::create("ui_0158"), -10).setAnimation(0, "1_2", true);
        Prop_icon_x& icon = createWidget<Prop_icon_x>(place);
        icon.setIcon(row[format("prop_id%d", at)], row[format("prop_num%d", at)]);
        icon.setShowPropInfoBox(true);
    }
    setPack();
}

// Puts the chest of the next gift in the middle and the one after it at the left. Chests whose gifts have been taken
// are shown open.
void FirstCharge::setPack()
{
    constexpr double sideScale = 0.8;
    for (int at = 1; at <= tiers; ++at) {
        const auto place = static_cast<std::size_t>((at - tier_ + tiers) % tiers);
        Node& chest = pack(format("Image_pack_%d", at));
        chest.setPosition(places_[place]);
        chest.setScale(place == 0 ? 1 : sideScale);
        chest.setZ(place == 0 ? 1 : 0);
        if (at < tier_)
            dynamic_cast<Sprite&>(chest).setPicture(format("images/ui/first_charge/charge%dg.png", at));
    }
    for (const auto& [chain, until] :
        {std::pair{"Image_chain2", 2}, {"Image_chain22", 2}, {"Image_chain3", 1}, {"Image_chain33", 1}})
        pack(chain).setVisible(tier_ <= until);
}

void FirstCharge::claim()
{
    setButtonEnable(dynamic_cast<Widget&>(part("Button_get")), false);
    const int tier = tier_;
    const std::size_t heroes = sMercenaryData.getItemsNum();
    gNet.request(*this, Value::record({{"cmd", CLI_GET_FIRST_CHARGE_REWARD}, {"id", tier}}),
        [this, tier, heroes](const Value& reply) {
            if (!isSuccess(reply)) // the button stays disabled until the box is opened again
                return sceneFun.toast("领取失败");
            const Value row = cfg("firstCharge", tier), pairs = Value::list();
            for (int at = 1; at <= maxItems; ++at)
                pairs.push(Value::list({row[format("prop_id%d", at)], row[format("prop_num%d", at)]}));
            close();
            screens::show("get_reward_effect", Value::record({{"list", pairs}, {"RoleNum", heroes}}));
        });
}
