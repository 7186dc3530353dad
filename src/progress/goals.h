// Says whether the player has reached a goal of the growth book, a list of goals that give rewards to new players.
#pragma once

#include "enginenames.h"

struct GoalState {
    bool reached = false, claimed = false;
};
GoalState checkState(const Value& goal); // `goal`: a row of the table `target`
