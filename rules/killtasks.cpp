/*
 * Counts the kills of one fight towards a task by lowering the numbers of enemies that CurTaskInfo
 * still asks for.
 */
#include "rules/killtasks.h"

#include <algorithm>

using base::Value;

void countKills(const Value& role, int clueType, const Value& task, const Value& enemies, const Value& killed,
    bool stageFinished)
{
    enum { Stage = 0, OtherEnemy = 3 }; // the types of tasks for which the player must kill enemies
    const auto type = task["type"].integer(-1);
    if (type != Stage && type != OtherEnemy)
        return;
    const Value progress = role.ensureRecord("CurTaskInfo").ensureRecord(clueType == 1 ? "TrunkTask" : "BranchTask");
    const Value neededKills = task["killMonster"];
    // If the task names no monsters, finishing the stage is enough, which `list` = 1 records.
    if (neededKills.isNull()) {
        if (stageFinished)
            progress.set("list", 1);
        return;
    }
    for (const auto& [monster, needed] : neededKills.fields()) {
        double kills = 0;
        for (std::size_t at = 0; at < enemies.size(); ++at)
            if (enemies[at]["monsterId"].id() == monster.id() && (killed.missing() || killed.indexOf(at + 1) >= 0))
                ++kills;
        const Value left = progress.ensureRecord(task["id"].toText());
        // Stores how many are still to be killed, starting from the full need: 5 needed and 2
        // killed leave 3, and 4 more kills leave 0, not -1.
        left.set(monster, std::max(0.0, left[monster].number(needed.number()) - kills));
    }
}
