/*
 * Draws the meals of the current restaurant day and sends the player's requests to eat or to take
 * the extra reward. The meal record, the food table and the server time are read again at each
 * use, so the page keeps no copy that could become outdated. show() redraws the page and stores
 * pageState(), and update() calls show() again as soon as that text differs. Replies from the
 * server also lead to show(), and a successful meal adds a sound, a small animation and the cook's
 * words.
 */
#include "common/screens.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "rules/itemid.h"
#include "rules/meals.h"
#include "scene/base/basescene.h"
#include "scene/common/bubblingdialogue.h"
#include "scene/common/catapult/catapult.h"
#include "scene/common/items/gotpropsui.h"
#include "scene/common/shops/afford.h"
#include "scene/common/shops/goldandtoken.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"
#include "tools/scenetools.h"
#include "tools/soundtools.h"

#include "engine/label.h"

namespace {

// The server's clock decides when the restaurant day begins, not the clock of the device. The
// eaten meals, the dishes and the extra reward all depend on this value, so they change over
// together.
double dayBegan() { return meals::getStandTime(cfg("commondata", "food_refresh_time")["value"], gTime.getServerTime()); }
meals::EatenMeals mealsToday() { return meals::eatenMeals(gROLEDATA["DataBuff"]["TiLi"], dayBegan()); }
meals::State stateOf(const Value& meal)
{
    return meals::CheckTime(meal["starttime"], meal["endtime"].number(), dayBegan(), gTime.getServerTime());
}

// Returns the row of the dish that is served at a meal today. It also has the cook's words about the dish.
Value dishOf(int meal) { return cfg("dishes", TimeUtil::dateOf(dayBegan()).wday * 10 + meal); }

// `starttime` has the hour and the minute in its first two cells, while `endtime` is a length in
// minutes. A start at 11:30 with a length of 150 gives end = 690 + 150 = 840, shown as
// "11:30-14:00".
std::string hoursOf(const Value& meal)
{
    const int hour = static_cast<int>(cell(meal["starttime"], 1).integer());
    const int minute = static_cast<int>(cell(meal["starttime"], 2).integer());
    const int end = hour * 60 + minute + static_cast<int>(meal["endtime"].integer());
    return format("%02d:%02d-%02d:%02d", hour, minute, end / 60 > 24 ? end / 60 - 24 : end / 60, end % 60);
}

std::string giftOf(const Value& meal)
{
    return format(meal["retype"].integer() == ItemId::Stamina ? "体力+%d" : "地下城+%d", meal["renum"].integer());
}

} // namespace

// The restaurant, where old Chen serves four meals a day. They give stamina or dungeon runs. A player who has eaten all
// four can take an extra reward.
class restaurantScene : public baseScene {
public:
    restaurantScene();
    void update(double dt) override;

private:
    static std::string pageState(); // returns a text that changes whenever the page has to be redrawn
    Node& part(std::string_view name) const { return child(getChildByName("main"), name); }
    Node& meal(int number) const { return part(format("meal_%d", number)); }
    void show();
    void showMeal(int number);
    void eat(int number);
    void handleEaten(int number);
    void takeExtra();
    void say(std::string_view words);

    // Result of pageState() at the last redraw.
    std::string shown_;
    goldAndToken* money_ = nullptr;
    bubblingDialogue* cook_ = nullptr;
};

const screens::Registered<restaurantScene> registered("Restaurant_scene");

restaurantScene::restaurantScene() : baseScene("ui_restaurant_chen/s_restaurant_scene")
{
    setName("Restaurant_scene");
    money_ = &binding<goldAndToken>(getChildByName("money"));
    getChildByName<Widget>("close").onTap([] {
        UI_CLOSE_SOUND();
        sceneFun.popScene();
    });
    // Hours, gifts and late prices come straight from the table and do not depend on the day, so
    // they are written once here. show() handles what changes.
    for (int number = 1; number <= meals::count; ++number) {
        child<Label>(meal(number), "time").setText(hoursOf(cfg("food", number)));
        child<Label>(meal(number), "gift").setText(giftOf(cfg("food", number)));
        // Both buttons lead to eat(), which works out the price at the moment of the tap.
        for (const char* button : {"eat", "late"})
            child<Widget>(meal(number), button).onTap([this, number] {
                BUTTON_SOUND();
                eat(number);
            });
        child<Label>(child(meal(number), "late"), "num").setText(cfg("food", number)["cost"].toText());
    }
    child<Widget>(part("extra"), "get").onTap([this] {
        BUTTON_SOUND();
        takeExtra();
    });
    // A tap on the panel takes the reward if it is ready. Otherwise it only shows what the chest
    // contains, marked as taken or still closed.
    dynamic_cast<Widget&>(part("extra")).onTap([this] {
        BUTTON_SOUND();
        if (mealsToday().allEaten() && !mealsToday().extra)
            return takeExtra();
        showChest("images/ui/restaurant/title.png", chestItems(cfg("commondata", "food_re")["value"]),
            mealsToday().extra ? Taken : Closed, {});
    });
    cook_ = &createWidget<bubblingDialogue>(part("speech"), bubbling_type::FAIRY);
    cook_->node().setVisible(false);
    // Must come after money_ is set, because show() uses it.
    show();
}

// Redraws the page when a meal begins or ends, or when a new day begins.
void restaurantScene::update(double dt)
{
    baseScene::update(dt);
    if (pageState() != shown_)
        show();
}

// After the start of the day and a sign for the extra reward, the text has one number for each
// meal: 0 once it is eaten, otherwise its state.
std::string restaurantScene::pageState()
{
    const meals::EatenMeals eaten = mealsToday();
    std::string all = std::to_string(dayBegan()) + (eaten.extra ? "+" : "-");
    for (int number = 1; number <= meals::count; ++number)
        all += std::to_string(eaten.meal[number - 1] ? 0 : stateOf(cfg("food", number)));
    return all;
}

void restaurantScene::show()
{
    // Without this line update() would find a difference in each frame and redraw the page
    // endlessly.
    shown_ = pageState();
    int count = 0;
    for (int number = 1; number <= meals::count; ++number) {
        showMeal(number);
        const bool eaten = mealsToday().meal[number - 1];
        // Adds 1 for an eaten meal and 0 for another, so three of four meals are shown as "3/4".
        count += eaten;
        Node& pip = child(part("extra"), format("pip_%d", number));
        pip.setGrey(!eaten);
        pip.setOpacity(eaten ? 255 : 150);
    }
    child<Label>(part("extra"), "num").setText(format("%d/%d", count, meals::count));
    child(part("extra"), "get").setVisible(mealsToday().allEaten() && !mealsToday().extra);
    child(part("extra"), "got").setVisible(mealsToday().extra);
    money_->updateInfo();
}

void restaurantScene::showMeal(int number)
{
    Node& place = meal(number);
    const bool eaten = mealsToday().meal[number - 1];
    const meals::State state = stateOf(cfg("food", number));
    child<Label>(place, "name").setText(dishOf(number)["name"].toText());
    // At most one of "got", "eat", "late" and "wait" is visible, because an eaten meal rules out
    // the other three and those need different states. "now" marks the meal being served whether
    // it is eaten or not.
    for (const auto& [part, visible] : {std::pair{"got", eaten}, {"eat", !eaten && state == meals::Served},
             {"late", !eaten && state == meals::Missed}, {"wait", !eaten && state == meals::NotYet},
             {"steam", !eaten && state == meals::Served}, {"now", state == meals::Served}})
        child(place, part).setVisible(visible);
    Node& dish = child(place, "dish");
    dish.setGrey(eaten);
    dish.setOpacity(eaten ? 170 : 255);
}

void restaurantScene::eat(int number)
{
    const Value row = cfg("food", number);
    // Only a missed meal costs something. For a price of 0 the check of the player's means is
    // skipped.
    const double price = stateOf(row) == meals::Missed ? row["cost"].number() : 0;
    if (price > 0 && !afford(row["costtype"], price))
        return;
    gNet.request(*this, Value::record({{"cmd", CLI_TILI_LINGQU}, {"id", number}, {"cost", price}}),
        [this, number](const Value& reply) {
            if (!isSuccess(reply)) {
                sceneFun.toast("这会儿没吃上，再看看时间吧");
                // Redraws after a refusal too, because the meal may have ended while the request
                // was under way.
                return show();
            }
            handleEaten(number);
        });
}

void restaurantScene::handleEaten(int number)
{
    constexpr double biteSeconds = 0.12;
    show();
    EAT_SOUND();
    Node& dish = child(meal(number), "dish");
    dish.run(sequence({scaleTo(biteSeconds, 1.08, 0.9), scaleTo(biteSeconds, 0.96, 1.06), scaleTo(biteSeconds, 1, 1)}));
    // The node gets its catapult with the first meal eaten here, and later meals use the same one
    // again.
    catapult* notices = child(meal(number), "notices").findAttachment<catapult>();
    if (!notices)
        notices = &binding<catapult>(child(meal(number), "notices"));
    notices->pushElementText2(risingText(giftOf(cfg("food", number))));
    say(dishOf(number)["text"].view());
}

void restaurantScene::takeExtra()
{
    gNet.request(*this, Value::record({{"cmd", CLI_TILI_LINGQU_EXT}}), [this](const Value& reply) {
        // The page is redrawn whether or not the reward was granted; the box with the reward
        // appears only on success.
        show();
        if (isSuccess(reply))
            showGetRewardBox(reply["props"]);
    });
}

void restaurantScene::say(std::string_view words)
{
    constexpr double maxWidth = 420, popSeconds = 0.2, shownSeconds = 5;
    Node& bubble = cook_->node();
    cook_->setText(words, 22, maxWidth);
    // Stops the sequence of earlier words, which would otherwise shrink the bubble while the new
    // words are being read. A full run takes 0.2 + 5 + 0.2 = 5.4 seconds and leaves the bubble at
    // scale 0.
    bubble.stopActions();
    bubble.setVisible(true);
    bubble.setScale(0);
    bubble.run(sequence({scaleTo(popSeconds, 1).ease(backOut), delay(shownSeconds), scaleTo(popSeconds, 0).ease(backIn)}));
}
