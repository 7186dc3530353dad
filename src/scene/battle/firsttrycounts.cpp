/*
 * Sorts the results of first tries by region and by kind of player, and converts saved fights to
 * lines of JSON and back. count() finds the region from the stage id and adds to its counters,
 * which print() shows as wins out of tries. write() and read() do not touch the counters.
 */
#include "scene/battle/firsttrycounts.h"

#include "base/format.h"
#include "base/json.h"

#include <cstdio>

namespace {

// Returns the name of the region to which a stage belongs. Each region has its own range of stage ids.
std::string regionOf(std::int64_t stage)
{
    struct IdRange {
        std::int64_t first, last, idsPerRegion; // a range is divided into numbered regions of `idsPerRegion` ids each
        const char* name;
    };
    constexpr IdRange ranges[] = {
        {10100, 11099, 100, "stages %2d"}, {510100, 511099, 100, "hero %2d"}, {5000010, 5000109, 10, "elite %2d"},
        {200001, 200999, 1000, "dreamland"}, {201001, 201999, 1000, "dragon temple"},
        {300001, 300999, 1000, "quests"}, {400001, 400999, 1000, "encounters"}, {701000, 705999, 1000, "trials %2d"}};
    // Both ends of a range belong to it. Stage 10250 gives (10250 - 10100) / 100 + 1 = 2, so its
    // region is "stages  2". The padding to two places makes region 2 sort before region 10 in the
    // map.
    for (const IdRange& range : ranges)
        if (stage >= range.first && stage <= range.last)
            return base::format(range.name, (stage - range.first) / range.idsPerRegion + 1);
    return "others";
}

} // namespace

void FirstTryCounts::count(std::int64_t stage, bool grown, bool won)
{
    // A new region starts with all counters at 0.
    auto& counts = countsByRegion_[regionOf(stage)];
    WinCount& winCount = grown ? counts.first : counts.second;
    ++winCount.all;
    winCount.won += won;
}

void FirstTryCounts::print() const
{
    std::printf("stages won at the first try, by players who keep up with their level and by players who lag behind:\n"
                "%13s %9s %9s\n",
        "", "keep up", "lag");
    for (const auto& [region, counts] : countsByRegion_)
        std::printf("%13s %5d/%-3d %5d/%-3d\n", region.c_str(), counts.first.won, counts.first.all, counts.second.won,
            counts.second.all);
}

std::string FirstTryCounts::write(const SavedFight& fight)
{
    const Value record = Value::record({{"stage", fight.stage}, {"mode", fight.mode}, {"setUp", fight.setUp},
        {"grown", fight.grown}, {"behind", fight.behind}});
    return writeJson(record) + "\n";
}

FirstTryCounts::SavedFight FirstTryCounts::read(const std::string& line)
{
    const Value all = readJson(line, "a saved fight");
    // These values follow the order of SavedFight's fields. The last three have the same type, so
    // the compiler would not notice if they were swapped.
    return {all["stage"].id(), all["mode"].text(), all["setUp"], all["grown"], all["behind"]};
}
