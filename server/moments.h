// What happens at certain times, whether anybody is there or not. A feature says so in its own file:
//
//   const Feature season([] {
//       atHour("arena.season", {.hour = 21, .weekday = 7}, 1, [](Realm& realm, double time) { ... });
//       onDue("auction", [](Realm& realm, const Value& lot) { ... });   // after realm.later(time, "auction", lot), or
//                                                                       // realm.after(seconds, "auction", lot)
//   });
//
// Each of them happens once, in the order of their times. What fell into a pause of the server happens when it is back;
// of the times at an hour only the last few are made up for, as many as is said. What one changed is kept, or undone when
// it throws. Players, also those who are away, are reached with realm.find() and realm.everybody().
#pragma once

#include "base/value.h"

#include <functional>
#include <string>

namespace server {

using base::Value;
class Realm;

struct HourOfWeek {
    int hour = 0, minute = 0; // in the game's zone
    int weekday = 0;          // 1 Monday to 7 Sunday; 0 is every day

    double after(double time) const;  // the first one later than this
    double before(double time) const; // the last one at this time or earlier
};

void atHour(std::string name, HourOfWeek when, int madeUpFor, std::function<void(Realm&, double time)> function);
void onDue(std::string kind, std::function<void(Realm&, const Value& data)> function);

} // namespace server
