/*
 * Gives roleBase's damage, healing, hit and dodge members bodies that ignore their arguments and
 * return empty, zero or false results. A skill tick in tickSkill therefore gets a record with
 * `num` 0 and no extra hits, and applies nothing.
 */
#include "scene/battle/role/rolebase.h"

#include "scene/battle/battlebase.h"

HitRecord roleBase::getDamage(const SkillRef& row, roleBase& attacker, bool tick , double extraSP , const TriggerResultRecord* modifiers) { return {}; }
HitRecord roleBase::getCure(const SkillRef& row, roleBase& healer, const TriggerResultRecord* modifiers , bool tick) { return {}; }
double roleBase::getBasicDamage(const SkillRow& row) const { return {}; }
bool roleBase::isHit(roleBase& victim, const HitRecord& hit) { return {}; }
double roleBase::skillHitRate(const SkillRow& row, const roleBase& victim, bool byRoleLevel) const { return {}; }
void roleBase::dodge(roleBase& attacker, const SkillRef& row) {}
void roleBase::nothit(roleBase& caster, const SkillRef& row) {}
Vec2 roleBase::findEnemyRandPos() const { return {}; }
