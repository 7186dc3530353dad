// The skills with which the player's old gods take part in battles.
#pragma once

#include "enginenames.h"

std::int64_t getOldGodSkill(std::int64_t god); // returns the skill's id; 0 for god 0; throws if there is no such god
// The skills of an old god hit harder if the party that the god helps is strong. getOldSkillAttack() returns their
// attack value for the player's own party, oldGodAttack() for a party whose members have the attack values `party`.
double getOldSkillAttack();
double oldGodAttack(const std::vector<double>& party);
