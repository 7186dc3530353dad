/*
 * Lets the player pick a piece from the bag for one slot and weigh it against the worn one. The
 * constructor fills the grid with the pieces that fit the slot's place; each choice leads through
 * choose() to showInfo(), which redraws the comparison. equip() then hands the page a full list of
 * gear with the chosen piece in this slot. The grid holds the current choice, so both methods read
 * it from there.
 */
#include "scene/rolegrow/enchantequip.h"

#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "rules/cells.h"
#include "rules/enchanting.h"
#include "rules/gameconfigdata.h"
#include "scene/common/items/itemgrid.h"
#include "scene/rolegrow/enchant.h"
#include "scene/rolegrow/enchantrules.h"
#include "scene/scenefun.h"
#include "tools/soundtools.h"

#include "base/number.h"

using namespace enchanting;

namespace {

constexpr std::size_t maxLines = 5;
constexpr Colour betterColour{0, 255, 0}, worseColour{255, 0, 0};

// Returns the name of the label that says where to find gear for this place: "type1" for jewellery, "type2" for cloaks,
// "type3" for weapons.
const char* hintFor(int place) { return place == 6 ? "type2" : place == 3 || place == 4 ? "type3" : "type1"; }

} // namespace

enchantEquip::enchantEquip(Node* scene, enchant& page, int slot)
    : baseUI("ui_rolegrow/l_enchant_equip", scene), page_(page), slot_(slot),
      grid_(binding<itemGrid>(childNode(bg(), "listview")))
{
    closedBy(bg(), {"PanelMask", "Button_close"});
    child<Widget>(bg(), "equip").onTap([this] { equip(); });
    // Stays disabled until choose() runs, since there is no piece to put on before that.
    setButtonEnable(child<Widget>(bg(), "equip"), false);
    childNode(bg(), "txtbg").setVisible(false);
    grid_.setMask(childNode(bg(), "up"), childNode(bg(), "down"));
    grid_.onChoose([this](const Value&) { choose(); });
    grid_.show(piecesFor(page.owner(), ENCHANT_POS_TYPE[slot - 1]));
    // Of these two labels just one is visible: "no" while pieces wait to be chosen, or the hint on
    // where to find gear if the bag has none for this place.
    childNode(bg(), "no").setVisible(!grid_.empty());
    childNode(bg(), hintFor(ENCHANT_POS_TYPE[slot - 1])).setVisible(grid_.empty());
    showScaleEffect(&bg());
}

void enchantEquip::choose()
{
    childNode(bg(), "no").setVisible(false);
    childNode(bg(), "txtbg").setVisible(true);
    setButtonEnable(child<Widget>(bg(), "equip"), true);
    showInfo();
}

void enchantEquip::showInfo()
{
    Node& sheet = childNode(bg(), "txtbg");
    const Value piece = grid_.chosen()["id"], row = cfg("object", piece), worn = cell(wornGear(page_.owner()), slot_);
    const Colour colour = qualityColour(row["quality"].integer());
    child<Label>(sheet, "name").setText(row["name"].view());
    child<Label>(sheet, "name").setColour(colour);
    child<Label>(sheet, "level").setText("lv." + row["Enchantlevel"].toText());

    const Value own = attributesOf(piece, gCon.AttriIdArraySort()), other = attributesOf(worn, gCon.AttriIdArraySort());
    // An attribute that a piece lacks counts as 0, so gains and losses of whole attributes show up
    // as differences too.
    const auto amount = [](const Value& pairs, int attribute) {
        for (const Value& pair : pairs.items())
            if (pair[0].integer() == attribute)
                return pair[1].number();
        return 0.0;
    };
    std::size_t line = 0;
    for (const int attribute : gCon.AttriIdArraySort()) {
        const double now = amount(own, attribute), before = amount(other, attribute), change = now - before;
        // Skips attributes that neither piece has, and those left over once all five lines are
        // used. The order of AttriIdArraySort thus decides which ones are shown.
        if ((now == 0 && before == 0) || line == maxLines)
            continue;
        ++line;
        child<Label>(sheet, format("name%d", line)).setText(format("%s:", gCon.AttriIdForName(attribute)));
        child<Label>(sheet, format("value%d", line)).setText(numberText(now));
        Label& difference = child<Label>(sheet, format("diff%d", line));
        // A negative number brings its own sign, so only the other format adds a plus: 120 against
        // 150 gives "(-30)" in red, equal amounts give "(+0)" in the default colour. Fourteen
        // digits hide rounding noise, so 0.3 - 0.1 reads 0.2.
        difference.setText(format(change < 0 ? "(%.14g)" : "(+%.14g)", change));
        difference.setColour(change > 0 ? betterColour : change < 0 ? worseColour : Colour());
    }
    for (std::size_t at = 1; at <= maxLines; ++at)
        for (const char* part : {"name%d", "value%d", "diff%d"})
            childNode(sheet, format(part, at)).setVisible(at <= line);

    // Counts the gear worn now, so the chosen piece doesn't raise the number before it is put on.
    // A piece that belongs to no suit leaves pieceCount at 0, which hides the label.
    const SuitProgress suit = suitOf(piece, wornGear(page_.owner()));
    Label& tao = child<Label>(sheet, "tao");
    tao.setVisible(suit.pieceCount > 0);
    tao.setText(suit.text());
    tao.setColour(colour);
}

void enchantEquip::equip()
{
    BUTTON_SOUND();
    if (grid_.chosen().missing())
        return sceneFun.toast("请先选择一件装备!");
    const Value pieces = wornGear(page_.owner()).clone();
    pieces.set(slot_ - 1, grid_.chosen()["id"]);
    page_.install(pieces);
}
