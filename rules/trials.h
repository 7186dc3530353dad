// What the difficulties of a trial ask for. Each is opened by three stars at the one before; what a role lacks for one
// can be told by asking the checks one by one.
#pragma once

#include "base/value.h"

namespace trials {

using base::Value;

constexpr int difficulties = 5, allStars = 3;
constexpr double fightStamina = 30;

struct Trial {
    Value role; // what the client calls RoleData
    Value row;  // of the table `Trial`
    Value stars; // the best at each difficulty

    bool CheckMission() const; // the map that it lies behind is cleared
    bool CheckNanDu(int difficulty) const;
    bool CheckLevel(int difficulty) const;
    bool CheckHeroQuality(int difficulty) const;
    bool CheckHeroStar(int difficulty) const;
    bool playable(int difficulty) const; // all of these, but for the map
    int CountNanDu() const;              // the one that is next

private:
    std::int64_t wants(const char* column, int difficulty) const;
};

Value starsOf(const Value& record, const Value& trial); // of the record `ShiLian`; missing before the first victory

} // namespace trials
