/*
 * Decides whether a player has reached a goal of the growth book and whether its reward has been
 * claimed. The goal's type selects the rule, and its two conditions and target number are the
 * parameters. Some rules inspect the role and its heroes directly, others read counters that are
 * kept in the player's record under the type. Purchases are the exception: they can be repeated,
 * so they depend on purchasesLeft() instead of a list of claims.
 */
#include "rules/growthbook.h"

#include "rules/arena.h"
#include "rules/dungeon.h"

namespace growthBook {

namespace {

template <class F> std::int64_t countHeroes(const Value& role, const F& condition)
{
    std::int64_t count = 0;
    for (const Value& hero : role["MercenaryData"].items())
        count += condition(hero) ? 1 : 0;
    return count;
}

// The stage matters only if the qualities are equal: quality 4, stage 1 satisfies a goal of
// quality 3, stage 3.
bool hasQuality(const Value& fighter, std::int64_t quality, std::int64_t stage)
{
    const auto ownQuality = fighter["QualityLv"].integer();
    return ownQuality > quality || (ownQuality == quality && fighter["Stage"].integer() >= stage);
}

std::int64_t countSkills(const Value& fighter, std::int64_t level)
{
    std::int64_t count = 0;
    for (const Value& skillLevel : fighter["StudiedSkill"].items())
        count += skillLevel.integer() >= level ? 1 : 0;
    return count;
}

} // namespace

bool isGoalReached(const Value& goal, const PlayerData& player)
{
    const Value role = player.record["RoleData"], buff = player.record["DataBuff"];
    const auto condition1 = goal["target_condition1"].id(), condition2 = goal["target_condition2"].id();
    const auto targetCount = goal["target_num"].id();
    const auto type = goal["target_type"].integer();
    // The shape of the counter depends on the type: some cases read it as a number, others as a
    // record with a key.
    const Value counter = buff["CZBDRecode"][type];
    switch (type) {
    case 1: return role["Lev"].integer() >= condition1;
    case 2:
        // Without this check, a goal with no level would count every hero, because each level is
        // at least 0.
        return condition1 != 0
            && countHeroes(role, [&](const Value& hero) { return hero["Lev"].integer() >= condition1; }) >= targetCount;
    case 3: return hasQuality(role, condition1, condition2);
    case 4:
        return countHeroes(role, [&](const Value& hero) { return hasQuality(hero, condition1, condition2); })
            >= targetCount;
    case 5: return role["Star"].integer() >= condition1;
    case 6: return countHeroes(role, [&](const Value& hero) { return hero["Star"].integer() >= condition1; }) >= targetCount;
    // The skills of the role and of all heroes are added together, so no single fighter needs to
    // reach the target.
    case 7: {
        std::int64_t skills = countSkills(role, condition1);
        for (const Value& hero : role["MercenaryData"].items())
            skills += countSkills(hero, condition1);
        return skills >= targetCount;
    }
    case 8: return countHeroes(role, [](const Value&) { return true; }) >= targetCount;
    case 9:
        return countHeroes(role, [&](const Value& hero) {
            return player.table("rolelist")[hero["id"].toText()]["rarity"].id() == condition1;
        }) >= targetCount;
    case 10:
    case 18: return role["MissionMapData"][condition1]["tongGuan"].integer() >= 1;
    case Stars: {
        std::int64_t stars = 0;
        // Only the map ids come from `player`. The dungeon function reads the stars from the
        // current progress, so this must belong to the same player, for example through a
        // TemporaryProgress.
        for (const Value& map : role["MissionMapData"].items())
            stars += dungeon::getMissionMapStarNum(map["id"].id());
        return stars >= targetCount;
    }
    case Floor: return counter.integer() >= condition1;
    case Fights: return counter.integer() >= targetCount;
    case Pieces:
    case Glyphs:
    case Carvings:
    case Packs:
        // The keys are texts. A goal without a first condition reads the entry "0".
        return counter[condition1 == 0 ? Value("0") : Value(std::to_string(condition1))].integer() >= targetCount;
    case Payments: return buff["Vip"]["MoneyExp"].number() >= static_cast<double>(targetCount);
    // This is reached as long as something can still be bought, and stops being so after the last
    // purchase.
    case Purchase: return purchasesLeft(goal, player.record) > 0;
    case 21: return buff["KaoGu"]["TotalCount"].integer() >= targetCount;
    case 22: return arena::highestTier(player.record) >= condition1;
    case 23: return player.force() >= static_cast<double>(targetCount);
    default: return false;
    }
}

bool isClaimed(const Value& goal, const Value& record)
{
    // A purchase never counts as claimed, since that would block the remaining ones.
    if (goal["target_type"].integer() == Purchase)
        return false;
    for (const Value& claimed : record["DataBuff"]["ChengZhangBaoDian"].items())
        if (claimed.id() == goal["id"].id())
            return true;
    return false;
}

double purchasesLeft(const Value& goal, const Value& record)
{
    // Purchases are counted for each goal separately. With a target of 5 and 2 already made, 3 are
    // left; a missing entry counts as none made.
    return goal["target_num"].number()
        - record["DataBuff"]["CZBDRecode"][std::to_string(Purchase)][goal["id"].toText()].number();
}

} // namespace growthBook
