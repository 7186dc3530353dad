/*
 * Background threads take jobs from a queue, and deliver() or finishAll() later calls the
 * functions that the jobs returned. One mutex guards both queues, the count of unfinished jobs and
 * the stop flag, and one condition variable wakes idle threads as well as waiting callers. Jobs
 * and returned functions run without the lock, so a returned function can call run().
 */
#include "base/worker.h"

#include "base/log.h"

namespace base {

void Worker::stop()
{
    {
        const std::lock_guard lock(mutex_);
        stopping_ = true;
        // These jobs will never run, so they must not be counted any longer. Otherwise wait()
        // would block forever.
        unfinished_ -= jobs_.size();
        jobs_.clear();
    }
    changed_.notify_all();
    for (std::thread& thread : threads_)
        if (thread.joinable())
            thread.join();
}

void Worker::run(Job job)
{
    const std::lock_guard lock(mutex_);
    if (stopping_)
        return;
    jobs_.push_back(std::move(job));
    ++unfinished_;
    if (threads_.size() < maxThreads_)
        threads_.emplace_back([this] { work(); });
    // Callers of wait() sleep on the same variable, so a single wake-up could miss the idle
    // threads.
    changed_.notify_all();
}

void Worker::work()
{
    std::unique_lock lock(mutex_);
    while (true) {
        changed_.wait(lock, [this] { return stopping_ || !jobs_.empty(); });
        if (stopping_)
            return;
        Job job = std::move(jobs_.front());
        jobs_.pop_front();
        lock.unlock();
        std::function<void()> callback;
        try {
            callback = job();
        } catch (const std::exception& error) {
            logError("a background job failed: %s", error.what());
        }
        // Destroys what the job has captured before the job counts as finished, and without
        // holding the lock.
        job = nullptr;
        lock.lock();
        if (callback)
            finishedCallbacks_.push_back(std::move(callback));
        --unfinished_;
        changed_.notify_all();
    }
}

void Worker::deliver()
{
    std::deque<std::function<void()>> callbacks;
    {
        const std::lock_guard lock(mutex_);
        callbacks.swap(finishedCallbacks_);
    }
    for (auto& callback : callbacks) {
        try {
            callback();
        } catch (const std::exception& error) {
            logError("the function that a background job returned has failed: %s", error.what());
        }
    }
}

void Worker::wait()
{
    std::unique_lock lock(mutex_);
    changed_.wait(lock, [this] { return unfinished_ == 0; });
}

void Worker::finishAll()
{
    // A delivered function can add new jobs, so this repeats until nothing is left.
    while (true) {
        {
            std::unique_lock lock(mutex_);
            changed_.wait(lock, [this] { return unfinished_ == 0; });
            if (finishedCallbacks_.empty())
                return;
        }
        deliver();
    }
}

bool Worker::busy() const
{
    const std::lock_guard lock(mutex_);
    return unfinished_ > 0 || !finishedCallbacks_.empty();
}

} // namespace base
