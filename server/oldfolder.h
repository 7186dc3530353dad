// Records as servers kept them before there was a database: each has a file of its own, and beside it one that took each
// new state on a line of its own. They are only read, so that an older server finds them as they were.
#pragma once

#include "base/value.h"

#include <functional>
#include <string>

namespace server {

// `number` is how far the server had numbered things when it wrote the record.
void readOldFolder(const std::string& folder, const std::function<void(const std::string& name, const base::Value& record, std::int64_t number)>& take);

} // namespace server
