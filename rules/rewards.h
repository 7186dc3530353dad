// Levels and their experience, the contents of rewards, and drops.
#pragma once

#include "rules/basenames.h"

#include "base/random.h"

double getExpByLevel(std::int64_t level, bool hero = false); // total experience for a level; 0 if there is no such level
std::int64_t getLeveByExp(double exp, bool hero = false);

Value propsetid(const Value& id);       // [{id, num}, ...]; missing for an unknown set
Value propset(const Value& pairs);      // converts [[id, count], ...] to [{id, num}, ...]
Value mergedById(const Value& things, std::string_view amount = "count"); // adds up entries with the same id
Value getDropPropById(const Value& id, Random& random = gameRandom()); // [{id, count}, ...]; missing if nothing drops

Value attribultBlock(const Value& row);                  // the attributes in a row, by id
Value getEffectiveAttribultBySetItem(const Value& row);  // like attribultBlock(), but without attributes that are 0
Value getEffectiveAttribultBySetId(const Value& setId);
Value getLifeAttribute(const Value& setId);
