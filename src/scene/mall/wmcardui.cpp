/*
 * Fills the panels of two diamond cards, sells the cards and collects their daily diamonds. What
 * differs between the cards sits in the table `cards`, so setup, refresh and claim run the same
 * code for both. The page keeps no card state of its own: updateInfo() reads DataBuff and the
 * server time afresh, once a second, when keepUpToDate() asks for it and after the reply to a
 * claim.
 */
#include "scene/mall/mallscene.h"

#include "common/screens.h"
#include "common/spine.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "rules/recharge.h"
#include "rules/timeutil.h"
#include "scene/base/press.h"
#include "scene/common/items/new_get_reward_box.h"
#include "scene/common/keepuptodate.h"
#include "scene/recharge/chargemodule.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"
#include "tools/anitools.h"
#include "tools/soundtools.h"

namespace {

Value buff(std::string_view field) { return gROLEDATA["DataBuff"][field]; }

// MonthCard holds the time at which the card ends, and that moment still counts as owned. The null
// check comes first, so a player without the field owns no card.
bool ownsMonthCard() { return !buff("MonthCard").isNull() && gTime.getServerTime() <= buff("MonthCard").number(); }
bool ownsLifelongCard() { return buff("ZhongShenCard").integer() == -1; }

// Button actions and reply handlers hold references to these entries long after the loops that set
// them up, so the table must keep its static lifetime.
constexpr struct Card {
    const char* panel;
    // `product`: id in the table `shangpin`; `claim`: the card's number in requests for its daily diamonds.
    int product, claim;
    const char *oldPrice, *dailyAmountRule, *claimDayField;
    bool (*isOwned)();
} cards[] = {{"week", 201001, 2, "OldBuyMonthMoney", "MonthKeJin", "MonthCardLingQuTime", ownsMonthCard},
    {"month", 202001, 1, "OldBuylifelongMoney", "lifelongKeJin", "ZhongShenCardLingQuTime", ownsLifelongCard}};

} // namespace

// The page of the mall with two cards that give diamonds every day: one for a month, the other forever.
class wmcardUI : public mallPage {
public:
    explicit wmcardUI(Node* mall);

private:
    void updateInfo();
    void updateCard(const Card& card);
    void claim(const Card& card);
    Node& panel(const Card& card) const { return part(card.panel); }
};

const screens::Registered<wmcardUI> registered("wmcardUI");

wmcardUI::wmcardUI(Node* mall) : mallPage("ui_mall/monthAndWeakCardsUI", mall)
{
    for (const Card& card : cards) {
        const auto onTap = [&](const char* button, std::function<void()> act) {
            onTapWithSound(child<Widget>(panel(card), button), std::move(act));
        };
        onTap("buy", [&card] { gCharge.order(card.product); });
        onTap("get", [this, &card] { claim(card); });
        SP& chest = child(child(panel(card), "song"), "pos").add(SP::create("ui_0528"));
        chest.setScale(0.8);
        chest.setAnimation(0, "1", true);
    }
    keepUpToDate(*this, [this] { updateInfo(); });
    every(1, [this] { updateInfo(); }); // the monthly card may expire, or a new day may begin
}

void wmcardUI::updateInfo()
{
    for (const Card& card : cards)
        updateCard(card);
}

void wmcardUI::updateCard(const Card& card)
{
    // The rule and the product's price are in fen: 3000 is shown as 30.
    constexpr double fenPerYuan = 100;
    // The field holds the day number of the last claim: with 500 stored, the card counts as
    // claimed on day 500 and can be claimed again on day 501.
    const bool owned = card.isOwned(), claimed = buff(card.claimDayField).integer(-1) == gTime.getDayNum();
    const auto text = [&](const char* name, const Value& value) { child<Label>(panel(card), name).setText(value.toText()); };
    text("bprice", rule(card.oldPrice) / fenPerYuan);
    text("bprice1", recharge::price(cfg("shangpin"), cfg("shangpin", card.product)) / fenPerYuan);
    child<Label>(child(panel(card), "daily"), "num").setText(Value(rule(card.dailyAmountRule)).toText());
    for (const char* name : {"buy", "song", "old", "bprice", "line", "yuan", "bprice1"})
        child(panel(card), name).setVisible(!owned);
    child(panel(card), "get").setVisible(owned && !claimed);
    child(panel(card), "getalready").setVisible(owned && claimed);
    // A panel without this node is skipped. The date is read from MonthCard whichever card is
    // passed, so the node belongs in the panel of that card.
    if (Node* const end = panel(card).find("endTime")) {
        end->setVisible(owned);
        child(panel(card), "desc").setVisible(!owned);
        const TimeUtil::Date date = TimeUtil::dateOf(buff("MonthCard").number());
        child<Label>(*end, "yearnum").setText(std::to_string(date.year));
        child<Label>(*end, "monthnum").setText(format("%02d", date.month));
        child<Label>(*end, "daynum").setText(format("%02d", date.day));
    }
}

void wmcardUI::claim(const Card& card)
{
    gNet.request(*this, Value::record({{"cmd", CLI_CARD_LINGQU}, {"type", card.claim}}), [this, &card](const Value& reply) {
        // The refresh comes before the check, so the buttons follow the current data after a
        // failed claim too.
        updateInfo();
        if (!isSuccess(reply))
            return sceneFun.toast("领取失败");
        // The callback below runs when the player closes the first box, after this handler has
        // returned, so it gets its own copy.
        const Value more = reply["props"].clone();
        const Value diamonds = Value::record({{"id", OBJID::KEJIN}, {"count", rule(card.dailyAmountRule)}});
        NewGetPropsUI::open(Value::list({diamonds})).setCloseCallBack([more](bool) {
            if (!more.empty())
                dropAndOpenBox(more);
        });
    });
}
