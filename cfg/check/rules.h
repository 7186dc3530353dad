// Rules about whole rows and tables, for what the kind of a single column cannot say.
#pragma once

#include "base/value.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace tables {

using Report = std::function<void(const std::string& row, const std::string& column, const std::string& what)>;
using Rule = void (*)(const base::Value& rows, const std::vector<std::string>& arguments, const Report& report);

Rule findRule(std::string_view name); // nullptr where there is none of this name
bool isNone(const base::Value& value); // missing, 0, "" or an empty list: all read the same

} // namespace tables
