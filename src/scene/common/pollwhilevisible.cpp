/*
 * Attaches an object to the page that decides at each update whether a request is due. Its state
 * is nextRequest_, the time before which nothing is sent; 0 means at once.
 */
#include "scene/common/pollwhilevisible.h"

#include "net/gnet.h"

#include "base/clock.h"

namespace {

class RepeatedRequest : public Attachment {
public:
    RepeatedRequest(double seconds, std::function<Value()> request, std::function<void(const Value&)> answered)
        : interval_(seconds), request_(std::move(request)), answered_(std::move(answered))
    {
    }
    void update(double) override
    {
        const double now = clock::monotonic();
        if (!node().visibleInTree()) {
            // A page that is shown again therefore asks at once instead of waiting for the rest of
            // the interval.
            nextRequest_ = 0;
            return;
        }
        if (now < nextRequest_)
            return;
        nextRequest_ = now + replyTimeoutSeconds; // if no answer comes, the next request is sent after this time
        const Value request = request_();
        if (!request.isRecord()) {
            // Without this, request_ would be called again at the very next update.
            nextRequest_ = now + interval_;
            return;
        }
        gNet.request(node(), request, [this](const Value& reply) {
            // Replaces the timeout set when sending. With an interval of 5, a request sent at 100
            // blocks until 120, but a reply at 101 allows the next one at 106.
            nextRequest_ = clock::monotonic() + interval_;
            answered_(reply);
        }, GameConnection::withoutLock);
    }

private:
    static constexpr double replyTimeoutSeconds = 20;
    double interval_, nextRequest_ = 0;
    std::function<Value()> request_;
    std::function<void(const Value&)> answered_;
};

} // namespace

void pollWhileVisible(Node& page, double seconds, std::function<Value()> request,
    std::function<void(const Value& reply)> answered)
{
    page.setUpdating(true);
    page.attach<RepeatedRequest>(seconds, std::move(request), std::move(answered));
}
