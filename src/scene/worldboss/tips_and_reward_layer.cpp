/*
 * Builds a box with two pages, the rules and the list of rewards, and switches between them by
 * visibility alone. The constructor connects the list to the boss's reward table; the list then
 * asks for rows through a callback, which fills a reward_node for the entry. showPage() keeps the
 * page, its scroll marks and the two buttons in step.
 */
#include "scene/worldboss/tips_and_reward_layer.h"

#include "data/cfgloader.h"
#include "engine/label.h"
#include "scene/common/items/prop_icon_x.h"
#include "scene/common/listviewex.h"
#include "tools/soundtools.h"

tips_and_reward::tips_and_reward(Node* scene, int boss) : baseUI("ui_worldboss/tips_and_reward", scene)
{
    const Node &dialog = getChildByName("dialog"), &frame = child(dialog, "Image_sp");
    closedBy(*rootLayout(), {"Panel_Mask"});
    child<Widget>(dialog, "Button_wanfa").onTap([this] { showPage(false); });
    child<Widget>(dialog, "Button_jiangli").onTap([this] { showPage(true); });

    // The boss's row does not hold the rewards but the name of the table with them, hence the
    // second lookup.
    const Value bands = cfg(cfg("mercenary", boss)["BossReward"].view());
    listViewEx& list = binding<listViewEx>(child<ListView>(frame, "list_view"));
    // The list calls this after the constructor has ended, so the function keeps `bands` by value.
    list.setDataChangeCallback([bands](Node& slot, int entry) {
        // A slot may already hold a row from an earlier entry. That row is filled again, and a new
        // one is created only where none is found.
        reward_node* const known = slot.children().empty() ? nullptr
                                                           : slot.children()[0]->findAttachment<reward_node>();
        (known ? *known : createWidget<reward_node>(slot)).updateUIByData(bands[entry]);
    });
    list.setTotalNum(bands.size());
    list.setMask(&child(child(frame, "marks"), "jianyin_up"), &child(child(frame, "marks"), "jianyin_down"));
    list.refresh();
    showPage(false);
    showScaleEffect(&getChildByName("dialog"));
}

void tips_and_reward::showPage(bool rewards)
{
    const Node &dialog = getChildByName("dialog"), &frame = child(dialog, "Image_sp");
    // The list's visibility tells which page is open, so it must be read before it is changed
    // below. Tapping the button of the open page makes no sound.
    if (child(frame, "list_view").visible() != rewards)
        UI_PAGECHANGE_SOUND();
    child(frame, "list_view").setVisible(rewards);
    child(frame, "wanfa_sp").setVisible(!rewards);
    child(frame, "marks").setVisible(rewards);
    child<Widget>(dialog, "Button_wanfa").setBright(rewards); // the button of the open page is dimmed
    child<Widget>(dialog, "Button_jiangli").setBright(!rewards);
}

void reward_node::updateUIByData(const Value& band)
{
    constexpr double left = 360, iconDistance = 94, middle = 52, size = 0.78;
    constexpr const char* grounds[] = {"39", "40", "40", "40"};
    Node& panel = child(getChildByName("Node"), "Panel");
    const auto row = band["id"].integer();
    // Row 1 is the reward for the last blow, and rows 2 to 4 are the rewards for the first three ranks. These rows have
    // their own pictures instead of a text.
    const bool named = row <= 4;
    // Row ids start at 1: row 1 takes the first background, and rows 2 to 4 take the other. The
    // index is valid only because `named` is checked first.
    child<Sprite>(panel, "bg_sp")
        .setPicture(format("images/ui/worldboss/%s.png", named ? grounds[row - 1] : "ditu_tantiaodikuang"));
    child<Sprite>(panel, "paiming_sp").setPicture("images/ac/" + band["images"].text());
    child(panel, "paiming_sp_1").setVisible(named);
    // Row 1 uses 41.png and row 4 uses 44.png.
    if (named)
        child<Sprite>(panel, "paiming_sp_1").setPicture(format("images/ui/worldboss/%d.png", 40 + row));
    child<Label>(panel, "paiming_txt")
        .setText(named ? "" : format("第%s-%s名", band["MaxRanking"].toText(), band["MiniRanking"].toText()));
    Node& items = child(panel, "things");
    // The row may have been filled before; without this, the new icons would be added behind the
    // old ones.
    items.removeChildren();
    for (int at = 1; at <= 5; ++at)
        if (const Value id = band[format("prop_%d", at)]; id.id() != 0) {
            // The position follows from the icons already added, not from `at`, so empty columns
            // leave no gap. If only prop_1 and prop_3 are set, the icons stand at 360 and 454.
            const double x = left + iconDistance * static_cast<double>(items.children().size());
            Prop_icon_x& icon = createWidget<Prop_icon_x>(items);
            icon.node().setPosition(x, middle);
            icon.node().setScale(size);
            icon.setIcon(id, band[format("prop_num_%d", at)]);
            icon.setShowPropInfoBox(true);
            icon.setSwallowEnabled(false);
        }
}
