/*
 * Defines the roleBase functions for damage, healing, anger and death with empty bodies: a call
 * leaves the fighter and the record unchanged, both hurt functions return 0, and isAllEnemyDown
 * returns false.
 */
#include "scene/battle/role/rolebase.h"

#include "scene/battle/battlebase.h"

double roleBase::roleHurt(HitRecord& hit, bool tick) { return {}; }
double roleBase::hurt(HitRecord& hit, bool tick) { return {}; }
void roleBase::roleCure(HitRecord& heal) {}
void roleBase::roleCureIndirect(HitRecord& heal) {}
void roleBase::setHP(double amount) {}
void roleBase::setHPPercent(double percent) {}
void roleBase::updateHPBar(const HitRecord* hit) {}
void roleBase::deadCheck(bool force) {}
void roleBase::setAnger(double amount) {}
void roleBase::lostHpAddAnger(double lost) {}
void roleBase::userSkillAddAnger(const SkillRow& row) {}
void roleBase::killEnemyAddAnger(roleBase& killed) {}
bool roleBase::isAllEnemyDown() const { return {}; }
