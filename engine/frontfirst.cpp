/*
 * Flattens a scene into its drawing order, reverses it, and picks the first widget that takes a
 * given point.
 */
#include "engine/frontfirst.h"

#include "engine/widget.h"

#include <algorithm>

namespace engine {

namespace {

void gather(Node& node, std::vector<Node*>& nodes)
{
    if (!node.visible())
        return;
    static const std::vector<Node*> none;
    // If a node's children are not touchable, their whole subtrees are left out, but the node
    // itself stays.
    const auto& below = node.childrenTouchable() ? node.drawingOrder() : none;
    std::size_t at = 0;
    // Children with negative z are listed before their parent, so they end up behind it.
    for (; at < below.size() && below[at]->z() < 0; ++at)
        gather(*below[at], nodes);
    nodes.push_back(&node);
    for (; at < below.size(); ++at)
        gather(*below[at], nodes);
}

} // namespace

std::vector<Node*> frontFirst(Node& scene)
{
    std::vector<Node*> nodes;
    gather(scene, nodes);
    std::ranges::reverse(nodes);
    // The sort must be stable to keep the front-first order among nodes with equal global z.
    std::ranges::stable_sort(nodes, std::ranges::greater(), &Node::globalZ);
    return nodes;
}

bool isIn(const Node& node, const Node& outer) { return &node == &outer || (node.parent() && isIn(*node.parent(), outer)); }

Widget* pressedAt(Node& scene, Vec2 screenPoint, const Node* but)
{
    for (Node* const node : frontFirst(scene)) {
        const auto widget = dynamic_cast<Widget*>(node);
        if (widget && (widget->covers(screenPoint) || (widget->touchable() && widget->hit(screenPoint))) && !(but && isIn(*widget, *but)))
            return widget;
    }
    return nullptr;
}

} // namespace engine
