/*
 * Runs events at their times. Handlers are registered by name in two maps, while the state is in
 * the shared record "moments": the last time of each hourly event and the list of events added by
 * Realm::later(). Realm::passTime() asks nextOf() for the earliest event, runs its handler, marks
 * it as done and settles before it looks for the next one. `nextMoment_` holds the earliest known
 * time, so that calls before it return at once.
 */
#include "server/moments.h"

#include "server/player.h"
#include "server/realm.h"

#include "base/log.h"
#include "rules/timeutil.h"

#include <algorithm>
#include <limits>
#include <map>
#include <vector>

namespace server {

namespace {

struct AtHour {
    HourOfWeek when;
    int madeUpFor;
    std::function<void(Realm&, double)> function;
};
// The map is built at the first call, so handlers can be registered even while static objects of
// other files are initialized.
auto& hours()
{
    static std::map<std::string, AtHour> all;
    return all;
}
auto& kinds()
{
    static std::map<std::string, std::function<void(Realm&, const Value&)>> all;
    return all;
}

} // namespace

// Strictly later than `time`. For Sunday 21:00 asked on a Wednesday at 22:00, the loop starts at
// Wednesday 21:00 and returns at `days` = 4.
double HourOfWeek::after(double time) const
{
    const double first = TimeUtil::midnight(time) + hour * 3600 + minute * 60;
    for (int days = 0;; ++days)
        if (const double at = first + days * TimeUtil::day; at > time && (weekday == 0 || TimeUtil::dateOf(at).wday == weekday))
            return at;
}

// Works because after() is strict: asked at exactly 21:00 for a daily 21:00, after() gives
// tomorrow and one day less is `time` itself.
double HourOfWeek::before(double time) const
{
    const double next = after(time);
    return next - (weekday == 0 ? 1 : 7) * TimeUtil::day;
}

void atHour(std::string name, HourOfWeek when, int madeUpFor, std::function<void(Realm&, double)> function)
{
    hours()[std::move(name)] = {when, madeUpFor, std::move(function)};
}
void onDue(std::string kind, std::function<void(Realm&, const Value&)> function) { kinds()[std::move(kind)] = std::move(function); }

void Realm::later(double time, std::string_view kind, const Value& data)
{
    shared("moments").ensureList("later").push(Value::record({{"time", time}, {"kind", kind}, {"data", data}}));
    nextMoment_ = std::min(nextMoment_, time);
}

void Realm::after(double seconds, std::string_view kind, const Value& data)
{
    later(clock.now() + seconds, kind, data);
    const Value all = shared("moments")["later"];
    // later() appends, so the last entry is the new one. nextOf() passes `wait` to clock.bound().
    all[all.size() - 1].set("wait", seconds);
}

namespace {

// The event that is due next.
struct Next {
    double time = std::numeric_limits<double>::max();
    const std::string* name = nullptr; // the name of an event of atHour(); null for an event of later()
    std::size_t at = 0;                // the index of an event of later()
};

Next nextOf(const Value& state, const Clock& clock, double now)
{
    Next next;
    const Value last = state.ensureRecord("last"), later = state["later"];
    for (const auto& [name, one] : hours()) {
        // A saved time that is more than this many seconds in the future is wrong: the computer's clock was ahead when
        // the time was saved.
        constexpr double tooFar = 3600;
        // A newly registered event starts from now, so its earlier times are not made up for.
        if (!last.has(name) || last[name].number() > now + tooFar)
            last.set(name, now);
        const double each = one.when.weekday == 0 ? TimeUtil::day : 7 * TimeUtil::day;
        // The second bound skips times that are too old. With a daily 21:00, `madeUpFor` = 2 and
        // now 22:00, it is yesterday 20:59:59, so yesterday's and today's events remain. The one
        // second is needed because after() excludes its argument.
        const double from = std::max(last[name].number(), one.when.before(now) - (one.madeUpFor - 1) * each - 1);
        if (const double time = one.when.after(from); time < next.time)
            next = {time, &name, 0};
    }
    for (const Value& one : later.items())
        if (one.has("wait"))
            clock.bound(one, "time", one["wait"].number());
    for (std::size_t at = 0; at < later.size(); ++at)
        if (later[at]["time"].number() < next.time)
            next = {later[at]["time"].number(), nullptr, at};
    return next;
}

} // namespace

void Realm::passTime()
{
    const double now = clock.now();
    // If the clock was set back, `nextMoment_` can't be relied on and is computed again.
    if (now < nextMoment_ && now >= passed_)
        return;
    passed_ = now;
    for (;;) {
        const Next next = nextOf(shared("moments"), clock, now);
        nextMoment_ = next.time;
        if (next.time > now)
            break;
        const Value one = next.name ? Value() : shared("moments")["later"][next.at].clone();
        const std::string name = next.name ? *next.name : one["kind"].text();
        const auto happen = [&] {
            if (next.name)
                hours()[name].function(*this, next.time);
            else if (const auto found = kinds().find(name); found != kinds().end())
                found->second(*this, one["data"]);
        };
        try {
            happen();
        } catch (const DatabaseError&) { // the event happens after the database has been repaired
            undo();
            // The event is not marked as done, and this time makes the next call try it again.
            nextMoment_ = now;
            return;
        } catch (const std::exception& error) {
            base::logError("%s: %s", name, error.what());
            undo();
        } catch (const Refusal&) {
            base::logError("%s was refused", name);
            undo();
        }
        // Also reached after a failure that was undone, so a throwing event is not repeated.
        // Saving `next.time` and not `now` keeps later missed times due.
        const Value state = shared("moments");
        if (next.name)
            state.ensureRecord("last").set(name, next.time);
        else
            state["later"].removeAt(next.at);
        if (!settle()) { // the disk is full, so the event was undone and is tried again
            nextMoment_ = now + 1;
            return;
        }
    }
    // nextOf() may have changed the state although nothing was due.
    settle();
}

} // namespace server
