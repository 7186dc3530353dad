// What flies: homing missiles, piercing ones, throws, arcs that jump from one to the next, beams.
// Each is added to its owner's parent by whoever makes it.
#pragma once

#include "scene/battle/item/itembase.h"

Ref<itemBase> makeMoveItemFollow(roleBase& owner, const SkillRef& row, roleBase* target);
Ref<itemBase> makeMoveItemForward(roleBase& owner, const SkillRef& row);
Ref<itemBase> makeThrowItem(roleBase& owner, const SkillRef& row, Vec2 start, Vec2 landing, Vec2 groundStart, roleBase* target);
// Carries an effect in an arc to somebody, or to a place; `landed` is called once.
Ref<itemBase> makeJumpItem(roleBase& owner, const SkillRef& row, roleBase* target, double speed, Vec2 groundStart, Vec2 groundEnd, Vec2 start, Vec2 end,
    std::function<void()> landed = {});
Ref<itemBase> makeVisionJump(roleBase& owner, roleBase* target, std::string_view res, double speed); // a buff that spreads
Ref<itemBase> makeBianchiItem(roleBase& owner, roleBase* target, const battle::Effect& beam, const SkillRef& row, std::string_view srcBone);
