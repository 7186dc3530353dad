#include "common/screens.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "net/gnet.h"
#include "rules/cells.h"
#include "rules/commands.h"
#include "scene/common/heroes/roleheadicon.h"
#include "scene/common/items/prop_icon_x.h"
#include "scene/common/keepuptodate.h"
#include "scene/maincity/mainbottomui.h"
#include "scene/maincity/mainscene.h"
#include "scene/scenefun.h"
#include "scene/tujian/cardpopup.h"
#include "timeupdate/timeupdate.h"
#include "tools/formulatools.h"
#include "tools/soundtools.h"

#include "engine/label.h"

// Box with a gift for each of the first seven days on which the player signs in. The days are shown as the windows of a
// house.
class sevenDayUI : public baseUI {
public:
    explicit sevenDayUI(Node* scene);
    void onEnter() override;

private:
    static constexpr int days = 7;
    static int takenGifts() { return static_cast<int>(gROLEDATA["DataBuff"]["QiDay"]["awardIndex"].integer()); }
    Node& part(std::string_view name) const { return child(getChildByName("PanelBase"), name); }
    Node& day(int number) const { return part(format("day_%d", number)); }
    void addDay(int number);
    void showDays();
    void lightWindows();
    void claim();
    void getRewarCallBack(const Value& reply, bool isNew);
};

const screens::Registered<sevenDayUI> registered("sevenDayUI");

namespace {

Value heroOf(const Value& gift) { return cfg("object", gift["awardId"])["role_id"]; }

} // namespace

sevenDayUI::sevenDayUI(Node* scene) : baseUI("ui_sevenday/l_7day_ui", scene)
{
    closedBy(*rootLayout(), {"PanelMask"});
    closedBy(getChildByName("PanelBase"), {"Button_close"});
    dynamic_cast<Widget&>(part("get")).onTap([this] {
        IMPORTANT_BUTTON_SOUND();
        claim();
    });
    for (int number = 1; number <= days; ++number)
        addDay(number);
    const Value last = heroOf(cfg("dayActive", days));
    dynamic_cast<Sprite&>(part("hero")).setPicture(format("images/stand/%s-cheer.png", last.toText()));
    dynamic_cast<Widget&>(part("hero")).onTap([this, last] {
        BUTTON_SOUND();
        showRoleCard(last, &part("hero"));
    });
    keepUpToDate(*this, [this] { showDays(); });
    onClosed([] {
        gTime.registerEvent("updateAllButton", "mainScene");
        gFun.taskPanel->guideTaskPlot();
    });
}

void sevenDayUI::onEnter()
{
    baseUI::onEnter();
    sceneFun.current()->delayAchievements(*this);
    showScaleEffect(&getChildByName("PanelBase"));
    lightWindows();
}

void sevenDayUI::addDay(int number)
{
    const Value gift = cfg("dayActive", number);
    Prop_icon_x& icon = binding<Prop_icon_x>(childNode(day(number), "item"));
    icon.setIcon(gift["awardId"], gift["num"]);
    icon.setShowPropInfoBox(true);
}

// Each day is a window in the picture of a house. Lights the windows of the days whose gifts are taken, highlights
// today's window if its gift can be taken, and marks tomorrow's gift.
void sevenDayUI::showDays()
{
    const bool canClaim = isCanGetSevenDayReward();
    const int tomorrow = takenGifts() + (canClaim ? 2 : 1);
    for (int number = 1; number <= days; ++number) {
        const bool taken = number <= takenGifts();
        child<Label>(day(number), "name")
            .setText(number == tomorrow ? "明日奖励" : cfg("dayActive", number)["name"].toText());
        childNode(day(number), "got").setVisible(taken);
        childNode(day(number), "item").findAttachment<Prop_icon_x>()->setDark(taken);
        if (number < days) {
            const bool isClaimable = canClaim && number == takenGifts() + 1;
            const char* look = taken ? "on" : isClaimable ? "now" : "off";
            child<Sprite>(day(number), "window").setPicture(format("images/gift/window-%s.png", look));
        }
    }
    part("get").setVisible(canClaim);
    if (canClaim)
        dynamic_cast<Button&>(part("get")).setCaption("领取" + cfg("dayActive", takenGifts() + 1)["name"].toText());
    part("wait").setVisible(!canClaim);
    if (takenGifts() >= days)
        child<Label>(part("wait"), "text").setText("礼物都领过了");
}

// Fades in the windows one after the other, as if somebody walked through the house with a lamp.
void sevenDayUI::lightWindows()
{
    constexpr double firstDelay = 0.2, secondsBetween = 0.06, fadeSeconds = 0.15;
    for (int number = 1; number < days; ++number) {
        Node& window = childNode(day(number), "window");
        window.setOpacity(0);
        window.run(sequence({delay(firstDelay + secondsBetween * number), fadeIn(fadeSeconds)}));
    }
}

void sevenDayUI::claim()
{
    const Value hero = heroOf(cfg("dayActive", takenGifts() + 1));
    const bool isNew = hero.id() != 0
        && !anyOf(sMercenaryData.value(), [&](const Value& owned) { return owned["id"].id() == hero.id(); });
    gNet.request(*this, Value::record({{"cmd", CLI_GET_SAVENDAY_AWARD}}), [this, isNew](const Value& reply) {
        if (isSuccess(reply))
            return getRewarCallBack(reply, isNew);
        sceneFun.toast("领取失败！");
        close();
    });
}

// Shows the gift that the player has just taken. A new hero is presented on a card, any other item in the box for
// received items.
void sevenDayUI::getRewarCallBack(const Value& reply, bool isNew)
{
    constexpr double leapSeconds = 0.15;
    const int number = static_cast<int>(reply["awardIndex"].integer());
    const Value gift = cfg("dayActive", number);
    showDays();
    Node& item = childNode(day(number), "item");
    if (const auto city = dynamic_cast<mainScene*>(owner()); city && isNew) {
        screens::show("tujianZhaohuanUI",
            Value::record({{"card", heroOf(gift)}, {"from", screenCentreOf(item)},
                {"to", screenCentreOf(city->bottomNode->button(mainBottomUI::Handbook))}}));
        return;
    }
    const double size = item.scale();
    item.run(sequence({scaleTo(leapSeconds, size * 1.5).ease(sineOut), scaleTo(leapSeconds, size).ease(sineIn)}));
    // Blocks touches until the gift is shown, so that the player does not close this panel before.
    Panel& cover = add(make<Panel>(canvasSize), LOCAL_ZORDER_SCENE_UI_TOP);
    cover.setTouchable(true);
    cover.after(2 * leapSeconds,
        [&cover, with = Value::record({{"list", Value::list({Value::list({gift["awardId"], gift["num"]})})},
                     {"RoleNum", sMercenaryData.getItemsNum()}})] {
            cover.remove();
            screens::show("get_reward_effect", with);
        });
}
