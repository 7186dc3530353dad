// Makes trees of nodes from layout files. res/layout/README.md tells how to write one.
#pragma once

#include "engine/controls.h"

namespace engine {

// "ui_common/n_arrow.csb" and "ui_common/n_arrow.json" both mean layout/ui_common/n_arrow.json.
// A missing or broken file is named in the log and gives a marked box, so callers go on.
Ref<Widget> loadLayout(std::string_view name);
// The same as a copy of one that was made before, ten times as fast: for rows and other small things.
Ref<Widget> copyLayout(std::string_view name);
// A tree from a record, as it stands in a layout file; `source` is for log lines.
Ref<Widget> makeLayout(const Value& description, std::string_view source);
// Files are read once; forgets them, so that changed ones are read again.
void forgetLayouts();

// Adds a kind of node that layouts can name by "type", with the fields that it alone has.
void addLayoutType(std::string_view type, std::function<Ref<Node>(const Value& description)> make, std::initializer_list<std::string_view> fields = {});

} // namespace engine
