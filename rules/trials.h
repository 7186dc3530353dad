// Rules of the trials. Each trial has five difficulties. To play a difficulty, the player must have won three stars at
// the difficulty before it, and meet some other conditions. Each condition has its own function, so that a screen can
// show which conditions are not met.
#pragma once

#include "base/value.h"

namespace trials {

using base::Value;

constexpr int difficulties = 5, maxStars = 3;
constexpr double fightStamina = 30;

struct Trial {
    Value role;  // the role's RoleData
    Value row;   // the trial's row of the table `Trial`
    Value stars; // list with the highest number of stars that the player has won at each difficulty

    bool CheckMission() const;             // whether the player has completed the map that unlocks the trial
    bool CheckNanDu(int difficulty) const; // whether the player has three stars at the difficulty before this one
    bool CheckLevel(int difficulty) const;
    bool CheckHeroQuality(int difficulty) const;
    bool CheckHeroStar(int difficulty) const;
    bool isPlayable(int difficulty) const; // whether all conditions except CheckMission() are met
    int CountNanDu() const;                // first difficulty with stars left to win, or else the last one

private:
    std::int64_t requirement(const char* column, int difficulty) const;
};

// Returns the stars at each difficulty of a trial. `record` is the field `ShiLian` of the role. Returns a missing value
// before the first victory.
Value starsOf(const Value& record, const Value& trial);

} // namespace trials
