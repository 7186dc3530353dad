// How descriptions in layouts join: what is said later or further out goes before, and a child is
// changed by naming it again, whether it has a description of its own, is one of many or stands in
// a group. For the reading of layouts alone.
#pragma once

#include "base/value.h"

#include <string>
#include <utility>
#include <vector>

namespace engine {

using base::Value;

// `over` on top of `under`: fields replace, children join by name. What was said of one of many
// stands in the field "each", by its number.
Value merged(const Value& under, const Value& over);
Value joined(const Value& children, const Value& more);
// A row, column or grid, which places its children without being a node.
bool isGroup(const Value& description);
// Children in the order in which they are drawn: those that say "below" stand behind the child
// that they name, or behind all.
std::vector<std::pair<std::string, Value>> inOrder(const Value& children);

} // namespace engine
