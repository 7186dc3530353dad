// When the world's bosses come: two of them, by turns, in the table `worldBossTime`. Its rows 1 to 6 are weekdays; 7 and 8
// are Sunday's, when both come, one after the other.
#pragma once

#include "base/value.h"

#include <vector>

namespace worldboss {

struct Window {
    int row = 0, boss = 0; // 0: nobody comes
    double opens = 0, closes = 0;
    double length() const { return closes - opens; }
    bool has(double time) const { return boss != 0 && time > opens && time <= closes; }
};

std::vector<Window> windowsOn(const base::Value& times, double day);   // any time of it
Window windowOf(const base::Value& times, int boss, double day);       // his own on that day
Window nextWindow(const base::Value& times, double time);              // the first that has not closed yet
int bossOf(const base::Value& times, double time); // whose day it is; on Sundays the second one's from a minute after the first has gone

} // namespace worldboss
