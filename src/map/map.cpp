#include "map/map.h"

#include "data/cfgloader.h"
#include "scene/battle/battlebase.h"

struct BattleMap::Inside {};

BattleMap::BattleMap(std::int64_t id, int count) : value(cfg("map", id)), mapId(id), loops(count), inside(std::make_unique<Inside>())
{
    if (value.missing())
        throw std::runtime_error(format("there is no map %d", id));
    if (value["type"].integer() == 2)
        loops = 2;
    mapWidth = value["loopunitwidth"].number() * loops + value["tailwidth"].number();
    constexpr Size field{4480, 960};
    layout = &add(make<Panel>(field));
    layout->setAnchor(0, 0);
    droplayout = &add(make<Panel>(field), MAP_LAYER_ZORER::DROP);
    droplayout->setAnchor(0, 0);
}

BattleMap::~BattleMap() = default;

void BattleMap::setBattle(BattleBase*) {}
void BattleMap::setTarget(Node* node) { target = node; }
void BattleMap::setModel(int mode, Vec2) { model = mode; }
int BattleMap::getZOrderOfMapLayer(int) const { return {}; }

void BattleMap::update(double) {}
void BattleMap::onEnter() {}
void BattleMap::onExit() {}

// --- where things are ---

BattleMap::Window BattleMap::getCameraPos() const
{
    const double more = LOGIC_SIZE.width / 2 * (1 - scale()) / scale();
    return {-x() - more, -x() + LOGIC_SIZE.width + more};
}

double BattleMap::getLeftPosbyWave(int wave) const
{
    switch (wave) {
    case 1: return MAP_EXTRA_ROAD;
    case 2: return (mapWidth - LOGIC_SIZE.width + MAP_EXTRA_ROAD) / 2;
    case 3: return mapWidth - LOGIC_SIZE.width;
    default: return 0;
    }
}

roleBase* BattleMap::getRightRole(int team) const
{
    BattleBase* battle = battleScene();
    return battle ? battle->getLeftRoleOfTeam(team) : nullptr;
}

double BattleMap::getRightRoleX() const { return 0; }
double BattleMap::getLeftRoleX() const { return 0; }
double BattleMap::getActivedRightRoleX() const { return 0; }
