#include "scene/battle/item/moveitems.h"

#include "scene/battle/battlebase.h"

Ref<itemBase> makeMoveItemFollow(roleBase&, const SkillRef&, roleBase*) { return {}; }
Ref<itemBase> makeMoveItemForward(roleBase&, const SkillRef&) { return {}; }
Ref<itemBase> makeThrowItem(roleBase&, const SkillRef&, Vec2, Vec2, Vec2, roleBase*) { return {}; }
Ref<itemBase> makeJumpItem(roleBase&, const SkillRef&, double, Vec2) { return {}; }
Ref<itemBase> makeVisionJump(roleBase&, roleBase*, std::string_view, double) { return {}; }
Ref<itemBase> makeBianchiItem(roleBase&, roleBase*, const battle::Effect&, const SkillRef&, std::string_view) { return {}; }
