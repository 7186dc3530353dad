/*
 * Finds the widget that gets a touch by walking the visible nodes in drawing order and reversing
 * the result. Touch handling thus agrees with what the player sees in front.
 */
#include "engine/touch_order.h"

#include "engine/widget.h"

#include <algorithm>

namespace engine {

namespace {

void collectVisible(Node& node, std::vector<Node*>& nodes)
{
    if (!node.visible())
        return;
    static const std::vector<Node*> none;
    const auto& below = node.childrenTouchable() ? node.drawingOrder() : none;
    std::size_t at = 0;
    // Children with negative z come before their parent, which requires drawingOrder() to be
    // sorted by z. Children with z -1, 0 and 2 give: -1, the node, 0, 2.
    for (; at < below.size() && below[at]->z() < 0; ++at)
        collectVisible(*below[at], nodes);
    nodes.push_back(&node);
    for (; at < below.size(); ++at)
        collectVisible(*below[at], nodes);
}

} // namespace

std::vector<Node*> visibleNodesFrontToBack(Node& scene)
{
    std::vector<Node*> nodes;
    collectVisible(scene, nodes);
    std::ranges::reverse(nodes);
    // The sort must be stable and follow the reversal, so that nodes with equal global z stay
    // front to back.
    std::ranges::stable_sort(nodes, std::ranges::greater(), &Node::globalZ);
    return nodes;
}

bool isSameOrInside(const Node& node, const Node& outer)
{
    return &node == &outer || (node.parent() && isSameOrInside(*node.parent(), outer));
}

Widget* touchableWidgetAt(Node& scene, Vec2 screenPoint, const Node* ignored)
{
    for (Node* const node : visibleNodesFrontToBack(scene)) {
        const auto widget = dynamic_cast<Widget*>(node);
        if (widget && (widget->blocksTouchAt(screenPoint) || (widget->touchable() && widget->hitTest(screenPoint)))
            && !(ignored && isSameOrInside(*widget, *ignored)))
            return widget;
    }
    return nullptr;
}

} // namespace engine
