/*
 * Shows a raid's map with one figure for each boss and keeps it in step with the server's clock.
 * The map's constructor places the figures, refresh() works out the state of each boss and hands
 * it to its map_item, and update() calls refresh() when a new second begins. Progress is read from
 * the raid page, which the map holds by reference, so the page must outlive it. The map also opens
 * boxes on top of the scene: the ranking is requested from the server first, while the rewards
 * come from the configuration tables.
 */
#include "scene/union/raidmap.h"

#include "common/gotosw.h"
#include "common/spine.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "engine/scroll.h"
#include "net/gnet.h"
#include "progress/guild.h"
#include "rules/commands.h"
#include "rules/timeutil.h"
#include "scene/base/press.h"
#include "scene/common/heroes/roleheadicon.h"
#include "scene/common/items/prop_icon_x.h"
#include "scene/common/listviewex.h"
#include "scene/scenefun.h"
#include "scene/union/battle_info.h"
#include "timeupdate/timeupdate.h"
#include "tools/soundtools.h"

#include <cmath>

namespace {

constexpr const char* medals[] = {"images/ac/ac_4211006.png", "images/ac/ac_4211005.png", "images/ac/ac_4211004.png"};

// Shows a medal for the first three ranks, and a number for all others.
void showRank(Sprite& picture, Label& number, int rank)
{
    // The rank counts from 1, so rank 1 takes medals[0] and rank 4 is the first with the plain
    // picture. A rank of 0 would read before the array; callers have to rule it out.
    picture.setPicture(rank <= 3 ? medals[rank - 1] : "images/ac/90.png");
    // The empty text is needed because list rows are reused: a row that showed rank 12 may now
    // show rank 2.
    number.setText(rank <= 3 ? "" : std::to_string(rank));
}

// The rank itself is the key of the row in the table.
std::string dailyDkp(int rank) { return Value(cfg("dailydps", rank)["dailyReward"].number()).toText(); }

mainRoleHeadIcon& headIn(Node& place)
{
    // Creates the icon on the first call and finds it again on later ones, so a reused row does
    // not collect icons. This works only if the place holds nothing else, since its first child is
    // taken to be the icon.
    if (!place.children().empty())
        return *place.children().front()->findAttachment<mainRoleHeadIcon>();
    mainRoleHeadIcon& head = createWidget<mainRoleHeadIcon>(place);
    head.node().setScale(0.7);
    return head;
}

void showHead(Node& place, const Value& roleType, const Value& outfit, const Value& level, const Value& quality)
{
    // Every property is set on each call, because the icon may still show the player who was in
    // this row before.
    mainRoleHeadIcon& head = headIn(place);
    head.setRoleId(roleType);
    head.setHuanHua(roleType, outfit);
    head.setLevel(level);
    head.setQuality(quality.integer(1));
}

} // namespace

// --- the map ---

union_raid_map::union_raid_map(unionraid& page, const Value& map)
    : baseUI("ui_union/" + map["mapRes"].text(), page.owner()), page_(page), map_(map)
{
    child<Label>(bg(), "title").setText(map["name"].text());
    child<Label>(bg(), "Text_1").setText(map["staward1"].toText());
    // Stages count from 1 and end at the first one without a mission. The layout must have a place
    // `Node_1`, `Node_2` and so on for each of them. refresh() runs through the same stages.
    for (int stage = 1; !raidMission(map, stage).missing(); ++stage) {
        const Value mission = cfg("guildmission", raidMission(map, stage));
        map_item& item = createWidget<map_item>(child(bg(), format("Node_%d", stage)), mission);
        item.onTap([this, stage] { owner()->add(make<union_battle_info>(page_, map_, stage), LOCAL_ZORDER_SCENE_UI_TOP); });
    }
    closedBy(bg(), {"Button_7"});
    onTapWithSound(bg(), "Button_8", [] { gotoRoleGrowByUidAndType({}, true); });
    onTapWithSound(bg(), "Panel_1", unionraid::buyAttempts);
    onTapWithSound(bg(), "Button_shuchu_rank", [this] { showRanking(); });
    onTapWithSound(child(bg(), "Sprite"), "Button_5", [this] {
        // Whether the map has been cleared is looked up at the time of the tap, as it can change
        // while the map is open.
        owner()->add(make<tongguan_reward>(owner(), map_, page_.MapData[map_["id"].toText()].integer() == 1),
            LOCAL_ZORDER_SCENE_UI_TOP);
    });
    // This has to follow the loop above, because refresh() expects a boss in each place. It also
    // comes before the fade, so the map appears with its current state.
    refresh();
    setVisible(true);
    setOpacity(0);
    run(fadeIn(0.2));
    UI_OPEN_SOUND();
}

void union_raid_map::refresh()
{
    const double now = gTime.getServerTime();
    // Keeps the whole second for update(). After a refresh at 1000.7, a frame at 1000.9 changes
    // nothing, and one at 1001.0 refreshes again.
    refreshedAt_ = std::floor(now);
    const bool cleared = page_.MapData[map_["id"].toText()].integer() == 1;
    child<Sprite>(child(bg(), "Sprite"), "Sprite_19")
        .setPicture(cleared ? "images/ui/union/tgjl.png" : "images/ui/union/stjl.png");
    // These texts about the reward apply only until the map has been cleared.
    for (const char* promise : {"Text_1_0", "Text_1", "Text_1_1"})
        child(bg(), promise).setVisible(!cleared);
    for (int stage = 1; !raidMission(map_, stage).missing(); ++stage) {
        const Node& place = child(bg(), format("Node_%d", stage));
        // The constructor has put the map_item into this place, and it must remain the first
        // child.
        map_item& boss = *place.children().front()->findAttachment<map_item>();
        // All bosses get the same `now`, so the state and the countdown are worked out for the
        // same moment.
        boss.showState(raidState(map_, stage, page_.MissionData, now), now);
    }
}

void union_raid_map::update(double)
{
    // The number of attempts is written in each frame, so a purchase shows at once. The bosses are
    // updated only once a second, which is enough for the countdowns. Comparing with != also
    // refreshes them if the server time is set back.
    const guild::Attempts attempts = guild::attempts();
    child<Label>(bg(), "Text_13_0").setText(Value(attempts.left).toText() + "/" + Value(attempts.limit).toText());
    if (std::floor(gTime.getServerTime()) != refreshedAt_)
        refresh();
}

void union_raid_map::showRanking()
{
    // The ranking is requested again for each tap, and the box opens only once a reply has
    // succeeded.
    gNet.request(*this, Value::record({{"cmd", CLI_GONGHUI_PAIHANG}}), [this](const Value& reply) {
        if (isSuccess(reply))
            owner()->add(make<paihangbang>(owner(), reply), LOCAL_ZORDER_SCENE_UI_TOP);
    });
}

// --- a boss on the map ---

void map_item::onAttach()
{
    // Sets the parts of the picture that depend only on the mission. What changes during the raid
    // is left to showState().
    const Value role = cfg("rolelist", mission_["uiEnemyId"]);
    const auto quality = role["qualityLv"].integer(1);
    // The two numbers stand side by side in the file name: quality 4 and stage 2 give
    // `frame_qs_42.png`.
    child<Sprite>(base(), "Frame_QualityStage")
        .setPicture(format("images/frame_roleicon/frame_qs_%d%d.png", quality, role["stage"].integer(1)));
    child<Sprite>(base(), "Frame_Rarity")
        .setPicture(format("images/frame_roleicon/frame_rarity_%d.png", role["rarity"].integer(1)));
    child<Sprite>(base(), "bg_sp")
        .setPicture(mission_["type"].integer() == 2 ? "images/ui/union/113.png" : "images/ui/union/112.png");
    child<Sprite>(base(), "Image_bg").setPicture(format("images/frame_roleicon/bg%d.png", quality));
    child<Sprite>(child(base(), "NodeIcon"), "head").setPicture("images/head/" + role["img1"].text());
    if (quality == 5) {
        SP& light = base().add(SP::create("ui_0267"));
        light.setPosition(60, 60);
        light.setAnimation(0, "1", true);
    }
}

void map_item::onTap(std::function<void()> tap)
{
    onTapWithSound(base(), std::move(tap));
}

void map_item::showState(const RaidState& state, double now)
{
    // The initial -1 equals neither false nor true, so the first call sets the colours in any
    // case. Later calls, one a second, go through the parts and their descendants only if the lock
    // has changed.
    if (greyState_ != state.isLocked()) {
        greyState_ = state.isLocked();
        for (const char* part : {"Frame_QualityStage", "bg_sp", "Image_bg", "Frame_Rarity", "NodeIcon"}) {
            child(base(), part).setGrey(state.isLocked());
            child(base(), part).setDescendantsGrey(state.isLocked());
        }
    }
    Node& health = child(base(), "boss_xue_bg");
    // A living boss shows its health unless it is blocked, and a dead one shows the countdown to
    // its revival. A boss that is alive but blocked shows neither.
    health.setVisible(state.alive && !state.blocked);
    child<LoadingBar>(health, "boss_xue").setPercent(state.percent);
    child<Label>(health, "Text_1").setText(Value(state.percent).toText() + "%");
    for (const char* part : {"chongzhi_txt", "Sprite_1"})
        child(base(), part).setVisible(!state.alive);
    // With a revival at 5000 and `now` at 4940, the text stands for 60 seconds. It is also written
    // for living bosses, whose countdown is hidden.
    child<Label>(child(base(), "chongzhi_txt"), "chongzhi_times_des")
        .setText(TimeUtil::durationText(state.revivalTime - now));
}

// --- the ranking by damage ---

paihangbang::paihangbang(Node* scene, const Value& ranking) : baseUI("ui_union/paihangbang", scene)
{
    Node& box = getChildByName("dikuang_image");
    closedBy(box, {"Button_fanhui"});
    Node& own = child(box, "Panel");
    // A place of 0 means that the player is not ranked. They then get no medal, a text instead of
    // a number, and a reward of 0. The check also keeps 0 away from showRank().
    const int place = static_cast<int>(ranking["MingCi"].integer());
    Sprite& medal = child<Sprite>(own, "paiming_sp");
    medal.setVisible(place > 0);
    if (place > 0)
        showRank(medal, child<Label>(own, "Text_6"), place);
    else
        child<Label>(own, "Text_6").setText("无名次");
    child<Label>(own, "dps_txt").setText("DPS:" + Value(ranking["ShangHai"].number()).toText());
    child<Label>(own, "dkp_txt").setText(place > 0 ? dailyDkp(place) : "0");
    // Only the place and the damage come from the reply. The player's name, level and look are
    // taken from the local data.
    const Value role = gROLEDATA["RoleData"];
    showHead(child(own, "icon_node"), gPLAYER.getRoleID(), role["HuanHua"]["Select"], role["Lev"], role["QualityLv"]);
    child<Label>(own, "name_txt").setText(role["RoleName"].text());
    child<Label>(own, "name_txt").setColour(qualityColour(role["QualityLv"].integer(1)));

    listViewEx& list = binding<listViewEx>(child(box, "list_view"));
    // Each cell gets its layout once. The name "row" lets the callback below find it again
    // whenever the cell is filled with another player.
    for (Node* cell : list.list().items()) {
        Ref<Widget> row = widgetLayout("ui_union/n_paihang_item");
        row->setName("row");
        cell->add(row).setPosition(310, 50);
    }
    // The callback keeps its own `rows`, since it still runs while the player scrolls, after the
    // constructor has ended. The position in the list serves as the rank, so the entries must
    // arrive in order, beginning with the best.
    list.setDataChangeCallback([rows = ranking["PaiHang"]](Node& cell, int at) {
        Node& row = child(child(cell, "row"), "Panel");
        const Value player = rows[at - 1];
        showRank(child<Sprite>(row, "paiming_sp"), child<Label>(row, "Text_1"), at);
        showHead(child(row, "icon_node"), player["RoleType"], player["HuanHua"], player["Lev"], player["QualityLv"]);
        child<Label>(row, "name_txt").setText(player["PlayerName"].text());
        child<Label>(row, "name_txt").setColour(qualityColour(player["QualityLv"].integer(1)));
        child<Label>(row, "dps_txt").setText("DPS:" + Value(player["ShangHai"].number()).toText());
        child<Label>(row, "dkp_txt").setText(dailyDkp(at));
    });
    child(box, "nobody").setVisible(ranking["PaiHang"].empty());
    list.setTotalNum(ranking["PaiHang"].size());
    list.refresh();
    showScaleEffect(&box);
}

// --- the rewards for clearing the map ---

tongguan_reward::tongguan_reward(Node* scene, const Value& map, bool cleared)
    : baseUI("ui_union/tongguan_reward", scene)
{
    Node& box = getChildByName("Image_Bg");
    closedBy(box, {"Button_fanhui"});
    // If the map has not been cleared, the texts and pictures of the layout remain as they are.
    if (cleared) {
        child<Label>(box, "Text_1").setText("通关必掉落以下奖励，奖励将于通关后在DKP拍卖行进行拍卖");
        child<Label>(box, "Text_1_0").setText("RAID通关后，给予最终Boss致命一击的玩家将获得额外奖励");
        child<Sprite>(box, "Sprite_1_0").setPicture("images/ui/union/tgjl.png");
        child<Sprite>(box, "Sprite_1_3").setPicture("images/ui/union/jsjl.png");
    }
    // Each list shows one set of rewards, and clearing the map switches both from the `staward`
    // fields to the `tgaward` fields of the map's row.
    for (const auto& [name, set] : {std::pair{"list_view", cleared ? "tgaward2" : "staward2"},
             {"list_view_0", cleared ? "tgaward3" : "staward3"}}) {
        constexpr double cellWidth = 100, gap = 10;
        const Value props = cfg("propsSet", map[set])["props"];
        listViewEx& list = binding<listViewEx>(child(box, name));
        for (Node* cell : list.list().items()) {
            Prop_icon_x& icon = createWidget<Prop_icon_x>(*cell);
            icon.node().setName("icon");
            icon.node().setPosition(cellWidth / 2, cellWidth / 2);
            icon.setShowPropInfoBox(true);
            icon.setSwallowEnabled(false);
        }
        // Makes a short list only as wide as its icons: 3 props need 3 * 110 - 10 = 320. If they
        // need more than the layout's width, that width is kept and the list scrolls.
        list.list().setSize(
            std::min(child(box, name).width(), static_cast<double>(props.size()) * (cellWidth + gap) - gap), cellWidth);
        list.setDataChangeCallback([props](Node& cell, int at) {
            // Each prop is a pair of id and count.
            child(cell, "icon").findAttachment<Prop_icon_x>()->setIcon(props[at - 1][0], props[at - 1][1]);
        });
        list.setTotalNum(props.size());
        list.refresh();
    }
    showScaleEffect(&box);
}

// The layout brings all of the text. It only has to contain a node "paper" with the button
// "Button_close" in it.
fuben_info::fuben_info(std::string_view layout, Node* scene) : baseUI(layout, scene)
{
    closedBy(getChildByName("paper"), {"Button_close"});
    showScaleEffect(&getChildByName("paper"));
}
