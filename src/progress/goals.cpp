/*
 * Combines two independent answers about a goal, reached and claimed, and hands the growth book's
 * rules the data that they need.
 */
#include "progress/goals.h"

#include "data/cfgloader.h"
#include "rules/growthbook.h"
#include "rules/temporaryrole.h"
#include "scene/scenefun.h"

GoalState checkState(const Value& goal)
{
    const growthBook::PlayerData reader{
        gROLEDATA, [](std::string_view table) { return cfg(table); }, [] { return sceneFun.getCurrFight(); }};
    return {growthBook::isGoalReached(goal, reader), growthBook::isClaimed(goal, gROLEDATA)};
}
