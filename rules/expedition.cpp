/*
 * Both functions only look things up in tables that the caller passes, so equal tables give equal
 * answers.
 */
#include "rules/expedition.h"

#include "base/format.h"

namespace expedition {

bool overcomes(const Value& transform, const Value& heroSkill, const Value& obstacle)
{
    if (heroSkill.id() == 0 || obstacle.id() == 0)
        return false;
    // The first row for the obstacle's skill decides. Its columns heroskill1, heroskill2 and so on
    // are read until one is missing, so their numbering must have no gap.
    for (const Value& row : transform.items()) {
        if (row["skill"].id() != obstacle.id())
            continue;
        for (int at = 1; row.has(base::format("heroskill%d", at)); ++at)
            if (row[base::format("heroskill%d", at)].id() == heroSkill.id())
                return true;
        return false;
    }
    return false;
}

Value leaderSkill(const Value& skills, const Value& playerId, const Value& roleType)
{
    const auto count = static_cast<std::int64_t>(skills.size());
    // With 10 rows, friend 23 gets the row with key 23 % 10 + 1 = 4.
    return count == 0 ? Value() : skills[playerId.id() % count + 1][roleType.toText() + "skill"];
}

} // namespace expedition
