#include "scene/common/countdown.h"

#include "rules/timeutil.h"
#include "timeupdate/timeupdate.h"

#include <algorithm>
#include <cmath>

namespace {

class Countdown : public Attachment {
public:
    void begin(double moment, std::function<void()> done, CountdownText written)
    {
        moment_ = moment;
        done_ = std::move(done);
        written_ = written ? std::move(written) : TimeUtil::durationText;
        shown_ = -1;
        runs_ = true;
        write();
    }
    void stop() { runs_ = false; }

    void update(double) override
    {
        if (!runs_)
            return;
        write();
        if (left() > 0)
            return;
        runs_ = false;
        if (const auto done = std::exchange(done_, {})) // cleared first, because it may start another countdown
            done();
    }

private:
    double left() const { return std::max(0.0, std::ceil(moment_ - gTime.getServerTime())); }
    void write()
    {
        if (std::exchange(shown_, left()) != shown_)
            static_cast<Label&>(node()).setText(written_(shown_));
    }

    double moment_ = 0, shown_ = -1;
    std::function<void()> done_;
    CountdownText written_;
    bool runs_ = false;
};

} // namespace

void countDown(Label& text, double moment, std::function<void()> done, CountdownText written)
{
    Countdown* known = text.findAttachment<Countdown>();
    if (!known) {
        text.setUpdating(true);
        known = &text.attach<Countdown>();
    }
    known->begin(moment, std::move(done), std::move(written));
}

void stopCountdown(Label& text)
{
    if (Countdown* known = text.findAttachment<Countdown>())
        known->stop();
}
