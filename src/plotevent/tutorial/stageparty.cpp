/*
 * Swaps the player's line-up for one that suits a tutorial, and swaps it back later. selectTeam()
 * stores the old line-up before it builds the new one, and restorePrevious() uses this stored list
 * as the sign that there is something to undo.
 */
#include "plotevent/tutorial/stageparty.h"

#include "common/userdata.h"
#include "progress/heroequipment.h"
#include "rules/gameconfigdata.h"
#include "rules/roleattribute.h"
#include "scene/embattle/lineup.h"

#include <algorithm>

void StageParty::selectTeam(const Heroes& preferred, const Heroes& candidates)
{
    previousLineUp_ = sPVEEmbattle.clone();
    heroToSelect_ = 0;
    std::vector<Value> all;
    const auto add = [&all](const Value& hero) {
        // Skips ids for which no hero was found, and heroes already in the list, as the three
        // sources overlap.
        if (hero.isRecord()
            && std::ranges::find(all, hero["uid"], [](const Value& added) { return added["uid"]; }) == all.end())
            all.push_back(hero);
    };
    for (const std::int64_t id : preferred)
        add(sMercenaryData.getItemByMember("id", id));
    // Sorts while the list contains just the preferred heroes; those added below keep their order
    // behind them.
    std::ranges::stable_sort(all, std::greater(), [](const Value& hero) {
        return RoleAttribute(hero["uid"], gCon.role_attributeCalculate_grow).getForceValue();
    });
    for (const Value& uid : previousLineUp_.items())
        add(sMercenaryData.getItemByKey(uid));
    for (const Value& hero : sMercenaryData.value().items())
        add(hero);

    LineUp party({}, {});
    for (const Value& hero : all) {
        // A hero who can't join is skipped without ending the loop, since a later one may still
        // fit.
        if (!party.whyCannotJoin(hero).empty())
            continue;
        party.add(hero["uid"]);
        if (std::ranges::find(candidates, hero["id"].id()) != candidates.end())
            heroToSelect_ = hero["id"].id();
    }
    if (heroToSelect_ != 0)
        party.remove(sMercenaryData.getItemByMember("id", heroToSelect_)["uid"]);
    sPVEEmbattle = party.heroesInOrder();
}

void StageParty::takeOffEquipment(const Heroes& heroes)
{
    for (const std::int64_t id : heroes)
        clearHeroEquipment(id);
}

void StageParty::restorePrevious()
{
    // Without a stored line-up nothing happens, so a second call is harmless. Equipment also comes
    // back only if selectTeam() was called before.
    if (!previousLineUp_.isList())
        return;
    sPVEEmbattle = std::exchange(previousLineUp_, {});
    resumeAllEquipment();
}
