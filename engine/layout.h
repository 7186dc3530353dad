// Creates trees of nodes from layout files. res/layout/README.md describes how to write one.
#pragma once

#include "engine/controls.h"

namespace engine {

// Loads a layout. "ui_common/n_arrow.csb" and "ui_common/n_arrow.json" both mean the file
// layout/ui_common/n_arrow.json. If the file is missing or invalid, logs an error and returns a coloured box, never
// null.
Ref<Widget> loadLayout(std::string_view name);
// Like loadLayout(), but copies the tree if this layout was loaded before. Copying is ten times as fast, so use it for
// rows of lists and other small parts.
Ref<Widget> copyLayout(std::string_view name);
// Creates a tree from a record with the same fields as a layout file. `source` names the record in log messages.
Ref<Widget> makeLayout(const Value& description, std::string_view source);
// Clears the cache of layout files, so that changed files are read again.
void clearLayoutCache();

// Adds a type of node, which layouts can then name in "type". `fields` are the names of the fields that only this type
// has.
void addLayoutType(std::string_view type, std::function<Ref<Node>(const Value& description)> make,
    std::initializer_list<std::string_view> fields = {});

} // namespace engine
