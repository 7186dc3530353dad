// Not in use: only spvpbattle/settlement.h shows it, which nothing opens.
// battleRoleIconUI is a fighter who moves, cut to the shape of a frame.
//
//   node.add(battleRoleIconUI::create("ui_STDBattle/battle_role_icon", 31001, 12));
#pragma once

#include "scene/base/baseui.h"

class battleRoleIconUI : public baseInheritWidget {
public:
    enum class Frame { Item, Head }; // of the stages and of the arena

    // On a layout with "NodeSpine" and "Text_Level".
    battleRoleIconUI(const Ref<Widget>& layout, const Value& roleId, const Value& level, Frame frame);
    static Ref<battleRoleIconUI> create(std::string_view layout, const Value& roleId, const Value& level = {}, Frame frame = Frame::Item);
    // Takes over a node and its place.
    static Ref<battleRoleIconUI> create(Widget& placed, const Value& roleId, const Value& level = {}, Frame frame = Frame::Item);
    void setLevel(const Value& level); // without one the text stays as it is
};
