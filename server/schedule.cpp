/*
 * Runs the events whose time has come: those that recur at an hour of the day or week, and those
 * that are scheduled once. The functions are registered in memory with atHour() and onDue(), while
 * the shared record "moments" keeps the progress: "last" has the time of the latest handled
 * occurrence by name, "later" the single events. runDueEvents() takes the earliest due event, runs
 * it, marks it as handled and saves, then searches again. So an event's changes and its mark are
 * saved together.
 */
#include "server/schedule.h"

#include "server/player.h"
#include "server/realm.h"

#include "base/log.h"
#include "rules/timeutil.h"

#include <algorithm>
#include <limits>
#include <map>
#include <stdexcept>
#include <vector>

namespace server {

namespace {

struct RecurringEvent {
    HourOfWeek when;
    int maxMissed;
    std::function<void(Realm&, double)> function;
};
// Created by the first call, so events can be registered even while other global objects are being
// initialized. A std::map doesn't move its keys, so NextEvent can point to a name.
auto& recurringEvents()
{
    static std::map<std::string, RecurringEvent> all;
    return all;
}
auto& dueFunctions()
{
    static std::map<std::string, std::function<void(Realm&, const Value&)>> all;
    return all;
}

} // namespace

// The result is strictly later than `time`. So an occurrence that was just handled is not found
// again. A weekday of 0 matches every day.
double HourOfWeek::nextTime(double time) const
{
    const double first = TimeUtil::midnight(time) + hour * 3600 + minute * 60;
    for (int days = 0;; ++days)
        if (const double moment = first + days * TimeUtil::day;
            moment > time && (weekday == 0 || TimeUtil::dateOf(moment).wday == weekday))
            return moment;
}

// If `time` is itself an occurrence, this returns `time`.
double HourOfWeek::previousTime(double time) const
{
    const double next = nextTime(time);
    return next - (weekday == 0 ? 1 : 7) * TimeUtil::day;
}

// The name is also the key of the saved time, so a renamed event counts as new.
void atHour(std::string name, HourOfWeek when, int maxMissed, std::function<void(Realm&, double)> function)
{
    if (!recurringEvents().try_emplace(name, RecurringEvent{when, maxMissed, std::move(function)}).second)
        throw std::logic_error("two events of atHour() are called \"" + name + "\"");
}
void onDue(std::string kind, std::function<void(Realm&, const Value&)> function)
{
    if (!dueFunctions().try_emplace(kind, std::move(function)).second)
        throw std::logic_error("two functions handle events of the kind \"" + kind + "\"");
}

void Realm::scheduleAt(double time, std::string_view kind, const Value& data)
{
    sharedRecord("moments").ensureList("later").push(Value::record({{"time", time}, {"kind", kind}, {"data", data}}));
    nextEventTime_ = std::min(nextEventTime_, time);
}

void Realm::scheduleAfter(double seconds, std::string_view kind, const Value& data)
{
    // This comes first, because "wait" is added to the entry that it appends.
    scheduleAt(clock.now() + seconds, kind, data);
    const Value events = sharedRecord("moments")["later"];
    events[events.size() - 1].set("wait", seconds);
}

namespace {

struct NextEvent {
    double time = std::numeric_limits<double>::max();
    const std::string* name = nullptr; // the name of an event of atHour(); null for an event of scheduleAt()
    std::size_t at = 0; // the index of an event of scheduleAt() in the saved list
};

NextEvent findNextEvent(const Value& state, const Clock& clock, double now)
{
    NextEvent next;
    const Value last = state.ensureRecord("last"), later = state["later"];
    for (const auto& [name, event] : recurringEvents()) {
        // A saved time that is more than this many seconds in the future is wrong: the computer's clock was ahead when
        // the time was saved.
        constexpr double tooFar = 3600;
        // A new event counts as handled now, so it first happens at its next regular time.
        if (!last.has(name) || last[name].number() > now + tooFar)
            last.set(name, now);
        const double interval = event.when.weekday == 0 ? TimeUtil::day : 7 * TimeUtil::day;
        // Skips all but the latest `maxMissed` occurrences. Example: a daily event at 5:00 with
        // maxMissed 2 last ran on Monday, and it is Friday noon. `after` is Thursday 4:59:59, so
        // Thursday's and Friday's occurrences still run.
        const double after = std::max(last[name].number(),
            event.when.previousTime(now) - (event.maxMissed - 1) * interval - 1);
        if (const double time = event.when.nextTime(after); time < next.time)
            next = {time, &name, 0};
    }
    for (const Value& event : later.items())
        if (event.has("wait"))
            clock.correctFutureTime(event, "time", event["wait"].number());
    for (std::size_t at = 0; at < later.size(); ++at)
        if (later[at]["time"].number() < next.time)
            next = {later[at]["time"].number(), nullptr, at};
    return next;
}

} // namespace

void Realm::runDueEvents()
{
    const double now = clock.now();
    // Also searches again if the clock was set back, since saved times may then need correction.
    if (now < nextEventTime_ && now >= eventsRunAt_)
        return;
    eventsRunAt_ = now;
    for (;;) {
        const NextEvent next = findNextEvent(sharedRecord("moments"), clock, now);
        nextEventTime_ = next.time;
        if (next.time > now)
            break;
        // A copy, because the function may change the list or undo() may replace it.
        const Value event = next.name ? Value() : sharedRecord("moments")["later"][next.at].clone();
        const std::string name = next.name ? *next.name : event["kind"].text();
        const auto run = [&] {
            if (next.name)
                recurringEvents()[name].function(*this, next.time);
            else if (const auto found = dueFunctions().find(name); found != dueFunctions().end())
                found->second(*this, event["data"]);
        };
        try {
            run();
        } catch (const DatabaseError&) { // the event happens after the database has been repaired
            // The event stays unmarked, so the next call tries it again.
            undo();
            nextEventTime_ = now;
            return;
        } catch (const std::exception& error) {
            base::logError("the event %s failed and was undone: %s", name, error.what());
            undo();
        } catch (const Refusal& refusal) {
            base::logError("the event %s was refused with the result %d and undone", name, refusal.result);
            undo();
        }
        // Failed events are marked too, or they would repeat endlessly. The record is fetched
        // again after a possible undo(). The index still fits, because scheduleAt() only appends.
        const Value state = sharedRecord("moments");
        if (next.name)
            state.ensureRecord("last").set(name, next.time);
        else
            state["later"].removeAt(next.at);
        if (!saveChanges()) { // the disk is full, so the event was undone and is tried again
            nextEventTime_ = now + 1;
            return;
        }
    }
    // Saves what the last search itself changed, such as the first times of new events.
    saveChanges();
}

} // namespace server
