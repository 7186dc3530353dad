/*
 * Fills the panel that follows a boss fight. The constructor ranks the fighters by the damage they
 * did in the current battle scene and prepares the reward icons; setProps then puts the rewards
 * into them. The two share the label "none": the constructor chooses its text and setProps decides
 * whether it is visible. The back button pops the whole scene, not just this panel.
 */
#include "scene/battle/worldbossbattle/damageview.h"

#include "scene/battle/battlebase.h"
#include "scene/battle/damageranking.h"
#include "scene/common/items/prop_icon_x.h"
#include "scene/scenefun.h"

#include "engine/scroll.h"

namespace {

constexpr int icons = 5;

} // namespace

DamageView::DamageView() : baseUI("ui_STDBattle/l_damageView", sceneFun.getCurScene())
{
    Node& panel = getChildByName("bg");
    child<Widget>(panel, "back").onTap([this] { pressPageButton(); });
    const auto ranking = battleScene() ? damageRanking(*battleScene()) : std::vector<RankedFighter>();
    const double damage = totalDamage(ranking);
    fillRanking(child<ListView>(panel, "listview"), ranking);
    Node& right = child(panel, "right");
    for (int place = 1; place <= icons; ++place)
        binding<Prop_icon_x>(child(right, format("o%d", place))).setShowPropInfoBox(true);
    child<Label>(right, "num").setText(Value(damage).toText());
    if (damage <= 0) // otherwise, the text promises a letter with rewards for this fight
        child<Label>(right, "none").setText("这一战没打到首领，不计奖励");
    showScaleEffect(&panel);
}

void DamageView::pressPageButton() { sceneFun.popScene(); }

void DamageView::setProps(const Value& props)
{
    // Keeps the items in the order of their first appearance. {7, 2}, {9, 1}, {7, 3} becomes 7
    // with 5 and 9 with 1. Once five items are listed, a sixth one is dropped, but further counts
    // of the five are still added.
    std::vector<std::pair<Value, double>> sums;
    for (const Value& reward : props.items()) {
        const auto entry = std::ranges::find(sums, reward["id"].id(), [](const auto& sum) { return sum.first.id(); });
        if (entry != sums.end())
            entry->second += reward["count"].number();
        else if (sums.size() < icons)
            sums.emplace_back(reward["id"], reward["count"].number());
    }
    Node& right = child(getChildByName("bg"), "right");
    child(right, "none").setVisible(sums.empty());
    for (std::size_t place = 0; place < sums.size(); ++place) {
        Node& icon = child(right, format("o%d", static_cast<int>(place) + 1));
        icon.setVisible(true);
        // The constructor has bound a Prop_icon_x to each of these nodes, so the lookup finds one
        // for each place up to `icons`.
        icon.findAttachment<Prop_icon_x>()->setIcon(sums[place].first, sums[place].second);
    }
}
