// Functions that find buttons on the current screen by their text or name, like a player who looks for them.
#pragma once

#include "tests/src/gametest.h"
#include "tests/src/visibletext.h"

#include "demo/rolechanges.h"

#include "base/number.h"
#include "engine/touch_order.h"

inline std::vector<std::string> words(std::string_view text)
{
    std::vector<std::string> all = split(text, " ");
    std::erase(all, "");
    return all;
}

inline bool isTouchable(const Node& node)
{
    const auto widget = dynamic_cast<const Widget*>(&node);
    return widget && widget->touchable();
}
inline bool isInside(const Node& node, std::string_view name)
{
    return node.parent() && (node.parent()->name() == name || isInside(*node.parent(), name));
}

// Returns whether a touch at `place` reaches the node or the button that contains it. Returns false if another node is
// in front and takes the touch.
inline bool receivesTouch(const Node& node, Vec2 place, const std::vector<Node*>& frontFirst)
{
    const Node* button = &node;
    while (button && !isTouchable(*button))
        button = button->parent();
    for (const Node* const other : frontFirst) {
        if (isTouchable(*other) && static_cast<const Widget*>(other)->hitTest(place)
            && (other == button || isSameOrInside(*other, node)))
            return true;
        if (other->blocksTouchAt(place))
            return false;
    }
    return false;
}

// Returns whether the node is visible and has this text or name: "购买", "buy", or "goods_1/buy" for the node "buy"
// inside of "goods_1".
inline bool hasNameOrText(const Node& node, const std::string& wanted)
{
    const std::size_t slash = wanted.rfind('/');
    const std::string name = wanted.substr(slash + 1);
    return node.visibleInTree() && (node.name() == name || labelText(node) == name)
        && (slash == wanted.npos || isInside(node, wanted.substr(0, slash)));
}

// Returns a place where a finger reaches the node with this text or name. If there are several such nodes, chooses the
// one nearest to the top of the screen, and at the same height the leftmost one. A text like "787,550" is itself the
// place.
inline std::optional<Vec2> placeToTap(const std::string& wanted)
{
    if (std::isdigit(static_cast<unsigned char>(wanted[0])) != 0 && wanted.find(',') != wanted.npos)
        return Vec2{numbers(wanted)[0], numbers(wanted)[1]};
    const std::vector<Node*> nodes = visibleNodesFrontToBack(*director().top());
    std::optional<Vec2> first;
    for (const Node* const node : nodes) {
        if (!hasNameOrText(*node, wanted))
            continue;
        for (const Vec2 part : {Vec2{0.5, 0.5}, Vec2{0.2, 0.5}, Vec2{0.8, 0.5}, Vec2{0.5, 0.1}, Vec2{0.5, 0.9}}) {
            constexpr double sameHeight = 5; // points by which buttons of one row may differ in height
            const Vec2 place = node->toScreen({node->width() * part.x, node->height() * part.y});
            if (!screen::visibleBand().contains(place) || !receivesTouch(*node, place, nodes))
                continue;
            if (!first || place.y > first->y + sameHeight || (place.y > first->y - sameHeight && place.x < first->x))
                first = place;
            break;
        }
    }
    return first;
}

// Returns the numbers in a text: 3 and 20 for "3/20次", 50000 for "5万", and 64.8 for "¥64.8".
inline std::set<double> numbersIn(std::string_view text)
{
    constexpr std::string_view digits = "0123456789", tenThousand = "万";
    std::set<double> found;
    for (auto first = text.find_first_of(digits); first != text.npos; first = text.find_first_of(digits)) {
        text.remove_prefix(first);
        auto end = std::min(text.find_first_not_of(digits), text.size());
        if (end + 1 < text.size() && text[end] == '.' && digits.find(text[end + 1]) != digits.npos)
            end = std::min(text.find_first_not_of(digits, end + 1), text.size());
        const double number = parseNumber(text.substr(0, end)).value();
        text.remove_prefix(end);
        found.insert(text.starts_with(tenThousand) ? number * 10000 : number);
    }
    return found;
}

// Returns all numbers on the button that is tapped at `place`, and beside it: up to the next button with the same text
// or name, or to the border of the page or box. The names obj_1 and obj_2 count as the same.
inline std::set<double> numbersBeside(Vec2 place, const std::string& wanted)
{
    Node* const scene = director().top();
    Node* const button = firstVisible(scene, [&](const Node& node) {
        return hasNameOrText(node, wanted) && Rect{0, 0, node.width(), node.height()}.contains(node.fromScreen(place));
    });
    std::set<double> found;
    if (!button)
        return found;
    const auto withoutNumber = [](const std::string& name) {
        return name.substr(0, name.find_last_not_of("0123456789") + 1);
    };
    const auto isOtherButton = [&, name = wanted.substr(wanted.rfind('/') + 1)](const Node& node) {
        return (hasNameOrText(node, name)
                   || (node.visibleInTree() && withoutNumber(node.name()) == withoutNumber(name)))
            && !isSameOrInside(node, *button) && !isSameOrInside(*button, node);
    };
    Node* part = button;
    for (Node* outer = part->parent(); outer && outer != scene && !firstVisible(outer, isOtherButton);
         outer = outer->parent())
        part = outer;
    firstVisible(part, [&found](const Node& node) {
        found.merge(numbersIn(labelText(node)));
        return false;
    });
    return found;
}

// Returns whether there is a red dot on the button with this text or name.
inline bool isMarked(const std::string& button)
{
    constexpr std::string_view dots[] = {"tishi", "red", "Image_red", "Image_red_point"};
    return firstVisible(director().top(), [&](const Node& node) {
        return std::ranges::find(dots, node.name()) != std::end(dots)
            && (hasNameOrText(*node.parent(), button)
                || std::ranges::any_of(node.parent()->children(),
                    [&](const auto& beside) { return hasNameOrText(*beside, button); }));
    }) != nullptr;
}
