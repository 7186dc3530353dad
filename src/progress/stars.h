// The stars of heroes and of the main role. Ten stages lead from one star to the next. For each stage, the hero needs a
// set of equipment, and the player pays a price.
#pragma once

#include "enginenames.h"

#include <optional>

struct StarStage {
    int star = 0, stage = 0; // `stage`: 0 to 9
    friend bool operator==(const StarStage&, const StarStage&) = default;
};
int getRoleMaxNum(const Value& roleId); // returns the highest star that this hero can reach
std::optional<StarStage> getNextStarAndStarStage(const Value& roleId, StarStage now);
std::optional<StarStage> getPreStarAndStarStage(StarStage now);

Value getUpStarDataBy(const Value& roleId, StarStage at); // returns {initAttri, equip, resourceNum, resourceGold}
Value getEquipset(const Value& roleId, StarStage at); // returns the equipment of this stage, a row of `suitEquip`
// Returns the ids of the heroes, and of the main role, who need this item for their current stage and do not wear it
// yet.
std::vector<std::int64_t> getHeroListCanUseEqu(const Value& propId);
