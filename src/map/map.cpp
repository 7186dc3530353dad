#include "map/map.h"

#include "scene/battle/battlebase.h"


void BattleMap::setBattle(BattleBase* scene) {}
void BattleMap::setTarget(Node* node) {}
void BattleMap::setModel(int mode, Vec2 point) {}
int BattleMap::getZOrderOfMapLayer(int layer) const { return {}; }
BattleMap::Window BattleMap::getCameraPos() const { return {}; }
double BattleMap::getLeftPosbyWave(int wave) const { return {}; }
roleBase* BattleMap::getRightRole(int team) const { return {}; }
double BattleMap::getRightRoleX() const { return {}; }
double BattleMap::getLeftRoleX() const { return {}; }
double BattleMap::getActivedRightRoleX() const { return {}; }
struct BattleMap::Inside {};
BattleMap::BattleMap(std::int64_t id, int count) : mapId(id), loops(count) {}
BattleMap::~BattleMap() = default;
void BattleMap::update(double dt) {}
void BattleMap::onEnter() {}
void BattleMap::onExit() {}
