/*
 * Lets the player bow to others and claim the rewards for bows and reputation. A bow goes from the
 * box to the server, and its reply goes to rankScene::handleBow(), which updates the record of
 * bows. The reputation page turns that record, the server's reputation data and the configured
 * rewards into `goals_`, from which the list draws its rows. A successful claim is written back to
 * the same record, which also decides whether the red dot is shown.
 */
#include "scene/rank/worship.h"

#include "common/spine.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "engine/label.h"
#include "net/gnet.h"
#include "progress/friends.h"
#include "rules/commands.h"
#include "rules/gameconfigdata.h"
#include "rules/rewards.h"
#include "scene/common/items/new_get_reward_box.h"
#include "scene/common/items/prop_icon_x.h"
#include "scene/common/listviewex.h"
#include "scene/scenefun.h"
#include "tools/soundtools.h"

#include <algorithm>

namespace {

// The first two values serve both as row numbers in EverydayPrestige and as the type in a claim.
// They also equal the picture numbers of the two daily goals, on which claimReward() relies. The
// third is used only as the type of a claim.
constexpr int forReputation = 1, forBows = 2, forAllReputation = 100;

// Returns the rewards in the columns reward1, reward2 and so on, as a list of {id, count}.
Value rewardsOf(const Value& row)
{
    const Value list = Value::list();
    // Stops at the first column that is not a list, so the columns must have no gaps: if reward3
    // is missing, reward4 is ignored.
    for (int at = 1; row[format("reward%d", at)].isList(); ++at)
        list.push(Value::record({{"id", row[format("reward%d", at)][0]}, {"count", row[format("reward%d", at)][1]}}));
    return list;
}

} // namespace

// --- bowing to a player ---

double getRankValue(const Value& entry, int type)
{
    // Indexed by RANK_TYPE, so the order must follow that enum: RED is 5 and selects "hongbao".
    constexpr const char* fields[] = {
        "char_level", "zhandouli", "gonghui_level", "shendian_layer", "shengwang", "hongbao", "gold"};
    // The range check keeps HISTORY and MYSHENGWANG, which are 100 and 101, from reading past the
    // end of the array.
    return type >= RANK_TYPE::LEVEL && type <= RANK_TYPE::GOLD ? entry[fields[type]].number() : 0;
}

mobaiUI::mobaiUI(rankScene* scene, int type, const Value& player)
    : baseUI("ui_rank/mobai", scene), scene_(*scene), type_(type), player_(player)
{
    closedBy(*rootLayout(), {"mask"});
    Node& frame = child(getChildByName("bg"), "frame");
    Label& name = child<Label>(frame, "name");
    name.setText(player["char_name"].text());
    name.setColour(gCon.Role_qualityColor(player["pinzhi"].integer(1)));
    // The width is read after setText(), since it depends on the text. A name at x 300 with a
    // width of 100 puts `to` at 238 and `say` at 362.
    const double half = name.width() / 2; // the texts on both sides are moved to make room for the name
    child(frame, "to").setX(name.x() - half - 12);
    child(frame, "say").setX(name.x() + half + 12);
    child<Label>(child(frame, "bottom"), "num").setText(std::to_string(rankScene::bowsLeft()));
    for (int kind = 1; kind <= 3; ++kind) {
        Node& offer = child(frame, format("item%d", kind));
        const Value row = cfg("Worship", kind);
        child<Label>(offer, "title").setText(row["name"].text());
        child<Label>(offer, "desc").setText(row["desc"].text());
        const bool allowed = gROLEDATA["DataBuff"]["Vip"]["Lev"].integer() >= row["Viplv"].integer();
        Widget& button = child<Widget>(offer, "button");
        // A kind that needs a higher VIP level is only dimmed and labelled with that level. It
        // still reacts to taps, and bow() then explains what is needed.
        button.setBright(allowed);
        if (!allowed)
            child<Button>(offer, "button").setCaption("VIP" + row["Viplv"].toText());
        for (Widget* touched : {&button, &child<Widget>(offer, "bg")})
            touched->onTap([this, kind] {
                BUTTON_SOUND();
                bow(kind);
            });
    }
    showScaleEffect(&getChildByName("bg"));
}

void mobaiUI::bow(int kind)
{
    const Value row = cfg("Worship", kind);
    if (gROLEDATA["DataBuff"]["Vip"]["Lev"].integer() < row["Viplv"].integer())
        return sceneFun.toast("VIP" + row["Viplv"].toText() + "可膜拜");
    // The rank, the value and `rank_check` come from the entry with which the box was opened, so
    // they belong to the same state of the ranking.
    const Value request = Value::record({{"cmd", CLI_PAIHANG_MOBAI}, {"playerId", player_["char_id"]},
        {"name", player_["char_name"]}, {"value", getRankValue(player_, type_)}, {"rank", player_["rank"]},
        {"hash", player_["rank_check"]}, {"type", kind}});
    gNet.request(*this, request, [this](const Value& reply) {
        // A failure leaves the box open, so the player can try again or choose another kind.
        if (!isSuccess(reply))
            return sceneFun.toast(format("膜拜失败! error=%d", resultOf(reply)));
        scene_.handleBow(reply["playerId"]);
        const Value received = Value::list();
        // The rewards shown are those of the kind that the reply names. close() comes last, after
        // the final use of the box's members.
        for (const Value& pair : cfg("Worship", reply["type"])["porps"].items())
            received.push(Value::record({{"id", pair[0]}, {"count", pair[1]}}));
        NewGetPropsUI::open(received);
        close();
    });
}

// --- reputation ---

bool showsReputationDot(const Value& own)
{
    const Value claims = rankScene::bowRecord(), days = cfg("EverydayPrestige");
    // A missing flag reads as 1, which means taken, so only an explicit 0 lets the dot appear.
    // With a TypeValue of 5, the fifth bow is enough.
    if (claims["MeiRiMoBai"].integer(1) == 0
        && static_cast<double>(claims["MoBaiList"].size()) >= days[forBows]["TypeValue"].number())
        return true;
    if (claims["MeiRiShengWang"].integer(1) == 0
        && own["shengwang_today"].number() >= days[forReputation]["TypeValue"].number())
        return true;
    // The red dot for these rewards appears when the reputation is higher than `PrestigeValue`. This is intended,
    // although players can already claim them when both are equal.
    for (const Value& row : cfg("CumulativePrestige").items())
        if (!claims["LeiJiShengWang"].has(row["id"].toText())
            && row["PrestigeValue"].number() < gPLAYER.getShengWang())
            return true;
    return false;
}

// Copies the reputation data when the page is made, so the scene must have loaded MYSHENGWANG
// before. openMyShengwang() ensures this and makes a new page for new data.
myShengwangUI::myShengwangUI(rankScene* scene)
    : baseUI("ui_rank/myShengwang", scene), scene_(*scene), reputation_(scene->rankData(RANK_TYPE::MYSHENGWANG))
{
    Node& page = getChildByName("bg");
    const auto write = [&page](const char* name, const std::string& text) { child<Label>(page, name).setText(text); };
    write("num", Value(gPLAYER.getShengWang()).toText());
    write("total", Value(reputation_["mobai_total"].number()).toText());
    write("today", Value(reputation_["mobai_today"].number()).toText());
    write("today_sw", "+" + Value(reputation_["shengwang_today"].number()).toText());
    list_ = &binding<listViewEx>(child(page, "listview"));
    for (Node* row : list_->list().items()) {
        // The icons are attached once here; fill() later finds them with findAttachment() and only
        // changes their content.
        for (int at = 1; at <= 4; ++at)
            binding<Prop_icon_x>(child(*row, format("obj%d", at))).setShowPropInfoBox(true);
        // The row widgets are reused for different goals, so the handler looks up the goal by the
        // row's tag at the time of the tap.
        child<Widget>(*row, "get").onTap([this, row] {
            BUTTON_SOUND();
            claimReward(goals_[static_cast<std::size_t>(row->tag())]);
        });
    }
    // The list counts from 1 and `goals_` from 0: entry 1 gets tag 0.
    list_->setDataChangeCallback([this](Node& row, int at) {
        row.setTag(at - 1);
        fill(row, goals_[static_cast<std::size_t>(at) - 1]);
    });
    // The goals must exist before the list is told their number and refreshed, because its
    // callback reads them.
    updateGoals();
    list_->setTotalNum(goals_.size());
    list_->reset();
    list_->refresh();
    Widget& history = child<Widget>(page, "yilan");
    SP::loopInMiddle(history, "ui_0541", "1", -1);
    history.onTap([this] {
        BUTTON_SOUND();
        scene_.getTypeRankData(RANK_TYPE::HISTORY,
            [this] { scene_.add(make<bowHistoryUI>(&scene_), LOCAL_ZORDER_SCENE_UI_TOP); });
    });
    getChildByName<Widget>("back").onTap([this] {
        BUTTON_SOUND();
        scene_.backmainUI();
        remove();
    });
}

void myShengwangUI::updateGoals()
{
    const Value claims = rankScene::bowRecord(), days = cfg("EverydayPrestige");
    const double bows = static_cast<double>(claims["MoBaiList"].size());
    const double today = reputation_["shengwang_today"].number();
    const Value reputationGoal = days[forReputation], bowGoal = days[forBows];
    // For the daily bows the row shows progress, such as "2/5", where the other goals show the
    // value to reach.
    const std::string bowsOfMaximum = Value(bows).toText() + "/" + cfg("commondata")["worshipNum"]["value"].toText();
    goals_ = {
        {reputationGoal, reputationGoal["TypeValue"].toText(), 1, claims["MeiRiShengWang"].integer(1) != 0,
            today >= reputationGoal["TypeValue"].number(), true},
        {bowGoal, bowsOfMaximum, 2, claims["MeiRiMoBai"].integer(1) != 0, bows >= bowGoal["TypeValue"].number(), true}};
    for (const Value& row : cfg("CumulativePrestige").items())
        goals_.push_back({row, row["PrestigeValue"].toText(), 3, claims["LeiJiShengWang"].has(row["id"].toText()),
            row["PrestigeValue"].number() <= gPLAYER.getShengWang(), false});
    // The two daily goals stay at the top. Among the others, rewards not yet taken come first,
    // each group by rising PrestigeValue: 100 (taken), 300 and 200 become 200, 300, 100.
    std::ranges::stable_sort(goals_.begin() + 2, goals_.end(), [](const Goal& a, const Goal& b) {
        return a.taken != b.taken ? b.taken : a.row["PrestigeValue"].number() < b.row["PrestigeValue"].number();
    });
}

void myShengwangUI::fill(Node& row, const Goal& goal)
{
    child(row, "bg1").setVisible(goal.daily);
    child(row, "bg2").setVisible(!goal.daily);
    for (int picture = 1; picture <= 3; ++picture)
        child(row, format("pic%d", picture)).setVisible(picture == goal.picture);
    child<Label>(row, "num").setText(goal.numberText);
    // Exactly one of these three is visible. A reward that was taken counts as taken even if its
    // goal is not reached now.
    child(row, "yiget").setVisible(goal.taken);
    child(row, "get").setVisible(!goal.taken && goal.reached);
    child(row, "nook").setVisible(!goal.taken && !goal.reached);
    const Value rewards = rewardsOf(goal.row);
    // A row has four icons. Those without a reward are hidden, which also clears what a reused row
    // showed before.
    for (int at = 0; at < 4; ++at) {
        Node& icon = child(row, format("obj%d", at + 1));
        const Value reward = rewards[at];
        icon.setVisible(reward.isRecord());
        if (reward.isRecord())
            icon.findAttachment<Prop_icon_x>()->setIcon(reward["id"], reward["count"]);
    }
}

void myShengwangUI::claimReward(const Goal& goal)
{
    // The daily rewards are identified by the type alone and send the id 0. The others share one
    // type and are told apart by the id of their row.
    const int type = goal.daily ? goal.picture : forAllReputation;
    // The handler keeps its own copy of the row, because `goal` refers to an element of `goals_`,
    // and updateGoals() replaces that list before the rewards are shown.
    gNet.request(*this,
        Value::record({{"cmd", CLI_MOBAI_LINGQU}, {"type", type}, {"id", goal.daily ? Value(0) : goal.row["id"]},
            {"ShengWang", reputation_["shengwang_today"].number()}, {"hash", reputation_["shengwang_check"]}}),
        [this, type, row = goal.row](const Value& reply) {
            if (!isSuccess(reply))
                return sceneFun.toast(format("领取声望奖励失败! error=%d", resultOf(reply)));
            const Value claims = rankScene::bowRecord();
            // For total reputation, the presence of the id marks the reward as taken; each daily
            // reward has a flag of its own.
            if (type == forAllReputation)
                claims.ensureRecord("LeiJiShengWang").set(reply["id"].toText(), 1);
            else
                claims.set(type == forBows ? "MeiRiMoBai" : "MeiRiShengWang", 1);
            // Taking a reward changes the order and state of the goals but not their number, so
            // the list needs no new total.
            updateGoals();
            list_->refresh();
            NewGetPropsUI::open(rewardsOf(row));
        });
}

// --- the list of players who have bowed to the player, and the rules ---

bowHistoryUI::bowHistoryUI(rankScene* scene) : baseUI("ui_rank/history", scene)
{
    closedBy(*rootLayout(), {"mask"});
    const Value rows = scene->rankData(RANK_TYPE::HISTORY), guild = gROLEDATA["DataBuff"]["GongHui"]["id"];
    listViewEx& list = binding<listViewEx>(child(getChildByName("bg"), "listview"));
    // The callback runs after the constructor has returned, so it holds `rows` and `guild` by
    // value.
    list.setDataChangeCallback([rows, guild](Node& row, int at) {
        const Value bow = rows[at - 1];
        // Without the test for 0, a player who has no guild could match others who have none.
        const bool today = bow["mobai_time"].view() == "today", mate = guild.id() != 0 && bow["gonghui_id"] == guild;
        child<Label>(row, "name").setText(bow["char_name"].text());
        child(row, "today").setVisible(today);
        child(row, "yestoday").setVisible(!today);
        child(row, "union").setVisible(mate);
        // A guild mate who is also a friend gets only the guild mark.
        child(row, "friend").setVisible(!mate && friends::isFriend(friends::find(bow["char_id"])));
    });
    list.setTotalNum(rows.size());
    list.reset();
    list.refresh();
    child(getChildByName("bg"), "Text_empty").setVisible(rows.empty());
    showScaleEffect(&getChildByName("bg"));
}

// Sets no text itself, so what the box says comes from its layout.
rankExplain::rankExplain(Node* scene) : baseUI("ui_rank/l_explain", scene)
{
    closedBy(getChildByName("bgExplain"), {"mask", "close"});
    showScaleEffect(&getChildByName("bgExplain"));
}
