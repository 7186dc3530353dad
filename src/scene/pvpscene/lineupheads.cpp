/*
 * Turns hero ids into records and puts line-ups on rows of icons found by name.
 */
#include "scene/pvpscene/lineupheads.h"

#include "common/userdata.h"

Value ownArenaHeroes()
{
    const Value heroes = Value::list();
    // Ids without a hero record are skipped, so the later heroes move up.
    for (const Value& uid : sPVPEmbattle.items())
        if (const Value hero = sMercenaryData.getItemByKey(uid); hero.isRecord())
            heroes.push(hero);
    return heroes;
}

void showLineUp(const Node& panel, std::string_view names, const Value& mainRole, const Value& heroes)
{
    // Ends at the first missing number; with three heroes, icons 1 to 4 show and the fifth hides.
    for (std::size_t at = 0; Node* const node = panel.find(format(names, static_cast<int>(at) + 1)); ++at) {
        roleHeadIcon* const known = node->findAttachment<roleHeadIcon>();
        roleHeadIcon& icon = known ? *known : binding<roleHeadIcon>(*node);
        node->setVisible(at <= heroes.size());
        if (at <= heroes.size())
            icon.showHero(at == 0 ? mainRole : heroes[at - 1]);
        icon.setWangguanIsVisible(at == 0);
    }
}
