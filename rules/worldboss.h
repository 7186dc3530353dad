// The times at which players can fight the two world bosses, from the table `worldBossTime`. The bosses alternate from
// day to day. Rows 1 to 6 are for Monday to Saturday. Rows 7 and 8 are for Sunday, when both bosses appear, one after
// the other.
#pragma once

#include "base/value.h"

#include <vector>

namespace worldboss {

struct Window {
    int row = 0, boss = 0; // boss 0: none
    double opensAt = 0, closesAt = 0;
    double length() const { return closesAt - opensAt; }
    bool contains(double time) const { return boss != 0 && time > opensAt && time <= closesAt; }
};

std::vector<Window> windowsOn(const base::Value& times, double day);   // `day` can be any time on the day
Window windowOf(const base::Value& times, int boss, double day);       // when this boss can be fought on this day
Window nextWindow(const base::Value& times, double time);              // the current window; if there is none, the next one
// Returns the boss that is shown to players at this time, which is the boss of the day. On Sundays, this is the earlier
// boss until one minute after it has gone, and then the later boss.
int bossOf(const base::Value& times, double time);

} // namespace worldboss
