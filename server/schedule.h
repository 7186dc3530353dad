// Events that happen at certain times, even if no player is online. Each feature registers its events in its own file:
//
//   const Feature season([] {
//       atHour("arena.season", {.hour = 21, .weekday = 7}, 1, [](Realm& realm, double time) { ... });
//       // Runs at the time that was set with realm.scheduleAt(time, "auction", lot) or
//       // realm.scheduleAfter(seconds, "auction", lot).
//       onDue("auction", [](Realm& realm, const Value& lot) { ... });
//   });
//
// Events happen in the order of their times, and events of atHour() at the same time in the order of their names.
// Events that were due while the server was not running happen after its next start. If an event of atHour() was due
// several times meanwhile, it happens at most `maxMissed` times (1 in the example). The changes of an event are saved,
// or undone if it throws an exception. Events can use realm.find() and realm.forEachRealPlayer() to change roles, even
// if their players are offline.
#pragma once

#include "base/value.h"

#include <functional>
#include <string>

namespace server {

using base::Value;
class Realm;

struct HourOfWeek {
    int hour = 0, minute = 0; // in the game's time zone
    int weekday = 0;          // 1 Monday to 7 Sunday; 0 is every day

    double nextTime(double time) const; // returns the next time after `time` with this hour, minute and weekday
    double previousTime(double time) const; // returns the last time up to `time` with this hour, minute and weekday
};

// Registers an event that happens every day or every week. The time of the last event is saved under `name`. If the
// server was not running at that time, the event happens after its next start, but at most `maxMissed` times. Throws a
// std::logic_error if another event has the same name.
void atHour(std::string name, HourOfWeek when, int maxMissed, std::function<void(Realm&, double time)> function);
// Registers the function for the events of one kind, which are set with Realm::scheduleAt() or scheduleAfter().
// Throws a std::logic_error if the kind already has a function.
void onDue(std::string kind, std::function<void(Realm&, const Value& data)> function);

} // namespace server
