// Rules that apply to whole rows or tables. They check what can't be checked with the declared kind of a single column.
#pragma once

#include "base/value.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace tables {

using Report = std::function<void(const std::string& row, const std::string& column, const std::string& what)>;
using Rule = void (*)(const base::Value& rows, const std::vector<std::string>& arguments, const Report& report);

Rule findRule(std::string_view name); // nullptr if there is no such rule
bool isNone(const base::Value& value); // true for missing, null, 0, "" and an empty list, which all mean "none" in tables

} // namespace tables
