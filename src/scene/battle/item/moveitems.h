// Creates missiles and beams. Missiles can follow their target, pierce several enemies, be thrown to a place on the
// ground, or jump in an arc to a target. The caller adds the returned missile or beam to the owner's parent.
#pragma once

#include "scene/battle/item/itembase.h"

Ref<itemBase> makeMoveItemFollow(roleBase& owner, const SkillRef& row, roleBase& target);
Ref<itemBase> makeMoveItemForward(roleBase& owner, const SkillRef& row, Vec2 start, Vec2 groundStart);
Ref<itemBase> makeThrowItem(roleBase& owner, const SkillRef& row, Vec2 start, Vec2 landing, Vec2 groundStart,
    roleBase* target);
// Creates a missile that flies in an arc from the owner's bone "fashedian".
Ref<itemBase> makeJumpItem(roleBase& owner, const SkillRef& row, double speed, Vec2 landing);
// Creates the effect of a buff that spreads from `owner` to `target`.
Ref<itemBase> makeVisionJump(roleBase& owner, roleBase& target, std::string_view res, double speed);
Ref<itemBase> makeBianchiItem(roleBase& owner, roleBase* target, const battle::Effect& beam, const SkillRef& row,
    std::string_view srcBone);

// Shows a charge: dust at the attacker's place, and a streak from the attacker to the victim. The victim is hit before
// the attacker arrives, so the streak shows where the attack comes from.
void showCharge(const roleBase& attacker, const roleBase& victim);
