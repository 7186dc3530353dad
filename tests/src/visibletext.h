// Functions that find the nodes and texts that are visible on the current screen, and tap them.
#pragma once

#include "engine/director.h"
#include "engine/label.h"
#include "engine/rich_text.h"

// Returns the first visible node for which `condition` returns true, or null. Searches `node` and everything below it.
template <class F> engine::Node* firstVisible(engine::Node* node, const F& condition)
{
    if (!node || !node->visibleInTree())
        return nullptr;
    if (condition(*node))
        return node;
    for (const auto& child : node->children())
        if (engine::Node* found = firstVisible(child.get(), condition))
            return found;
    return nullptr;
}

inline engine::Node* visibleNode(std::string_view name)
{
    return firstVisible(engine::director().top(), [&](const engine::Node& node) { return node.name() == name; });
}

inline bool isTextShown(std::string_view text)
{
    return firstVisible(engine::director().top(), [&](const engine::Node& node) {
        const auto label = dynamic_cast<const engine::Label*>(&node);
        return label && label->text().find(text) != std::string::npos;
    }) != nullptr;
}

inline std::string labelText(const engine::Node& node)
{
    const auto label = dynamic_cast<const engine::Label*>(&node);
    const auto rich = dynamic_cast<const engine::RichText*>(&node);
    return label ? label->text() : rich ? rich->plainText() : "";
}

inline std::string toastText()
{
    std::string text;
    firstVisible(visibleNode("toast"), [&text](const engine::Node& node) {
        text += labelText(node);
        return false;
    });
    return text;
}

// Taps the visible node with this name, and returns whether there is one. The tap arrives after two steps of the game.
inline bool tapOn(std::string_view name)
{
    using Pointer = engine::Director::Pointer;
    const engine::Node* node = visibleNode(name);
    if (!node)
        return false;
    engine::director().sendPointer(Pointer::Down, node->centreInScreenSpace());
    engine::director().sendPointer(Pointer::Up, node->centreInScreenSpace());
    return true;
}
