/*
 * Shows the goals and offers of one selected day after the server's opening, and lets the player
 * claim rewards, buy offers or go to the screen where a goal can be reached. select stores the day
 * in day_ and calls show, which sorts the day's goals, refills the list rows through fill and
 * updates the bookmarks. A claim or a purchase sends a request, and its reply leads to load, which
 * asks for the records and shows the page again. The state of a goal is not kept here but read
 * from checkState whenever it is needed.
 */
#include "common/gotosw.h"
#include "common/screens.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "progress/goals.h"
#include "progress/vip.h"
#include "rules/commands.h"
#include "rules/dungeon.h"
#include "rules/growthbook.h"
#include "rules/timeutil.h"
#include "scene/base/basescene.h"
#include "scene/common/countdown.h"
#include "scene/common/items/gotpropsui.h"
#include "scene/common/items/prop_icon_x.h"
#include "scene/common/keepuptodate.h"
#include "scene/common/shops/goldandtoken.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"
#include "tools/dates.h"
#include "tools/scenetools.h"
#include "tools/soundtools.h"

#include "engine/label.h"
#include "engine/scroll.h"
#include "engine/sprite.h"

#include <algorithm>
#include <cmath>

namespace {

using growthBook::days;

// Days count from 1: half a day after the start gives 0 + 1 = 1, and exactly one day gives 2. The
// result keeps rising after the last day, and the screen takes today() > days as the sign that the
// activity has ended.
int today() { return static_cast<int>(std::floor(getTimeFromOpenServerTimeOclockToNow() / TimeUtil::day)) + 1; }
bool isSale(const Value& goal) { return goal["target_type"].integer() == growthBook::Purchase; }
bool isClaimable(const Value& goal)
{
    const GoalState state = checkState(goal);
    return !isSale(goal) && state.reached && !state.claimed;
}

// Returns the map on which a goal can be reached. For goals about stars, any map will do, so it returns the first one
// on which the player can still get stars.
Value placeOf(const Value& goal)
{
    // Difficult maps are skipped, and so are maps that already have their full number of stars.
    if (goal["target_type"].integer() == growthBook::Stars)
        for (const Value& id : sMissionMap.value().keysById())
            if (dungeon::getTypeByMapId(id.id()) != DUNGEON_TYPE::DIFFCULT
                && dungeon::getMissionMapStarNum(id.id()) < dungeon::getMissionMapStarMax(id.id()))
                return id.id();
    // Other types of goals name their map here. A goal about stars also gets this value when the
    // loop finds no map.
    return goal["target_condition1"];
}

// Opens the screen on which the goal can be reached.
void openScreenFor(const Value& goal)
{
    using Panel = RoleGrowTypeEnum;
    // The first hero in the order of the ids. If the player has none, cases 2 and 4 pass a missing
    // value and true, in the same way as the cases that name no hero.
    const Value hero = sMercenaryData.value().keysById().empty() ? Value() : sMercenaryData.value().keysById().front();
    switch (goal["gotoid"].integer()) {
    case 1:
        // The event is registered before the change of scene, under the name of the scene that is
        // about to be shown.
        gTime.registerEvent("openTaksUI", "mainScene");
        return sceneFun.popToTheSceneByName("mainScene");
    case 2: gotoRoleGrowByUidAndType(hero, hero.missing(), Panel::UP_GRADE); return;
    case 3: gotoRoleGrowByUidAndType({}, true, Panel::UP_STAGE); return;
    case 4: gotoRoleGrowByUidAndType(hero, hero.missing(), Panel::UP_STAGE); return;
    case 5: gotoRoleGrowByUidAndType({}, true, Panel::UP_STAR); return;
    case 7: gotoRoleGrowByUidAndType({}, true, Panel::SKILL); return;
    case 8: gotoTuJian(); return;
    case 9:
        if (const Value mapId = placeOf(goal); dungeon::getTypeByMapId(mapId.id()) == DUNGEON_TYPE::HERO)
            gotoHeroPveDungeonByMapId(mapId);
        else
            gotoPveDungeonByMapId(mapId);
        return;
    case 10: gotoHeroPveDungeonByMapId(goal["target_condition1"]); return;
    case 11: gotodragonTower(); return;
    case 12: gotoShouShiZhiZao(); return;
    case 13: gotoRoleGrowByUidAndType({}, true, Panel::FUMO); return;
    case 14:
        if (goal["target_type"].integer() == growthBook::Packs)
            gotoMallByType(MALL_PAGE_TYPE::ADVICE);
        else
            gotoRecharge();
        return;
    case 15: gotoArchaeology(); return;
    case 16: gotoRoleGrowByUidAndType({}, true, Panel::GLYPHS); return;
    case 17: goArena(1); return;
    default: return;
    }
}

// The text of a goal in two parts, such as "主角进阶到" and "蓝色+1", because the name of a quality is shown in its
// colour.
struct Title {
    std::string plainText, quality;
    Colour colour;
};
// Cuts the text in front of the colour word: "主角进阶到蓝色+1" becomes "主角进阶到" and "蓝色+1", in the third
// ink.
Title titleOf(const Value& goal)
{
    constexpr std::string_view colours[] = {"白色", "绿色", "蓝色", "紫色", "橙色"};
    // The usual colours of the qualities, but darker, because the texts are on light paper.
    constexpr Colour inks[] = {
        {0x6a, 0x5a, 0x4a}, {0x2e, 0x7a, 0x1e}, {0x1a, 0x5a, 0xb0}, {0x8a, 0x2a, 0xa8}, {0xc0, 0x5a, 0x0a}};
    const std::string text = goal["condition_des"].text();
    // The words are tried in the order of the array, not in the order of the text. colours and
    // inks share the index, so a new quality needs an entry at the same place in both.
    for (std::size_t at = 0; at < std::size(colours); ++at)
        if (const std::size_t position = text.find(colours[at]); position != text.npos)
            return {text.substr(0, position), text.substr(position), inks[at]};
    return {text, "", {}};
}

} // namespace

// The screen with the book of the first seven days. Each day has a bookmark and its own goals, and the picture of a
// tree that grows from day to day.
class growBookScene : public baseScene {
public:
    growBookScene();

private:
    Node& part(std::string_view name) const { return child(getChildByName("main"), name); }
    Node& left(std::string_view name) const { return child(part("left"), name); }
    ListView& list() const { return dynamic_cast<ListView&>(part("list")); }
    static std::vector<Value> goalsOf(int day);
    void load();
    void select(int day);
    void show();
    void showDays();
    void fill(Node& row, const Value& goal);
    void fillSale(Node& row, const Value& goal);
    void claim(const Value& goal);
    void growTree();
    void playPageTurn(bool forwards);

    // 0 until the first call of select, which then leaves out the page turn; afterwards a day from
    // 1 to days.
    int day_ = 0;
    goldAndToken* money_ = nullptr;
};

const screens::Registered<growBookScene> registered("GrowBook_scene");

growBookScene::growBookScene() : baseScene("ui_grow_book/s_grow_book_scene")
{
    setName("GrowBook_scene");
    // Must be set before select is called below, because show uses money_.
    money_ = &binding<goldAndToken>(getChildByName("money"));
    getChildByName<Widget>("close").onTap([] {
        UI_CLOSE_SOUND();
        sceneFun.popScene();
    });
    // The sample row is cloned before removeItems takes it away. show gets its new rows from this
    // template.
    list().setItemTemplate(list().item(0)->clone());
    list().removeItems();
    for (int day = 1; day <= days; ++day)
        dynamic_cast<Widget&>(part(format("day_%d", day))).onTap([this, day] {
            UI_PAGECHANGE_SOUND();
            // The day is worked out at the time of the tap, so a day that begins while the screen
            // is open can be chosen at once.
            if (day > today())
                return sceneFun.toast("还没有解锁！");
            if (day != day_)
                select(day);
        });
    countDown(dynamic_cast<Label&>(left("time")), gTime.getOpenServerTimeFromZeroClock() + days * TimeUtil::day, {},
        [](double seconds) {
            // The fraction is cut off, so the text already changes to the end message when less
            // than one second is left.
            const auto secondsLeft = static_cast<int>(seconds);
            if (secondsLeft <= 0)
                return std::string("活动已经结束");
            // 93784 seconds give 1 day, 26 % 24 = 2 hours, 1563 % 60 = 3 minutes and 4 seconds,
            // shown as 1天2:03:04.
            const int daysLeft = secondsLeft / 86400, hours = secondsLeft / 3600 % 24, minutes = secondsLeft / 60 % 60;
            return format("活动结束时间:%d天%d:%02d:%02d", daysLeft, hours, minutes, secondsLeft % 60);
        });
    // After the end today() is higher than days, so the clamp keeps the book on its last page.
    int first = std::clamp(today(), 1, days); // the first day with rewards to claim, otherwise today
    // The search runs upwards and stops at the first match: with rewards waiting on days 2 and 4,
    // the book opens on day 2.
    for (int day = 1; day <= std::min(today(), days); ++day)
        if (std::ranges::any_of(goalsOf(day), isClaimable)) {
            first = day;
            break;
        }
    select(first);
    // select has already shown the page with the data at hand; load brings it up to date.
    keepUpToDate(*this, [this] { load(); });
}

void growBookScene::load()
{
    // The reply itself is not read here, because show gets the state of each goal from checkState.
    gNet.request(
        *this, Value::record({{"cmd", CLI_LOAD_CZBD_RECODE}}), [this](const Value&) { show(); },
        GameConnection::withoutLock);
}

// Returns the goals of a day: first those with a reward to claim, then unfinished goals and available offers, then
// finished goals and sold-out offers.
std::vector<Value> growBookScene::goalsOf(int day)
{
    std::vector<Value> goals;
    for (const Value& id : cfg("target").keysById())
        if (const Value goal = cfg("target", id); goal["stageid"].integer() == day)
            goals.push_back(goal);
    // The sort is stable, so goals of equal rank keep the order of their ids. The rank is worked
    // out during the comparisons, so checkState must not change its answers while the sort runs.
    std::ranges::stable_sort(goals, {}, [](const Value& goal) {
        const GoalState state = checkState(goal);
        return isClaimable(goal) ? 0 : state.claimed || (isSale(goal) && !state.reached) ? 2 : 1;
    });
    return goals;
}

void growBookScene::select(int day)
{
    constexpr double slideDistance = 14, slideSeconds = 0.15;
    // day_ must change before the calls below, because show and growTree read it.
    const int before = std::exchange(day_, day);
    if (before != 0) { // no page is turned when the screen opens
        playPageTurn(day > before);
        // The bookmark is shifted first and then slides back to its place. Both steps need the
        // same distance, or the bookmark would wander a little with each selection.
        part(format("day_%d", day)).addOffset({slideDistance, 0});
        part(format("day_%d", day)).run(moveBy(slideSeconds, {-slideDistance, 0}));
    }
    // The rows are exchanged before the jump, so the list goes to the top of the new page. show
    // does not jump itself, so a refresh after a claim doesn't ask the list to scroll.
    show();
    list().jumpToTop();
    growTree();
}

// Shows a page being turned in front of the new day's goals. It is turned to the next page if `forwards` is true,
// otherwise to the previous one.
void growBookScene::playPageTurn(bool forwards)
{
    constexpr double turnSeconds = 0.25;
    Node& page = part("turn");
    // The player can choose another day while a page is still turning. The old actions are
    // stopped, and visibility, opacity and scale are set again, so that nothing is left over from
    // the earlier turn.
    page.stopActions();
    page.setVisible(true);
    page.setOpacity(255);
    // Forwards, the page starts at full width and shrinks to nothing. Backwards, it starts as a
    // narrow strip and widens.
    page.setScale(forwards ? 1 : 0.05, 1);
    // A page turned backwards ends at full width and would hide the goals, so it fades as well.
    // The fade waits 0.15 seconds and takes 0.15, so this turn lasts 0.3 seconds instead of 0.25.
    const auto fade = sequence({delay(turnSeconds * 0.6), fadeOut(turnSeconds * 0.6)});
    const auto turn = forwards ? scaleTo(turnSeconds, 0, 1).ease(sineIn)
                               : together({scaleTo(turnSeconds, 1, 1).ease(sineOut), fade});
    page.run(sequence({turn, hide()}));
}

void growBookScene::growTree()
{
    constexpr double growSeconds = 0.4;
    Sprite& tree = dynamic_cast<Sprite&>(left("picture"));
    tree.setPicture(format("images/growbook/day-%d.png", day_));
    // An earlier growth would otherwise go on changing the scale and opacity that are set next.
    tree.stopActions();
    tree.setScale(0.94);
    tree.setOpacity(60);
    tree.run(together({fadeIn(growSeconds), scaleTo(growSeconds, 1).ease(sineOut)}));
}

void growBookScene::show()
{
    const std::vector<Value> goals = goalsOf(day_);
    // Existing rows are reused and missing ones added. With 5 rows and 3 goals, rows 0 to 2 are
    // filled again, and the loop below removes index 3 twice, because the later row moves up.
    for (std::size_t at = 0; at < goals.size(); ++at)
        fill(at < list().items().size() ? *list().item(at) : list().pushNewItem(), goals[at]);
    while (list().items().size() > goals.size())
        list().removeItem(goals.size());
    // Offers don't count towards the day's progress. A goal counts as done when it is reached,
    // even if its reward is still waiting.
    const auto counts = [](const Value& goal) { return !isSale(goal); };
    const auto all = std::ranges::count_if(goals, counts);
    const auto done = std::ranges::count_if(goals,
        [&](const Value& goal) { return counts(goal) && checkState(goal).reached; });
    dynamic_cast<Label&>(left("name")).setText(format("第%d天", day_));
    dynamic_cast<Label&>(left("done")).setText(format("%d/%d", static_cast<int>(done), static_cast<int>(all)));
    // A day without countable goals shows an empty bar instead of dividing by zero; 2 of 8 goals
    // give 25 percent.
    child<LoadingBar>(left("bar"), "fill")
        .setPercent(all > 0 ? 100.0 * static_cast<double>(done) / static_cast<double>(all) : 0);
    showDays();
    money_->updateInfo();
}

void growBookScene::showDays()
{
    for (int day = 1; day <= days; ++day) {
        Node& mark = part(format("day_%d", day));
        const bool open = day <= today();
        child(mark, "on").setVisible(day == day_);
        child(mark, "off").setVisible(day != day_);
        child(mark, "lock").setVisible(!open);
        child(mark, "icon").setGrey(!open);
        child(mark, "icon").setOpacity(open ? 255 : 120);
        // Locked days get no mark, and after the end no day does, because fill then offers no
        // reward either.
        child(mark, "tishi").setVisible(open && today() <= days && std::ranges::any_of(goalsOf(day), isClaimable));
    }
}

// A row may have shown another goal before, so texts, visibility and tap handlers are all set for
// the new one.
void growBookScene::fill(Node& row, const Value& goal)
{
    const GoalState state = checkState(goal);
    // For an offer, "reached" means that it can still be bought.
    const bool sale = isSale(goal), hasEnded = today() > days, soldOut = sale && !state.reached;
    const Title title = titleOf(goal);
    Label &words = child<Label>(row, "des"), &quality = child<Label>(row, "quality"), &hint = child<Label>(row, "hint");
    words.setText(title.plainText);
    quality.setText(title.quality);
    quality.setColour(title.colour);
    // The quality follows directly after the plain text, so the position is worked out after
    // setText: words at x 20 with a width of 90 put it at 110.
    quality.setX(words.x() + words.naturalWidth());
    hint.setVisible(!sale);
    hint.setText(goal["target_type"].integer() == growthBook::Payments
            ? format("(%d/%d)", static_cast<std::int64_t>(gVip.getMoneyExp()), goal["target_num"].integer())
            : goal["prompt_des"].toText());
    const Value items = chestItems(goal["reward_id"]);
    // The row has four cells. Further items are not shown here, although the box after a claim
    // gets the full list.
    for (std::size_t at = 0; at < 4; ++at) {
        Node& cell = child(row, format("prop_%d", at + 1));
        cell.setVisible(at < items.size());
        if (at < items.size())
            showItemInCell(cell, items[at]["id"], items[at]["count"]);
    }
    const bool canClaim = isClaimable(goal) && !hasEnded;
    const bool hasLink = !state.reached && !sale && goal["gotoid"].integer() != 0 && !hasEnded;
    // The conditions keep the buttons from overlapping. An unfinished goal with a link shows "off"
    // and "go", and without a link "off" and "wait". An offer on sale shows "off", "buy" and
    // "sale"; a sold-out one has "got" in place of "buy". After the end, an unclaimed goal shows
    // "off" and "wait".
    for (const auto& [name, visible] : {std::pair{"on", canClaim}, {"off", !canClaim}, {"get", canClaim},
             {"go", hasLink}, {"buy", sale && !soldOut && !hasEnded}, {"got", state.claimed || soldOut},
             {"wait", !canClaim && !hasLink && !state.claimed && (!sale || hasEnded) && !soldOut}, {"sale", sale}})
        child(row, name).setVisible(visible);
    // The goal is captured by value, because the list made by show no longer exists when the
    // player taps.
    child<Widget>(row, "get").onTap([this, goal] {
        BUTTON_SOUND();
        claim(goal);
    });
    child<Widget>(row, "go").onTap([goal] {
        GO_CLICK_SOUND();
        openScreenFor(goal);
    });
    if (sale)
        fillSale(row, goal);
}

void growBookScene::fillSale(Node& row, const Value& goal)
{
    // For offers, target_condition1 is the old price and target_condition2 the price to pay,
    // whereas placeOf reads target_condition1 as a map.
    Node& sale = child(row, "sale");
    Label& old = child<Label>(sale, "old");
    old.setText("原价 " + goal["target_condition1"].toText());
    // The line through the old price is as wide as its text, so the text must be set first.
    child<Widget>(sale, "line").setSize({old.width(), 3});
    // A number before 折 is the part of the price that is still paid, in tenths: 8折 means 80
    // percent of the old price.
    child<Label>(sale, "tag").setText(goal["zhekou"].toText() + "折");
    child<Label>(sale, "left").setText(format("(剩余%d件)", static_cast<int>(growthBook::purchasesLeft(goal, gROLEDATA))));
    Widget& buy = child<Widget>(row, "buy");
    child<Label>(buy, "num").setText(goal["target_condition2"].toText());
    buy.onTap([this, goal] {
        BUTTON_SOUND();
        // Exactly the price is enough. If the player has less, no request is sent.
        if (gPLAYER.getKeJin() < goal["target_condition2"].number())
            return sceneFun.toast("氪钻不足！");
        claim(goal);
    });
}

// Serves rewards and purchases alike: the request has the same command for both and names just the
// row of the table.
void growBookScene::claim(const Value& goal)
{
    const Value request = Value::record({{"cmd", CLI_CHENG_ZHANG_BAO_DIAN_LINGQU}, {"id", goal["id"].toText()}});
    gNet.request(*this, request, [this, goal](const Value& reply) {
        if (isSuccess(reply))
            showGetRewardBox(chestItems(goal["reward_id"]));
        else
            sceneFun.toast("领取失败，请稍后再试");
        // Runs after a failure too, so that a row with an outdated state is corrected. show
        // updates the page at once, and the reply to load updates it again later.
        load();
        show();
    });
}
