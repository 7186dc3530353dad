#include "engine/tapguard.h"

#include "engine/director.h"
#include "engine/touch_order.h"

#include <vector>

namespace engine {

namespace {

std::int64_t now() { return static_cast<std::int64_t>(director().steps()); }

} // namespace

void TapGuard::findNewWidgets() { updateSeen(now()); }

void TapGuard::handleTouch(Vec2 position)
{
    constexpr std::int64_t minAge = 10, minAgeForQuickTaps = 17; // in game steps (1/30 s)
    findNewWidgets(); // because the last touch may have opened a box in the same game step, on a slow machine
    place_ = position;
    updateSeen(longAgo); // the player has aimed at the new place, so widgets that are only there are not new
    minAge_ = now() - touchStep_ < minAge ? minAgeForQuickTaps : minAge;
    touchStep_ = now();
}

bool TapGuard::isMeantFor(const Widget& widget)
{
    const auto seen = seen_.find(idOf(widget));
    if (seen == seen_.end())
        return true;
    if (now() - seen->second < minAge_)
        return false;
    seen->second = longAgo; // a widget that has reacted once also reacts to quicker taps
    return true;
}

void TapGuard::ignoreQuickTaps()
{
    for (auto& [widget, firstSeen] : seen_)
        firstSeen = now();
}

void TapGuard::acceptQuickTaps()
{
    seen_.clear();
    updateSeen(longAgo);
}

TapGuard::Id TapGuard::idOf(const Widget& widget)
{
    const Node* panel = &widget;
    while (panel->parent() && panel->parent()->parent())
        panel = panel->parent();
    return {panel, widget.path()};
}

// Updates the list of widgets at `place_` and close beside it. `firstSeen` is saved for widgets that are not in this
// list yet.
void TapGuard::updateSeen(std::int64_t firstSeen)
{
    constexpr double apart = 20; // the two touches of a double tap are often some points apart
    const auto before = std::exchange(seen_, {});
    if (!director().top())
        return;
    // Widgets without a handler are skipped, because they often block touches without hiding the widgets behind them,
    // for example while the player waits for the server.
    std::vector<const Widget*> widgets;
    for (const Node* node : visibleNodesFrontToBack(*director().top()))
        if (const auto* widget = dynamic_cast<const Widget*>(node); widget && widget->hasHandler())
            widgets.push_back(widget);
    for (const Vec2 offset : {Vec2{0, 0}, {-apart, 0}, {apart, 0}, {0, -apart}, {0, apart}}) {
        const Vec2 point = place_ + offset;
        const Widget* front = nullptr; // hides all widgets behind it, except those that contain it
        for (const Widget* widget : widgets) {
            if ((front && !isSameOrInside(*front, *widget)) || !widget->hitTest(point))
                continue;
            const Id id = idOf(*widget);
            const auto known = before.find(id);
            seen_[id] = known == before.end() ? firstSeen : known->second;
            if (!front && widget->blocksTouchAt(point))
                front = widget;
        }
    }
}

TapGuard& tapGuard()
{
    static TapGuard guard;
    return guard;
}

} // namespace engine
