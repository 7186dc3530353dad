/*
 * Fills the box from one row of `guildmission`, chosen by map and stage, and keeps the boss's
 * state current. The constructor sets what stays fixed, then `update` calls `showState` again and
 * again, which derives everything from the raid data of `page_` and the server's time. Rewards
 * pass through `rewards_`: `changeReward` swaps its content, and the callback of the list view
 * draws the cells from it. The box keeps a reference to the raid page, so the page must outlive
 * it.
 */
#include "scene/union/battle_info.h"

#include "common/screens.h"
#include "common/spine.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "engine/scroll.h"
#include "progress/guild.h"
#include "rules/timeutil.h"
#include "scene/base/press.h"
#include "scene/common/heroes/roleheadicon.h"
#include "scene/common/items/prop_icon_x.h"
#include "scene/common/listviewex.h"
#include "scene/pvedungeon/missionroleinfo.h"
#include "timeupdate/timeupdate.h"
#include "tools/soundtools.h"

union_battle_info::union_battle_info(unionraid& page, const Value& map, int stage)
    : baseUI("ui_union/union_battle_info", page.owner()), page_(page), map_(map),
      row_(cfg("guildmission", raidMission(map, stage))), stage_(stage)
{
    child<Label>(bg(), "FontLabelName").setText(row_["name"].text());
    child<Label>(bg(), "TextDesc").setText(row_["describe"].text());
    child<Sprite>(bg(), "foe").setPicture("images/standing/" + row_["uiEnemyId"].toText() + ".png");
    // Only the last digit of the map's id picks the picture: map 12 uses `raid-beyond-2.png`.
    child<Sprite>(child(bg(), "window"), "land")
        .setPicture("images/ui/union/raid-beyond-" + std::to_string(map["id"].integer() % 10) + ".png");
    showEnemies();

    list_ = &binding<listViewEx>(child(bg(), "ListView_1"));
    for (Node* cell : list_->list().items()) {
        Prop_icon_x& icon = binding<Prop_icon_x>(child(*cell, "icon"));
        icon.setShowPropInfoBox(true);
        // Lets touches on an icon through to the list, so that it can also be dragged from there.
        icon.setSwallowEnabled(false);
    }
    // `at` counts from 1. The list can have more cells than there are rewards: with four rewards,
    // cells 5 and 6 find no entry and hide their icons.
    list_->setDataChangeCallback([this](Node& cell, int at) {
        const Value prop = rewards_[at - 1];
        child(cell, "icon").setVisible(prop.isList());
        if (prop.isList())
            child(cell, "icon").findAttachment<Prop_icon_x>()->setIcon(prop[0], prop[1]);
    });
    // Has to come after `list_` is set, because `changeReward` uses it at once.
    changeReward(false);

    const auto tap = [this](std::string_view name, std::function<void()> action) {
        onTapWithSound(child<Widget>(bg(), name), std::move(action));
    };
    tap("Button_Boss_reward", [this] { changeReward(false); });
    tap("Button_kill_reward", [this] { changeReward(true); });
    tap("Panel_5", unionraid::buyAttempts);
    tap("ButtonGo", [this] { fight(); });
    closedBy(bg(), {"ButtonClose"});
    // `showState` looks up `light`, `life` and `returns` by these names, so all three must be
    // added before its first call below.
    SP::loopInMiddle(child(bg(), "ButtonGo"), "ui_0381", "1_2").setName("light");
    child(bg(), "kebian_ui_node").add(widgetLayout("ui_union/n_battle_item1")).setName("life");
    child(bg(), "kebian_ui_node").add(widgetLayout("ui_union/n_battle_item2")).setName("returns");
    showState();
    showScaleEffect(&bg());
}

// Shows the portraits of the enemies. If there is no boss, the other enemies move up into its place.
void union_battle_info::showEnemies()
{
    constexpr double boss = 5, rowDistance = 145;
    // Slots 1 to 4 read `enemyTeam1` to `enemyTeam4`, and slot 5 reads `boss`. An id of 0 means
    // that the slot is empty, and its icon stays hidden.
    for (int slot = 1; slot <= boss; ++slot) {
        const Value id = row_[slot == boss ? "boss" : format("enemyTeam%d", slot)];
        Node& icon = child(bg(), format("EnemyIcon_%d", slot));
        icon.setVisible(id.id() != 0);
        if (slot < boss && row_["boss"].id() == 0)
            icon.shift({0, rowDistance});
        if (id.id() == 0)
            continue;
        roleHeadIcon& head = binding<roleHeadIcon>(child(icon, "RoleHeadIcon"));
        head.setInfo(id);
        head.setRarityFrim(row_[slot == boss ? "rarityboss" : format("rarity%d", slot)]);
        // The callback runs for several phases of a touch. Reacting only to its end opens the info
        // box once per tap.
        head.addClickCallFun([this, id](roleHeadIcon&, TouchPhase phase) {
            if (phase == TouchPhase::Ended)
                make<missionRoleInfoUI>(owner(), id)->open();
        });
        child(icon, "BossIcon").setVisible(slot == boss);
    }
}

void union_battle_info::changeReward(bool forLastBlow)
{
    constexpr std::size_t cells = 6;
    rewards_ = cfg("propsSet", row_[forLastBlow ? "jishazhanshi" : "dropPropsId"])["props"];
    child<Widget>(bg(), "Button_Boss_reward").setBright(!forLastBlow);
    child<Widget>(bg(), "Button_kill_reward").setBright(forLastBlow);
    // Keeps at least six cells, so that a short list still fills the box: 3 rewards give 6 cells,
    // 8 rewards give 8.
    list_->setTotalNum(std::max(cells, rewards_.size()));
    list_->reset();
    list_->refresh();
}

void union_battle_info::update(double) { showState(); }

void union_battle_info::showState()
{
    const double now = gTime.getServerTime();
    const RaidState state = raidState(map_, stage_, page_.MissionData, now);
    Node& health = child(child(bg(), "kebian_ui_node"), "life");
    Node& revival = child(child(bg(), "kebian_ui_node"), "returns");
    health.setVisible(state.alive);
    revival.setVisible(!state.alive);
    child<LoadingBar>(child(health, "Sprite_1"), "LoadingBar_1").setPercent(state.percent);
    child<Label>(child(health, "Sprite_1"), "AtlasLabel_1").setText(Value(state.percent).toText() + "%");
    // Also written while the boss is alive, when the difference means nothing, but `returns` is
    // hidden then.
    child<Label>(revival, "daojishi_txt").setText(TimeUtil::durationText(state.revivalTime - now));

    Widget& go = child<Widget>(bg(), "ButtonGo");
    // There are three cases. A living boss that is not blocked has an enabled button, a blocked
    // one has the tip in place of the button, and a defeated one has a disabled button beside the
    // countdown.
    const bool tip = state.alive && state.blocked;
    go.setVisible(!tip);
    child(bg(), "tips_des").setVisible(tip);
    if (tip && !state.wasFought)
        child<Label>(bg(), "tips_des").setText("先打败前面的首领");
    const bool canFight = state.alive && !state.blocked;
    // This runs on every update, so the button is touched only when its state really changes.
    if (canFight != go.touchable())
        setButtonEnable(go, canFight);
    child(go, "light").setVisible(canFight);
    const guild::Attempts attempts = guild::attempts();
    child<Label>(bg(), "Text_25").setText(Value(attempts.left).toText() + "/" + Value(attempts.limit).toText());
}

void union_battle_info::fight()
{
    // Without attempts, the tap leads to buying some, and this box stays open.
    if (guild::attempts().left < 1)
        return unionraid::buyAttempts();
    const Value purpose = Value::record({{"unionBattle", true}, {"mapId", map_["id"]}});
    // `remove()` comes last, because the values for the next screen are taken from members of this
    // box.
    screens::push("embattle", Value::record({{"missionId", row_["id"]}, {"data", purpose}}));
    remove();
}
