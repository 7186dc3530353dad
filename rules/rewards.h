// Levels and their experience, what rewards hold, and what drops.
#pragma once

#include "rules/house.h"

#include "base/random.h"

double getExpByLevel(std::int64_t level, bool hero = false); // all that it took; 0 where there is no such level
std::int64_t getLeveByExp(double exp, bool hero = false);

Value propsetid(const Value& id);       // [{id, num}, ...]; missing for an unknown set
Value propset(const Value& pairs);      // the same from [[id, count], ...]
Value eachOnce(const Value& things, std::string_view amount = "count"); // of each id one, with the sum of all
Value getDropPropById(const Value& id, Random& random = play()); // [{id, count}, ...]; missing for nothing

Value attribultBlock(const Value& row);                  // the row's attributes by id
Value getEffectiveAttribultBySetItem(const Value& row);  // those that are not 0
Value getEffectiveAttribultBySetId(const Value& setId);
Value getLifeAttribute(const Value& setId);
