/*
 * Keeps a list of all living TransferThread objects, so that finishTransfers() can wake them and
 * wait until each has reported that it is done. One mutex protects the list and the `isAwaited_`
 * of every object.
 */
#include "native/transfers.h"

#include <algorithm>
#include <condition_variable>
#include <mutex>
#include <vector>

namespace native {

namespace {

struct Registry {
    std::mutex mutex;
    std::condition_variable changed;
    std::vector<TransferThread*> threads;
};

Registry& registry()
{
    static Registry& instance = *new Registry; // never deleted, because threads can still run when the program ends
    return instance;
}

} // namespace

TransferThread::TransferThread(std::function<void()> wake) : wake_(std::move(wake))
{
    const std::lock_guard lock(registry().mutex);
    registry().threads.push_back(this);
}

TransferThread::~TransferThread()
{
    const std::lock_guard lock(registry().mutex);
    std::erase(registry().threads, this);
    // finishTransfers() may be waiting for this object, so it must check the shortened list.
    registry().changed.notify_all();
}

bool TransferThread::isAwaited() const
{
    const std::lock_guard lock(registry().mutex);
    return isAwaited_;
}

void TransferThread::setFinished()
{
    const std::lock_guard lock(registry().mutex);
    isAwaited_ = false;
    registry().changed.notify_all();
}

void finishTransfers()
{
    std::unique_lock lock(registry().mutex);
    for (TransferThread* thread : registry().threads) {
        // The flag is set before the call, so that the woken thread sees it. `wake_` runs while
        // the mutex is locked and must not call isAwaited() or setFinished() itself.
        thread->isAwaited_ = true;
        thread->wake_();
    }
    registry().changed.wait(lock, [] {
        return std::ranges::none_of(registry().threads, [](const TransferThread* thread) { return thread->isAwaited_; });
    });
}

} // namespace native
