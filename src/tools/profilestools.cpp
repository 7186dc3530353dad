/*
 * Adds up processor time between `start` and `stop` under a name, in one map that all `Profiles`
 * objects share.
 */
#include "tools/profilestools.h"

#include "enginenames.h"

#include <algorithm>
#include <ctime>
#include <map>
#include <stdexcept>

namespace {

std::map<std::string, Profiles::Timer, std::less<>>& timers()
{
    // Created at the first call, so it exists even if another global object uses a timer while it
    // is being constructed.
    static std::map<std::string, Profiles::Timer, std::less<>> all;
    return all;
}

// Time that the program spends waiting is usually not included.
double processorSeconds() { return static_cast<double>(std::clock()) / CLOCKS_PER_SEC; }

} // namespace

void Profiles::clean() { timers().clear(); }
void Profiles::start(std::string_view name) { timers()[std::string(name)].lastTime = processorSeconds(); }

void Profiles::stop(std::string_view name)
{
    const auto found = timers().find(name);
    if (found == timers().end())
        throw std::runtime_error("timerName error!!!");
    Timer& timer = found->second;
    // `lastTime` stays as it is, so a second `stop` without a new `start` measures from the same
    // beginning again.
    const double passed = processorSeconds() - timer.lastTime;
    timer.totalTime += passed;
    ++timer.count;
    timer.minTime = std::min(timer.minTime, passed);
    timer.maxTime = std::max(timer.maxTime, passed);
}

void Profiles::printlog() const
{
    for (const auto& [name, timer] : timers())
        logInfo("profile", "%s: %d times, %s s in all, at most %s s", name, timer.count, timer.totalTime, timer.maxTime);
}

Profiles::Timer Profiles::timer(std::string_view name) const
{
    const auto found = timers().find(name);
    // An unknown name gives an empty timer, whose `minTime` is still the large initial value.
    return found == timers().end() ? Timer() : found->second;
}
