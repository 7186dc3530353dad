#include "scene/battle/battlebase.h"

#include "scene/battle/battlebase.h"

roleBase* BattleBase::findRoleTarget(roleBase& role) { return {}; }
roleBase* BattleBase::findRoleTargetBySkill(roleBase& role, const SlotRef& skill, double bonus) { return {}; }
bool BattleBase::checkRoleThrough(const roleBase& role, const roleBase& other) { return {}; }
roleBase* BattleBase::findRandTarget(const roleBase& role) { return {}; }
roleBase* BattleBase::findRandFriend(const roleBase& role) { return {}; }
roleBase* BattleBase::findClosestEnemy(const roleBase& role, std::optional<Vec2> from) { return {}; }
std::vector<roleBase*> BattleBase::EnemyListWithClose(const roleBase& role) { return {}; }
roleBase* BattleBase::getFriendMainRole(int team) { return {}; }
std::vector<roleBase*> BattleBase::findRangeRoleList(const roleBase& role, double x1, double x2, int kind, bool includeSleeping, std::int64_t buffId) { return {}; }
roleBase* BattleBase::findRole(int team, std::int64_t rolelistId) { return {}; }
bool BattleBase::checkRoleExist(const std::vector<int>& ids, int team) { return {}; }
roleBase* BattleBase::getLeftRoleOfTeam(int team) { return {}; }
roleBase* BattleBase::getRightRoleOfTeam(int team) { return {}; }
void BattleBase::MaxExistNumCheck(roleBase& summon) {}
void BattleBase::BigSKillPause(roleBase& caster) {}
void BattleBase::BigSKillResume(roleBase& caster) {}
bool BattleBase::iSRoleInPauseList(const roleBase& role) const { return {}; }
void BattleBase::pauseAll() {}
void BattleBase::resumeAll() {}
void BattleBase::pauseAllRole() {}
void BattleBase::resumeAllRole() {}
void BattleBase::pauseUI() {}
void BattleBase::resumeUI() {}
void BattleBase::FORCE_STAND(bool freeze) {}
void BattleBase::cameraFouc(roleBase& role) {}
void BattleBase::cameraReset() {}
BattleMap::Window BattleBase::getWinCameraPos() { return {}; }
Vec2 BattleBase::getMapScreenMidPos() { return {}; }
std::vector<Vec2> BattleBase::getCheerPos() { return {}; }
void BattleBase::redAura() {}
void BattleBase::blueAura() {}
void BattleBase::removeAuraWhenRoleDead(roleBase& role) {}
void BattleBase::resetRedTeam() {}
void BattleBase::resetBlueTeam() {}
void BattleBase::touchRole(Vec2 screenPoint) {}
void BattleBase::heroAngerFullMornitor() {}
void BattleBase::angerUpdate(roleBase& role) {}
void BattleBase::hpUpdate(roleBase& role, const HitRecord* hit) {}
void BattleBase::buffUpdate(roleBase& role) {}
void BattleBase::updateSkillEnable(roleBase& role, std::int64_t skillId) {}
void BattleBase::checkQTE(roleBase& role) {}
void BattleBase::bossSkillHide(roleBase& role, bool hide) {}
void BattleBase::addSkillPoint(std::int64_t rolelistId, int change) {}
double BattleBase::getTeamMultistrikeInfo(int team) { return {}; }
double BattleBase::getTeamCritInfo(int team) { return {}; }
bool BattleBase::shouldShowYellow(std::int64_t skillId) { return {}; }
