// A background thread that does jobs in the order asked for. What follows a job runs on
// the logic thread when that calls deliver(), in the same order; of several threads, in the
// order in which they come to an end.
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
    // Runs in the background and gives what is to run on the logic thread afterwards.
    // It must not touch values, nodes or handles of the logic thread.
    using Job = std::function<std::function<void()>()>;

    explicit Worker(std::size_t threads = 1) : most_(threads) {}
    ~Worker() { end(); }
    Worker(const Worker&) = delete;
    Worker& operator=(const Worker&) = delete;

    void run(Job job);
    void deliver();   // on the logic thread, once a step
    void wait();      // until every job is done, for what deliver() then brings
    void finishAll(); // waits until every job is done, then delivers: for tests and loading screens
    void end();       // waits for the job in hand and drops the rest; no other begins
    bool busy() const;

private:
    void work();

    mutable std::mutex mutex_;
    std::condition_variable changed_;
    std::deque<Job> jobs_;
    std::deque<std::function<void()>> done_;
    std::size_t unfinished_ = 0; // waiting or in hand
    bool ending_ = false;
    std::size_t most_;
    std::vector<std::thread> threads_; // started by the first jobs
};

} // namespace base
