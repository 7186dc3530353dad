// Compares what two screens show: all visible widgets, texts and pictures.
#pragma once

#include "tests/src/visibletext.h"

#include "scene/common/notice.h"

#include "engine/skeleton.h"
#include "engine/sprite.h"

#include <algorithm>
#include <regex>
#include <set>

using Contents = std::multiset<std::string>;

// Adds what can be seen at the node. Leaves out the nodes in `skipped`, times, texts that change by themselves, and the
// marks at the ends of lists, which depend on how far the player has scrolled.
inline void addContents(const engine::Node& node, const std::string& parent, const std::vector<engine::Node*>& skipped,
    Contents& all)
{
    static const std::regex time("\\d+:\\d\\d(:\\d\\d)?|\\d+(秒|分钟|分)");
    static const std::set<std::string, std::less<>> changing{
        "toast", "hint", "mbnum", "up", "mask_up", "down", "lockLayout"};
    if (!node.visible() || changing.contains(node.name()) || &node == gNotice.strip()
        || std::ranges::find(skipped, &node) != skipped.end())
        return;
    const std::string name = node.name().empty() ? parent : parent + "/" + node.name();
    // Skeletons are left out, because those of effects are only loaded while they are on the screen.
    if (dynamic_cast<const engine::Widget*>(&node) && !dynamic_cast<const engine::Skeleton*>(&node))
        all.insert(name);
    const auto digits = dynamic_cast<const engine::AtlasLabel*>(&node);
    if (const std::string text = digits ? digits->text() : labelText(node); !text.empty())
        all.insert(name + ": " + std::regex_replace(text, time, ""));
    if (const auto sprite = dynamic_cast<const engine::Sprite*>(&node); sprite && sprite->picture())
        all.insert(name + ": " + sprite->picture()->name);
    for (const auto& child : node.children())
        addContents(*child, name, skipped, all);
}

// Returns what the current screen shows, except for the nodes in `skipped`.
inline Contents visibleContents(const std::vector<engine::Node*>& skipped = {})
{
    Contents all;
    addContents(*engine::director().top(), "", skipped, all);
    return all;
}

// Returns the first lines that only one of the screens shows: "-" for `shown`, "+" for `expected`.
inline std::string differenceOf(const Contents& shown, const Contents& expected)
{
    std::string difference;
    for (const auto& [sign, some, others] : {std::tuple{"-", &shown, &expected}, {"+", &expected, &shown}}) {
        std::vector<std::string> lines;
        std::ranges::set_difference(*some, *others, std::back_inserter(lines));
        for (const std::string& line : lines)
            difference += sign + line + "\n";
    }
    return difference.substr(0, 1000);
}
