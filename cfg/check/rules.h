// Rules that compare several columns or rows of a table. Declarations use them in the field `rules`. Rules are not
// needed to check a single value, because each column is declared with the kind of its values.
#pragma once

#include "base/value.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace tables {

// Called for each mistake. `row` is the row's key, and `problem` describes the mistake.
using Report = std::function<void(const std::string& row, const std::string& column, const std::string& problem)>;
using Rule = void (*)(const base::Value& rows, const std::vector<std::string>& arguments, const Report& report);

Rule findRule(std::string_view name); // nullptr if there is no such rule
// Returns true for a missing value, null, 0, "" and an empty list. All of these mean "none" in tables.
bool isNone(const base::Value& value);

} // namespace tables
