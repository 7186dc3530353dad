/*
 * Runs web requests with libcurl on one worker thread per Web, so that callers don't wait. get()
 * and post() queue a Request and wake the worker; run() drives all transfers together and moves
 * each completed one to finishedRequests, from where deliver() calls its `done` on the caller's
 * own thread. The mutex guards both queues, unfinishedCount and `ending`; receivedBytes is atomic,
 * because the worker adds to it while deliver() subtracts.
 */
#include "native/web.h"

#include "native/transfers.h"

#include "base/log.h"

#include <atomic>
#include <deque>
#include <map>
#include <mutex>
#include <thread>
#include <vector>

#include <curl/curl.h>

namespace native {

namespace {

// libcurl keeps raw pointers to the request and its body, so a Request must stay at the same
// address until its handle is cleaned up. The queues therefore pass on the unique_ptr, not the
// object.
struct Request {
    std::string url, body;
    bool isPost;
    Web::Limits limits;
    Web::Done done;
    WebReply reply;
    std::atomic<std::size_t>& receivedBytes; // the sum for all requests (Shared::receivedBytes)
};

std::size_t receiveBody(char* bytes, std::size_t size, std::size_t count, void* requestPointer)
{
    auto& request = *static_cast<Request*>(requestPointer);
    // With the default limit of 8388608 bytes, a body of exactly that size is accepted and one
    // more byte is refused. Returning 0 for a part that isn't empty makes libcurl abort the
    // transfer; run() then keeps this error text.
    if (request.reply.body.size() + size * count > request.limits.bytes) {
        request.reply.error = "the reply is larger than " + std::to_string(request.limits.bytes) + " bytes";
        return 0;
    }
    request.reply.body.append(bytes, size * count);
    request.receivedBytes += size * count;
    return size * count;
}

CURL* prepare(Request& request)
{
    CURL* curl = curl_easy_init();
    curl_easy_setopt(curl, CURLOPT_URL, request.url.c_str());
    curl_easy_setopt(curl, CURLOPT_PRIVATE, &request);
    curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, receiveBody);
    curl_easy_setopt(curl, CURLOPT_WRITEDATA, &request);
    // Covers the whole transfer, redirects included: 15 seconds become 15000. libcurl takes 0 as
    // no limit.
    curl_easy_setopt(curl, CURLOPT_TIMEOUT_MS, static_cast<long>(request.limits.seconds * 1000));
    curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(curl, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(curl, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(curl, CURLOPT_MAXREDIRS, 5L);
    curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
    // The game server runs on this computer. A proxy (set by the environment variable http_proxy) can't reach it, and
    // must not receive the player's password.
    curl_easy_setopt(curl, CURLOPT_NOPROXY, "localhost,127.0.0.1");
    if (request.isPost) {
        // The size is given because the body may contain zero bytes. libcurl doesn't copy the
        // body, so it must stay unchanged until the transfer ends.
        curl_easy_setopt(curl, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.body.size()));
        curl_easy_setopt(curl, CURLOPT_POSTFIELDS, request.body.c_str());
    }
    return curl;
}

} // namespace

struct Web::Shared {
    CURLM* multi = nullptr;
    mutable std::mutex mutex;
    std::deque<std::unique_ptr<Request>> newRequests, finishedRequests;
    std::size_t unfinishedCount = 0;
    bool ending = false;
    std::atomic<std::size_t> receivedBytes = 0;
    TransferThread transfers{[this] { curl_multi_wakeup(multi); }};
    std::thread thread;

    void run();
};

Web::Web() : shared_(std::make_unique<Shared>())
{
    static const bool ready = curl_global_init(CURL_GLOBAL_DEFAULT) == 0;
    (void)ready;
    shared_->multi = curl_multi_init();
    shared_->thread = std::thread([this] { shared_->run(); });
}

Web::~Web()
{
    {
        const std::lock_guard lock(shared_->mutex);
        shared_->ending = true;
    }
    // Ends the wait in run() early. The thread must be joined before the cleanup, because it still
    // removes its handles from `multi`.
    curl_multi_wakeup(shared_->multi);
    shared_->thread.join();
    curl_multi_cleanup(shared_->multi);
}

void Web::get(std::string url, Done done, Limits limits)
{
    const std::lock_guard lock(shared_->mutex);
    shared_->newRequests.push_back(std::make_unique<Request>(Request{
        std::move(url), {}, false, limits, std::move(done), {}, shared_->receivedBytes}));
    ++shared_->unfinishedCount;
    curl_multi_wakeup(shared_->multi);
}

void Web::post(std::string url, std::string body, Done done, Limits limits)
{
    const std::lock_guard lock(shared_->mutex);
    shared_->newRequests.push_back(std::make_unique<Request>(Request{
        std::move(url), std::move(body), true, limits, std::move(done), {}, shared_->receivedBytes}));
    ++shared_->unfinishedCount;
    curl_multi_wakeup(shared_->multi);
}

void Web::Shared::run()
{
    std::map<CURL*, std::unique_ptr<Request>> running;
    while (true) {
        // Read before newRequests is emptied. In the other order, a request queued in between
        // could still be unstarted when setFinished() is called.
        const bool isAwaited = transfers.isAwaited();
        {
            const std::lock_guard lock(mutex);
            if (ending)
                break;
            for (; !newRequests.empty(); newRequests.pop_front()) {
                CURL* curl = prepare(*newRequests.front());
                running[curl] = std::move(newRequests.front());
                curl_multi_add_handle(multi, curl);
            }
        }
        int count = 0;
        curl_multi_perform(multi, &count);
        while (const CURLMsg* message = curl_multi_info_read(multi, &count)) {
            if (message->msg != CURLMSG_DONE)
                continue;
            CURL* curl = message->easy_handle;
            std::unique_ptr<Request> request = std::move(running[curl]);
            running.erase(curl);
            // The message becomes invalid when the handle is removed, so its result is read before
            // that.
            if (message->data.result != CURLE_OK && request->reply.error.empty())
                request->reply.error = curl_easy_strerror(message->data.result);
            long status = 0;
            curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &status);
            request->reply.status = static_cast<int>(status);
            curl_multi_remove_handle(multi, curl);
            curl_easy_cleanup(curl);
            const std::lock_guard lock(mutex);
            finishedRequests.push_back(std::move(request));
        }
        long wait = -1; // milliseconds until libcurl has something to do by itself; -1 if it has nothing planned
        curl_multi_timeout(multi, &wait);
        int readyCount = 0;
        curl_multi_poll(multi, nullptr, 0, isAwaited ? 0 : 1000, &readyCount);
        // Transfers may still be running here, but there is nothing to do for them at the moment:
        // no socket is ready and no timer is due at once.
        if (isAwaited && readyCount == 0 && wait != 0)
            transfers.setFinished();
    }
    // Handles must leave `multi` before it is cleaned up. These requests end without a call of
    // `done`.
    for (const auto& [curl, request] : running) {
        curl_multi_remove_handle(multi, curl);
        curl_easy_cleanup(curl);
    }
}

void Web::deliver()
{
    std::deque<std::unique_ptr<Request>> finished;
    {
        // The lock is released before the `done` functions run, because they may call get() or
        // post(), which lock the same mutex.
        const std::lock_guard lock(shared_->mutex);
        finished.swap(shared_->finishedRequests);
        shared_->unfinishedCount -= finished.size();
    }
    for (const auto& request : finished) {
        // Takes back exactly what receiveBody() has added for this request, before `done` runs, so
        // that a `done` that counts the size itself doesn't count it twice.
        shared_->receivedBytes -= request->reply.body.size();
        try {
            if (request->done)
                request->done(request->reply);
        } catch (const std::exception& error) {
            base::logError("the function that handles a web reply has failed: %s", error.what());
        }
    }
}

std::size_t Web::receivedBytes() const { return shared_->receivedBytes; }

bool Web::busy() const
{
    const std::lock_guard lock(shared_->mutex);
    return shared_->unfinishedCount > 0;
}

} // namespace native
