#include "common/screens.h"
#include "common/userdata.h"
#include "engine/label.h"
#include "engine/scroll.h"
#include "rules/timeutil.h"
#include "scene/base/baseui.h"
#include "scene/common/items/prop_icon_x.h"
#include "scene/common/listviewex.h"
#include "scene/pvpscene/arena_head.h"
#include "scene/pvpscene/rewardtables.h"
#include "scene/pvpscene/pvpscene.h"
#include "tools/soundtools.h"

// The panel with the arena's rewards. It shows the rewards that the player gets with their current arena tier and
// rank: one each day, and one at the end of the season. A button opens a list beside them, with the rewards for all
// tiers and ranks.

namespace {

using arena::legendTier;

// Shows the rewards as a centred row of icons. The first reward is the rightmost icon.
void setRewardData(Node& box, const Value& props)
{
    constexpr double middle = 120, iconDistance = 75, high = 60, small = 0.7;
    for (std::size_t at = 0; at < props.size(); ++at) {
        Prop_icon_x& icon = createWidget<Prop_icon_x>(box);
        icon.node().setScale(small);
        icon.node().setPosition(
            middle + iconDistance * ((static_cast<double>(props.size()) - 1) / 2 - static_cast<double>(at)), high);
        icon.setIcon(props[at][0], props[at][1]);
        icon.setShowPropInfoBox(true);
    }
}

class arena_reward_item : public baseCustomWidget {
public:
    [[maybe_unused]] static constexpr const char *_name = "arena_reward_item", *_bindRes = "ui_pvp/n_arena_reward_item";

    void onAttach() override
    {
        for (int at = 1; at <= maxIcons; ++at)
            binding<Prop_icon_x>(getChildByName(format("prop%d", at))).setShowPropInfoBox(true);
    }
    // Shows a row of the list of rewards; `entry` counts from 1. Rows 1 to 6 are for groups of ranks in the highest
    // arena tier. The rows for the other tiers follow, from high to low.
    void setItemInfo(bool season, int entry)
    {
        struct Band {
            const char* text;
            int rank;
        };
        constexpr Band bands[] = {{"1st", 1}, {"2nd", 2}, {"3rd", 3}, {"4-20", 4}, {"21-100", 21}, {"", 0}};
        constexpr int legends = 6, large = 3;
        const bool legend = entry <= legends, ranked = entry < legends;
        const int shownNumber = entry - legends;
        const auto show = [this](const char* name, bool visible) { getChildByName(name).setVisible(visible); };
        show("Image_super_diamond", legend);
        show("Image_diamond", !legend);
        show("Text_level", !legend);
        show("Text_rank", entry <= large);
        show("Text_range", ranked && entry > large);
        show("Text_norank", !ranked);
        getChildByName<Label>("Text_level").setText(std::to_string(shownNumber));
        if (ranked)
            getChildByName<Label>(entry <= large ? "Text_rank" : "Text_range").setText(bands[entry - 1].text);
        const Value props = legend ? arena::rewardOf(legendTier, bands[entry - 1].rank, season)
                                   : arena::rewardOf(legendTier - shownNumber, 0, season);
        for (int at = 0; at < maxIcons; ++at) {
            Node& icon = getChildByName(format("prop%d", at + 1));
            icon.setVisible(props[at].isList());
            if (props[at].isList())
                icon.findAttachment<Prop_icon_x>()->setIcon(props[at][0], props[at][1]);
        }
    }

private:
    static constexpr int maxIcons = 3;
};

} // namespace

class Arena_reward : public baseUI {
public:
    explicit Arena_reward(Node* scene);

private:
    static constexpr double closedListX = 100; // x position of the player's own rewards while the list is closed
    Node& ownRewards() const { return child(getChildByName("panel_main"), "reward_panel"); }
    Node& rewardList() const { return child(getChildByName("panel_main"), "reward_list"); }
    void showOwnRewards();
    void prepareList();
    void chooseTab(bool season);
    void openList();

    pvpScene* arena_;
    double ownX_, listX_;
    bool showsSeason_ = false;
    listViewEx* list_ = nullptr;
};
const screens::Registered<Arena_reward> registered("Arena_reward");

Arena_reward::Arena_reward(Node* scene)
    : baseUI("ui_pvp/l_arena_reward", scene), arena_(dynamic_cast<pvpScene*>(scene)), ownX_(ownRewards().x()),
      listX_(rewardList().x())
{
    closedBy(*rootLayout(), {"Panel_mask"});
    closedBy(ownRewards(), {"Button_close"});
    ownRewards().setX(closedListX);
    rewardList().setVisible(false);
    showOwnRewards();
    prepareList();
    child<Widget>(ownRewards(), "Button_list").onTap([this] {
        BUTTON_SOUND();
        openList();
    });
    showScaleEffect(&getChildByName("panel_main"));
}

void Arena_reward::showOwnRewards()
{
    // In the highest arena tier, the portrait is moved up by this number of points, to make room for a ribbon with the
    // player's rank below it.
    constexpr double ribbonHeight = 50;
    const Value role = gROLEDATA["RoleData"], rank = arena_ ? arena_->Rank : Value();
    const auto tier = role["JieWei"].integer();
    const std::string season = arena_ ? arena_->SaiJiId.toText() : "1";
    arena_flag_head& head = binding<arena_flag_head>(child(child(ownRewards(), "show"), "flag_head"));
    head.setHead(role["RoleType"], tier, role["JieWeiExp"], role["JiFen"], rank, role["HuanHua"]["Select"]);
    head.setFlagisVisible(tier >= legendTier);
    if (tier >= legendTier)
        head.node().setY(head.node().y() + ribbonHeight);
    Node &daily = child(ownRewards(), "everyday_reward"), &ending = child(ownRewards(), "season_reward");
    child<Label>(ending, "Text_title").setText("赛季奖励(S" + season + ")");
    if (arena_) {
        const auto date = TimeUtil::dateOf(arena_->getEndTime());
        // The server rewards only players who have fought in the current season.
        const bool hasFought = gROLEDATA["DataBuff"]["JingJiChang"]["season"] == arena_->SaiJiId;
        child<Label>(daily, "Text_time").setText(hasFought ? "将在21:00" : "先打一场，21:00发");
        child<Label>(ending, "Text_time")
            .setText(format(hasFought ? "将在%d月%d日21:00" : "先打一场，%d月%d日发", date.month, date.day));
    }
    setRewardData(daily, arena::rewardOf(tier, rank.integer(), false));
    setRewardData(ending, arena::rewardOf(tier, rank.integer(), true));
    child<Label>(rewardList(), "Text_season").setText("(S" + season + ")");
}

void Arena_reward::prepareList()
{
    constexpr int rows = 31;
    list_ = &binding<listViewEx>(child(rewardList(), "list_view"));
    for (Node* slot : list_->list().items()) {
        arena_reward_item& item = createWidget<arena_reward_item>(*slot);
        item.node().setPosition(slot->width() / 2, slot->height() / 2);
        slot->setTag(0);
    }
    list_->setMask(&child(rewardList(), "Image_up"), &child(rewardList(), "Image_down"));
    list_->setDataChangeCallback([this](Node& slot, int entry) {
        slot.children().front()->findAttachment<arena_reward_item>()->setItemInfo(showsSeason_, entry);
    });
    list_->setTotalNum(rows);
    for (const auto& [name, season] : {std::pair{"Button_4", false}, {"Button_5", true}})
        child<Widget>(rewardList(), name).onTap([this, season] {
            BUTTON_SOUND();
            chooseTab(season);
        });
    chooseTab(false);
}

void Arena_reward::chooseTab(bool season)
{
    showsSeason_ = season;
    child<Widget>(rewardList(), "Button_4").setBright(season); // the dim look marks the chosen tab
    child<Widget>(rewardList(), "Button_5").setBright(!season);
    list_->refresh();
}

void Arena_reward::openList()
{
    constexpr double seconds = 0.1;
    rewardList().setVisible(true);
    for (Node* panel : {&ownRewards(), &rewardList()}) { // each tap starts the slide from the beginning
        panel->stopActions();
        panel->setX(closedListX);
    }
    ownRewards().run(moveTo(seconds, {ownX_, ownRewards().y()}));
    rewardList().run(moveTo(seconds, {listX_, rewardList().y()}));
}
