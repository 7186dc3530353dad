/*
 * Turns the battle's statistics into a sorted list of the player's fighters and writes this list
 * into the rows of a ListView. damageRanking() must run first, because fillRanking() relies on its
 * order and on the percentages that it has calculated.
 */
#include "scene/battle/damageranking.h"

#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "scene/battle/battlebase.h"

#include "engine/controls.h"

#include <numeric>

std::vector<RankedFighter> damageRanking(const BattleBase& battle)
{
    std::vector<RankedFighter> ranking;
    const Value own = gROLEDATA["RoleData"];
    for (const auto& [key, fighter] : battle.statistics) {
        if (fighter.team != SOILDER_TEAM::RED_TEAM)
            continue;
        // The second part of the key is the `rolelist` id. For the main role, the player's own
        // name replaces the name from the table. A fighter whose role no longer exists gets
        // quality 1.
        const Value row = cfg("rolelist", key.second);
        ranking.push_back({.name = (key.second == own["RoleType"].id() ? own["RoleName"] : row["name"]).text(),
            .quality = fighter.role ? fighter.role->data["QualityLv"].integer() : 1, .job = row["job"].id(),
            .damage = fighter.effectDamage});
    }
    // Fighters with equal damage keep their order from the statistics.
    std::ranges::stable_sort(ranking, std::greater(), &RankedFighter::damage);
    // Without any damage, the percentages stay 0 and nothing is divided by zero. For example,
    // damage of 300 and 100 gives 100 and 33.3 percent of the best, and 75 and 25 percent of the
    // team.
    if (const double all = totalDamage(ranking); all > 0)
        for (RankedFighter& fighter : ranking) {
            fighter.percentOfBest = fighter.damage / ranking.front().damage * 100;
            fighter.percentOfTeam = fighter.damage / all * 100;
        }
    return ranking;
}

double totalDamage(const std::vector<RankedFighter>& ranking)
{
    return std::accumulate(ranking.begin(), ranking.end(), 0.0,
        [](double sum, const RankedFighter& one) { return sum + one.damage; });
}

void fillRanking(ListView& list, const std::vector<RankedFighter>& ranking)
{
    // Removes rows from the end, so that the indices of the remaining rows stay valid: with five
    // rows and three fighters, rows 4 and 3 go.
    for (std::size_t left = list.items().size(); left > ranking.size(); --left)
        list.removeItem(left - 1);
    const std::vector<Node*> rows = list.items();
    for (std::size_t place = 0; place < rows.size(); ++place) {
        const RankedFighter& fighter = ranking[place];
        Label& name = child<Label>(*rows[place], "name");
        name.setText(fighter.name);
        name.setColour(qualityColour(fighter.quality));
        Node& ground = child(*rows[place], "bg");
        child<LoadingBar>(ground, "bar").setPercent(fighter.percentOfBest);
        child<Label>(ground, "num").setText(std::to_string(static_cast<std::int64_t>(fighter.damage)));
        child<Label>(ground, "percent").setText(format("(%0.2f%%)", fighter.percentOfTeam));
        child<Sprite>(child(*rows[place], "jobbg"), "job")
            .setPicture("images/job/" + cfg("job", fighter.job)["job_icon"].text());
    }
}
