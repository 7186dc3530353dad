/*
 * Runs the opening and closing animations that popups with a card share. On the first onEnter, the
 * subclass names its nodes through parts(), and open() starts all animations at once, staggered by
 * delays. isOpen_ turns true when the flight ends; until then taps and close() have no effect.
 * Closing plays the movements backwards, refreshes the screen behind, and then calls handleClosed
 * and the base's close.
 */
#include "scene/tujian/cardpopup.h"

#include "scene/tujian/tujian_role_card.h"
#include "timeupdate/timeupdate.h"
#include "tools/soundtools.h"

#include "engine/tapguard.h"

namespace {

constexpr double closeSeconds = 0.24, pauseSeconds = 0.2, flySeconds = 0.2, fadeInSeconds = 0.15;
constexpr double lastPartSeconds = 0.28, largeScale = 1.3;
constexpr double actionDistance = 262, lastPartDistance = 92;

Action fly(double seconds, Vec2 to, double scale)
{
    return together({moveTo(seconds, to).ease(sineOut), scaleTo(seconds, scale).ease(sineOut)});
}

} // namespace

Value screenCentreOf(const Node& node)
{
    const Vec2 middle = node.centreInScreenSpace();
    return Value::list({middle.x, middle.y});
}

cardPopup::cardPopup(std::string_view layout, Node* scene, const Value& argument)
    : baseUI(layout, scene), options_(argument)
{
    getChildByName<Widget>("bg").onTap([this] { handleTap(); });
}

// Without a point of that name, the flight starts or ends at the card's resting place, so the card
// doesn't travel.
Vec2 cardPopup::flightPoint(std::string_view which) const
{
    const Value at = options_[which];
    return at.isList() ? panel().fromScreen({at[0].number(), at[1].number()}) : cardPosition_;
}

void cardPopup::onEnter()
{
    if (std::exchange(hasEntered_, true)) // the player returns from another screen, so the card is already open
        return;
    // parts() is pure virtual, so it can't be called in the constructor, when the subclass doesn't
    // exist yet. The resting place must be read before open() moves the card.
    parts_ = parts();
    cardPosition_ = parts_.card->card().node().position();
    setVisible(true);
    open();
}

// Background and first parts fade in from 0 s, while the action rises. Card and words fly from
// 0.15 to 0.35 s. The last part follows from 0.35 to 0.63 s, so the popup can already be closed
// while that part is still appearing.
void cardPopup::open()
{
    UI_OPEN_SOUND();
    const Vec2 from = flightPoint("from");
    getChildByName("bg").setOpacity(0);
    getChildByName("bg").run(fadeIn(fadeInSeconds));
    for (const char* name : parts_.firstParts) {
        part(name).setOpacity(0);
        part(name).run(fadeIn(fadeInSeconds));
    }
    Node& lowerPart = part(parts_.lastPart);
    lowerPart.setOpacity(0);
    // Moved down by the same distance that the animation moves it up, so it ends at its place in
    // the layout.
    lowerPart.shift({0, -lastPartDistance});
    lowerPart.run(sequence({delay(fadeInSeconds + flySeconds),
        together({moveBy(lastPartSeconds, {0, lastPartDistance}).ease(sineOut), fadeIn(lastPartSeconds)})}));

    Node& words = part("info_node");
    const Vec2 home = words.position();
    words.setVisible(false);
    words.setScale(0.55);
    words.setPosition(from + Vec2{30, 10});
    words.run(sequence({delay(fadeInSeconds), show(), fly(flySeconds, home, 1), [this] { isOpen_ = true; }}));

    Node& action = *parts_.action;
    action.setVisible(true);
    action.setOpacity(0);
    action.shift({0, -actionDistance});
    action.run(together({moveBy(flySeconds, {0, actionDistance}).ease(sineOut), fadeIn(flySeconds)}));

    Node& card = parts_.card->card().node();
    card.setPosition(from);
    card.setScale(parts_.flightScale);
    card.run(sequence({delay(fadeInSeconds), fly(flySeconds, cardPosition_, largeScale)}));
    after(fadeInSeconds, [this] { handleFlightStart(); });
}

void cardPopup::handleTap()
{
    BUTTON_SOUND();
    if (!isOpen_)
        return;
    if (parts_.card->finishEffect())
        tapGuard().ignoreQuickTaps(); // otherwise, quick taps would also close the popup
    else
        close();
}

void cardPopup::close()
{
    // Clearing the flag here also makes a second call during the closing animation do nothing.
    if (!std::exchange(isOpen_, false))
        return;
    std::vector<Node*> fading{&getChildByName("bg"), &part("info_node"), &part(parts_.lastPart)};
    for (const char* name : parts_.firstParts)
        fading.push_back(&part(name));
    for (Node* fadingNode : fading)
        fadingNode->run(fadeOut(closeSeconds));
    parts_.action->run(together({moveBy(closeSeconds, {0, -actionDistance}).ease(sineIn), fadeOut(closeSeconds)}));
    Node& card = parts_.card->card().node();
    card.run(fly(closeSeconds, flightPoint(options_.has("to") ? "to" : "from"), parts_.flightScale));
    if (parts_.flightScale == 0)
        card.run(fadeOut(closeSeconds));
    // Updates the screen behind the popup while the card still covers the place to which it has flown, so that nobody
    // sees the change.
    after(closeSeconds, [] { gTime.registerEvent("refreshUI"); });
    // Runs after 0.24 + 0.2 = 0.44 s. handleClosed comes first, while the popup has not yet been
    // closed by its base.
    after(closeSeconds + pauseSeconds, [this] {
        handleClosed();
        baseUI::close();
    });
}
