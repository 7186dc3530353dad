/*
 * Lists the enchanted gear of the bag in a grid, shows the details and price of the chosen piece,
 * and asks the server to dismantle it. The grid holds the selection: showGear() and
 * requestDismantling() both read it there, so the tab keeps no copy. refresh() fills the grid and
 * then the details. After a successful reply, an effect plays on the icon if it is in view, then
 * the reward box opens if there are items, and the tab is refreshed.
 */
#include "scene/rolegrow/rebrith/enchantrelive.h"

#include "common/screens.h"
#include "common/spine.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "rules/gameconfigdata.h"
#include "scene/common/items/itemgrid.h"
#include "scene/common/items/itemlook.h"
#include "scene/common/items/new_get_reward_box.h"
#include "scene/rolegrow/enchantrules.h"
#include "scene/rolegrow/rebrith/rebirth_data_process.h"
#include "scene/scenefun.h"
#include "tools/scenetools.h"
#include "tools/soundtools.h"

namespace {

// The attribute labels are numbered from 2 to 5, so at most four attributes are shown and further
// ones are left out.
constexpr int firstLine = 2, lastLine = 5;

// Returns {name, value} for each attribute, in the order in which the game lists attributes.
std::vector<std::pair<std::string, std::string>> attributesOf(const Value& row)
{
    std::vector<std::pair<std::string, std::string>> lines;
    const Value set = cfg("attribultSet", row["addAttri"]);
    for (const int id : gCon.AttriIdArraySort())
        if (const double value = set[format("attribute%d", id)].number(); value != 0)
            lines.emplace_back(format("%s:", gCon.AttriIdForName(id)), getAttrValueStringById(id, value));
    return lines;
}

} // namespace

// The base class has loaded the layout before grid_ is initialised, so part() can already find the
// list here.
enchantRelive::enchantRelive()
    : RebirthTab("ui_rolegrow/ui_rebrith/l_enchant_relive"),
      grid_(&binding<itemGrid>(childNode(part("bg"), "listview")))
{
    grid_->setMask(childNode(part("bg"), "up"), childNode(part("bg"), "down"));
    grid_->onChoose([this](const Value&) { showGear(); });
    child<Widget>(part("bg"), "relive").onTap([this] {
        BUTTON_SOUND();
        requestDismantling();
    });
}

void enchantRelive::refresh()
{
    // The grid must be filled first, because the visibility below and showGear() depend on what it
    // holds.
    grid_->show(rebirth::gearInBag());
    part("bg").setVisible(!grid_->empty());
    part("no").setVisible(grid_->empty());
    showGear();
}

void enchantRelive::showGear()
{
    Node &bg = part("bg"), &sheet = childNode(bg, "txtbg");
    const Value item = grid_->chosen()["id"];
    sheet.setVisible(!item.missing());
    childNode(bg, "no").setVisible(item.missing());
    childNode(bg, "costbg").setVisible(!item.missing());
    baseUI::setButtonEnable(child<Widget>(bg, "relive"), !item.missing());
    if (item.missing())
        return;
    const Value row = cfg("object", item);
    const Colour colour = gCon.Role_qualityColor(row["quality"].integer(1));
    itemlook::showName(child<Label>(sheet, "name"), row);
    child<Label>(sheet, "level").setText("附魔等级 " + row["Enchantlevel"].toText());
    const auto lines = attributesOf(row);
    for (int line = firstLine; line <= lastLine; ++line) {
        // Label 2 shows index 0. With two attributes, labels 4 and 5 get an empty text, which also
        // clears what the piece selected before had there.
        const auto at = static_cast<std::size_t>(line - firstLine);
        child<Label>(sheet, format("name%d", line)).setText(at < lines.size() ? lines[at].first : "");
        child<Label>(sheet, format("value%d", line)).setText(at < lines.size() ? "+" + lines[at].second : "");
    }
    const enchanting::SuitProgress suit = enchanting::suitOf(item, gROLEDATA["RoleData"]["FuMo"]);
    Label& tao = child<Label>(sheet, "tao");
    tao.setVisible(suit.pieceCount > 0);
    tao.setText(suit.text());
    tao.setColour(colour);
    Label& cost = child<Label>(childNode(bg, "costbg"), "cost");
    cost.setText(format("%d", static_cast<std::int64_t>(rebirth::dismantlePrice(item))));
    cost.setColour(gPLAYER.getGold() >= rebirth::dismantlePrice(item) ? Colour(255, 255, 0) : Colour(255, 82, 82));
}

void enchantRelive::requestDismantling()
{
    const Value item = grid_->chosen()["id"];
    if (item.missing())
        return;
    // The button stays enabled when gold is short, since showGear() only changes the colour of the
    // price, so the tap ends here before a request is sent.
    if (gPLAYER.getGold() < rebirth::dismantlePrice(item))
        return SHOW_GOLDEN_NOT_ENOUGH();
    gNet.request(*this, Value::record({{"cmd", CLI_FUMO_CHONGSHENG}, {"itemid", item}}),
        [this](const Value& reply) { reliveBack(reply); });
}

void enchantRelive::reliveBack(const Value& reply)
{
    if (!isSuccess(reply))
        return sceneFun.toast(format("重生失败. result =%s", reply["result"].toText()));
    const Value props = reply["props"];
    Node* icon = grid_->iconOf(grid_->chosen());
    // The items are captured by value, because this may run from the timer below, after the method
    // has returned.
    const auto finish = [this, props] {
        if (!props.empty())
            NewGetPropsUI::open(props);
        grid_->jumpToTop();
        refresh();
    };
    if (props.empty() || !icon) // the selected gear has no icon if it is scrolled out of view
        return finish();
    // The timer below lifts this block again. The refresh waits for it too, so that the effect can
    // be seen on the icon before the list is rebuilt.
    sceneFun.blockMessage(true);
    SP::playOnce(*icon, "ui_0182", "1_6", {icon->width() / 2, icon->height() / 2}, 10);
    constexpr double burning = 0.8;
    after(burning, [finish] {
        sceneFun.blockMessage(false);
        finish();
    });
}

// The box is registered under this name, which differs from the name of its type.
const screens::Registered<enchantReliveBox> registered("enchantEquip");

enchantReliveBox::enchantReliveBox(Node* scene) : baseUI("ui_rolegrow/ui_rebrith/l_enchant_relive_box", scene)
{
    Widget& bg = getChildByName<Widget>("bg");
    childNode(bg, "content").create<enchantRelive>();
    closedBy(bg, {"PanelMask", "Button_close"});
    showScaleEffect(&bg);
}
