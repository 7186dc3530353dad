/*
 * Shows items in rows of five and reports the one that the player taps. EmbattleHost creates the
 * box, sets the callback and then opens it, which hands the box to the host's node. A tap passes
 * on the choice and closes the box, so there is one choice per opening.
 */
#include "scene/embattle/simplepackui.h"

#include "common/userdata.h"
#include "data/datadefine.h"
#include "scene/common/items/prop_tips_ui.h"
#include "scene/common/items/propicon.h"
#include "scene/common/sliderbar.h"
#include "scene/embattle/embattleui.h"

namespace {

constexpr std::size_t perRow = 5;

Value heldCount(const Value& id)
{
    for (const Value& entry : sProps.value().items())
        if (entry["id"].id() == id.id())
            return entry["count"];
    // A missing value tells that the player does not hold the item.
    return {};
}

} // namespace

simplePackUI::simplePackUI(Node* scene, const Value& ids, const Value& chosen)
    : baseUI("ui_simplepack/l_simplepackui", scene), SelectId_(chosen)
{
    ListView& list = getChildByName<ListView>("ListView", &getChildByName("ImageBg"));
    list.setItemTemplate(widgetLayout("ui_simplepack/n_simplepackline"));
    // `first` is the index of a row's first item. 12 ids give rows at 0, 5 and 10, and the last
    // row shows two items.
    for (std::size_t first = 0; first < ids.size(); first += perRow)
        addRow(ids, first);
    list.placeItems();
    binding<sliderBar>(getChildByName("SliderBar", &getChildByName("ImageBg"))).setInfo(list);
    closedBy(getChildByName("ImageBg"), {"PanelMask"});
}

void simplePackUI::addRow(const Value& ids, std::size_t first)
{
    Node& row = getChildByName<ListView>("ListView", &getChildByName("ImageBg")).pushNewItem();
    for (std::size_t at = 0; at < perRow; ++at) {
        Node& place = childNode(childNode(row, "PanelBase"), format("PropIcon_%d", static_cast<int>(at) + 1));
        place.setVisible(first + at < ids.size());
        // Hidden places must be skipped, because their index lies beyond the end of `ids`.
        if (!place.visible())
            continue;
        const Value id = ids[first + at];
        propIcon& icon = binding<propIcon>(childNode(place, "PropIcon"));
        icon.setPropInfo(id, heldCount(id));
        Node& mark = childNode(place, "SpriteSelect");
        // Neither 0 nor a missing value marks anything. If the chosen id is listed several times,
        // each of its icons is marked.
        mark.setVisible(SelectId_.id() != 0 && SelectId_.id() == id.id());
        bind(icon, mark);
    }
}

void simplePackUI::bind(propIcon& icon, Node& mark)
{
    icon.clickScaleEnable(true, false);
    icon.setMoveClickEnable(false); // dragging the list must not choose the item under the finger
    icon.onTap([this, &mark](const Value& id) {
        mark.setVisible(true);
        // Tapping the chosen item again gives 0, which tells the callback that the player takes
        // none.
        SelectId_ = id.id() == SelectId_.id() ? Value(0) : id;
        if (CallBackSelect_)
            CallBackSelect_(SelectId_);
        close();
    });
    icon.addPressOnCallFun([this](propIcon& touched, TouchPhase phase) {
        if (tip_)
            tip_->remove();
        // The old tip goes at every change of the touch, and a new one appears only when a finger
        // goes down. So lifting the finger hides it.
        tip_ = phase == TouchPhase::Began ? propSimpleInfo::at(touched.node(), touched.PropId()).get() : nullptr;
    });
}

void simplePackUI::open()
{
    owner()->add(Ref<Node>(this), LOCAL_ZORDER_SCENE_UI_TOP);
    showScaleEffect(&getChildByName("ImageBg"));
}

// --- for screens with a line-up ---

void EmbattleHost::showSimplePackUI(const Value& ids, const Value& chosen, std::function<void(const Value&)> chosenItem)
{
    if (pack_)
        return;
    const auto pack = make<simplePackUI>(&embattleNode(), ids, chosen);
    pack->setSelectCallBack(std::move(chosenItem));
    pack->open();
    // pack_ is weak and the node owns the box, so pack_ becomes empty once the box is gone and
    // another can open.
    pack_ = pack.get();
}

void EmbattleHost::hideSimplePackUI()
{
    if (pack_)
        pack_->close();
}
