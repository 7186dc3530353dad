/*
 * Fills the small boxes of the glyph page from a glyph or master record and the matching table
 * row. An attribute's value is computed in the same way throughout: the initial amount plus the
 * level times the amount per level. Result boxes share GrowResult, which plays the sound, closes
 * on a touch of the mask and runs a callback on closing; the strengthening result uses that
 * callback to open the master box next. The stage box also sizes itself around the refund it
 * shows, and the price box calls back when the player agrees.
 */
#include "scene/rolegrow/glyphboxes.h"

#include "common/richtext.h"
#include "common/spine.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "rules/gameconfigdata.h"
#include "rules/glyphs.h"
#include "rules/itemid.h"
#include "scene/common/heroes/bufficon.h"
#include "scene/common/items/prop_icon_x.h"
#include "scene/rolegrow/glyphsicon.h"
#include "scene/rolegrow/growpage.h"
#include "scene/scenefun.h"
#include "tools/soundtools.h"

#include "base/number.h"

using namespace glyphs;

GrowResult::GrowResult(std::string_view layout, Node* scene, std::function<void()> closed) : baseUI(layout, scene)
{
    GET_REWARD_SOUND();
    closedBy(*rootLayout(), {"Panel_mask"});
    onClosed(std::move(closed));
    showScaleEffect(&panel());
}

namespace {

// The caller formats the value, because the boxes differ in how they write it; the attribute's id
// gives only the name.
void setAttributeTexts(Node& row, const std::string& nameLabel, const std::string& valueLabel, const Value& attribute,
    std::string_view value)
{
    child<Label>(row, nameLabel).setText(gCon.AttriIdForName(attribute.integer()));
    child<Label>(row, valueLabel).setText(value);
}

} // namespace

Glyphs_master_box::Glyphs_master_box(Node* scene, int master, const Value& record)
    : GrowResult("ui_rolegrow/l_glyphs_master_box", scene)
{
    // One layout serves both masters: strengthening fills four values in Panel_change, carving
    // fills two before-and-after pairs in Panel_change2, and the unused panel is hidden.
    const bool carving = master == carvingMaster;
    const double level = record["Lev"].number();
    Node &sign = childNode(childNode(panel(), "Panel_head"), "biaozhi"), &shares = childNode(panel(), "Panel_change2");
    childNode(sign, "wenzi1").setVisible(!carving);
    childNode(sign, "wenzi2").setVisible(carving);
    child<Label>(sign, "level").setText(record["Lev"].toText());
    changePanel().setVisible(!carving);
    shares.setVisible(carving);
    const Value row = cfg(carving ? "CarvedMaster" : "StrengthenMaster", record["id"]);
    for (int place = 1; !carving && place <= 4; ++place) {
        // Places 1 to 4 fill two lines of two columns: place 3 gives column 2 - 1 = 1 and line (3
        // + 1) / 2 = 2.
        const int column = 2 - place % 2;
        Node& line = childNode(changePanel(), format("Panel_attri%d", (place + 1) / 2));
        // With an initial amount of 10, 5 per level and level 3, the text is 10 + 3 * 5 = 25.
        setAttributeTexts(line, format("Text_attr_name%d", column), format("Text_%d", column),
            row[format("SMDID%d", place)],
            numberText(row[format("SMDInitial%d", place)].number() + level * row[format("SMDPlus%d", place)].number()));
    }
    for (int place = 1; carving && place <= 2; ++place) {
        Node& line = childNode(shares, format("Panel_attr%d", place));
        const Value attribute = row[format("CMDID%d", place)];
        const auto value = [&](double at) {
            return getAttrValueStringById(attribute.integer(),
                row[format("CMDInitial%d", place)].number() + at * row[format("CMDPlus%d", place)].number());
        };
        setAttributeTexts(line, "Text_attr_name", "Text_after", attribute, value(level));
        // Level 1 has no level before it. The formula would give the initial amount for level 0,
        // so "0" is written instead.
        child<Label>(line, "Text_before").setText(level <= 1 ? "0" : value(level - 1));
    }
}

Glyphs_strengthen_success_box::Glyphs_strengthen_success_box(Node* scene, const Value& group, const Value& reply,
    double masterBefore)
    : GrowResult("ui_rolegrow/l_glyphs_strenghten_success_box", scene,
          [scene, master = group[strengthenMaster - 1], masterBefore] {
              // Runs when the box closes, so the two boxes appear one after the other. Master
              // numbers start at 1 and the group's indexes at 0, hence the - 1 above.
              // `masterBefore` has to be the level from before the strengthening, or no rise would
              // be noticed.
              if (master["Lev"].number() > masterBefore)
                  scene->add(make<Glyphs_master_box>(scene, strengthenMaster, master), LOCAL_ZORDER_SCENE_UI_TOP);
          })
{
    int count = 0;
    Node* last = nullptr;
    for (int slot = 0; slot < slotCount; ++slot) {
        // Slots that did not rise are skipped without leaving a gap, because the position depends
        // on `count` and not on the slot. If slots 1 and 3 rose, they take attr1 and attr2 of the
        // first line.
        if (reply["up"][slot].integer() == 0)
            continue;
        ++count;
        const Value glyph = group[slot], row = glyphRow(glyph);
        Node& line = childNode(changePanel(), format("Panel_attri%d", (count + 1) / 2));
        last = &childNode(line, format("attr%d", 2 - count % 2));
        line.setVisible(true);
        last->setVisible(true);
        const double value = row["AttributeInitial"].number()
            + glyph["Attributelevel"].number() * row["AttributePlus"].number();
        binding<Attr_item>(*last).setAttrInfo(row["AttributeID"], numberText(value));
    }
    // A single attribute moves to the position that the layout marks for it. If no slot rose,
    // `last` is null and must not be used, which this condition also ensures.
    if (count == 1)
        last->setPosition(childNode(*last->parent(), "Node_pos").position());
}

Glyphs_Carved_box::Glyphs_Carved_box(Node* scene, const Value& glyph, std::function<void()> closed)
    : GrowResult("ui_rolegrow/l_glyphs_carved_box", scene, std::move(closed))
{
    const Value row = glyphRow(glyph);
    const double level = glyph["Carvedlevel"].number();
    // Shows the carved level out of the highest one, so a level of 3 with a maximum of 10 would
    // read "3/10".
    child<Label>(childNode(changePanel(), "Panel_attri1"), "Text_1")
        .setText(format("%d/%d", static_cast<int>(level), maxCarved));
    for (int place = 1; place <= 2; ++place) {
        const Value attribute = row[format("CarvedID%d", place)];
        const double value = row[format("CarvedInitial%d", place)].number()
            + level * row[format("CarvedPlus%d", place)].number();
        setAttributeTexts(childNode(changePanel(), "Panel_attri2"), format("Text_attr_name%d", place),
            format("Text_%d", place), attribute, getAttrValueStringById(attribute.integer(), value));
    }
}

// --- the next stage ---

Glyphs_upStageBox::Glyphs_upStageBox(Node* scene, const Value& glyph, const Value& refund)
    : baseUI("ui_rolegrow/l_glyphs_upstage_box", scene)
{
    const auto stage = glyph["Stage"].integer();
    // The glyph already has its new stage, so the stage before it is one less: for stage 3 the box
    // shows 2 and then 3.
    for (const auto& [name, iconStage] : {std::pair{"Panel_g", stage - 1}, {"Panel_g_1", stage}}) {
        Node& place = childNode(childNode(panel(), "Panel_glyphs"), name);
        // A record with just the id and stage is enough to look up the name and quality of either
        // stage.
        const Value shown = Value::record({{"id", glyph["id"]}, {"Stage", iconStage}}), row = glyphRow(shown);
        binding<glyphs_Icon>(childNode(place, "icon")).setIcon(shown["id"], shown["Stage"]);
        child<Label>(place, "Text_name").setText(row["Attributename"].view());
        child<Label>(place, "Text_name").setColour(qualityColour(row["quality"].integer()));
    }
    showRefund(refund);
    closedBy(panel(), {"Panel_mask", "Button_ok"});
    GET_REWARD_SOUND();
    showScaleEffect(&panel());
}

void Glyphs_upStageBox::showRefund(const Value& refund)
{
    constexpr int places = 2;
    constexpr double title = 84, button = 120;
    double refundedGold = 0;
    int itemCount = 0;
    // Both places start hidden; reveal() shows the used ones later. Hiding them after the loop
    // below would not clash with its delays, but the layout's own state must not show through
    // before then.
    for (int place = 1; place <= places; ++place)
        childNode(childNode(panel(), "Panel_cost_cailiao"), format("prop%d", place)).setVisible(false);
    // Gold entries are added up into one amount, and the first two other items get places. Further
    // items are not shown, and `itemCount` stays at 2.
    for (const Value& entry : refund.items())
        if (entry["id"].id() == ItemId::Gold)
            refundedGold += entry["count"].number();
        else if (itemCount < places)
            reveal(++itemCount, entry);
    child<Label>(childNode(panel(), "Panel_cost_gold"), "Text_num")
        .setText(format(" %d", static_cast<std::int64_t>(refundedGold)));
    // The text names what is returned: carving resources for items alone, strengthening resources
    // for gold alone, and both for both. With no refund the text is set as well, but its section
    // is hidden below.
    const char* refundText = "返还精雕资源";
    if (refundedGold > 0)
        refundText = itemCount > 0 ? "返还强化精雕资源" : "返还强化资源";
    child<Label>(childNode(panel(), "Panel_text"), "Text_desc").setText(refundText);

    // Places the visible sections below each other, and makes the box as high as they are together.
    const std::pair<const char*, bool> sections[] = {{"Panel_glyphs", true},
        {"Panel_text", refundedGold > 0 || itemCount > 0}, {"Panel_cost_gold", refundedGold > 0},
        {"Panel_cost_cailiao", itemCount > 0}};
    // The space for the title and the button is fixed, and hidden sections add nothing. Visible
    // heights of 200, 40 and 60 give 84 + 120 + 300 = 504.
    double height = title + button;
    for (const auto& [name, shown] : sections)
        height += shown ? childNode(panel(), name).height() : 0;
    panel().setSize(panel().width(), height);
    panel().relayout();
    // Continuing that example, y starts at 504 - 84 = 420 and the sections get 220, 180 and 120,
    // so the last one ends just above the button's space. The height above and this loop must use
    // the same `shown` flags, or gaps and overlaps appear.
    double y = height - title;
    for (const auto& [name, shown] : sections) {
        Node& section = childNode(panel(), name);
        section.setVisible(shown);
        if (shown)
            section.setY(y -= section.height());
    }
    // A single item is centred. Its effects still find it, because reveal() reads the icon's
    // position when the delayed steps run.
    if (itemCount == 1)
        childNode(childNode(panel(), "Panel_cost_cailiao"), "prop1").setX(panel().width() / 2);
}

// Shows a returned item: first an effect where the item will be, then its icon.
void Glyphs_upStageBox::reveal(int place, const Value& item)
{
    constexpr double interval = 0.5;
    Node &section = childNode(panel(), "Panel_cost_cailiao"), &icon = childNode(section, format("prop%d", place));
    binding<Prop_icon_x>(icon).setIcon(item["id"], item["count"]);
    // Item 1 has its effect at 0.5 seconds and its icon at 1, item 2 at 1 and 1.5, so the second
    // effect starts as the first icon appears.
    after(interval * place, [&section, &icon] {
        SP::playOnce(section, "ui_0455", "2", icon.position(), 2);
    });
    after(interval * (place + 1), [&section, &icon] {
        icon.setVisible(true);
        // This effect lies behind the icons because of its order of -1. It plays "3" once and then
        // repeats "4" as long as the box is open.
        SP& behind = section.add(SP::create("ui_0455"), -1);
        behind.setPosition(icon.position());
        behind.setAnimation(0, "3");
        behind.addAnimation(0, "4", true);
    });
}

// --- rules and confirmation ---

glyphs_rule_UI::glyphs_rule_UI(Node* scene) : baseUI("ui_rolegrow/l_glyphs_rule", scene)
{
    constexpr double fontSize = 30, rowSpace = 13;
    Widget& box = getChildByName<Widget>("PanelBase");
    Node& ground = childNode(box, "PanelBg");
    const Ref<richText> text = richText::create(fontSize, {}, {700, 150}, rowSpace);
    constexpr Colour gold{255, 200, 0};
    // Keywords are coloured by matching the text, so a change of wording has to be made in both
    // lists.
    text->setStringWithKeyword("      雕纹的强化上限为当前角色等级的2倍！\r 精雕雕纹、雕纹大师还可以大幅度提升角色属性！ ",
        {{"强化上限", gold}, {"角色等级", gold}, {"角色属性", gold}, {"2倍", Colour(255, 0, 0)}, {"精雕雕纹", Colour(0, 249, 255)}, {"雕纹大师", Colour(255, 0, 255)}});
    // The height must fit the text before it is placed: the anchor is at the bottom centre, so
    // longer text grows upwards from 100.
    text->adaptHeight();
    text->setAnchor(0.5, 0);
    text->setPosition(ground.width() / 2 + 5, 100);
    ground.add(text, 50);
    closedBy(box, {"PanelMask", "close"});
    showScaleEffect(&box);
}

Glyphs_strengthen_srue_box::Glyphs_strengthen_srue_box(Node* scene, double cost, std::function<void()> strengthen)
    : baseUI("ui_rolegrow/l_strengthen_sure_box", scene)
{
    Widget& box = getChildByName<Widget>("Image_Bg");
    Label &price = child<Label>(box, "Text_cost"), &rest = child<Label>(box, "Text_3");
    price.setText(format("%d", static_cast<std::int64_t>(cost)));
    // The width of the price depends on its digits, so the rest of the sentence is placed after
    // setText(), 10 to the right of the price's end.
    rest.setX(price.x() + price.width() + 10);
    closedBy(box, {"Panel_Mask", "close"});
    child<Widget>(box, "ok").onTap([this, strengthen = std::move(strengthen)] {
        // The callback is held by a button of this box, so it is called before the box closes.
        strengthen();
        close();
    });
    showScaleEffect(&box);
}
