#include "scene/common/shownagain.h"

namespace {

class VisibilityWatcher : public Attachment {
public:
    explicit VisibilityWatcher(std::function<void()> redraw) : redraw_(std::move(redraw)) {}
    void onExit() override { wasAway_ = true; }
    void update(double) override
    {
        if (!node().visibleInTree())
            wasAway_ = true;
        else if (std::exchange(wasAway_, false))
            redraw_();
    }

private:
    std::function<void()> redraw_;
    bool wasAway_ = false; // whether the page has been hidden or covered since it was last drawn
};

} // namespace

void onShownAgain(Node& page, std::function<void()> redraw)
{
    page.setUpdating(true);
    page.attach<VisibilityWatcher>(std::move(redraw));
}
