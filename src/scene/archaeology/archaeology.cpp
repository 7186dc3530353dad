/*
 * Answers questions about dig sites and encounters from the role's record, the configuration and
 * the server's time. Nothing is cached, so results follow the record.
 */
#include "scene/archaeology/archaeology.h"

#include "timeupdate/timeupdate.h"

#include <algorithm>

namespace archaeology {

int highestOpenSite()
{
    // Site 1 is the fallback if no site is open.
    int highest = 1;
    for (const Value& site : cfg("archaeology").items())
        if (isOpen(site))
            highest = std::max(highest, static_cast<int>(site["id"].integer()));
    return highest;
}

std::vector<Encounter> encounters()
{
    std::vector<Encounter> all;
    const Value records = record()["QiYu"];
    if (records.isRecord())
        for (const auto& [key, entry] : records.fields())
            all.push_back({std::string(key.view()), entry});
    // Encounters with the same time keep their order from the record.
    std::ranges::stable_sort(all, {}, [](const Encounter& encounter) { return encounter.record["time"].number(); });
    return all;
}

bool hasExpired(const Value& encounter)
{
    return digging::encounterEnd(encounter, eventRowOf(encounter)) <= gTime.getServerTime();
}

bool hasFreeChest()
{
    const double now = gTime.getServerTime();
    return std::ranges::any_of(encounters(), [now](const Encounter& encounter) {
        const Value row = eventRowOf(encounter.record);
        if (hasExpired(encounter.record))
            return false;
        switch (row["eventClass"].integer()) {
        case digging::Chest:
            // `openTime` is in minutes, the times in seconds: a chest found at 1000 with an
            // `openTime` of 5 is free from 1300.
            return now >= encounter.record["time"].number()
                + cfg("archaeologyChestEvent", row["eventClassID"])["openTime"].number() * 60;
        // Of three chests, the first one opened is free.
        case digging::ThreeChests: return digging::openedChests(encounter.record) == 0;
        default: return false;
        }
    });
}

} // namespace archaeology
