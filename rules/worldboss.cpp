#include "rules/worldboss.h"

#include "rules/timeutil.h"

#include <algorithm>

namespace worldboss {

std::vector<Window> windowsOn(const base::Value& times, double day)
{
    constexpr int sunday = 7;
    const int weekday = TimeUtil::dateOf(day).wday;
    const auto at = [day](const base::Value& clock) { return TimeUtil::midnight(day) + clock[0].number() * 3600 + clock[1].number() * 60; };
    std::vector<Window> all;
    for (const int row : weekday < sunday ? std::vector{weekday} : std::vector{sunday, sunday + 1})
        if (const base::Value one = times[row]; one["ActivityOpen"].size() == 2 && one["ActivityClose"].size() == 2)
            all.push_back({row, static_cast<int>(one["BossId"].integer()), at(one["ActivityOpen"]), at(one["ActivityClose"])});
    return all;
}

Window windowOf(const base::Value& times, int boss, double day)
{
    const auto all = windowsOn(times, day);
    const auto found = std::ranges::find(all, boss, &Window::boss);
    return found == all.end() ? Window() : *found;
}

Window nextWindow(const base::Value& times, double time)
{
    for (int days = 0; days <= 7; ++days)
        for (const Window& one : windowsOn(times, time + days * TimeUtil::day))
            if (one.closesAt > time)
                return one;
    return {};
}

int bossOf(const base::Value& times, double time)
{
    constexpr double minute = 60;
    const auto all = windowsOn(times, time);
    for (const Window& one : all)
        if (time < one.closesAt + minute)
            return one.boss;
    return all.empty() ? 0 : all.back().boss;
}

} // namespace worldboss
