// The board of the month: 28 days and a bonus for each week. `dayActiveTime` is the midnight before its first day.
#pragma once

#include "rules/cells.h"
#include "rules/timeutil.h"

#include <cmath>

namespace signIn {

constexpr int days = 28, week = 7, weeks = days / week, bonus = 100; // a week's number is its place above this
enum Cell : int { Open, Signed, Missed };

inline int today(const Value& board, double now) { return static_cast<int>(std::floor((now - board["dayActiveTime"].number()) / TimeUtil::day)) + 1; }

inline int signedDays(const Value& board, int first, int last)
{
    int count = 0;
    for (int day = first; day <= last; ++day)
        count += cell(board["dayActiveData"], day).integer() == Signed ? 1 : 0;
    return count;
}
inline int signedInWeek(const Value& board, int number) { return signedDays(board, (number - 1) * week + 1, number * week); }

inline bool weekWaits(const Value& board, int number) { return signedInWeek(board, number) == week && cell(board["dayExtrData"], number).integer() == 0; }

// Each signed day makes a week's bonus worth a tenth more.
inline double worth(const Value& row, int number, int signedOfIt)
{
    return std::round(row["special_sum" + std::to_string(number)].number() * (10 + signedOfIt) / 10);
}

} // namespace signIn
