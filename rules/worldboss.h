// The times at which players can fight the two world bosses, from the table `worldBossTime`. The bosses alternate from
// day to day. Rows 1 to 6 are for Monday to Saturday. Rows 7 and 8 are for Sunday, when both bosses appear, one after
// the other.
#pragma once

#include "base/value.h"

#include <vector>

namespace worldboss {

// The time on one day in which players can fight a boss.
struct Window {
    int row = 0, boss = 0; // the row of `worldBossTime`, and the number of the boss; both are 0 if there is no fight
    double opensAt = 0, closesAt = 0;
    double length() const { return closesAt - opensAt; }
    bool contains(double time) const { return boss != 0 && time > opensAt && time <= closesAt; }
};

// `times` is the table `worldBossTime`. `day` can be any time on the day.
std::vector<Window> windowsOn(const base::Value& times, double day);
Window windowOf(const base::Value& times, int boss, double day);
Window nextWindow(const base::Value& times, double time); // the fight that is open at `time`, or else the next
// Returns the boss that players see at this time. This is the boss of the day. On Sundays, there are two bosses, one
// after the other. Players see the second boss from one minute after the end of the first fight.
int bossOf(const base::Value& times, double time);

} // namespace worldboss
