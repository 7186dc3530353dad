/*
 * Draws the sign-in board and turns taps into requests to sign a day, make up for a missed one or
 * claim a week's bonus. The helpers at the top read the shared sMonthSign record on each call, so
 * a redraw shows whatever it holds at that moment. onAttach() has to run before redraw(), because
 * it binds the icons that redraw() looks up. Days and weeks both end in sign(), whose reply
 * redraws the board or, on failure, loads it again.
 */
#include "scene/activity/activitypage.h"

#include "common/systems.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "net/gnet.h"
#include "refresh/refreshnode.h"
#include "rules/commands.h"
#include "rules/signin.h"
#include "rules/systems.h"
#include "scene/active/specialgoods.h"
#include "scene/common/items/prop_icon_x.h"
#include "scene/common/items/prop_tips_ui.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"
#include "tools/formulatools.h"
#include "tools/scenetools.h"
#include "tools/soundtools.h"

#include "engine/label.h"
#include "engine/sprite.h"

namespace {

// Item id of the card for missed days, used both to count the player's cards and to offer more.
constexpr std::int64_t stampCard = 65;

Value board() { return sMonthSign.value(); }
// `lun` counts from 0 and the configuration from 1, so `lun` 0 reads entry 1.
Value rewards() { return cfg("monthSign", board()["lun"].integer() + 1); }
// Uses the server's time, so the clock of the device does not decide which day is open.
int today() { return signIn::dayNumber(board(), gTime.getServerTime()); }
int dayState(int day) { return static_cast<int>(cell(board()["dayActiveData"], day).integer()); }
bool isTaken(int week) { return cell(board()["dayExtrData"], week).integer() != 0; }

// The sign-in board: 28 days with a reward for each, and a bonus for each whole week.
class monthSign : public ActivityPage {
public:
    void onAttach() override;
    // Shows the known board at once and again after the reply. Unlike a sign-in, this does not
    // call `changed`.
    void load() override
    {
        redraw();
        gNet.request(
            node(), Value::record({{"cmd", CLI_LOAD_MONTHSIGN_INFO}}), [this](const Value&) { redraw(); },
            GameConnection::withoutLock);
    }
    void redraw() override;
    bool hasClaimable() const override { return refreshRedPoint(MOD_SIGN); }
    // Only today counts: missed days or an unclaimed week's bonus do not keep the page unfinished.
    bool isFinished() const override { return dayState(today()) == signIn::Signed; }

private:
    void fillDay(Node& place, int day);
    void fillWeek(Node& place, int week);
    void pressDay(int day);
    void sign(int index);
    void offerStampCard(std::string_view question);
    Value lun_; // which of the two sets of rewards is shown; the sets alternate every 28 days
};

void monthSign::onAttach()
{
    for (int day = 1; day <= signIn::days; ++day) {
        Widget& place = getChildByName<Widget>(format("day_%d", day));
        // The icon must not take the tap, because the whole day's widget handles it in pressDay().
        binding<Prop_icon_x>(childNode(place, "item")).setTouchEnabled(false);
        // Marks the second and fifth day of each week: 2, 5, 9, 12 and so on.
        childNode(place, "badge").setVisible(day % signIn::week == 2 || day % signIn::week == 5);
        place.onTap([this, day] {
            BUTTON_SOUND();
            pressDay(day);
        });
    }
    for (int week = 1; week <= signIn::weeks; ++week)
        getChildByName<Widget>(format("week_%d", week)).onTap([this, week] {
            BUTTON_SOUND();
            // A week that cannot be claimed shows its special reward instead, with a text that
            // depends on whether it was already taken.
            if (signIn::canClaimWeek(board(), week))
                return sign(signIn::bonusOffset + week);
            Prop_tips_UI::open(rewards()[format("special_%d", week)])
                .setOtherTisp(isTaken(week) ? "已经领过了" : "前置7日全部签到后可以领取");
        });
    child<Widget>(getChildByName("cards"), "add").onTap([this] {
        BUTTON_SOUND();
        offerStampCard("要买一张补签卡吗？");
    });
}

void monthSign::redraw()
{
    // lun_ starts empty, so the first board with a `lun` counts as a new round. Icons are set only
    // on such a change, while the look of the days is updated on each redraw.
    const bool isNewRound = std::exchange(lun_, board()["lun"]) != board()["lun"];
    for (int day = 1; day <= signIn::days; ++day) {
        Node& place = getChildByName(format("day_%d", day));
        if (isNewRound)
            childNode(place, "item")
                .findAttachment<Prop_icon_x>()
                ->setIcon(rewards()[format("day_%d", day)], rewards()[format("day_sum%d", day)]);
        fillDay(place, day);
    }
    for (int week = 1; week <= signIn::weeks; ++week)
        fillWeek(getChildByName(format("week_%d", week)), week);
    getChildByName<Label>("sum").setText(std::to_string(signIn::signedDays(board(), 1, signIn::days)));
    child<Label>(getChildByName("cards"), "num").setText(Value(getHavePropNum(stampCard)).toText());
}

void monthSign::fillDay(Node& place, int day)
{
    const int state = dayState(day);
    const bool isToday = day == today() && state == signIn::Open;
    // A past day can still be stored as Open, so it is compared with today. If today is 10, an
    // open day 8 looks missed, day 10 is `now` and day 12 is `off`.
    const bool missed = state == signIn::Missed || (day < today() && state == signIn::Open);
    const char* look = "off";
    if (state == signIn::Signed)
        look = "on";
    else if (isToday)
        look = "now";
    else if (missed)
        look = "missed";
    child<Sprite>(place, "pane").setPicture(format("images/gift/pane-%s.png", look));
    childNode(place, "signed").setVisible(state == signIn::Signed);
    childNode(place, "today").setVisible(isToday);
    childNode(place, "missed").setVisible(missed);
    childNode(place, "item").findAttachment<Prop_icon_x>()->setDark(state == signIn::Signed);
}

// The bonus shown is worked out from the days signed so far in this week, so it is set again on
// each redraw.
void monthSign::fillWeek(Node& place, int week)
{
    const int signedDays = signIn::signedInWeek(board(), week);
    childNode(place, "on").setVisible(signIn::canClaimWeek(board(), week));
    childNode(place, "got").setVisible(isTaken(week));
    child<Label>(place, "num").setText(Value(signIn::weekBonus(rewards(), week, signedDays)).toText());
    child<Label>(place, "had").setText(format("%d/%d天", signedDays, signIn::week));
}

// Signs today if it is open, and shows the item's details for any day not stored as Missed. A
// missed day needs at least one card; without one the player is offered a purchase.
void monthSign::pressDay(int day)
{
    const int state = dayState(day);
    if (state == signIn::Open && day == today())
        return sign(day);
    if (state != signIn::Missed)
        return childNode(getChildByName(format("day_%d", day)), "item").findAttachment<Prop_icon_x>()->onClickProp();
    if (getHavePropNum(stampCard) >= 1)
        return sign(day);
    offerStampCard("补签卡不足，是否购买补签卡?");
}

// Buying a card does not sign the missed day. The player has to tap that day again.
void monthSign::offerStampCard(std::string_view question)
{
    offerSpecialGoods(node(), stampCard, question, [this] {
        redraw();
        changed();
    });
}

// `index` is a day number, or bonusOffset plus the week for a bonus, as both share one command.
void monthSign::sign(int index)
{
    if (!isCanClickSystemByType(OPEN_SYSTEM_LEVEL_TYPE::ACTIVITY))
        return sceneFun.toast(getClickTextByType(OPEN_SYSTEM_LEVEL_TYPE::ACTIVITY));
    gNet.request(node(), Value::record({{"cmd", CLI_GET_MONTHSIGN_AWARD}, {"awardIndex", index}}),
        [this](const Value& reply) {
            if (!isSuccess(reply)) {
                sceneFun.toast("签到失败，请稍后再试");
                return load();
            }
            STAR_SOUND();
            redraw();
            changed();
            // Shows the item and count from the reply, not those in the configuration.
            showGetRewardBox(Value::list({Value::record({{"id", reply["itemId"]}, {"count", reply["count"]}})}));
        });
}

} // namespace

// The node needs the same named children as the page's own layout, since onAttach() looks them up.
ActivityPage& bindMonthSign(Node& board) { return board.attach<monthSign>(); }

Ref<Widget> monthSignPage()
{
    const Ref<Widget> page = widgetLayout("ui_activity/l_month_sign");
    bindMonthSign(*page);
    return page;
}
