// Lessons in battles. When the player has unlocked a skill or a control, the next suitable battle is paused to explain
// it, once for each role.
#pragma once

#include "plotevent/base/ploteventbase.h"

class BattleBase;

// Returns the path of the lesson that should start with the battle's current wave of enemies, or "" if there is none.
std::string dueLesson(const BattleBase& battle);
// Returns whether the lesson can still be given. It can't if the role has already seen it, if tutorials are disabled,
// or if the battle runs without pictures.
bool canStillBeGiven(std::string_view lesson);

// lockSkill() makes a skill of the main role unusable until a lesson explains this skill. unlockSkills() makes all
// locked skills usable again. Each lesson calls unlockSkills() at its end, even if the lesson was interrupted.
void lockSkill(BattleBase& battle, int number);
void unlockSkills(BattleBase& battle);
