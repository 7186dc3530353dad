/*
 * Shows the role's currencies in a bar and lets rewards fly to it. updateInfo() calls the updater
 * of each currency; those for diamonds, gold and dust subtract what hideUnopened() has announced.
 * An updater that is given an amount shows it unchanged instead of reading the role's data. While
 * isFrozen_ is set, updateInfo() leaves diamonds and gold alone, and fly() updates the one
 * concerned when its reward arrives.
 */
#include "scene/common/shops/goldandtoken.h"

#include "common/gotosw.h"
#include "common/spine.h"
#include "common/userdata.h"
#include "data/datadefine.h"
#include "scene/common/helptips.h"
#include "scene/common/keepuptodate.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"
#include "tools/soundtools.h"

#include "base/number.h"

namespace {

// Every panel that showExtraCurrency() may show must be listed here, or it would be neither shown
// nor hidden.
constexpr const char* extraCurrencyPanels[] = {
    "Panel_FenChen", "Panel_JingHua", "Panel_xinde", "Panel_kaogu", "Panel_evolve_stone"};

} // namespace

Node& goldAndToken::panel(std::string_view name) const { return child(getChildByName("PanelBase"), name); }

void goldAndToken::onAttach()
{
    // The handlers are plain function pointers, so the lambdas below cannot capture anything. A
    // panel that is not a Widget makes the cast throw.
    const auto onTap = [this](const char* name, void (*function)()) { dynamic_cast<Widget&>(panel(name)).onTap(function); };
    onTap("Panel_Gold", [] {
        // Opens the screen that exchanges diamonds for gold, unless it is already open.
        if (sceneFun.getCurScene()->name() != "dianjinScene")
            gotoDianjinshou();
    });
    onTap("Panel_Token", [] {
        constexpr int minLevel = 5;
        if (gPLAYER.getRoleLevel() < minLevel)
            return sceneFun.toast(format("%d级开启", minLevel));
        BUTTON_SOUND();
        pushMall(MALL_PAGE_TYPE::CHARGE);
    });
    onTap("Panel_FenChen", [] {
        BUTTON_SOUND();
        openFenchenTips();
    });
    onTap("Panel_JingHua", [] {
        BUTTON_SOUND();
        openJinghuaTips();
    });
    keepUpToDate(node(), [this] { updateInfo(); });
}

void goldAndToken::showExtraCurrency(std::string_view name)
{
    for (const char* panelName : extraCurrencyPanels)
        panel(panelName).setVisible(name == panelName);
}

void goldAndToken::show(std::string_view panelName, std::string_view text, double amount)
{
    child<Label>(panel(panelName), text).setText(numberText(amount));
}

void goldAndToken::updateToken(Amount amount)
{
    show("Panel_Token", "Text_Token", amount.value_or(visibleAmount(OBJID::KEJIN, gPLAYER.getKeJin())));
}
void goldAndToken::updateGold(Amount amount)
{
    show("Panel_Gold", "Text_Gold", amount.value_or(visibleAmount(OBJID::GOLD, gPLAYER.getGold())));
}
void goldAndToken::updateDust(Amount amount)
{
    // Both currencies use the same panel and label. Unopened rewards are subtracted only from
    // dust.
    const double owned = showsLongBi_ ? gPLAYER.getLongBi() : visibleAmount(OBJID::FENCHEN, gPLAYER.getArcaneStive());
    show("Panel_FenChen", "Text_FenChen", amount.value_or(owned));
}
void goldAndToken::updateJingHua(Amount amount)
{
    show("Panel_JingHua", "Text_JingHua", amount.value_or(gPLAYER.getJingHua()));
}
void goldAndToken::updateXinDe() { show("Panel_xinde", "txt", gROLEDATA["DataBuff"]["DaZao"]["XinDe"].number()); }
void goldAndToken::updateSuipian(Amount amount) { show("Panel_kaogu", "txt", amount.value_or(gPLAYER.getSuiPian())); }
void goldAndToken::updateStone(Amount amount)
{
    show("Panel_evolve_stone", "txt", amount.value_or(gPLAYER.getEvolveStoneCount()));
}

void goldAndToken::hideUnopened(std::map<std::int64_t, double> amounts)
{
    // Replaces the earlier amounts instead of adding to them, so an empty map shows the full
    // amounts again.
    unopened_ = std::move(amounts);
    updateInfo();
}

double goldAndToken::visibleAmount(std::int64_t item, double owned) const
{
    const auto hidden = unopened_.find(item);
    // The role's data already includes the unopened rewards: with 500 gold of which 120 are still
    // in chests, the bar shows 380. The result never drops below 0.
    return hidden == unopened_.end() ? owned : std::max(0.0, owned - hidden->second);
}

void goldAndToken::updateInfo()
{
    if (!isFrozen_) {
        updateToken();
        updateGold();
    }
    updateDust();
    updateJingHua();
    updateXinDe();
    updateSuipian();
    updateStone();
}

void goldAndToken::fly(Node& layer, const Ref<Node>& reward, bool token)
{
    Node& icon = symbol(token);
    reward->moveInto(layer, true);
    // The symbol's position is relative to its parent, so it is converted to the screen first and
    // then to the layer in which the reward moves.
    const Vec2 target = layer.fromScreen(icon.parent()->toScreen(icon.position()));
    // The action belongs to the reward. A Ref to the reward in its own action would keep it alive
    // in a circle, hence the plain pointer.
    reward->run(sequence({moveTo(0.5, target).ease(powerOut(0.5)),
        [self = Weak<goldAndToken>(this), reward = reward.get(), token, &icon] {
            // The reward goes even if the bar no longer exists. `icon` is a part of the bar and
            // may be used only after the check of `self`.
            reward->remove();
            if (!self)
                return;
            SP::playOnce(icon, "ui_0260", token ? "1_5" : "1_4",
                {icon.width() / 2 - (token ? 5 : 0), icon.height() / 2 + (token ? 7 : 3)});
            // Calls the updater directly, so the new amount appears even while the bar is frozen.
            token ? self->updateToken() : self->updateGold();
        }}));
}
