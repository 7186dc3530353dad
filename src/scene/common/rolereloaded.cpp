/*
 * Attaches a watcher to a page, which holds the redraw function and the load count it last saw.
 */
#include "scene/common/rolereloaded.h"

#include "common/userdata.h"

namespace {

class ReloadWatcher : public Attachment {
public:
    explicit ReloadWatcher(std::function<void()> redraw) : redraw_(std::move(redraw)) {}
    void update(double) override
    {
        if (std::exchange(seenLoads_, gPLAYER.timesLoaded()) != seenLoads_)
            redraw_();
    }

private:
    std::function<void()> redraw_;
    // Starts from the current count, so the page has to draw itself the first time.
    int seenLoads_ = gPLAYER.timesLoaded();
};

} // namespace

void onRoleReloaded(Node& page, std::function<void()> redraw)
{
    page.setUpdating(true);
    page.attach<ReloadWatcher>(std::move(redraw));
}
