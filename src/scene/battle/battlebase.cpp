#include "scene/battle/battlebase.h"

#include "scene/battle/battlebase.h"

BattleBase::~BattleBase() = default;
void BattleBase::onEnter() {}
void BattleBase::onExit() {}
void BattleBase::update(double dt) {}
void BattleBase::onKeyPressed(Key key) {}
void BattleBase::onKeyReleased(Key key) {}
RoleList BattleBase::getRoleTeamListWithoutCallUnit(const roleBase& role) { return {}; }
RoleList BattleBase::findRoleCallUnit(const roleBase& role) { return {}; }
bool BattleBase::isTeamAllDead(int team) { return {}; }
void BattleBase::activeTeam(int team) {}
void BattleBase::initTeamRole(int team, const std::vector<Member>& members, const std::vector<Vec2>& places) {}
void BattleBase::setTimeScale(double scale) {}
void BattleBase::resumeBattleScale() {}
void BattleBase::skillBeUsed(roleBase& role, std::int64_t skillId) {}
void BattleBase::skillCutTime(roleBase& role, double seconds) {}
void BattleBase::HideAllHeadFrame() {}

BattleBase::BattleBase(std::int64_t map, std::string_view layout, int kind, int) : baseScene(layout), type(kind), mapId(map) {}
BattleBase* battleScene() { return dynamic_cast<BattleBase*>(BATTLE_SCENE.get()); }
