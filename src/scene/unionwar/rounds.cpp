/*
 * Fills the guild war pages from the first battle to the final ranking. Each page takes its data
 * from the shared `war` object and from the record or results given to its constructor. onAttach()
 * binds signs before other code looks them up with findAttachment(), which would otherwise be
 * dereferenced without a sign. Where a page has an updateRecord(), onAttach() ends with it. The
 * two reward pages share one claim button, whose state is kept in war.unionBattleData().
 */
#include "scene/unionwar/rounds.h"

#include "common/spine.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "net/gnet.h"
#include "progress/guild.h"
#include "rules/commands.h"
#include "rules/guildwar.h"
#include "scene/common/countdown.h"
#include "scene/common/items/new_get_reward_box.h"
#include "scene/common/listviewex.h"
#include "scene/common/shops/goldandtoken.h"
#include "scene/scenefun.h"
#include "scene/task/taskfacts.h"
#include "scene/unionwar/field.h"
#include "scene/unionwar/sign.h"
#include "scene/unionwar/titlebar.h"
#include "timeupdate/timeupdate.h"

namespace {

constexpr int medals = 3, lastReward = 5; // all guilds from the fifth rank on get the same reward

// List entries count from 1 and `results` from 0, so entry 1 shows results[0]. The callback
// captures its own Value, because the reference may not outlive this call.
void showResults(Node& list, const Value& results)
{
    listViewEx& rows = binding<listViewEx>(list);
    rows.setDataChangeCallback([results](Node& row, int entry) {
        war::showPlayerName(child<Label>(row, "name"), results[entry - 1]);
        child<Label>(row, "num").setText(Value(results[entry - 1]["killed"].number()).toText());
    });
    rows.setTotalNum(results.size());
    rows.refresh();
}

} // namespace

LineScore lineScore(const Value& fight)
{
    LineScore score;
    for (const Value& line : fight.items()) {
        // State 1 is a line won by the player's guild, and state 0 a line won by the other. The
        // fallback -1 keeps an undecided line out of both counts: the states 1, 0 and none give 1
        // to 1.
        score.own += line["state"].integer(-1) == 1;
        score.other += line["state"].integer(-1) == 0;
    }
    return score;
}

// --- a battle ---

void union_battle_zhandou_item_second::onAttach()
{
    binding<sign>(part("sign_own"));
    binding<sign>(part("sign_enemy"));
    dynamic_cast<Sprite&>(part("Sprite_round"))
        .setPicture(war::roundPicture(record_["round"].integer(), record_["score"].integer()));
    war::highlight(part("Button_field"));
    // record_ is read at the tap, so the battlefield opens with the record from the latest
    // updateRecord().
    onButton("Button_field", [this] { war.open<union_battling_zhankuang>(war, record_); });
    updateRecord(record_);
}

void union_battle_zhandou_item_second::updateRecord(const Value& record)
{
    constexpr int lines = 3;
    record_ = record;
    const auto [own, other] = lineScore(record["data"]["fight"]);
    setLabelText("AtlasLabel_own", std::to_string(own));
    setLabelText("AtlasLabel_enemy", std::to_string(other));
    // The sum reaches 3 when each line is decided: 2 and 1 show the text about waiting for the
    // other guilds, while 1 and 1 still send the player to the battlefield.
    setLabelText("Text_prompt", own + other == lines ? "服务器内所有公会战斗结束后自动进入下个阶段" : "战斗已经开始！快快前往战场吧！");
    part("sign_own").findAttachment<sign>()->showGuild(war.guild()["flag"]);
    part("sign_enemy").findAttachment<sign>()->showGuild(record["data"]["enemyFlag"]);
    countDown(dynamic_cast<Label&>(part("Text_next")), war.stageEnd());
}

void union_battle_zhandou_item_first::onAttach()
{
    const Value data = war.unionBattleData()["data"];
    const auto [own, other] = lineScore(data["fight"]);
    setLabelText("AtlasLabel_own", std::to_string(own));
    setLabelText("AtlasLabel_enemy", std::to_string(other));
    binding<sign>(part("sign_own")).showGuild(war.guild()["flag"]);
    binding<sign>(part("sign_enemy")).showGuild(data["enemyFlag"]);
    showResults(part("ListView"), results_["data"]);
    countDown(dynamic_cast<Label&>(part("Text_next")), war.stageEnd());
    onButton("Button_bracket", [this] { war.openBracket(false); });
}

// --- waiting for the next battle ---

void union_battle_zhunbei_item_first::onAttach()
{
    constexpr int preparing = 4, liningUp = 5, afterLast = 4;
    const auto stage = record_["stage"].integer(), round = record_["round"].integer();
    // Stage 4 keeps the texts of the layout. Stage 5 is tested before the round, so stage 5 in
    // round 4 still counts down to the battle. In other stages, round 4 counts down to the final
    // result, and other rounds to the next preparation.
    if (stage != preparing) {
        setLabelText("Text_1_0_0", stage == liningUp ? "距离战斗开始" : round == afterLast ? "距离结算" : "距离准备开始");
        setLabelText("Text_5", "自动晋级下轮比赛，做好战斗的准备吧！");
    }
    dynamic_cast<Sprite&>(part("Sprite_1")).setPicture(war::roundPicture(round, record_["score"].integer()));
    onButton("Button_1", [this] { war.openBracket(true); });
    updateRecord(record_);
}

void union_battle_zhunbei_item_first::updateRecord(const Value&)
{
    // The new record is not needed: the texts and the picture stay as onAttach() set them, and the
    // time comes from `war`.
    countDown(dynamic_cast<Label&>(part("diff")), war.stageEnd());
}

// --- rewards ---

void WarReward::updateButton(const unionbattle& war, Widget& button)
{
    using enum guildwar::Reward;
    constexpr int light = 1017;
    const auto reward = static_cast<guildwar::Reward>(war.unionBattleData()["reward"].integer());
    const bool due = reward == Claimable;
    baseUI::setButtonEnable(button, due);
    dynamic_cast<Button&>(button).setCaption(reward == Claimed ? "已领取" : reward == NotParticipating ? "未参战" : "领取");
    // This runs again after a claim, so the old glow is removed first. Otherwise it would stay on
    // the disabled button.
    button.removeChildren(light);
    if (!due)
        return;
    SP& glow = button.add(SP::create("ui_0017"));
    glow.setTag(light);
    glow.setPosition(button.width() / 2, button.height() / 2);
    glow.setAnimation(0, "2", true);
}

void WarReward::showReward(unionbattle& war, Widget& button)
{
    updateButton(war, button);
    // The callbacks hold references, so `war` and `button` must still exist when they run. The
    // state changes after a successful reply, not at the tap, so a failed request leaves the
    // reward claimable.
    button.onTap([&war, &button] {
        gNet.request(button, Value::record({{"cmd", CLI_UNION_BATTLE_GET_REWARD}}),
            [&war, &button](const Value& reply) {
                if (!isSuccess(reply))
                    return sceneFun.toast(reply["errMsg"].text("奖励没有领到，请重试！"));
                guild::own().set("ubgetrewardtime", gTime.getServerTime());
                // This has to come before updateButton(), which reads `reward` again and then
                // disables the button.
                war.unionBattleData().set("reward", static_cast<int>(guildwar::Reward::Claimed));
                war.guild().set("warReward", 0);
                war.guildScene().updateMarks();
                updateButton(war, button);
                NewGetPropsUI::open(reply["props"]);
            });
    });
}

void union_battle_zhunbei_item_second::onAttach()
{
    Node& rewardPanel = part("Image_1_0");
    war::bindIcons(rewardPanel, "ProjectNode_%d", 1, 4);
    war::showIcons(rewardPanel, "ProjectNode_%d", 1, 4, cfg("gildewaraward", lastReward)["personalaward"]);
    showReward(war, child<Widget>(rewardPanel, "Button_6"));
    showResults(part("ListView_1"), results_["data"]);
    // The leader needs no VIP level here, and both cases open the member's own settings, not the
    // guild's.
    onButton("Button_1", [this] {
        // Not only the leader can join automatically, but every member whose VIP level allows it.
        if (war.guild()["HuiZhangId"].id() == gROLEDATA["UserID"].id()
            || gPLAYER.getVipValue()["AutoSign"].integer() == 1)
            war.open<auto_baoming_dialog>(war, auto_baoming_dialog::SettingsOwner::Member);
        else
            sceneFun.toast(format("VIP%d才能自动参战！", lowestVipWith("AutoSign")));
    });
}

void union_battle_jiesuan_item::onAttach()
{
    const Value places = record_["data"];
    // Places 1 to 3 have no number unless `always` is set: place 2 shows just its badge in the
    // list, but also its number in the panel of the player's guild.
    const auto showBadge = [](Node& in, int place, bool always) {
        child<ImageView>(in, "badge").setPicture(war::placePicture(place));
        child<Label>(in, "Text_place").setText(always || place > medals ? std::to_string(place) : "");
    };
    listViewEx& list = binding<listViewEx>(part("ListView"));
    for (Node* row : list.list().items())
        binding<sign>(child(*row, "sign")).letTouchesThrough();
    list.setDataChangeCallback([this, places, showBadge](Node& row, int place) {
        const Value guild = places[place - 1];
        sign& banner = *child(row, "sign").findAttachment<sign>();
        banner.showGuild(guild["flag"], war.isOwn(guild["id"]));
        // Set for each row, also to hide the hat, because rows are reused. The limit keeps the
        // picture in range: place 7 gets the picture of place 3, but hidden.
        banner.set_hat(place <= medals, std::min(place, medals));
        showBadge(row, place, false);
        child<Label>(row, "Text_name").setText(guild["name"].text());
    });
    list.setTotalNum(places.size());
    list.refresh();

    // 0 means that the guild is not in the ranking. It is then shown as place 5, with the name and
    // flag from war.guild().
    int own = 0;
    for (int place = 1; place <= static_cast<int>(places.size()); ++place)
        if (war.isOwn(places[place - 1]["id"]))
            own = place;
    const int shown = own > 0 ? own : lastReward;
    Node& panel = part("Panel_own");
    showBadge(panel, shown, true);
    child<Label>(panel, "Text_name")
        .setText(own > 0 ? places[own - 1]["name"].text() : war.guild()["GongHuiName"].text());
    sign& banner = binding<sign>(child(panel, "sign"));
    banner.showGuild(own > 0 ? places[own - 1]["flag"] : war.guild()["flag"], true);
    // The first test is needed because 0 also passes `own <= medals`.
    banner.set_hat(own > 0 && own <= medals, std::min(shown, medals));
    setLabelText("Text_summary", format("公会战已结束，您的公会在本届公会战中的战绩是：服务器第%d名", shown));
    Node& rewardPanel = part("prize");
    war::bindIcons(rewardPanel, "ProjectNode_%d", 1, 4);
    war::showIcons(rewardPanel, "ProjectNode_%d", 1, 4,
        cfg("gildewaraward", std::min(shown, lastReward))["personalaward"]);
    showReward(war, child<Widget>(rewardPanel, "Button_get"));
}
