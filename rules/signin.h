// The sign-in board. Players sign in once a day and get a reward. The board has 28 days, and a bonus for each complete
// week. Its field `dayActiveTime` is the time at which the first day began.
#pragma once

#include "rules/cells.h"
#include "rules/timeutil.h"

#include <cmath>

namespace signIn {

// To claim the reward of a day, the client sends the number of the day. To claim the bonus of a week, it sends the
// number of the week plus `bonusOffset`.
constexpr int days = 28, week = 7, weeks = days / week, bonusOffset = 100;
enum Cell : int { Open, Signed, Missed };

// Returns which day of the sign-in board today is, counted from 1. The result is above `days` after the last day.
inline int dayNumber(const Value& board, double now)
{
    return static_cast<int>(std::floor((now - board["dayActiveTime"].number()) / TimeUtil::day)) + 1;
}

inline int signedDays(const Value& board, int first, int last)
{
    int count = 0;
    for (int day = first; day <= last; ++day)
        count += cell(board["dayActiveData"], day).integer() == Signed ? 1 : 0;
    return count;
}
inline int signedInWeek(const Value& board, int number) { return signedDays(board, (number - 1) * week + 1, number * week); }

// Returns whether the player has signed in on each day of the week, and has not claimed the week's bonus yet.
inline bool canClaimWeek(const Value& board, int number)
{
    return signedInWeek(board, number) == week && cell(board["dayExtrData"], number).integer() == 0;
}

// Returns the number of items in the bonus for a complete week. It grows by a tenth for each day of this week on which
// the player has signed in. `row` is the board's row of `monthSign`, and `number` the number of the week.
inline double weekBonus(const Value& row, int number, int signedDaysInWeek)
{
    return std::round(row["special_sum" + std::to_string(number)].number() * (10 + signedDaysInWeek) / 10);
}

} // namespace signIn
