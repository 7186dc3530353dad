#include "map/map.h"

#include "scene/battle/battlebase.h"

void BattleMap::darkMap(roleBase& role, bool first) {}
void BattleMap::canceldarkMap(const std::vector<RoleWeak>& roles) {}
void BattleMap::enemyDrop(roleBase& role) {}
void BattleMap::overKillDrop(roleBase& role) {}
void BattleMap::plantCollectObj(const Value& items) {}
bool BattleMap::touch(Vec2 screenPoint) { return {}; }
