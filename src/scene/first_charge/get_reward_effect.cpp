/*
 * Decides on the first entry how to present the rewards. If the first hero item names a hero,
 * showHero() fills the large card and the row below it; otherwise the rewards go to the usual box
 * and this page removes itself. The card's effect calls back when it is ready, which brings up the
 * sure button. Taps on the mask or that button end a running effect first, and close the page only
 * when there was none to end.
 */
#include "scene/first_charge/get_reward_effect.h"

#include "common/screens.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "scene/common/items/new_get_reward_box.h"
#include "scene/common/items/rewardlistnode.h"
#include "scene/tujian/tujian_role_card.h"
#include "timeupdate/timeupdate.h"
#include "tools/records.h"
#include "tools/soundtools.h"

#include "engine/tapguard.h"

const screens::Registered<getRewardEffect> registered("get_reward_effect");

namespace {

constexpr int cardType = 16; // the type of items that give a hero

bool isCard(const Value& pair)
{
    const Value row = cfg("object", pair[0]);
    if (!row.isRecord())
        logWarning("不存在的奖励:id=%s", pair[0].toText());
    return row["type"].integer() == cardType;
}

} // namespace

getRewardEffect::getRewardEffect(Node* scene, const Value& with)
    : baseUI("ui_firstcharge/l_get_reward_effect", scene), pairs_(with["list"]), heroesBefore_(with["RoleNum"])
{
    hero_ = &binding<Tujian_role_card>(part("hero_item"));
    getChildByName<Widget>("Panel_mask").onTap([this] { onClickCloseButton(); });
    child<Widget>(getChildByName("Panel_main"), "Button_Sure").onTap([this] { onClickCloseButton(); });
}

void getRewardEffect::onEnter()
{
    // The page can be entered more than once, but the rewards must be presented only the first
    // time.
    if (std::exchange(entered_, true))
        return;
    gTime.registerEvent("goldChange", "mainScene");
    for (const Value& pair : pairs_.items())
        if (isCard(pair)) {
            if (cfg("object", pair[0])["role_id"].id())
                return showHero(pair[0]);
            // Only the first hero item decides. If it has no role_id, the usual box shows
            // everything.
            break;
        }
    // The usual box takes records with id and count, not the pairs that this page was given.
    const Value rewards = Value::list();
    for (const Value& pair : pairs_.items())
        rewards.push(Value::record({{"id", pair[0]}, {"count", pair[1]}}));
    NewGetPropsUI::open(rewards);
    remove();
}

void getRewardEffect::showHero(const Value& card)
{
    constexpr double waitSeconds = 0.15, riseSeconds = 0.2, riseDistance = 40, heroScale = 1.3;
    setVisible(true);
    const Value rest = Value::list();
    for (const Value& pair : pairs_.items())
        if (!isCard(pair))
            rest.push(pair);
    // An unchanged number of heroes means that the hero was a duplicate: 12 before and 12 now is
    // owned, 12 before and 13 now is new.
    const bool isOwned = heroesBefore_.isNumber()
        && heroesBefore_.number() == static_cast<double>(sMercenaryData.getItemsNum());
    // If the player already has this hero, they get shards of the hero instead, and also dust (a currency).
    if (const Value dust = cfg("object", card)["quantity"]; isOwned && dust.number() > 0)
        rest.push(Value::list({OBJID::FENCHEN, dust}));
    binding<rewardListNode>(part("prop_list")).setInfo(rest);

    hero_->initRoleItemUI(GET_CALL_ROLE_DATA(cfg("object", card)["role_id"]));
    hero_->setCallType(2);
    hero_->node().run(sequence({delay(waitSeconds),
        together({moveBy(riseSeconds, {0, riseDistance}), scaleTo(riseSeconds, heroScale)})}));
    const auto ready = [this] { part("Button_Sure").setVisible(true); };
    if (isOwned)
        hero_->fenjie(cfg("propsSet", cfg("object", card)["fenjieid"])["props"][0], ready);
    else
        hero_->zhaohuanEffect(ready);
}

void getRewardEffect::onClickCloseButton()
{
    BUTTON_SOUND();
    if (hero_->finishEffect())
        tapGuard().ignoreQuickTaps(); // otherwise, quick taps would also close the page
    else
        close();
}
