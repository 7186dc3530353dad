/*
 * Runs one queued function per update and advances the bar after each. When none is left, it waits
 * briefly, removes itself and calls ended_.
 */
#include "scene/eventui/loadingui.h"

loadingUI::loadingUI(Node* scene) : baseUI("ui_event/l_loading", scene)
{
    setLoadingPercent(0);
    setVisible(true);
}

void loadingUI::addLoadFun(std::function<void()> load)
{
    if (load && !hasStarted_ && !hasEnded_)
        loads_.push_back(std::move(load));
}

void loadingUI::setLoadingPercent(double percent)
{
    child<LoadingBar>(getChildByName("PanelBase"), "LoadingBar").setPercent(percent);
}

void loadingUI::update(double)
{
    constexpr double fullBarSeconds = 0.5;
    if (hasEnded_)
        return;
    if (next_ < loads_.size()) {
        const auto load = loads_[next_++];
        callAndLogErrors("loading", this, load);
        // With four functions, the bar shows 25, 50, 75 and 100.
        return setLoadingPercent(100.0 * static_cast<double>(next_) / static_cast<double>(loads_.size()));
    }
    hasEnded_ = true;
    after(fullBarSeconds, [this] {
        // remove() may drop the last other reference, but ended_ is still read afterwards.
        const Ref<Node> keepAlive(this);
        remove();
        if (ended_)
            ended_();
    });
}
