/*
 * Compares a trial's table row with the role's record, one condition per function. The names of
 * most columns contain the difficulty, so requirement() builds the name before it reads the
 * number. isPlayable() joins the conditions for one difficulty but leaves out CheckMission(),
 * which has to be asked separately.
 */
#include "rules/trials.h"

#include "base/format.h"

#include <algorithm>

namespace trials {

namespace {

// Returns how many heroes meet a condition. The main role is also counted.
template <class F> std::int64_t countHeroes(const Value& role, F condition)
{
    std::int64_t count = condition(role);
    for (const Value& hero : role["MercenaryData"].items())
        count += condition(hero);
    return count;
}

} // namespace

std::int64_t Trial::requirement(const char* column, int difficulty) const
{
    return row[base::format(column, difficulty)].integer();
}

bool Trial::CheckMission() const
{
    const Value map = row["unlockMission"];
    return map.id() == 0 || role["MissionMapData"][map.toText()]["tongGuan"].integer() != 0;
}

// `stars` is counted from 0 and difficulties from 1, so the previous difficulty is at `difficulty
// - 2`. The first difficulty has none before it.
bool Trial::CheckNanDu(int difficulty) const { return difficulty == 1 || stars[difficulty - 2].integer() >= maxStars; }
bool Trial::CheckLevel(int difficulty) const { return requirement("mission%dLevel", difficulty) <= role["Lev"].integer(); }

bool Trial::CheckHeroQuality(int difficulty) const
{
    const auto quality = requirement("mission%dqualityLv", difficulty);
    const auto stage = requirement("mission%dstage", difficulty);
    return countHeroes(role, [&](const Value& hero) {
        // The stage only matters at equal quality. If quality 3 and stage 2 are required, a hero
        // with quality 4 and stage 0 counts, but one with quality 3 and stage 1 doesn't.
        const auto own = hero["QualityLv"].integer();
        return own > quality || (own == quality && hero["Stage"].integer() >= stage);
    }) >= requirement("mission%dnumber", difficulty);
}

bool Trial::CheckHeroStar(int difficulty) const
{
    return countHeroes(role, [&](const Value& hero) {
        return hero["Star"].integer() >= requirement("mission%dStar", difficulty);
    }) >= requirement("mission%dStarnumber", difficulty);
}

bool Trial::isPlayable(int difficulty) const
{
    return CheckNanDu(difficulty) && CheckLevel(difficulty) && CheckHeroQuality(difficulty)
        && CheckHeroStar(difficulty);
}

int Trial::CountNanDu() const
{
    int difficulty = 1;
    // Stars of 3, 3 and 1 give difficulty 3. The limit keeps the result at 5 when every difficulty
    // has three stars.
    while (difficulty < difficulties && stars[difficulty - 1].integer() == maxStars)
        ++difficulty;
    return difficulty;
}

Value starsOf(const Value& record, const Value& trial) { return record["MissionData"][trial.toText()]["Star"]; }

} // namespace trials
