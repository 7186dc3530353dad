#include "common/screens.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "rules/timeutil.h"
#include "scene/base/baseui.h"
#include "scene/common/countdown.h"
#include "scene/common/heroes/roleheadicon.h"
#include "scene/common/items/prop_icon_x.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"
#include "tools/soundtools.h"

#include "engine/label.h"
#include "engine/sprite.h"

// Box with a hero and other gifts, which the player can take from the day after the server's opening.
class downgiftMain : public baseUI {
public:
    explicit downgiftMain(Node* scene);
    void onEnter() override
    {
        baseUI::onEnter();
        showScaleEffect(&getChildByName("PanelBase"));
    }

private:
    static constexpr int maxItems = 4;
    static double openingTime() { return gTime.getOpenServerTimeFromZeroClock() + TimeUtil::day; }
    Node& part(std::string_view name) const { return child(getChildByName("PanelBase"), name); }
    void show();
    void claim();
    void getDownGift(std::size_t heroesBefore);
};

const screens::Registered<downgiftMain> registered("downgiftMain");

downgiftMain::downgiftMain(Node* scene) : baseUI("ui_downgift/l_downgift_ui", scene)
{
    closedBy(*rootLayout(), {"PanelMask"});
    closedBy(getChildByName("PanelBase"), {"Button_close"});
    const Value gift = cfg("LuxuryGifts", 1), hero = cfg("object", gift["prop1"])["role_id"];
    for (int at = 1; at <= maxItems; ++at)
        showItemInCell(part(format("prop_%d", at)), gift[format("prop%d", at)], gift[format("prop_num%d", at)]);
    dynamic_cast<Sprite&>(part("hero")).setPicture(format("images/stand/%s-cheer.png", hero.toText()));
    dynamic_cast<Widget&>(part("hero")).onTap([this, hero] {
        BUTTON_SOUND();
        showRoleCard(hero, &part("hero"));
    });
    dynamic_cast<Widget&>(part("get")).onTap([this] {
        IMPORTANT_BUTTON_SOUND();
        claim();
    });
    show();
}

void downgiftMain::show()
{
    const bool open = gTime.getServerTime() >= openingTime();
    part("get").setVisible(open);
    part("wait").setVisible(!open);
    child<Label>(part("words"), "Text").setText(open ? "你回来了。我带了点东西，还有我自己。" : "明天灯再亮的时候，我在门口等你。");
    if (!open)
        countDown(child<Label>(part("wait"), "num"), openingTime(), [this] { show(); });
}

void downgiftMain::claim()
{
    gNet.request(*this, Value::record({{"cmd", CLI_GET_SECONDDAY_REWARD}}),
        [this, heroes = sMercenaryData.getItemsNum()](const Value& reply) {
            if (isSuccess(reply))
                return getDownGift(heroes);
            sceneFun.toast("领取失败，请稍后再试");
            show();
        });
}

void downgiftMain::getDownGift(std::size_t heroesBefore)
{
    const Value gift = cfg("LuxuryGifts", 1), pairs = Value::list();
    for (int at = 1; at <= maxItems; ++at)
        pairs.push(Value::list({gift[format("prop%d", at)], gift[format("prop_num%d", at)]}));
    close();
    screens::show("get_reward_effect", Value::record({{"list", pairs}, {"RoleNum", heroesBefore}}));
}
