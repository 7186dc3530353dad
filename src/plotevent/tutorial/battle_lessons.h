// What a fight teaches: the first one after a skill or a switch has opened holds still for it, once for each role.
#pragma once

#include "plotevent/base/ploteventbase.h"

class BattleBase;

// The script of the lesson that is due as this wave is met, or "".
std::string dueLesson(const BattleBase& battle);
// It has not been given yet, and somebody is there to be taught.
bool isToCome(std::string_view lesson);

// No skill is ready before its lesson: whatever is locked when a lesson ends, however it does, is free again.
void lockSkill(BattleBase& battle, int number);
void freeSkills(BattleBase& battle);
