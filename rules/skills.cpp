/*
 * Determines skill levels from a fighter's record: a stored level above 0 counts first, and
 * without one the unlock conditions in the table decide between 0 and 1.
 */
#include "rules/skills.h"

#include "rules/temporaryrole.h"

int learntLevel(const Value& fighter, const Value& skillId)
{
    if (const Value level = fighter["StudiedSkill"][skillId.toText()]; level.integer() > 0)
        return static_cast<int>(level.integer());
    const Value skill = cfg("skill", skillId);
    return skill.isRecord() && skill["unlockLevel"].integer() <= fighter["Lev"].integer()
        && skill["unlockQuality"].integer() <= fighter["QualityLv"].integer()
        && skill["unlockRarity"].integer() <= fighter["Rarity"].integer();
}

Value learntSkills(const Value& fighter, const Value& row)
{
    // Without the clone, set() below would change the fighter's own record. Stored levels of
    // skills outside the six slots stay in the result.
    const Value levels = fighter["StudiedSkill"].isRecord() ? fighter["StudiedSkill"].clone() : Value::record();
    for (const char* slot : {"coreskill", "skill1", "skill2", "skill3", "skill4", "skill5"})
        if (const Value id = row[slot]; id.id() != 0)
            if (const int level = learntLevel(fighter, id); level > 0)
                levels.set(id.toText(), level);
    return levels;
}
