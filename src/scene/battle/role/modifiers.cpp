#include "scene/battle/role/rolebase.h"

#include "scene/battle/battlebase.h"

double roleBase::getAtkUpResult(double base) const { return {}; }
double roleBase::getMagicUpResult(double base) const { return {}; }
double roleBase::haste(double base) const { return {}; }
double roleBase::multistrike(double base) const { return {}; }
BattleUnit::Change roleBase::critChange() const { return {}; }
BattleUnit::Change roleBase::block(double base) const { return {}; }
BattleUnit::Change roleBase::armorChange() const { return {}; }
BattleUnit::Change roleBase::ignoresArmor() const { return {}; }
double roleBase::checkHitRate() const { return {}; }
double roleBase::checkDodgeRate() const { return {}; }
double roleBase::getCritParamAdd() const { return {}; }
double roleBase::checkGetCritiCutRate() const { return {}; }
double roleBase::checkRangeAtkCut() const { return {}; }
double roleBase::getDamageDvRate(int damageType) const { return {}; }
double roleBase::getDamageAddRate(int damageType) const { return {}; }
double roleBase::getBuffCureAddRate() const { return {}; }
double roleBase::getBuffgetCureAddRate() const { return {}; }
double roleBase::getNormalAtkHaste() const { return {}; }
double roleBase::getChantHaster() const { return {}; }
bool roleBase::CheckSPFree(std::int64_t skillId) const { return {}; }
bool roleBase::checkignoreCD(std::int64_t skillId) const { return {}; }
bool roleBase::checkChantFaster(std::int64_t skillId) const { return {}; }
double roleBase::checkgcdresult(std::int64_t skillId) const { return {}; }
std::pair<bool, bool> roleBase::checkBuffStun() const { return {}; }
bool roleBase::checkIgnoreBeatback() const { return {}; }
bool roleBase::checkIgnoreinterrupt() const { return {}; }
double roleBase::checkBuffAbsorb(double amount) { return {}; }
double roleBase::getTeamBuffAbsorb(roleBase* source, const SkillRef& skill, double amount) { return {}; }
void roleBase::reciveCureFromOwner() {}
void roleBase::reciveHurtFromOwner(const HitRecord& hit) {}
