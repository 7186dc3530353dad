#include "scene/archaeology/archaeology.h"

#include "timeupdate/timeupdate.h"

#include <algorithm>

namespace archaeology {

int highestOpenSite()
{
    int deepest = 1;
    for (const Value& site : cfg("archaeology").items())
        if (isOpen(site))
            deepest = std::max(deepest, static_cast<int>(site["id"].integer()));
    return deepest;
}

std::vector<Encounter> encounters()
{
    std::vector<Encounter> all;
    const Value met = record()["QiYu"];
    if (met.isRecord())
        for (const auto& [key, meeting] : met.fields())
            all.push_back({std::string(key.view()), meeting});
    std::ranges::stable_sort(all, {}, [](const Encounter& one) { return one.record["time"].number(); });
    return all;
}

bool isOver(const Value& meeting) { return digging::encounterEnd(meeting, eventRowOf(meeting)) <= gTime.getServerTime(); }

bool hasFreeChest()
{
    const double now = gTime.getServerTime();
    return std::ranges::any_of(encounters(), [now](const Encounter& one) {
        const Value row = eventRowOf(one.record);
        if (isOver(one.record))
            return false;
        switch (row["eventClass"].integer()) {
        case digging::Chest: return now >= one.record["time"].number() + cfg("archaeologyChestEvent", row["eventClassID"])["openTime"].number() * 60;
        case digging::ThreeChests: return digging::openedChests(one.record) == 0;
        default: return false;
        }
    });
}

} // namespace archaeology
