// Merges the descriptions in layout files. A layout that includes another layout can change children of the included
// one: it describes a child with the same name again. This also works for children that are repeated with "count" or
// are in a group. Only layout.cpp uses this header.
#pragma once

#include "base/value.h"

#include <string>
#include <utility>
#include <vector>

namespace engine {

using base::Value;

// merged() returns the description `original` of a node, changed by the fields of `changes`. Children with the same
// name are merged, too. mergedChildren() does this for two records of children. If a child is repeated ("count"), its
// field "each" contains changes for single copies: the key is the copy's number.
Value merged(const Value& original, const Value& changes);
Value mergedChildren(const Value& original, const Value& changes);
// Returns whether the description is a row, column or grid. Such a group only places its children; it is not a node
// itself.
bool isGroup(const Value& description);
// Returns the children in drawing order, from back to front. A child with the field "below" is drawn behind the child
// that this field names, or behind all others if it names none.
std::vector<std::pair<std::string, Value>> inDrawingOrder(const Value& children);

} // namespace engine
