// The growth book, a list of goals that give rewards to new players. For some types of goals, the server counts the
// player's progress. The counters are in the role's field `CZBDRecode`, by the type of the goal.
#pragma once

#include "base/value.h"

#include <functional>

namespace growthBook {

using base::Value;

constexpr int days = 7;
// Some types of goals, from the column `target_type`. Stars: win stars in the dungeons. Floor: reach a floor of the
// dragon temple. Fights: fight in the arena. Pieces, Glyphs, Carvings: own enchanted gear, strengthened glyphs or
// carved glyphs of a certain level. Packs: open card packs. Payments: pay a certain sum. Purchase: buy an offer.
enum Type : int { Stars = 11, Floor, Fights, Pieces, Glyphs, Carvings, Packs, Payments = 19, Purchase };

struct PlayerData {
    Value record; // the whole record of the player's role
    std::function<Value(std::string_view)> table;
    std::function<double()> force; // returns the total power of the main role and the heroes in its line-up
};
// Returns whether the player has reached a goal. If the goal is an offer to buy something, returns whether purchases
// are left. Stars in the dungeons are not read from `player`, but with the functions of rules/dungeon.h. So for such
// goals, the caller must first set dungeon::currentProgress (or create a TemporaryProgress), so that these functions
// use the data of the same player.
bool isGoalReached(const Value& goal, const PlayerData& player);
bool isClaimed(const Value& goal, const Value& record); // always false for an offer to buy something
double purchasesLeft(const Value& goal, const Value& record); // number of purchases that are left for an offer

} // namespace growthBook
