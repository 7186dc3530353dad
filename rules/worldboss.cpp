/*
 * Turns the clock times of the table into absolute times for one day; the other functions search
 * the list that windowsOn() returns.
 */
#include "rules/worldboss.h"

#include "rules/timeutil.h"

#include <algorithm>

namespace worldboss {

std::vector<Window> windowsOn(const base::Value& times, double day)
{
    constexpr int sunday = 7;
    const int weekday = TimeUtil::dateOf(day).wday;
    const auto at = [day](const base::Value& clock) {
        return TimeUtil::midnight(day) + clock[0].number() * 3600 + clock[1].number() * 60;
    };
    std::vector<Window> windows;
    // A row is left out unless both its times have two parts, hour and minute, so the list for a
    // day can be empty.
    for (const int row : weekday < sunday ? std::vector{weekday} : std::vector{sunday, sunday + 1})
        if (const base::Value entry = times[row];
            entry["ActivityOpen"].size() == 2 && entry["ActivityClose"].size() == 2)
            windows.push_back({row, static_cast<int>(entry["BossId"].integer()), at(entry["ActivityOpen"]),
                at(entry["ActivityClose"])});
    return windows;
}

Window windowOf(const base::Value& times, int boss, double day)
{
    const auto all = windowsOn(times, day);
    const auto found = std::ranges::find(all, boss, &Window::boss);
    return found == all.end() ? Window() : *found;
}

Window nextWindow(const base::Value& times, double time)
{
    // Goes up to the same weekday of next week, which is needed if only this weekday has a fight
    // and today's is over.
    for (int days = 0; days <= 7; ++days)
        for (const Window& window : windowsOn(times, time + days * TimeUtil::day))
            if (window.closesAt > time)
                return window;
    return {};
}

int bossOf(const base::Value& times, double time)
{
    constexpr double minute = 60;
    const auto all = windowsOn(times, time);
    for (const Window& window : all)
        if (time < window.closesAt + minute)
            return window.boss;
    // After the last fight, its boss stays until midnight. 0 means that the day has no fight.
    return all.empty() ? 0 : all.back().boss;
}

} // namespace worldboss
