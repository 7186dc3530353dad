/*
 * Runs the box in which one worn piece of enchanted gear can be replaced, taken off or raised a
 * level. Taps lead to requests that the page carries out; their results come back through fumoBack
 * and handleDismantled, and changed gear through handleGearChange. updateInfo fills upgrade_ from
 * the rules, the display methods draw from it, and upgrade() later acts on the same data. Two
 * flags keep the order: autoRelive ties a dismantling to the upgrade that follows it, and
 * isPlaying_ holds back redraws during the animation.
 */
#include "scene/rolegrow/enchantdo.h"

#include "common/gotosw.h"
#include "common/spine.h"
#include "common/systems.h"
#include "data/cfgloader.h"
#include "rules/cells.h"
#include "rules/gameconfigdata.h"
#include "rules/systems.h"
#include "scene/base/press.h"
#include "scene/common/items/prop_icon_x.h"
#include "scene/common/keepuptodate.h"
#include "scene/rolegrow/enchant.h"
#include "scene/rolegrow/equipinfo.h"
#include "scene/scenefun.h"
#include "tools/scenetools.h"
#include "tools/soundtools.h"

#include "base/number.h"

using namespace enchanting;

namespace {

constexpr std::size_t materials = 4, attributes = 4;
constexpr Colour enough{0, 255, 0}, tooFew{255, 0, 0};

} // namespace

enchantDo::enchantDo(Node* scene, enchant& page, int slot)
    : baseUI("ui_rolegrow/l_enchant_do", scene), page_(page), slot_(slot)
{
    // While the system is locked, the upgrade half gives way to a text with the level it needs.
    // The left half stays in use, so the piece can still be replaced or taken off.
    constexpr int system = OPEN_SYSTEM_LEVEL_TYPE::TRUE_FU_MO;
    const bool open = isCanClickSystemByType(system);
    rightPanel().setVisible(open);
    childNode(bg(), "closed").setVisible(!open);
    child<Label>(childNode(bg(), "closed"), "Text")
        .setText(format("%d级开启附魔升级", getSystemFunctionValue(system)["clickLevel"].integer()));
    closedBy(bg(), {"PanelMask", "Button_close"});
    const auto button = [](Node& parent, const char* name, std::function<void()> callback) {
        onTapWithSound(child<Widget>(parent, name), std::move(callback));
    };
    button(leftPanel(), "change", [this] { page_.choosePiece(slot_); });
    button(leftPanel(), "unload", [this] { takeOff(); });
    button(leftPanel(), "relive", [] { gotoChongsheng(); });
    button(rightPanel(), "upgrade", [this] { upgrade(); });
    // The icons get their Prop_icon_x here because updateInfo and showMaterials later look it up
    // with findAttachment.
    binding<Prop_icon_x>(childNode(leftPanel(), "icon")).setShowPropInfoBox(true);
    for (std::size_t at = 1; at <= materials; ++at)
        binding<Prop_icon_x>(childNode(rightPanel(), format("material%d", at))).onTap([](const Value& id) {
            rolegrow::equipInfoUI::open({.id = id, .kind = rolegrow::equipInfoUI::Item});
        });
    showScaleEffect(&bg());
    // Registered last, once the icons are bound, because the callback leads to updateInfo, which
    // needs them.
    keepUpToDate(*this, [this] { handleGearChange(); });
}

Value enchantDo::item() const { return cell(wornGear(page_.owner()), slot_); }

// --- display ---

void enchantDo::updateInfo()
{
    const Value row = cfg("object", item());
    // During the animation the old display stays, and the last step of fumoBack redraws it.
    // Without a row for the item there is nothing to show.
    if (isPlaying_ || !row.isRecord())
        return;
    childNode(leftPanel(), "red").setVisible(hasBetterPiece(page_.owner(), slot_));
    childNode(leftPanel(), "icon").findAttachment<Prop_icon_x>()->setIcon(item(), 1);
    child<Label>(leftPanel(), "name").setText(row["name"].view());
    child<Label>(leftPanel(), "name").setColour(qualityColour(row["quality"].integer()));
    // Must come before showLevels and showMaterials, which read the levels, materials and price
    // from upgrade_.
    upgrade_ = upgradeOf(item());
    showLevels(item());
    showMaterials();
    Label& effect = child<Label>(rightPanel(), "effect");
    effect.setVisible(cfg("EnchantMaterial", row["EnchantMaterialId"]).isRecord() && row["active_desc"].isText()
        && !row["active_desc"].view().empty());
    if (effect.visible())
        effect.setText(format(row["active_desc"].text(), row["activeshow_quantity"].integer()));
    effect.setColour(row["active_quantity"].number() != 0 ? enough : Colour());
}

void enchantDo::showLevels(const Value& worn)
{
    const bool top = upgrade_.next.missing();
    Node &panel = childNode(rightPanel(), top ? "max" : "next");
    childNode(rightPanel(), "max").setVisible(top);
    childNode(rightPanel(), "next").setVisible(!top);
    child<Label>(panel, "Text_now").setText(format("%d/%d", upgrade_.level, upgrade_.maxLevel));
    if (!top)
        child<Label>(panel, "Text_next").setText(format("%d/%d", upgrade_.level + 1, upgrade_.maxLevel));
    // Holds pairs of attribute and amount. The amounts of the next level are instead read by
    // column name: attribute 7 comes from "attribute7".
    const Value now = attributesOf(worn, gCon.AttriIdArray());
    const Value nextValues = cfg("attribultSet", cfg("object", upgrade_.next)["addAttri"]);
    if (now.size() > attributes)
        sceneFun.toast(format("属性%s条目大于4!!!", cfg("object", worn)["addAttri"].toText()));
    for (std::size_t at = 0; at < attributes; ++at) {
        // With two attributes, the labels ending in 1 and 2 are shown and those ending in 3 and 4
        // hidden. Pairs after the fourth have no labels, hence the toast above.
        const bool shown = at < now.size();
        const Value attribute = now[at][0];
        for (const char* part : {"name%d", "now%d", "arrow%d", "next%d"})
            if (Node* label = panel.find(format(part, at + 1)))
                label->setVisible(shown);
        if (!shown)
            continue;
        child<Label>(panel, format("name%d", at + 1)).setText(gCon.AttriIdForName(attribute.integer()));
        child<Label>(panel, format("now%d", at + 1)).setText(numberText(now[at][1].number()));
        if (!top)
            child<Label>(panel, format("next%d", at + 1))
                .setText(numberText(nextValues[format("attribute%d", attribute.integer())].number()));
    }
}

void enchantDo::showMaterials()
{
    // The label shows the price of the upgrade alone, but its colour depends on the total with the
    // dismantling. With a price of 500, 200 for the substitute and 600 gold in hand, it reads 500
    // in red, because 700 is needed.
    const double gold = upgrade_.gold + upgrade_.substituteGold;
    for (std::size_t at = 0; at < materials; ++at) {
        Node& icon = childNode(rightPanel(), format("material%d", at + 1));
        Node& amount = childNode(rightPanel(), format("num%d", at + 1));
        const bool shown = at < upgrade_.materials.size();
        icon.setVisible(shown);
        amount.setVisible(shown);
        if (!shown)
            continue;
        const Material& material = upgrade_.materials[at];
        icon.findAttachment<Prop_icon_x>()->setIcon(material.id, 1);
        child<Label>(rightPanel(), format("num%d", at + 1))
            .setText(format("%d/%d", static_cast<std::int64_t>(material.have),
                static_cast<std::int64_t>(material.need)));
        child<Label>(rightPanel(), format("num%d", at + 1)).setColour(material.isEnough() ? enough : tooFew);
    }
    for (const char* name : {"relive1", "relive2", "relive3", "relive4"})
        childNode(rightPanel(), name).setVisible(!upgrade_.substitute.missing());
    child<Label>(rightPanel(), "relive4").setText(format("%d", static_cast<std::int64_t>(upgrade_.substituteGold)));
    for (const char* name : {"gold", "Text_gold"})
        childNode(rightPanel(), name).setVisible(upgrade_.hasPrice);
    Label& price = child<Label>(rightPanel(), "Text_gold");
    price.setText(format("%d", static_cast<std::int64_t>(upgrade_.gold)));
    price.setColour(gold <= gPLAYER.getGold() ? Colour() : tooFew);
    setButtonEnable(child<Widget>(rightPanel(), "upgrade"), !upgrade_.next.missing() && upgrade_.canPay());
}

// --- actions ---

void enchantDo::upgrade()
{
    // Both costs are checked before the first request, so that a substitute isn't dismantled when
    // the gold for the upgrade itself would then be lacking.
    if (upgrade_.gold + upgrade_.substituteGold > gPLAYER.getGold())
        return SHOW_GOLDEN_NOT_ENOUGH();
    // With a substitute, only the dismantling is requested now. The flag makes handleDismantled
    // request the upgrade afterwards.
    autoRelive = !upgrade_.substitute.missing();
    autoRelive ? page_.dismantle(upgrade_.substitute) : page_.upgrade(slot_);
}

void enchantDo::handleDismantled(bool done)
{
    // The exchange stands left of the && so that a refusal clears the flag too. Otherwise a later
    // dismantling could set off an upgrade that nobody asked for.
    if (std::exchange(autoRelive, false) && done)
        page_.upgrade(slot_);
}

void enchantDo::takeOff()
{
    // install() takes the items of all eight slots, so the whole list is passed with one entry
    // changed. The clone leaves the role's own list as it is. Slots count from 1 and list
    // positions from 0: slot 3 is position 2.
    const Value pieces = wornGear(page_.owner()).clone();
    pieces.set(slot_ - 1, 0);
    page_.install(pieces);
}

void enchantDo::handleGearChange()
{
    // The slot is empty after the piece has been taken off, and the box has no subject any more.
    if (item().id() == 0)
        return close();
    updateInfo();
}

// Shows the result of an upgrade: the icons of the materials fly together, and the icon of the gear lights up.
void enchantDo::fumoBack(bool done)
{
    constexpr double flightSeconds = 0.6;
    if (!done)
        return updateInfo();
    // Set before the flight starts, so that a gear change arriving meanwhile can't redraw the
    // icons. The hidden button also prevents a second upgrade until `end` has run.
    isPlaying_ = true;
    Node &target = childNode(rightPanel(), "target"), &button = childNode(rightPanel(), "upgrade");
    button.setVisible(false);
    const auto end = [this, &button] {
        isPlaying_ = false;
        button.setVisible(true);
        updateInfo();
    };
    for (std::size_t at = 0; at < materials; ++at) {
        Node& icon = childNode(rightPanel(), format("material%d", at + 1));
        // showMaterials fills the icons from the first one without gaps, so the first hidden icon
        // ends the list.
        if (!icon.visible())
            break;
        // A copy flies and removes itself on arrival; the real icon keeps its place and scale for
        // the next redraw.
        Node& copy = rightPanel().add(icon.clone(), 4);
        const Action flight = together(
            {moveTo(flightSeconds, target.position()).ease(sineIn), scaleTo(flightSeconds, icon.scale() / 2)});
        copy.run(sequence({flight, removeSelf()}));
    }
    // Waits as long as the copies fly, so the effect begins when they arrive. Its completion runs
    // `end`, which unlocks updateInfo before calling it.
    target.run(sequence({delay(flightSeconds),
        [&target, end] { SP::playOnce(target, "ui_0182", "1_6").onComplete(end); }}));
    SP::playOnce(childNode(leftPanel(), "Node_effect"), "ui_0391", "1");
}
