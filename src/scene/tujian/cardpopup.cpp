#include "scene/tujian/cardpopup.h"

#include "scene/tujian/tujian_role_card.h"
#include "timeupdate/timeupdate.h"
#include "tools/soundtools.h"

namespace {

constexpr double closes = 0.24, waits = 0.2, flies = 0.2, begins = 0.15, comesLate = 0.28, large = 1.3;
constexpr double actionWay = 262, lateWay = 92;

Action fly(double seconds, Vec2 to, double scale) { return together({moveTo(seconds, to).ease(sineOut), scaleTo(seconds, scale).ease(sineOut)}); }

} // namespace

Value placeOf(const Node& node)
{
    const Vec2 middle = node.centreInScreenSpace();
    return Value::list({middle.x, middle.y});
}

cardPopup::cardPopup(std::string_view layout, Node* scene, const Value& with) : baseUI(layout, scene), with_(with)
{
    getChildByName<Widget>("bg").onTap([this] { tapped(); });
}

Vec2 cardPopup::place(std::string_view which) const
{
    const Value at = with_[which];
    return at.isList() ? panel().fromScreen({at[0].number(), at[1].number()}) : home_;
}

void cardPopup::onEnter()
{
    if (std::exchange(entered_, true))
        return;
    parts_ = parts();
    home_ = parts_.card->card().node().position();
    setVisible(true);
    open();
}

void cardPopup::open()
{
    UI_OPEN_SOUND();
    const Vec2 from = place("from");
    getChildByName("bg").setOpacity(0);
    getChildByName("bg").run(fadeIn(begins));
    for (const char* name : parts_.behind) {
        part(name).setOpacity(0);
        part(name).run(fadeIn(begins));
    }
    Node& late = part(parts_.late);
    late.setOpacity(0);
    late.shift({0, -lateWay});
    late.run(sequence({delay(begins + flies), together({moveBy(comesLate, {0, lateWay}).ease(sineOut), fadeIn(comesLate)})}));

    Node& words = part("info_node");
    const Vec2 home = words.position();
    words.setVisible(false);
    words.setScale(0.55);
    words.setPosition(from + Vec2{30, 10});
    words.run(sequence({delay(begins), show(), fly(flies, home, 1), [this] { accepts_ = true; }}));

    Node& action = *parts_.action;
    action.setVisible(true);
    action.setOpacity(0);
    action.shift({0, -actionWay});
    action.run(together({moveBy(flies, {0, actionWay}).ease(sineOut), fadeIn(flies)}));

    Node& card = parts_.card->card().node();
    card.setPosition(from);
    card.setScale(parts_.small);
    card.run(sequence({delay(begins), fly(flies, home_, large)}));
    after(begins, [this] { begun(); });
}

void cardPopup::tapped()
{
    BUTTON_SOUND();
    if (accepts_ && !parts_.card->finishEffect())
        close();
}

void cardPopup::close()
{
    if (!std::exchange(accepts_, false))
        return;
    std::vector<Node*> fading{&getChildByName("bg"), &part("info_node"), &part(parts_.late)};
    for (const char* name : parts_.behind)
        fading.push_back(&part(name));
    for (Node* one : fading)
        one->run(fadeOut(closes));
    parts_.action->run(together({moveBy(closes, {0, -actionWay}).ease(sineIn), fadeOut(closes)}));
    Node& card = parts_.card->card().node();
    card.run(fly(closes, place(with_.has("to") ? "to" : "from"), parts_.small));
    if (parts_.small == 0)
        card.run(fadeOut(closes));
    // Updates the screen behind the popup while the card still covers the place to which it has flown, so that nobody
    // sees the change.
    after(closes, [] { gTime.registerEvent("refreshUI"); });
    after(closes + waits, [this] {
        gone();
        baseUI::close();
    });
}
