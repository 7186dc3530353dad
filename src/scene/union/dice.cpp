/*
 * Lets the player throw dice against another member of the guild, and pays out gold for the throws
 * of others. The server decides each throw before anything moves, and the animation only acts out
 * its answer. `throwFor` keeps the reply in `reply_`, then `roll`, `shake`, `showOutcome` and
 * `showBanner` follow one another, each started by the one before. Both boxes work on `myData` of
 * the guild scene: `diceUI` adds results to it, while `diceReward` reads the counters of passive
 * throws and clears them after a claim.
 */
#include "scene/union/dice.h"

#include "common/spine.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "engine/rich_text.h"
#include "net/gnet.h"
#include "progress/guild.h"
#include "scene/common/heroes/roleheadicon.h"
#include "scene/common/items/new_get_reward_box.h"
#include "scene/common/shops/afford.h"
#include "scene/scenefun.h"
#include "tools/anitools.h"
#include "tools/soundtools.h"

#include "base/random.h"
#include "rules/commands.h"

namespace {

// Pairs each counter in `Roll` with the guild rule that says how much gold one such throw brings.
// `goldOf` and `claimGold` both go through this table, so a new pair is paid and cleared alike.
constexpr const char* counters[][2] = {
    {"BeiDongWin", "passive_win_re"}, {"BeiDongLost", "passive_lost_re"}, {"BeiDongPing", "passive_draw_re"}};

// Keeps the newest five results with the oldest in front, one for each slot of `diceResult`: 1, 0,
// -1, 1, 1 followed by a 0 becomes 0, -1, 1, 1, 0. The loop also shortens a list that was longer
// before.
void addResult(const Value& member, int win)
{
    constexpr std::size_t maxResults = 5;
    const Value results = member.ensureList("RollResult");
    results.push(win);
    while (results.size() > maxResults)
        results.removeAt(0);
}

} // namespace

// Picks faces that fit a result already decided; the first is the player's own. The higher die
// starts at 2 unless it is a draw, because the lower one needs at least one face below it. A win
// may give 5 and 3, a loss 3 and 5, a draw 4 and 4.
std::pair<int, int> diceFaces(int win)
{
    Random& dice = visualRandom();
    const int high = static_cast<int>(dice.integer(win == 0 ? 1 : 2, 6));
    const int low = win == 0 ? high : static_cast<int>(dice.integer(1, high - 1));
    return win < 0 ? std::pair{low, high} : std::pair{high, low};
}

void diceResult::setResult(const Value& results)
{
    // Slots count from 1 and results from 0. With the results 1 and 0, slot 1 shows `o`, slot 2
    // shows `-`, and the other three are hidden. The default of 1 only matters for hidden slots.
    for (int at = 1; at <= 5; ++at) {
        Node& slot = getChildByName(std::to_string(at));
        const Value result = results[at - 1];
        slot.setVisible(!result.missing());
        child(slot, "o").setVisible(result.integer(1) != 0 && result.integer(1) != -1);
        child(slot, "-").setVisible(result.integer(1) == 0);
        child(slot, "x").setVisible(result.integer(1) == -1);
    }
}

// --- a throw ---

diceUI::diceUI(unionLobby& lobby, const Value& other)
    : baseUI("ui_union/diceUI", lobby.owner()), lobby_(lobby), other_(other)
{
    closedBy(bottom(), {"ok"});
    closedBy(*rootLayout(), {"mask"});
    // The player is on the left and the opponent on the right, here and in `showResults`.
    for (const auto& [side, member] : {std::pair{"left", lobby.guildScene().unionData["myData"]}, {"right", other}}) {
        Node& place = child(child(table(), "bg"), side);
        mainRoleHeadIcon& head = binding<mainRoleHeadIcon>(place);
        head.setRoleId(member["RoleType"]);
        head.setLevel(member["Lev"]);
        head.setQuality(member["QualityLv"].integer(1));
        head.setHuanHua(member["RoleType"], member["HuanHua"]["Select"]);
        child<Label>(place, "name").setText(member["Name"].text());
        // `showResults` finds this attachment again, so it must be bound before the call below.
        binding<diceResult>(child(place, "result"));
    }
    showResults();
    for (int stake = 1; stake <= 3; ++stake) {
        const Value row = cfg("roll_shaizi", stake);
        Node& item = child(child(table(), "choose"), format("item%d", stake));
        child<Label>(item, "num1").setText("+" + row["win_num"].toText());
        child<Label>(item, "num2").setText("+" + row["draw_num"].toText());
        child<Label>(child(item, "Image_2"), "num").setText(row["cost_num"].toText());
        Widget& click = child<Widget>(child(item, "Image_4"), "click");
        SP& light = click.add(SP::create("ui_0056"), -1);
        light.setPosition(child(item, "chip").position());
        light.setAnimation(0, format("1_%d", stake), true);
        click.onTap([this, stake] { throwFor(stake); });
    }
    showScaleEffect(&table());
}

void diceUI::showResults()
{
    for (const auto& [side, member] : {std::pair{"left", lobby_.guildScene().unionData["myData"]}, {"right", other_}}) {
        Node& place = child(child(table(), "bg"), side);
        const Value results = member["RollResult"];
        child(place, "result").findAttachment<diceResult>()->setResult(results);
        // Without any results, `no` takes the place of the row of slots.
        child(place, "result").setVisible(!results.empty());
        child(place, "no").setVisible(results.empty());
    }
}

void diceUI::throwFor(int stake)
{
    const Value row = cfg("roll_shaizi", stake);
    // A stake without a cost type needs no check. Otherwise nothing is sent if the player can't
    // afford it.
    if (row["cost_type"].id() != 0 && !afford(row["cost_type"], row["cost_num"].number()))
        return;
    BUTTON_SOUND();
    gNet.request(*this,
        Value::record({{"cmd", CLI_GONGHUI_SHAIZI_MATCH}, {"type", stake}, {"objPlayerId", other_["id"]}}),
        [this](const Value& reply) {
            if (!isSuccess(reply))
                return sceneFun.toast("Roll点失败!");
            // The steps of the animation run long after this callback has returned, so they read
            // the result from here.
            reply_ = reply;
            const Value me = lobby_.guildScene().unionData["myData"];
            const int win = static_cast<int>(reply["win"].integer());
            // The reply carries the new total and not a difference, so it replaces the old value.
            if (reply.has("TiaoZhanCount"))
                gPLAYER.setPowerPoint(reply["TiaoZhanCount"].number());
            if (reply["KeJin"].number() > 0)
                gPLAYER.dataEyeKejinStatistics("公会ROLL点", reply["KeJin"].number());
            // The opponent's result is the mirror image: a win of 1 is stored as -1 there, and a
            // draw stays 0.
            addResult(other_, -win);
            addResult(me, win);
            me.ensureRecord("Roll").add("Count", 1);
            roll();
        });
}

// Plays the throw: two cups cover the dice, and the dice become visible when the cups are lifted.
void diceUI::roll()
{
    getChildByName<Widget>("mask").onTap([] {}); // a tap beside the box no longer closes it
    child(table(), "choose").setVisible(false);
    bottom().setVisible(true);
    const auto [own, others] = diceFaces(static_cast<int>(reply_["win"].integer()));
    // Both cups move at the same time. Only the player's own one, marked by `true`, leads on to
    // the outcome.
    shake("node1", own, true);
    shake("node2", others, false);
}

void diceUI::shake(std::string_view place, int face, bool own)
{
    constexpr double viewSeconds = 0.4;
    Node& node = child(bottom(), place);
    Sprite& die = node.create<Sprite>(format("images/ui/union/6%d.png", face));
    // The die lies hidden under the cup until the animation sends its event `1`.
    die.setVisible(false);
    SP& cup = node.add(SP::create("ui_0059"));
    cup.setMirrored(!own);
    cup.setAnimation(0, "1");
    cup.registerSpineEventHandler(
        [this, &cup, &die, own](const Skeleton::EventInfo& event) {
            if (event.name != "1")
                return;
            die.setVisible(true);
            // Both cups send the event, so the sound and the shaking are tied to one of them to
            // happen only once.
            if (own) {
                KNOCK_SOUND();
                SHAKEING("shake3", table());
            }
            // Holds the lifted cup for 0.4 seconds to give a clear view of the die. The cup may be
            // gone when the time is up, hence the weak reference.
            cup.pause();
            after(viewSeconds, [cup = Weak<SP>(&cup)] {
                if (cup)
                    cup->resume();
            });
        },
        SP::Event::Custom);
    cup.onComplete([this, &cup, own] {
        cup.remove();
        // Without this condition, the outcome would be shown twice, once for each cup.
        if (own)
            showOutcome();
    });
}

void diceUI::showOutcome()
{
    const auto win = reply_["win"].integer();
    Node& place = child(bottom(), "node3");
    if (win > 0)
        place.add(SP::create("ui_0060")).setAnimation(0, "1", true);
    else
        place.create<Sprite>(win == 0 ? "images/ui/union/ping.png" : "images/ui/union/bai.png");
    place.setScale(0);
    // The picture grows past its size to 1.2 and settles at 1. After a short pause, half a second
    // in all, the banner follows.
    place.run(sequence({scaleTo(0.2, 1.2), scaleTo(0.1, 1), delay(0.2), [this] { showBanner(); }}));
}

void diceUI::showBanner()
{
    const auto win = reply_["win"].integer();
    const Value stake = cfg("roll_shaizi", reply_["type"]);
    // The data changed as soon as the reply came, but the lobby and the results are redrawn only
    // now, so that they don't give away the outcome while the dice are still covered.
    lobby_.refresh();
    showResults();
    // The name is built from the result, so the layout needs the nodes `bg1`, `bg0` and `bg-1`.
    Node& banner = child(bottom(), "bg" + std::to_string(win));
    banner.setVisible(true);
    if (win > 0)
        child<Label>(banner, "txt").setText("体力+" + stake["win_num"].toText());
    if (win == 0) {
        // A draw gives nothing if the stake was diamonds. The banner then shows 0 diamonds.
        constexpr int goldReward = 2;
        const bool gold = stake["draw_type"].integer() == goldReward;
        child<Label>(banner, "txt").setText(Value(stake["draw_num"].number()).toText());
        child<Sprite>(banner, "icon")
            .setPicture(gold ? "images/prop/coins_48.png" : "images/ui/common/icon_zuanshi.png");
    }
    // A loss never has a reward, and a draw has one only if its amount is above 0. This decides
    // both the caption of the button and the sound.
    const bool hasReward = win > 0 || (win == 0 && stake["draw_num"].number() > 0);
    child<Button>(bottom(), "ok").setCaption(hasReward ? "收下" : "确定");
    SP& gleam = banner.add(SP::create("ui_0409"));
    gleam.setPosition(banner.width() / 2, banner.height() / 2);
    gleam.setAnimation(0, "1");
    // The button is made visible only after the gleam, so the banner can be seen in full before
    // the player closes the box.
    gleam.onComplete([this, &gleam] {
        gleam.remove();
        child(bottom(), "ok").setVisible(true);
    });
    if (hasReward)
        GET_REWARD_SOUND();
}

// --- gold for throws of others ---

double diceReward::goldOf(const Value& dice)
{
    // Adds up count times gold for each pair. If wins brought 100 and losses 50, two wins and a
    // loss would give 250.
    double gold = 0;
    for (const auto& [count, rule] : counters)
        gold += dice[count].number() * guild::rule(rule);
    return gold;
}

diceReward::diceReward(unionLobby& lobby) : baseUI("ui_union/diceReward", lobby.owner()), lobby_(lobby)
{
    const Value dice = lobby.guildScene().unionData["myData"]["Roll"];
    const double gold = goldOf(dice);
    closedBy(*rootLayout(), {"mask"});
    Node& box = getChildByName("bg");
    Node& inside = child(box, "bg");
    child<Label>(child(inside, "bg"), "cost").setText(Value(gold).toText());
    const auto times = [&dice](const char* field) { return dice[field].number(); };
    RichText& text = child(inside, "txt").create<RichText>(0, 26);
    text.setOutline(2, {0, 0, 0});
    text.add("当前您被挑战");
    // The total is the sum of the three counters, and the loop below breaks it down again: 6
    // throws might read as 3 won, 1 drawn and 2 lost.
    text.add(Value(times("BeiDongWin") + times("BeiDongLost") + times("BeiDongPing")).toText() + "次", {255, 200, 0});
    for (const auto& [word, count, colour] : {std::tuple{"胜利", "BeiDongWin", Colour{0, 255, 0}},
             {"平局", "BeiDongPing", Colour{0, 255, 255}}, {"失败", "BeiDongLost", Colour{255, 96, 84}}}) {
        text.add("，");
        text.add(word + Value(times(count)).toText() + "次", colour);
    }
    text.add("。");
    text.setAnchor(0.5, 0.5);
    Widget& get = child<Widget>(inside, "get");
    // Without gold to collect, the box can still be read, but the button is disabled.
    setButtonEnable(get, gold > 0);
    get.onTap([this] {
        BUTTON_SOUND();
        claimGold();
    });
    showScaleEffect(&box);
}

void diceReward::claimGold()
{
    gNet.request(*this, Value::record({{"cmd", CLI_GONGHUI_SHAIZI_LINGQU}}), [this](const Value& reply) {
        if (!isSuccess(reply))
            return sceneFun.toast("领取Roll点奖金失败,请重试!");
        // Clears the counters only after a success, so a failed claim can be repeated. `Count`,
        // the number of the player's own throws, isn't in the table and stays as it is.
        for (const auto& [count, rule] : counters)
            lobby_.guildScene().unionData["myData"].ensureRecord("Roll").set(count, 0);
        // Follows the clearing, so that the lobby is redrawn with the counters at 0.
        lobby_.refresh();
        // This can be more than the box has offered, because others may have thrown dice against the player since then.
        NewGetPropsUI::open(Value::list({Value::record({{"id", OBJID::GOLD}, {"count", reply["gold"]}})}));
        close();
    });
}
