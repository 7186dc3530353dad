// The goals of the growth book, which give rewards. For some types of goals, the server counts the player's progress.
// The counters are in the role's field `CZBDRecode`, by the type of the goal.
#pragma once

#include "base/value.h"

#include <functional>

namespace growthBook {

using base::Value;

constexpr int days = 7;
enum Type : int { Stars = 11, Floor, Fights, Pieces, Glyphs, Carvings, Packs, Payments = 19, Purchase };

struct PlayerData {
    Value record; // the whole record of the player's role
    std::function<Value(std::string_view)> table;
    std::function<double()> force; // returns the power of the main role and its line-up together
};
// Returns whether the player has reached a goal. If the goal is an offer to buy something, returns whether purchases
// are left. To count stars, this uses the player's data in rules/dungeon.h.
bool isGoalReached(const Value& goal, const PlayerData& reader);
bool isClaimed(const Value& goal, const Value& record); // always false for an offer to buy something
double purchasesLeft(const Value& goal, const Value& record);  // number of purchases that are left for an offer

} // namespace growthBook
