#include "scene/battle/firsttrycounts.h"

#include "base/format.h"
#include "base/json.h"

#include <cstdio>

namespace {

// Returns the name of the region to which a stage belongs. The stage's id tells the region.
std::string regionOf(std::int64_t stage)
{
    struct Sort {
        std::int64_t first, last, each; // `each`: number of ids in a region
        const char* name;
    };
    constexpr Sort sorts[] = {{10100, 11099, 100, "place %2d"}, {510100, 511099, 100, "night %2d"}, {5000010, 5000109, 10, "depths %2d"}, {200001, 200999, 1000, "dreams"}, {201001, 201999, 1000, "temple"},
        {300001, 300999, 1000, "quests"}, {400001, 400999, 1000, "below"}, {701000, 705999, 1000, "trial %2d"}};
    for (const Sort& sort : sorts)
        if (stage >= sort.first && stage <= sort.last)
            return base::format(sort.name, (stage - sort.first) / sort.each + 1);
    return "elsewhere";
}

} // namespace

void FirstTryCounts::count(std::int64_t stage, bool grown, bool won)
{
    auto& both = countsByRegion_[regionOf(stage)];
    WinCount& share = grown ? both.first : both.second;
    ++share.all;
    share.won += won;
}

void FirstTryCounts::print() const
{
    std::printf("%10s %9s %9s of first tries won\n", "", "grown", "behind");
    for (const auto& [where, both] : countsByRegion_)
        std::printf("%10s %5d/%-3d %5d/%-3d\n", where.c_str(), both.first.won, both.first.all, both.second.won, both.second.all);
}

std::string FirstTryCounts::write(const SavedFight& kept)
{
    return writeJson(Value::record({{"stage", kept.stage}, {"mode", kept.mode}, {"setUp", kept.setUp}, {"grown", kept.grown}, {"behind", kept.behind}})) + "\n";
}

FirstTryCounts::SavedFight FirstTryCounts::read(const std::string& line)
{
    const Value all = readJson(line, "a kept fight");
    return {all["stage"].id(), all["mode"].text(), all["setUp"], all["grown"], all["behind"]};
}
