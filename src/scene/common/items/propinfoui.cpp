/*
 * Shows the details of one item in a panel that can slide in, and wraps this panel in a box that
 * can be opened over the current scene. propInfoUI::showInfoFunc() does the work: it stores the id
 * and the bag entry, then fills level, number owned and texts from the item's row. Positions
 * measured once in onAttach() serve as fixed starting points for every later layout. equipInfoUI
 * forwards the id to the panel and handles closing, centring and sliding.
 */
#include "scene/common/items/propinfoui.h"

#include "common/gfun.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "rules/gameconfigdata.h"
#include "scene/common/items/itemlook.h"
#include "scene/common/items/propicon.h"
#include "tools/formulatools.h"

#include "base/number.h"

#include <algorithm>

namespace {

constexpr std::int64_t equipment = 14, jewel = 71;
constexpr Colour reached{143, 195, 33}, tooHigh{254, 90, 89}, attributeColour{143, 195, 31};
constexpr double margin = 10;

// Returns the attributes of a set, one in each line, such as "暴击率:+15%".
std::vector<itemlook::Line> attributeSetLines(const Value& attributeSet)
{
    constexpr std::string_view column = "attribute";
    std::vector<itemlook::Line> lines;
    // The attribute's id is part of the column's name: "attribute12" leaves "12" after the nine
    // letters and gives 12. Attributes with a value of 0 are left out.
    for (const auto& [name, value] : cfg("attribultSet", attributeSet).fields())
        if (name.view().starts_with(column) && value.number() != 0) {
            const std::int64_t id = parseInteger(name.view().substr(column.size())).value_or(0);
            lines.push_back({format("%s:+%s", gCon.AttriIdForName(id), getAttrValueStringById(id, value.number())),
                attributeColour});
        }
    return lines;
}

} // namespace

void propInfoUI::onAttach()
{
    bg_ = &getChildByName("bg");
    icon_ = &binding<propIcon>(part("prop_icon"));
    icon_->setItemCanEnable(false);
    // Both values are taken before showTexts() first changes the block. Measuring them later would
    // include the layout of the previous item.
    line_ = child<Label>(part("param"), "add_desc").box();
    textTop_ = part("param").y();
}

void propInfoUI::showInfoFunc(const Value& id)
{
    id_ = id;
    // showOwned() reads both id_ and bagEntry_, so they must be set before it is called.
    bagEntry_ = sProps.getItemByMember("id", id);
    const Value row = itemlook::rowOf(id);
    // The panel slides in only if it was hidden. While it is visible, a new item just replaces the
    // contents.
    if (!node().visible())
        slideIn();
    icon_->setPropInfo(id);
    itemlook::showName(child<Label>(*bg_, "name_txt"), row);
    showLevel(row);
    showOwned();
    showTexts(row);
}

void propInfoUI::slideIn()
{
    constexpr double slideDistance = 452;
    node().setVisible(true);
    // Jumps 452 to the left first and then moves back by the same distance, so it ends where the
    // layout placed it.
    node().shift({-slideDistance, 0});
    node().run(moveBy(0.3, {slideDistance, 0}).ease(sineIn));
}

void propInfoUI::HideLevel()
{
    // The flag is needed because showLevel() sets the visibility again for each item. The level
    // stays hidden for all later items too.
    hideLevel_ = true;
    part("Panel_level").setVisible(false);
}

void propInfoUI::showLevel(const Value& row)
{
    const Node& panel = part("Panel_level");
    part("Panel_level").setVisible(row["type"].integer() == equipment && !hideLevel_);
    const std::int64_t needed = row["Equipment_level"].integer();
    Label& text = child<Label>(panel, "Text_2");
    text.setText(format("需求等级 %d", needed));
    // A level equal to the needed one counts as reached: 30 of 30 has the normal colour, 29 of 30
    // the warning colour.
    text.setColour(SelectRoleInfo["roledata"]["Lev"].integer() < needed ? tooHigh : reached);
}

// Shows the number owned, such as "拥有 12 件". Each word is a label of its own, and they are placed side by side.
void propInfoUI::showOwned()
{
    Node& words = part("txt_node");
    // The count of the bag entry is preferred. Items without such an entry get their number from
    // getTheSumById().
    const double amount = bagEntry_.isRecord() ? bagEntry_["count"].number() : getTheSumById(id_);
    child<Label>(words, "have_txt").setText(Value(amount).toText());
    child<Label>(words, "bind").setText("");
    double x = 0;
    for (int tag = 1; tag <= 4; ++tag)
        if (Node* word = words.findTag(tag)) {
            // Adding anchor times width puts the left edge at x for any anchor. Two words 40 and
            // 20 wide with an anchor of 0.5 are placed at 20 and 53, and x ends at 66.
            word->setX(x + word->anchor().x * word->width());
            x += word->width() + 3;
        }
    // Takes off the gap after the last word, so 66 becomes a width of 63.
    words.setSize(x - 3, child(words, "txt_1").height());
    words.setPosition(part("node").position());
}

void propInfoUI::showTexts(const Value& row)
{
    Node& block = part("param");
    Label& attributes = child<Label>(block, "add_desc");
    // The attributes of a jewel come from the set in shuxingID_ and not from its row, so that id
    // must be set before the jewel is shown.
    const double attributesHeight = row["type"].integer() == jewel
        ? itemlook::writeLines(attributes, attributeSetLines(shuxingID_), line_)
        : itemlook::writeAttributes(attributes, row, line_);
    // Brings the label to attributesHeight + margin from wherever the last item left it, and moves
    // its siblings along.
    const double shiftUp = attributesHeight + margin - attributes.y();
    for (const auto& line : block.children())
        line->shift({0, shiftUp});
    block.setVisible(attributesHeight > 0);
    block.setSize(block.width(), attributesHeight + 2 * margin);
    block.setY(textTop_);

    Label& text = child<Label>(*bg_, "desc");
    text.setText(row["desc"].view());
    // With textTop_ at 300 and attributes 60 high, the block is 80 high and the description lies
    // at 300 - 80 - 10 = 210. Without attributes it takes the block's place at 300.
    text.setY(attributesHeight > 0 ? textTop_ - block.height() - margin : textTop_);
}

// --- the box ---

equipInfoUI::equipInfoUI(Node* scene, std::string_view layout)
    : baseUI(layout, scene), info_(&binding<propInfoUI>(child(PanelBaseInfo(), "PropInfo"))),
      layoutPosition_(PanelBaseInfo().position())
{
    closedBy(PanelBaseInfo(), {"ButtonSure", "PanelMask"});
}

equipInfoUI& equipInfoUI::open(const Value& itemId)
{
    Node* scene = gFun.scene->getCurScene();
    equipInfoUI& box = scene->add(make<equipInfoUI>(scene), LOCAL_ZORDER_SCENE_UI_TOP);
    // The contents are set and the box is centred before the scale effect starts.
    box.setInfo(itemId);
    box.showScaleEffect(&box.PanelBaseInfo());
    return box;
}

void equipInfoUI::setInfo(const Value& id)
{
    info_->showInfoFunc(id);
    // Overrides the position from the layout, which the constructor has already kept in
    // layoutPosition_.
    PanelBaseInfo().setPosition(middle());
}

Vec2 equipInfoUI::middle() const { return child(PanelBase(), "NodeMidPos").position(); }

// Starts from wherever the panel is now, and also shows it if it was hidden.
void equipInfoUI::slideTo(Vec2 place)
{
    PanelBaseInfo().setVisible(true);
    PanelBaseInfo().run(moveTo(0.1, place));
}
