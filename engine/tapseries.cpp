#include "engine/tapseries.h"

#include "engine/director.h"

#include <algorithm>

namespace engine {

namespace {

// In game steps (1/30 s): the longest pause between two taps of a series, from lifting the finger to the next touch, and
// the longest time for which the rest of a series is ignored.
constexpr std::int64_t maxPause = 9, maxIgnored = 30;

std::int64_t now() { return static_cast<std::int64_t>(director().steps()); }

// Returns the child of the scene that contains the node.
const Node& panelOf(const Node& node)
{
    const Node* panel = &node;
    while (panel->parent() && panel->parent()->parent())
        panel = panel->parent();
    return *panel;
}

std::string pathFrom(const Node& panel, const Node& node)
{
    return &node == &panel || !node.parent() ? node.name() : pathFrom(panel, *node.parent()) + "/" + node.name();
}

} // namespace

void TapSeries::handleTouch(Vec2 position)
{
    constexpr double thumb = 60;
    isOpen_ = now() - step_ <= maxPause && now() - tappedStep_ <= maxIgnored
        && (position - tappedPosition_).length() <= thumb;
    isAccepted_ = false;
    // A player who continues to tap has seen the change, and means the later taps.
    isSpent_ = isSpent_ && isOpen_ && now() - tappedStep_ <= maxPause;
    position_ = position;
    step_ = now();
    if (now() < ignoredUntil_)
        ignoredUntil_ = std::min(now() + maxPause, lastIgnoredStep_);
}

// Boxes open when the finger is lifted. So the time in which the player can't have seen them begins here, also after a
// long touch.
void TapSeries::handleRelease()
{
    step_ = now();
    if (isAccepted_)
        tappedStep_ = now();
}

bool TapSeries::isMeantFor(const Widget& widget)
{
    if (now() < ignoredUntil_ || isSpent_)
        return false;
    if (isAccepted_) // another widget in front has reacted to the same touch, and has let it pass
        return true;
    if (isOpen_ && !isTappedWidget(widget) && widget.hitTest(tappedPosition_))
        return false;
    isAccepted_ = true;
    widget_ = &widget;
    panel_ = &panelOf(widget);
    path_ = pathFrom(panelOf(widget), widget);
    tappedPosition_ = position_;
    tappedStep_ = step_;
    return true;
}

void TapSeries::ignoreRest()
{
    lastIgnoredStep_ = now() + maxIgnored;
    ignoredUntil_ = now() + maxPause;
}

void TapSeries::end()
{
    isOpen_ = isAccepted_ = isSpent_ = false;
    tappedStep_ = ignoredUntil_ = longAgo;
}

// Lists often replace their rows after a tap. So a widget with the same path in the same panel is the same one for the
// player.
bool TapSeries::isTappedWidget(const Widget& widget) const
{
    return widget_.get() == &widget
        || (panel_ && panel_.get() == &panelOf(widget) && path_ == pathFrom(panelOf(widget), widget));
}

TapSeries& tapSeries()
{
    static TapSeries series;
    return series;
}

} // namespace engine
