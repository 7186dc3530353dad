/*
 * Polls the server from an attachment on the page. Each update compares the monotonic clock with
 * next_, the earliest time for another request; sending, skipping and receiving an answer all move
 * that time.
 */
#include "scene/common/askeach.h"

#include "net/gnet.h"

#include "base/clock.h"

namespace {

class Asking : public Attachment {
public:
    Asking(double seconds, std::function<Value()> request, std::function<void(const Value&)> answered)
        : seconds_(seconds), request_(std::move(request)), answered_(std::move(answered))
    {
    }
    void update(double) override
    {
        const double now = clock::monotonic();
        if (!node().visibleInTree()) {
            // Makes a request due in the first update after the page is visible again.
            next_ = 0;
            return;
        }
        if (now < next_)
            return;
        next_ = now + silence; // if no answer comes, the next request is sent after this time
        const Value request = request_();
        if (!request.isRecord()) {
            // Nothing was sent, so the normal interval replaces the long wait for an answer.
            next_ = now + seconds_;
            return;
        }
        gNet.ask(node(), request, [this](const Value& reply) {
            // Counted from the answer: with an interval of 5 seconds and an answer after 2,
            // requests are about 7 seconds apart.
            next_ = clock::monotonic() + seconds_;
            answered_(reply);
        }, GameConnection::withoutLock);
    }

private:
    static constexpr double silence = 20;
    double seconds_, next_ = 0;
    std::function<Value()> request_;
    std::function<void(const Value&)> answered_;
};

} // namespace

void askEach(Node& page, double seconds, std::function<Value()> request, std::function<void(const Value& reply)> answered)
{
    page.setUpdating(true);
    page.attach<Asking>(seconds, std::move(request), std::move(answered));
}
