// What a fight teaches: the first one after a skill or a switch has opened holds still for it, once for each role.
#pragma once

#include "plotevent/base/ploteventbase.h"

class BattleBase;

// The script of the lesson that is due in this fight, and counts as given from now on; "" for none.
std::string dueLesson(const BattleBase& battle);
