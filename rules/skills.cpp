#include "rules/skills.h"

#include "rules/temporaryrole.h"

int learntLevel(const Value& who, const Value& skillId)
{
    if (const Value level = who["StudiedSkill"][skillId.toText()]; level.integer() > 0)
        return static_cast<int>(level.integer());
    const Value skill = cfg("skill", skillId);
    return skill.isRecord() && skill["unlockLevel"].integer() <= who["Lev"].integer() && skill["unlockQuality"].integer() <= who["QualityLv"].integer()
        && skill["unlockRarity"].integer() <= who["Rarity"].integer();
}

Value learntSkills(const Value& who, const Value& row)
{
    const Value known = who["StudiedSkill"].isRecord() ? who["StudiedSkill"].clone() : Value::record();
    for (const char* slot : {"coreskill", "skill1", "skill2", "skill3", "skill4", "skill5"})
        if (const Value id = row[slot]; id.id() != 0)
            if (const int level = learntLevel(who, id); level > 0)
                known.set(id.toText(), level);
    return known;
}
