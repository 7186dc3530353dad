#include "scene/battle/battlebase.h"

#include "scene/battle/battlebase.h"

void BattleBase::removeRoleFromList(roleBase& role) {}
void BattleBase::killAllBlueTeam() {}
void BattleBase::hideAllCallUnit() {}
void BattleBase::checkGameResult() {}
void BattleBase::prepareStatistics(int team) {}
BattleStatistics* BattleBase::getRoleTJData(const roleBase& role) { return {}; }
void BattleBase::printBtStatic() {}
void BattleBase::pushRoleToWaitJoinBattleList(const Ref<roleBase>& role, double delay) {}
void BattleBase::clearWaitJoinBattleList() {}
void BattleBase::WaitJoinBattleListMornitor(double dt) {}
void BattleBase::pushToWaitRelive(roleBase& role) {}
void BattleBase::waitReliveMornitor(double dt) {}
void BattleBase::clearWaitRelive() {}
void BattleBase::reliveRolefirst(roleBase& caster, double ratio, std::int64_t buffId) {}
void BattleBase::reliveRolelast(roleBase& caster, double ratio, std::int64_t buffId) {}
void BattleBase::reliveAll(roleBase& caster, double ratio, std::int64_t buffId) {}
