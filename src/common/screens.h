// Screens, panels and guides by the names that tables, records and other screens have for them.
// Each registers itself; one that is not there is logged, and the player is told.
#pragma once

#include "house.h"

#include "engine/director.h"

namespace screens {

using MakeScene = std::function<Ref<Scene>(const Value& with)>;
using MakeNode = std::function<Ref<Node>(const Value& with)>;

void addScene(std::string_view name, MakeScene make);
void addPanel(std::string_view name, MakeNode make);
bool has(std::string_view name);

Ref<Scene> scene(std::string_view name, const Value& with = {}); // null when it is missing
Ref<Node> panel(std::string_view name, const Value& with = {});
Node* show(std::string_view name, const Value& with = {}); // a panel, above the current screen; null: the player sees why
bool push(std::string_view name, const Value& with = {}); // false: the player stays, and sees why
bool replace(std::string_view name, const Value& with = {});

} // namespace screens
