// Runs jobs on background threads, in the order in which they were added. A job can return a function, which deliver()
// later calls on the logic thread. These functions are called in the order in which the jobs have finished.
#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>
#include <vector>

namespace base {

class Worker {
public:
    // A job runs in the background, and returns the function to call on the logic thread, or null. It must not use
    // values, nodes or handles of the logic thread.
    using Job = std::function<std::function<void()>()>;

    explicit Worker(std::size_t threads = 1) : maxThreads_(threads) {}
    ~Worker() { stop(); }
    Worker(const Worker&) = delete;
    Worker& operator=(const Worker&) = delete;

    void run(Job job);
    // Calls the functions that jobs have returned. Call it on the logic thread in every step of the main loop.
    void deliver();
    void wait();      // waits for all jobs, but doesn't call the functions they have returned
    void finishAll(); // waits for all jobs and calls the functions they have returned; for tests and loading screens
    void stop();      // waits for running jobs and deletes all others; later calls of run() do nothing
    bool busy() const;

private:
    void work();

    mutable std::mutex mutex_;
    std::condition_variable changed_;
    std::deque<Job> jobs_;
    std::deque<std::function<void()>> finishedCallbacks_;
    std::size_t unfinished_ = 0; // jobs that are waiting or running
    bool stopping_ = false;
    std::size_t maxThreads_;
    std::vector<std::thread> threads_; // started one after the other, when the first jobs are added
};

} // namespace base
