// Determines which nodes of a scene are in front of others, and therefore receive touches first.
#pragma once

#include "engine/node.h"

namespace engine {

class Widget;

// Returns all visible nodes from front to back. Nodes with a higher global z come first. Nodes inside a disabled list
// are left out.
std::vector<Node*> visibleNodesFrontToBack(Node& scene);
// Returns the widget that would receive a touch at this point, or null. Ignores the node `ignored` and everything
// inside it.
Widget* touchableWidgetAt(Node& scene, Vec2 screenPoint, const Node* ignored = nullptr);
bool isSameOrInside(const Node& node, const Node& outer); // also true if both are the same node

} // namespace engine
