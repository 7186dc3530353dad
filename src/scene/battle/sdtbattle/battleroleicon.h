// Not in use: only the screens in spvpbattle/settlement.h show this icon, and no code opens them.
// battleRoleIconUI is an icon with an animated fighter, clipped to the shape of a frame.
//
//   node.add(battleRoleIconUI::create("ui_STDBattle/battle_role_icon", 31001, 12));
#pragma once

#include "scene/base/baseui.h"

class battleRoleIconUI : public baseInheritWidget {
public:
    // The frame around the fighter. Item: like an item's icon, for stages; Head: like a portrait, for the arena.
    enum class Frame { Item, Head };

    // `layout` has the nodes "NodeSpine" and "Text_Level".
    battleRoleIconUI(const Ref<Widget>& layout, const Value& roleId, const Value& level, Frame frame);
    static Ref<battleRoleIconUI> create(std::string_view layout, const Value& roleId, const Value& level = {},
        Frame frame = Frame::Item);
    // Replaces the node `placed` with an icon that uses `placed` as its layout.
    static Ref<battleRoleIconUI> create(Widget& placed, const Value& roleId, const Value& level = {},
        Frame frame = Frame::Item);
    void setLevel(const Value& level); // does nothing if `level` is null
};
