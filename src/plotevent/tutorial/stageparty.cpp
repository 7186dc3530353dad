#include "plotevent/tutorial/stageparty.h"

#include "common/userdata.h"
#include "progress/heroequipment.h"
#include "scene/embattle/lineup.h"

#include <algorithm>

void StageParty::gather(const Heroes& along, const Heroes& joins)
{
    former_ = sPVEEmbattle.clone();
    const auto owned = [](std::int64_t id) { return sMercenaryData.getItemByMember("id", id); };
    const auto newcomer = std::ranges::find_if(joins, [&](std::int64_t id) { return owned(id).isRecord(); });
    waits_ = newcomer == joins.end() ? 0 : *newcomer;
    LineUp party({}, {});
    const auto room = static_cast<std::size_t>(std::max(0, LineUp::places() - 1 - (waits_ != 0)));
    const auto add = [&](const Value& hero) {
        if (hero.isRecord() && hero["id"].id() != waits_ && party.heroes().size() < room && party.whyNot(hero).empty())
            party.add(hero["uid"]);
    };
    for (const std::int64_t id : along)
        add(owned(id));
    for (const Value& uid : former_.items())
        add(sMercenaryData.getItemByKey(uid));
    for (const Value& hero : sMercenaryData.value().items())
        add(hero);
    sPVEEmbattle = party.standingHeroes();
}

void StageParty::leaveGear(const Heroes& ofHeroes)
{
    for (const std::int64_t id : ofHeroes)
        clearHeroEquipment(id);
}

void StageParty::giveUp()
{
    if (!former_.isList())
        return;
    sPVEEmbattle = std::exchange(former_, {});
    resumeAllEquipment();
}
