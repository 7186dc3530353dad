/*
 * Fills and shows two kinds of item tooltip: a box that stays open until it is closed, and a short
 * one for a held touch. Prop_tips_UI::open() adds the box to the current scene and hands the id to
 * Prop_tips_info_box, which looks up the item's row and writes its texts. The body measures the
 * texts first and stacks its parts afterwards, so its height is valid only once an item has been
 * set. propSimpleInfo works apart from these two and has a single text field, which takes either
 * the attributes or the description.
 */
#include "scene/common/items/prop_tips_ui.h"

#include "common/gfun.h"
#include "common/userdata.h"
#include "data/datadefine.h"
#include "scene/common/presstip.h"
#include "scene/common/items/itemlook.h"
#include "scene/common/items/prop_icon_x.h"
#include "tools/formulatools.h"

#include <algorithm>
#include <array>

namespace {

// The types of items for which the number owned is not shown, such as currencies and outfits.
constexpr std::array typesWithoutNumber{17, 21, 22, 23, 28, 33, 36, 51, 52, 53, 57, 60, 65, 70, 72, 91, 96};
constexpr double bodyWidth = 320, blockWidth = 300, margin = 10;

} // namespace

// --- the tooltip's body ---

void Prop_tips_info_box::onAttach()
{
    panel_ = &getChildByName<Widget>("Panel_main");
    icon_ = &binding<Prop_icon_x>(child(child(*panel_, "Panel_main_info"), "icon"));
    icon_->setTouchEnabled(false);
    line_ = child<Label>(child(*panel_, "Panel_simple_info"), "Text_att_des").box();
}

bool Prop_tips_info_box::isShowNum(std::int64_t type)
{
    return std::find(typesWithoutNumber.begin(), typesWithoutNumber.end(), type) != typesWithoutNumber.end();
}

void Prop_tips_info_box::setInfoByPropId(const Value& id)
{
    const Value row = itemlook::rowOf(id);
    Node& info = child(*panel_, "Panel_main_info");
    icon_->setIcon(id, 1);
    itemlook::showName(child<Label>(info, "Text_name"), row);
    child<Label>(info, "Text_have_num").setText(Value(getHavePropNum(id)).toText());
    for (const char* part : {"Text_have", "Text_have_num"})
        child(info, part).setVisible(!isShowNum(row["type"].integer()));

    Node& block = child(*panel_, "Panel_simple_info");
    Label& attributes = child<Label>(block, "Text_att_des");
    const double attributesHeight = itemlook::writeAttributes(attributes, row, line_);
    // The shift is measured from the label's present position, so the box can be filled again
    // without drifting. With a height of 60 and the label at 20, all parts move by 50 and the
    // label ends at 70. A next item with a height of 30 moves them by -30, to 40.
    const double shiftUp = attributesHeight + margin - attributes.y();
    for (const auto& line : block.children())
        line->shift({0, shiftUp});
    // Without attributes the block gets a height of 0, so the description moves up directly below
    // the main info.
    block.setSize(blockWidth, attributesHeight > 0 ? attributesHeight + 2 * margin : 0);

    Label& text = child<Label>(*panel_, "Text_des");
    const double textHeight = itemlook::writeText(text, row["desc"].view(), line_);
    // The parts are stacked from the top down, so the total height must be set first. With a text
    // of 50, a block of 80 and an info part of 100, the panel is 250 high, info lies at 140, and
    // block and text at 60.
    panel_->setSize(bodyWidth, textHeight + block.height() + info.height() + 2 * margin);
    info.setY(panel_->height() - margin - info.height());
    block.setY(info.y() - block.height());
    text.setY(block.y());
    panel_->relayout();
}

// --- the tooltip ---

Prop_tips_UI::Prop_tips_UI(Node* scene)
    : baseUI("ui_common/l_prop_tips_infoUI", scene),
      box_(&binding<Prop_tips_info_box>(child(panel_main(), "prop_info")))
{
    closedBy(panel_main(), {"Panel_mask"});
}

Prop_tips_UI& Prop_tips_UI::open(const Value& itemId)
{
    Node* scene = gFun.scene->getCurScene();
    Prop_tips_UI& tips = scene->add(make<Prop_tips_UI>(scene), LOCAL_ZORDER_SCENE_UI_TOP);
    tips.setInfoById(itemId);
    tips.showScaleEffect(&tips.panel_main());
    return tips;
}

void Prop_tips_UI::setInfoById(const Value& id)
{
    box_->setInfoByPropId(id);
    // Follows the lower edge of the box, which moves by half of any change in height. It must
    // therefore run after setInfoByPropId(): a height of 250 gives 100 - 125 - 10 = -35.
    child(panel_main(), "Text_other_tips").setY(100 - box_->panel().height() / 2 - margin);
}

void Prop_tips_UI::setOtherTisp(std::string_view text) { child<Label>(panel_main(), "Text_other_tips").setText(text); }

// --- the short tooltip ---

void propSimpleInfo::setInfo(const Value& id)
{
    const Value row = itemlook::rowOf(id);
    std::string description = row["attribute_desc"].text();
    // Attribute lines take precedence over the column `attribute_desc`. The general description is
    // used below only if both are empty.
    if (const auto lines = itemlook::attributeLines(row); !lines.empty()) {
        description.clear();
        for (const itemlook::Line& line : lines)
            description += (description.empty() ? "" : "\n") + line.text;
    }
    Node& ground = getChildByName("ImageBg");
    Label& title = child<Label>(ground, "TextName");
    Label& text = child<Label>(ground, "PanelCon");
    itemlook::showName(title, row);
    text.setText(description.empty() ? row["desc"].view() : description);
    fitPressTip(ground, title, text);
}

Ref<Node> propSimpleInfo::at(const Node& touched, const Value& itemId)
{
    const Ref<Widget> tip = makeWidget<propSimpleInfo>();
    tip->findAttachment<propSimpleInfo>()->setInfo(itemId);
    // The size is read only now, after setInfo() has written the texts and fitted the background
    // to them.
    return showPressTip(tip, child(*tip, "ImageBg").size(), touched);
}
