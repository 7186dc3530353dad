// What flies: homing missiles, piercing ones, throws, arcs that jump from one to the next, beams.
// Each is added to its owner's parent by whoever makes it.
#pragma once

#include "scene/battle/item/itembase.h"

Ref<itemBase> makeMoveItemFollow(roleBase& owner, const SkillRef& row, roleBase& target);
Ref<itemBase> makeMoveItemForward(roleBase& owner, const SkillRef& row, Vec2 start, Vec2 groundStart);
Ref<itemBase> makeThrowItem(roleBase& owner, const SkillRef& row, Vec2 start, Vec2 landing, Vec2 groundStart, roleBase* target);
Ref<itemBase> makeJumpItem(roleBase& owner, const SkillRef& row, double speed, Vec2 landing); // in an arc, from the owner's "fashedian"
Ref<itemBase> makeVisionJump(roleBase& owner, roleBase& target, std::string_view res, double speed); // a buff that spreads
Ref<itemBase> makeBianchiItem(roleBase& owner, roleBase* target, const battle::Effect& beam, const SkillRef& row, std::string_view srcBone);

// Who charges strikes before he is there: a streak shows the way that he takes, and dust where he stood.
void showCharge(const roleBase& who, const roleBase& victim);
