/*
 * Counts down to a server time in an attachment on the label. countDown() attaches it on the first
 * call and restarts the same one on later calls. Its update() refreshes the text until no time is
 * left, then stops and calls the callback.
 */
#include "scene/common/countdown.h"

#include "rules/timeutil.h"
#include "timeupdate/timeupdate.h"

#include <algorithm>
#include <cmath>

namespace {

class Countdown : public Attachment {
public:
    void begin(double endTime, std::function<void()> done, CountdownText toText)
    {
        endTime_ = endTime;
        done_ = std::move(done);
        toText_ = toText ? std::move(toText) : TimeUtil::durationText;
        // left() is at least 0, so -1 cannot be mistaken for a number that is already shown.
        shownSeconds_ = -1;
        isRunning_ = true;
        updateText();
    }
    void stop() { isRunning_ = false; }

    void update(double) override
    {
        if (!isRunning_)
            return;
        updateText();
        if (left() > 0)
            return;
        // Cleared before done() runs; afterwards it would stop a countdown that done() has just
        // started.
        isRunning_ = false;
        if (const auto done = std::exchange(done_, {})) // cleared first, because done() may start a new countdown
            done();
    }

private:
    // Rounded up, so 0.3 seconds still count as 1, and 0 is reached only at the end time itself.
    double left() const { return std::max(0.0, std::ceil(endTime_ - gTime.getServerTime())); }
    void updateText()
    {
        if (std::exchange(shownSeconds_, left()) != shownSeconds_)
            static_cast<Label&>(node()).setText(toText_(shownSeconds_));
    }

    double endTime_ = 0, shownSeconds_ = -1;
    std::function<void()> done_;
    CountdownText toText_;
    bool isRunning_ = false;
};

} // namespace

void countDown(Label& text, double endTime, std::function<void()> done, CountdownText toText)
{
    Countdown* countdown = text.findAttachment<Countdown>();
    if (!countdown) {
        text.setUpdating(true);
        countdown = &text.attach<Countdown>();
    }
    countdown->begin(endTime, std::move(done), std::move(toText));
}

void stopCountdown(Label& text)
{
    if (Countdown* countdown = text.findAttachment<Countdown>())
        countdown->stop();
}
