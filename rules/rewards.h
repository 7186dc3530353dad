// Rules for experience, rewards, drops and sets of attributes. They read the tables with cfg().
#pragma once

#include "rules/basenames.h"

#include "base/random.h"

// getExpByLevel() returns the total experience that a level needs, or 0 if there is no such level. getLeveByExp()
// returns the level for an amount of experience. Heroes have other values than main roles.
double getExpByLevel(std::int64_t level, bool hero = false);
std::int64_t getLeveByExp(double exp, bool hero = false);

// Returns the items in a row of `propsSet` as [{id, num}, ...], or a missing value if there is no such row.
Value propsetid(const Value& id);
Value propset(const Value& pairs); // converts [[id, count], ...] to [{id, num}, ...]
// Merges items with the same id, and adds up their amounts. `amountField` is the name of the field with the amount.
Value mergedById(const Value& items, std::string_view amountField = "count");
// Chooses items at random from a row of `droplist`. Returns [{id, count}, ...], or a missing value if it has chosen
// none.
Value getDropPropById(const Value& id, Random& random = gameRandom());

// These functions return {attribute id: amount}. `row` is a row of `attribultSet`, and `setId` its id. The functions
// with "Effective" in their name leave out attributes that are 0.
Value attribultBlock(const Value& row);
Value getEffectiveAttribultBySetItem(const Value& row);
Value getEffectiveAttribultBySetId(const Value& setId);
Value getLifeAttribute(const Value& setId);
