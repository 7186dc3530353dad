// The nodes of a scene in the order in which touches reach them: a global z first, then what is drawn last.
#pragma once

#include "engine/node.h"

namespace engine {

std::vector<Node*> frontFirst(Node& scene); // but for hidden ones
class Widget;
// Whom a finger there would press, were it not for `but`.
Widget* pressedAt(Node& scene, Vec2 screenPoint, const Node* but = nullptr);

} // namespace engine
