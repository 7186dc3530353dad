/*
 * Ties a page's redraw function to the load count of gPLAYER, through an attachment that is
 * updated with the page.
 */
#include "scene/common/loadedanew.h"

#include "common/userdata.h"

namespace {

class Watching : public Attachment {
public:
    explicit Watching(std::function<void()> redraw) : redraw_(std::move(redraw)) {}
    void update(double) override
    {
        if (std::exchange(loads_, gPLAYER.timesLoaded()) != loads_)
            redraw_();
    }

private:
    std::function<void()> redraw_;
    // Starts at the present count, so earlier loads are not news.
    int loads_ = gPLAYER.timesLoaded();
};

} // namespace

void onLoadedAnew(Node& page, std::function<void()> redraw)
{
    page.setUpdating(true);
    page.attach<Watching>(std::move(redraw));
}
