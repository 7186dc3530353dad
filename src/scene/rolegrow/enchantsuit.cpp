/*
 * Builds a scrolling list of suit packages once, in the constructor, from what suitPackages()
 * reports about the role. rowOf() makes the row of a package and hands its lines to fill(), which
 * draws one suit: its pieces, up to two bonuses and whether it is complete. Nothing here refreshes
 * the list, so changed gear shows when the box is made again.
 */
#include "scene/rolegrow/enchantsuit.h"

#include "data/datadefine.h"
#include "rules/gameconfigdata.h"
#include "scene/common/items/prop_icon_x.h"
#include "scene/rolegrow/equipinfo.h"

#include "base/number.h"
#include "engine/scroll.h"

using namespace enchanting;

namespace {

// Limits both the suits in a row and the pieces in a suit, so the layout needs line1 to line5,
// each with obj1 to obj5.
constexpr int maxPieces = 5;
constexpr double rowTop = 58.52, lineHeight = 103.03;
constexpr Colour activeColour{0, 255, 0};

std::string bonusLine(const Value& bonus)
{
    // An amount below 1 is a fraction and becomes a percentage with at most six decimals: 0.125
    // gives "12.5%", while 1 stays "1".
    const double amount = bonus[1].number();
    return format("%s+%s", gCon.AttriIdForName(bonus[0].integer()),
        amount < 1 ? numberText(std::round(amount * 1e8) / 1e6) + "%" : numberText(amount));
}

} // namespace

enchantSuit::enchantSuit(Node* scene, const GrowRole& role) : baseUI("ui_rolegrow/l_enchant_suit", scene)
{
    Widget& bg = getChildByName<Widget>("bg");
    ListView& list = child<ListView>(bg, "listview");
    for (const SuitPackage& package : suitPackages(role))
        list.add(rowOf(package));
    closedBy(bg, {"PanelMask", "Button_close"});
    showScaleEffect(&bg);
}

Ref<Widget> enchantSuit::rowOf(const SuitPackage& package)
{
    const Ref<Widget> row = widgetLayout("ui_rolegrow/n_enchant_suit_row");
    // The size must be set before relayout(), which arranges the children for it. Two suits give
    // 58.52 + 2 * 103.03 = 264.58.
    row->setSize(row->width(), rowTop + lineHeight * static_cast<double>(package.entries.size()));
    row->relayout();
    child<Label>(*row, "name").setText(package.name);
    child<Label>(*row, "name").setColour(qualityColour(1));
    for (int at = 1; at <= maxPieces; ++at) {
        Node& line = childNode(*row, format("line%d", at));
        if (static_cast<std::size_t>(at) <= package.entries.size())
            fill(line, package.entries[static_cast<std::size_t>(at) - 1]);
        else
            line.remove();
    }
    return row;
}

void enchantSuit::fill(Node& line, const SuitEntry& entry)
{
    for (int at = 1; at <= maxPieces; ++at) {
        Node& place = childNode(line, format("obj%d", at));
        if (static_cast<std::size_t>(at) > entry.pieces.size()) {
            place.remove();
            continue;
        }
        const auto& [kind, worn] = entry.pieces[static_cast<std::size_t>(at) - 1];
        Prop_icon_x& icon = binding<Prop_icon_x>(place);
        icon.setIcon(basePieceId(kind), 1);
        icon.setGray(!worn);
        icon.setSwallowEnabled(false);
        icon.onTap([](const Value& id) {
            rolegrow::equipInfoUI::open({.id = id, .kind = rolegrow::equipInfoUI::Enchanted});
        });
    }
    for (int at = 1; at <= 2; ++at) {
        Label& text = child<Label>(line, format("attr%d", at));
        const Value bonus = entry.bonuses[at - 1];
        text.setVisible(!bonus.missing());
        text.setColour(entry.complete ? activeColour : Colour());
        if (!bonus.missing())
            text.setText(bonusLine(bonus));
    }
    // With fewer than two bonuses attr2 is hidden, so attr1 moves to 8 above its height.
    if (entry.bonuses.size() < 2)
        childNode(line, "attr1").setY(childNode(line, "attr2").y() + 8);
    childNode(line, "active").setVisible(entry.complete);
    childNode(line, "desc").setVisible(!entry.complete);
    child<Label>(line, "desc").setText(format("集齐%d件激活", entry.pieces.size()));
}
