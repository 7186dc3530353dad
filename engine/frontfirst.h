// The nodes of a scene in the order in which touches reach them: a global z first, then what is drawn last.
#pragma once

#include "engine/node.h"

namespace engine {

class Widget;

std::vector<Node*> frontFirst(Node& scene); // but for hidden ones
// Who takes a finger there, were it not for `but`.
Widget* pressedAt(Node& scene, Vec2 screenPoint, const Node* but = nullptr);
bool isIn(const Node& node, const Node& outer); // or the same

} // namespace engine
