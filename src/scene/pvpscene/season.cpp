/*
 * Builds three panels and registers each under its own name. The two plain ones share the closing
 * and scaling in PvpRule. New_season_welcom fills its four cards once, in the constructor, from
 * DataBuff.LastResult and RoleData, and afterwards only moves, hides and reveals them. Its two
 * buttons lead to close(), where step_ decides whether the next animation runs or the panel goes
 * away. Each animation shows the button for the next tap near its end, so the steps cannot
 * overlap.
 */
#include "common/screens.h"
#include "common/spine.h"
#include "common/userdata.h"
#include "engine/label.h"
#include "rules/arena.h"
#include "scene/base/baseui.h"
#include "scene/common/items/prop_icon_x.h"
#include "scene/pvpscene/arena_head.h"
#include "scene/pvpscene/rewardtables.h"
#include "tools/soundtools.h"

// Three panels of the arena: the rules, the message during the half hour in which the results of a season are computed,
// and the welcome to a new season.

struct PvpRule : baseUI {
    explicit PvpRule(Node* scene) : PvpRule("ui_pvp/l_arena_rule", "close", scene) {}
    // A derived panel passes its own layout and button and gets the same closing and scaling. The
    // layout needs Panel_mask below its root, and the button inside panel_main.
    PvpRule(std::string_view layout, std::string_view button, Node* scene) : baseUI(layout, scene)
    {
        closedBy(*rootLayout(), {"Panel_mask"});
        closedBy(getChildByName("panel_main"), {button});
        showScaleEffect(&getChildByName("panel_main"));
    }
    // The base class closes the panel only in the callback of the scaling, so the panel stays
    // until hideScaleEffect() reports back.
    void close() override
    {
        hideScaleEffect(&getChildByName("panel_main"), [this] { baseUI::close(); });
    }
};
const screens::Registered<PvpRule> registeredRules("PvpRule");

// Needs no code beyond the names: Panel_mask and Button_3 both close it through PvpRule::close().
struct season_prepare : PvpRule {
    explicit season_prepare(Node* scene) : PvpRule("ui_pvp/l_season_prepare", "Button_3", scene) {}
};
const screens::Registered<season_prepare> registeredPause("season_prepare");

// The welcome to a new season. The player taps through three steps: the result of the last season with its reward, the
// stars that are kept, and the arena tier at which the new season starts. Four cards show this: `last_stage`,
// `reward`, `get_star` and `new_stage`.
class New_season_welcom : public baseUI {
public:
    explicit New_season_welcom(Node* arena);
    void close() override; // shows the next step; closes the panel after the last one

private:
    // The cards cross each other on their way. The constructor and the second and third steps
    // choose anew which of them lie in front.
    static constexpr int frontZ = 100, backZ = 10;
    static constexpr double moveSeconds = 0.2, pauseSeconds = 0.5;
    Node& part(std::string_view name) const { return child(getChildByName("panel_main"), name); }
    Vec2 cardPosition(int number) const { return part(format("Node_pos%d", number)).position(); }
    void fillCards();
    void showReward(const Value& props);
    // Plays a burst of light on the card, and calls `showContent` when its content should appear.
    void reveal(std::string_view card, std::string_view animation, std::function<void()> showContent);
    void showStars(bool shown);
    void showNextStep();
    void playFirstStep();
    void playSecondStep();
    void playThirdStep();
    void showContinueButton(double after);
    // Moves the card from position `from` to position `at` (see cardPosition()), and then runs the actions.
    void showCard(Node& card, int at, std::vector<Action> actions, int from = 4);

    // Number of steps started so far: 0 while the last result is shown, 3 once the final animation
    // has begun. It never goes back.
    int step_ = 0;
};
const screens::Registered<New_season_welcom> registeredWelcome("New_season_welcom");

New_season_welcom::New_season_welcom(Node* arena) : baseUI("ui_pvp/l_new_season_welcom", arena)
{
    constexpr double firstCard = 1, firstButton = 2.2;
    fillCards();
    for (const auto& [card, at] : {std::pair{"last_stage", 1}, {"reward", 2}}) {
        part(card).setPosition(cardPosition(at));
        part(card).setZ(frontZ);
    }
    for (const char* card : {"new_stage", "get_star"}) {
        part(card).setVisible(false);
        part(card).setZ(backZ);
    }
    // These parts start hidden because the callbacks given to reveal() show them later, during the
    // burst of light.
    child(part("new_stage"), "head").setVisible(false);
    childNode(child(part("last_stage"), "show"), "flag_head").setVisible(false);
    showStars(false);

    const Value last = gROLEDATA["DataBuff"]["LastResult"];
    const auto tier = (last.isRecord() ? last : gROLEDATA["RoleData"])["JieWei"].integer();
    part("last_stage").setOpacity(0);
    const auto revealLastStage = [this, tier] {
        reveal("last_stage", tier == arena::legendTier ? "1_1" : "1_4",
            [this] { childNode(child(part("last_stage"), "show"), "flag_head").setVisible(true); });
    };
    part("last_stage").run(sequence({delay(firstCard), fadeIn(moveSeconds), revealLastStage}));
    closedBy(getChildByName("panel_main"), {"Button_continue", "Button_start"});
    part("Button_continue").setOpacity(0);
    // Transparency alone does not lock the button. A tap before showContinueButton() has finished
    // would start the next step while this animation is still running.
    dynamic_cast<Widget&>(part("Button_continue")).setTouchable(false);
    part("Button_start").setVisible(false);
    // The last result begins to fade in after 1 s and is there at 1.2 s, so the burst of light has
    // about a second before the button starts to appear at 2.2 s.
    showContinueButton(firstButton);
}

// Three taps on Button_continue raise step_ from 0 to 3. The fourth tap, on Button_start, finds 3
// and really closes the panel.
void New_season_welcom::close()
{
    if (step_ < 3)
        return showNextStep();
    hideScaleEffect(&getChildByName("panel_main"), [this] { baseUI::close(); });
}

void New_season_welcom::fillCards()
{
    constexpr double legendsHead = 149;
    const Value role = gROLEDATA["RoleData"], last = gROLEDATA["DataBuff"]["LastResult"];
    const auto tier = last["JieWei"].integer();
    arena_flag_head& head = binding<arena_flag_head>(childNode(child(part("last_stage"), "show"), "flag_head"));
    head.setHead(role["RoleType"], tier, last["JieWeiExp"].integer(), last["JiFen"].number(), last["PaiMing"].integer(),
        role["HuanHua"]["Select"]);
    head.setFlagisVisible(tier == arena::legendTier);
    if (tier == arena::legendTier)
        head.node().setY(legendsHead);
    arena_head& now = binding<arena_head>(child(part("new_stage"), "head"));
    now.setInfo(role["RoleType"], role["JieWei"], role["JieWeiExp"], role["JiFen"], 0, role["HuanHua"]["Select"]);
    const Value tiers = cfg("arenaqualify");
    constexpr int tierWithFewestStars = 10; // players of this arena tier start the next season with the fewest stars
    // The 1 added makes tier 10 itself yield one star. A tier whose resetExp is 6 higher than that
    // of tier 10 yields 6 + 1 = 7.
    const double stars = tiers[tier]["resetExp"].number() - tiers[tierWithFewestStars]["resetExp"].number() + 1;
    child<Label>(part("get_star"), "Text_sum").setText(Value(stars).toText());
    showReward(arena::rewardOf(tier, last["PaiMing"].integer(), true));
}

void New_season_welcom::showReward(const Value& props)
{
    // Indexed by the number of icons: one in the middle, two side by side, three in a triangle.
    // Entry 0 is there so that the count can be the index. A reward with four or more entries has
    // no arrangement and gets no icons.
    static const std::vector<std::vector<Vec2>> places = {
        {}, {{110, 110}}, {{170, 110}, {50, 110}}, {{170, 50}, {50, 50}, {110, 170}}};
    if (props.size() >= places.size())
        return;
    for (std::size_t at = 0; at < props.size(); ++at) {
        Prop_icon_x& icon = createWidget<Prop_icon_x>(child(part("reward"), "Panel_reward"));
        icon.node().setPosition(places[props.size()][at]);
        icon.setIcon(props[at][0], props[at][1]);
        icon.setShowPropInfoBox(true);
    }
}

void New_season_welcom::reveal(std::string_view card, std::string_view animation, std::function<void()> showContent)
{
    Node& cardNode = part(card);
    SP& light = cardNode.add(SP::create("ui_0116"), 1);
    light.setPosition(cardNode.width() / 2, cardNode.height() * 0.55);
    light.setAnimation(0, animation);
    // A custom event inside the animation sets the moment at which the content appears. An
    // animation without such an event would leave the content hidden.
    light.registerSpineEventHandler(
        [showContent = std::move(showContent)](const Skeleton::EventInfo&) { showContent(); }, SP::Event::Custom);
    light.onComplete([&light] { light.remove(); });
}

void New_season_welcom::showStars(bool shown)
{
    for (const char* name : {"Text_sum", "Image_star", "Image_left", "Image_right"})
        child(part("get_star"), name).setVisible(shown);
}

void New_season_welcom::showContinueButton(double after)
{
    Widget& next = dynamic_cast<Widget&>(part("Button_continue"));
    // Expects the button transparent and locked, as the constructor and showNextStep() leave it.
    // Touch comes last, so the button works only once it is fully visible.
    next.run(sequence({delay(after), fadeIn(moveSeconds), [&next] { next.setTouchable(true); }}));
}

void New_season_welcom::showNextStep()
{
    // Locks the button before the cards start to move. The first two steps unlock it again through
    // showContinueButton(); the third leaves it locked and shows Button_start instead.
    Widget& next = dynamic_cast<Widget&>(part("Button_continue"));
    next.setTouchable(false);
    next.run(fadeOut(moveSeconds));
    ++step_;
    step_ == 1 ? playFirstStep() : step_ == 2 ? playSecondStep() : playThirdStep();
}

void New_season_welcom::showCard(Node& card, int at, std::vector<Action> actions, int from)
{
    // Serves both as the starting scale and as the seconds of the move. The card thus arrives
    // after 0.1 s, while it still grows until 0.2 s.
    constexpr double tiny = 0.1;
    // An earlier step may have hidden the card or faded it out, so both are undone before it
    // appears again.
    card.setVisible(true);
    card.setOpacity(255);
    card.setScale(tiny);
    card.setPosition(cardPosition(from));
    std::vector<Action> all = {together({moveTo(tiny, cardPosition(at)), scaleTo(moveSeconds, 1).ease(backOut)})};
    all.insert(all.end(), actions.begin(), actions.end());
    card.run(sequence(std::move(all)));
}

void New_season_welcom::playFirstStep()
{
    // The cards pass through in turn: last_stage goes to position 3 and leaves by 6, new_stage
    // appears at 4 and fades out towards 3, and get_star appears at 5 and ends at 4, where its
    // stars are revealed.
    part("last_stage")
        .run(sequence({moveTo(moveSeconds, cardPosition(3)), delay(pauseSeconds),
            together({moveTo(moveSeconds, cardPosition(6)), fadeOut(moveSeconds)})}));
    part("reward").run(fadeOut(moveSeconds));
    showCard(part("new_stage"), 4,
        {delay(pauseSeconds), together({moveTo(moveSeconds, cardPosition(3)), fadeOut(moveSeconds)})});
    showCard(part("get_star"), 5, {delay(pauseSeconds), moveTo(moveSeconds, cardPosition(4)), [this] {
        reveal("get_star", "1_2", [this] { showStars(true); });
        showContinueButton(1.5);
    }});
}

void New_season_welcom::playSecondStep()
{
    part("get_star").setZ(frontZ);
    part("last_stage").setZ(backZ);
    part("new_stage").setZ(backZ);
    // Both cards were faded out in the first step. showCard() brings them back, last_stage for a
    // short look at position 3 and new_stage to stay at 4, the place that get_star is leaving.
    showCard(part("last_stage"), 3, {delay(pauseSeconds), fadeOut(moveSeconds)});
    showCard(part("new_stage"), 4,
        {[this] { reveal("new_stage", "1_3", [this] { child(part("new_stage"), "head").setVisible(true); }); }});
    // Moving, waiting and fading take 0.2 + 0.5 + 0.2 = 0.9 s. The button then waits another 0.8
    // s, which leaves time for the new tier to be revealed.
    part("get_star")
        .run(sequence({moveTo(moveSeconds, cardPosition(5)), delay(pauseSeconds), fadeOut(moveSeconds),
            [this] { showContinueButton(0.8); }}));
}

void New_season_welcom::playThirdStep()
{
    // new_stage stays at position 4 and comes to the front, so that the other two cards seem to
    // slide out from behind it to positions 3 and 5.
    part("new_stage").setZ(frontZ);
    part("last_stage").setZ(backZ);
    part("get_star").setZ(backZ);
    showCard(part("last_stage"), 3, {});
    showCard(part("get_star"), 5, {[this] {
        Node& start = part("Button_start");
        start.setVisible(true);
        // The button was hidden but not transparent. Without this, it would appear at once instead
        // of fading in.
        start.setOpacity(0);
        start.run(fadeIn(moveSeconds));
    }});
}
