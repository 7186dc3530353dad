/*
 * Keeps a list of tasks with absolute times, which update() compares with the wall clock. A task
 * that is shown once leaves the list afterwards, while a daily one moves on by a day.
 */
#include "native/notifications.h"

#include "base/clock.h"
#include "base/json.h"
#include "base/log.h"

#include <ctime>

namespace native {

namespace {

constexpr double day = 24 * 3600;

double nextTimeAt(int hour, int minute)
{
    const double now = base::clock::wall();
    const auto seconds = static_cast<std::time_t>(now);
    std::tm local{};
    ::localtime_r(&seconds, &local);
    const double secondsSinceMidnight = local.tm_hour * 3600 + local.tm_min * 60 + local.tm_sec;
    const double targetSeconds = hour * 3600 + minute * 60;
    // At 20:00:00, a target of 21:30 gives now + 77400 - 72000, which is 5400 seconds later. A
    // target of 20:00 or earlier is moved to the next day.
    return now + targetSeconds - secondsSinceMidnight + (targetSeconds > secondsSinceMidnight ? 0 : day);
}

} // namespace

void Notifications::PushTimeTask(std::string_view tasks)
{
    tasks_.clear();
    for (const base::Value& task : base::readJson(tasks, "notifications").items()) {
        const double delay = task["time"].number();
        if (delay < 0)
            continue;
        const bool daily = delay == 0;
        const double dueTime = daily
            ? nextTimeAt(static_cast<int>(task["hour"].integer()), static_cast<int>(task["minute"].integer()))
            : base::clock::wall() + delay;
        tasks_.push_back({dueTime, daily ? day : 0, task["title"].text(), task["text"].text()});
    }
}

void Notifications::update()
{
    const double now = base::clock::wall();
    for (Task& task : tasks_) {
        if (task.dueTime > now)
            continue;
        base::logLine(base::LogLevel::Info, "notification", task.title + ": " + task.text);
        // Counts from the planned time, not from now, so that late calls don't shift the schedule.
        // After a pause of several days, each call logs one missed day. -1 marks a task for the
        // removal below.
        task.dueTime = task.repeatSeconds > 0 ? task.dueTime + task.repeatSeconds : -1;
    }
    std::erase_if(tasks_, [](const Task& task) { return task.dueTime < 0; });
}

} // namespace native
