/*
 * Answers questions about digging from the player's record and the config tables. Nothing is
 * cached, so each call sees the current record and server time.
 */
#include "scene/archaeology/ground.h"

#include "timeupdate/timeupdate.h"

#include <algorithm>

namespace ground {

int deepestSite()
{
    // Starts at 1, so callers get a usable site even if none counts as open.
    int deepest = 1;
    for (const Value& site : cfg("archaeology").items())
        if (isOpen(site))
            deepest = std::max(deepest, static_cast<int>(site["id"].integer()));
    return deepest;
}

std::vector<Met> meetings()
{
    std::vector<Met> all;
    const Value met = record()["QiYu"];
    if (met.isRecord())
        for (const auto& [key, meeting] : met.fields())
            all.push_back({std::string(key.view()), meeting});
    // Meetings with equal times keep the order of the record.
    std::ranges::stable_sort(all, {}, [](const Met& one) { return one.meeting["time"].number(); });
    return all;
}

bool isOver(const Value& meeting) { return digging::encounterEnd(meeting, about(meeting)) <= gTime.getServerTime(); }

bool anythingToTake()
{
    const double now = gTime.getServerTime();
    return std::ranges::any_of(meetings(), [now](const Met& one) {
        const Value row = about(one.meeting);
        // Meetings that have ended can still be in the record and must not count.
        if (isOver(one.meeting))
            return false;
        switch (row["eventClass"].integer()) {
        case digging::Chest: return now >= one.meeting["time"].number() + cfg("archaeologyChestEvent", row["eventClassID"])["openTime"].number() * 60;
        // Counts only while none of the three is opened.
        case digging::ThreeChests: return digging::openedChests(one.meeting) == 0;
        default: return false;
        }
    });
}

} // namespace ground
