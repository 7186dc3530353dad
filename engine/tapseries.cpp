#include "engine/tapseries.h"

namespace engine {

namespace {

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

void TapSeries::handleTouch(Vec2 position, std::int64_t step)
{
    constexpr std::int64_t maxPause = 9, maxLength = 30; // in game steps (1/30 s)
    constexpr double thumb = 60;
    isOpen_ = step - step_ <= maxPause && step - tappedStep_ <= maxLength
        && (position - tappedPosition_).length() <= thumb;
    isAccepted_ = false;
    position_ = position;
    step_ = step;
}

bool TapSeries::isMeantFor(const Widget& widget, std::int64_t previousTouchStep)
{
    if (isOpen_ && !isAccepted_ && !isTappedWidget(widget)
        && (previousTouchStep >= tappedStep_ || isTappedWidgetGone()))
        return false;
    if (!std::exchange(isAccepted_, true)) {
        widget_ = &widget;
        panel_ = &panelOf(widget);
        path_ = pathFrom(panelOf(widget), widget);
        tappedPosition_ = position_;
        tappedStep_ = step_;
    }
    return true;
}

void TapSeries::end()
{
    isOpen_ = false;
    tappedStep_ = longAgo;
}

// Lists often replace their rows after a tap. So a widget with the same path in the same panel is the same one for the
// player.
bool TapSeries::isTappedWidget(const Widget& widget) const
{
    return widget_.get() == &widget
        || (panel_ && panel_.get() == &panelOf(widget) && path_ == pathFrom(panelOf(widget), widget));
}

bool TapSeries::isTappedWidgetGone() const
{
    return !widget_ || !widget_->running() || !widget_->visibleInTree() || !widget_->hitTest(tappedPosition_);
}

TapSeries& tapSeries()
{
    static TapSeries series;
    return series;
}

} // namespace engine
