#include "scene/common/keepuptodate.h"

#include "common/userdata.h"

namespace {

class ChangeWatcher : public Attachment {
public:
    explicit ChangeWatcher(std::function<void()> redraw) : redraw_(std::move(redraw)) {}
    void onEnter() override
    {
        drawn_ = {};
        if (std::exchange(isNew_, false) || node().visibleInTree()) // a new page is drawn before it becomes visible
            redraw();
    }
    void update(double) override
    {
        if (!node().visibleInTree())
            drawn_ = {};
        else if (drawn_ != version())
            redraw();
    }

private:
    // Two numbers: how often the role has been loaded, and the player's VIP points. Each payment gives such points.
    using Version = std::pair<int, double>;
    static Version version() { return {gPLAYER.timesLoaded(), gROLEDATA["DataBuff"]["Vip"]["Exp"].number()}; }
    void redraw()
    {
        drawn_ = version();
        redraw_();
    }

    std::function<void()> redraw_;
    std::optional<Version> drawn_; // the version that the page shows; empty while the page is hidden
    bool isNew_ = true;
};

class ReloadWatcher : public Attachment {
public:
    explicit ReloadWatcher(std::function<void()> react) : react_(std::move(react)) {}
    void update(double) override
    {
        if (std::exchange(seenLoads_, gPLAYER.timesLoaded()) != seenLoads_)
            react_();
    }

private:
    std::function<void()> react_;
    int seenLoads_ = gPLAYER.timesLoaded();
};

} // namespace

void keepUpToDate(Node& page, std::function<void()> redraw)
{
    page.setUpdating(true);
    page.attach<ChangeWatcher>(std::move(redraw));
}

void onRoleReloaded(Node& page, std::function<void()> react)
{
    page.setUpdating(true);
    page.attach<ReloadWatcher>(std::move(react));
}
