/*
 * Shows returned items in a scrolling list with five places per row. The list asks for its rows by
 * number, and the callback turns that number into the index of the first item for fillRefund().
 * The rebirth tab for heroes uses fillRefund() too, with two places per row.
 */
#include "scene/rolegrow/rebrith/get_hugely_props_box.h"

#include "data/datadefine.h"
#include "scene/common/items/itemlook.h"
#include "scene/common/items/prop_tips_ui.h"
#include "scene/common/items/propicon.h"
#include "scene/common/listviewex.h"
#include "scene/scenefun.h"

void fillRefund(Node& row, const Value& props, std::size_t first, int places)
{
    for (int at = 0; at < places; ++at) {
        Node& place = childNode(row, format("obj%d", at + 1));
        Label& name = child<Label>(row, format("Text_name%d", at + 1));
        // Past the end of the list there is no record, so the place and its label are hidden: with
        // 7 items and 5 places, the second row shows two and hides three.
        const Value item = props[first + static_cast<std::size_t>(at)];
        place.setVisible(item.isRecord());
        name.setVisible(item.isRecord());
        if (!item.isRecord())
            continue;
        // A row can be filled again, so the icon is attached and set up only once per place.
        propIcon* icon = place.findAttachment<propIcon>();
        if (!icon) {
            icon = &binding<propIcon>(place);
            icon->clickScaleEnable(true, false);
            icon->setMoveClickEnable(false);
            icon->onTap([](const Value& id) { Prop_tips_UI::open(id); });
        }
        icon->setPropInfo(item["id"], item["count"]);
        itemlook::showName(name, icon->Info());
    }
}

get_hugely_prop_box::get_hugely_prop_box(Node* scene, const Value& props)
    : baseUI("ui_rolegrow/ui_rebrith/l_get_hugely_props_box", scene)
{
    constexpr std::size_t perRow = 5;
    constexpr double columnWidth = 150, rowHeight = 146; // as in the layout
    Widget& panel = getChildByName<Widget>("panel_main");
    childNode(panel, "Sprite_TopBg").setMotion(forever(rotateBy(3, 179.22)));
    Node& view = childNode(panel, "listview");
    listViewEx& list = binding<listViewEx>(view);
    list.setMask(&childNode(panel, "up"), &childNode(panel, "down"));
    list.setDataChangeCallback([props](Node& row, int number) {
        fillRefund(row, props, static_cast<std::size_t>(number - 1) * perRow, perRow);
    });
    // Rounds up, so that 7 items give (7 + 4) / 5 = 2 rows.
    list.setTotalNum((props.size() + perRow - 1) / perRow);
    list.refresh();
    // With 3 items the view moves right by 75 * 2 = 150, half the width of the two empty columns.
    if (props.size() <= perRow) // a single row is centred
        view.addOffset({columnWidth / 2 * static_cast<double>(perRow - props.size()), (rowHeight - view.height()) / 2});
    closedBy(panel, {"PanelMask", "Button_ok"});
    showScaleEffect(&panel);
}

void get_hugely_prop_box::open(const Value& props)
{
    if (props.empty())
        return;
    Node* scene = sceneFun.getCurScene();
    scene->add(make<get_hugely_prop_box>(scene, props), LOCAL_ZORDER_SCENE_UI_TOP);
}
