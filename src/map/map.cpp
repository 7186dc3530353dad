#include "map/map.h"

#include "data/cfgloader.h"
#include "scene/battle/battlebase.h"

namespace {

// Greatest width of the map that the camera can show.
constexpr double maxVisibleWidth = LOGIC_SIZE.width / SMALL_TO_NORMAL_SCALE;
constexpr double normalScale = 0.82;
// Value of the column `type` for arena maps. Their length is fixed, and ultimate skills don't move the camera there.
constexpr int arenaMap = 2;

} // namespace

BattleMap::BattleMap(std::int64_t id, int count) : value(cfg("map", id)), mapId(id), loops(count)
{
    if (value.missing())
        throw std::runtime_error(format("there is no map %d", id));
    if (value["type"].integer() == arenaMap)
        loops = 2;
    mapWidth = value["loopunitwidth"].number() * loops + value["tailwidth"].number();
    addLayers();
    constexpr Size field{4480, 960};
    layout = &add(make<Panel>(field), standLayer);
    layout->setAnchor(0, 0);
    droplayout = &add(make<Panel>(field), MAP_LAYER_ZORER::DROP);
    droplayout->setAnchor(0, 0);
    if (battle::pictures)
        addMask();
    for (MapLayer* layer : layers)
        layer->advance(10); // 10 seconds of movement, so that clouds don't all begin at their starting points
    showLayers();
}

BattleMap::~BattleMap() = default;

void BattleMap::addLayers()
{
    const Value rows = cfg("maplayer");
    const std::int64_t index = value["layerindex"].integer();
    for (int number = 1; number <= 500; ++number) {
        const Value row = rows[format("%d%02d", index, number)];
        if (row.missing())
            break;
        const int depth = 50000 - number * 5000;
        if (row["bstand"].integer() == 1)
            standLayer = depth + 1;
        if (battle::pictures)
            layers.push_back(&add(make<MapLayer>(row, value["loopunitwidth"].number() * loops), depth));
    }
}

void BattleMap::setBattle(BattleBase* scene) { battle = scene; }

void BattleMap::setTarget(Node* node)
{
    target = node;
    update(0);
}

int BattleMap::getZOrderOfMapLayer(int layer) const
{
    const bool exists = layer >= 1 && layer <= static_cast<int>(layers.size());
    return exists ? layers[static_cast<std::size_t>(layer) - 1]->z() : 0;
}

void BattleMap::onEnter()
{
    CUR_MAP = this;
    setUpdating(true);
}

void BattleMap::onExit()
{
    if (CUR_MAP.get() == this)
        CUR_MAP = nullptr;
}

// --- camera ---

// Returns the map's position and scale. While the camera follows a target, animations of the map are only used to shake
// it, so the returned position ignores them. Without a target, a scene may move the map by an animation, so the
// returned position includes this movement.
MapView BattleMap::view() const { return {target ? basePosition() : position(), scale()}; }

void BattleMap::setModel(int mode, std::optional<Vec2> point)
{
    if (value["type"].integer() == arenaMap && mode != MAP_ENUM::WIN)
        return;
    if (mode == MAP_ENUM::FOUCS && point) {
        constexpr double nearest = 1.5, casterOnScreen = 466;
        const double half = LOGIC_SIZE.width / FOUC_SCALE_MAX / 2;
        focus = {point->x - half, point->x + half};
        if (model == MAP_ENUM::FOLLOW) {
            FOUC_SCALE_MAX = nearest;
            focusHeight = basePosition().y;
            focusScale = scale();
            focusSlope = (casterOnScreen - point->y - focusHeight) / (nearest - focusScale);
        }
        coreSkillLock = 0.1;
    } else if (mode == MAP_ENUM::WIN && point) {
        const double beyond = std::max(0.0, point->y - mapWidth);
        fixed = {point->x - beyond, point->y - beyond};
    }
    model = mode;
    extraHeight = basePosition().y - mapYAtScale(scale());
    modeTime = 0;
}

double BattleMap::mapYAtScale(double zoom) const
{
    constexpr double yWhenZoomedOut = -128; // the map's y at the zoom SMALL_TO_NORMAL_SCALE; at zoom 1, y is 0
    if (model == MAP_ENUM::FOLLOW || model == MAP_ENUM::WIN)
        return (zoom - 1) * yWhenZoomedOut / (SMALL_TO_NORMAL_SCALE - 1);
    return (zoom - focusScale) * focusSlope + focusHeight;
}

void BattleMap::update(double dt)
{
    // When the camera's mode has changed, the map moves gradually to its new height. `settleRate` is the rate of this
    // movement (per second). The movement begins slowly, and reaches this rate after `rampSeconds`.
    constexpr double settleRate = 6, rampSeconds = 0.25;
    coreSkillLock = std::max(0.0, coreSkillLock - dt);
    if (locked || (!target && hasActions()))
        return;
    if (target)
        moveCamera(dt);
    modeTime += dt;
    extraHeight *= std::exp(-settleRate * std::min(1.0, modeTime / rampSeconds) * dt);
    shift({0, mapYAtScale(scale()) + extraHeight - basePosition().y});
    for (MapLayer* layer : layers)
        layer->advance(dt);
    showLayers();
}

// Moves the left and right edge of the visible part of the map towards their goals. They slow down before they arrive.
void BattleMap::moveCamera(double dt)
{
    constexpr double maxSpeed = 1800, inertia = 12;
    const bool focused = model == MAP_ENUM::FOUCS || model == MAP_ENUM::OUT_FOUCS, follows = model == MAP_ENUM::FOLLOW;
    if (!focused && model != MAP_ENUM::WIN)
        frameEverybody();
    const Window to = focused ? focus : model == MAP_ENUM::WIN ? fixed : goal;
    if (to.right <= to.left)
        return; // no target area has been set for the camera yet
    const double slowdownDistance = focused ? 400 : 800, before = scale(), response = 1 - std::exp(-inertia * dt);
    const auto move = [&](double edge, double end, double& currentSpeed) {
        const double distance = end - edge;
        const double wantedSpeed = std::copysign(
            maxSpeed * std::min(1.0, std::pow(std::abs(distance) / slowdownDistance, 1.5)), distance);
        currentSpeed += (wantedSpeed - currentSpeed) * response;
        return edge + currentSpeed * dt;
    };
    Window now = getCameraPos();
    now = {move(now.left, to.left, edgeSpeed.left), move(now.right, to.right, edgeSpeed.right)};
    if (follows)
        now.left = std::max(now.left, now.right - maxVisibleWidth);
    double scroll = (now.left + now.right) / 2 - LOGIC_SIZE.width / 2;
    if (follows)
        // The camera must not scroll beyond the map's left end. If an ultimate skill has already moved the camera
        // beyond this end, it must at least not scroll further.
        scroll = std::max(std::min(0.0, -basePosition().x), scroll);
    scroll = std::min(scroll, mapWidth - LOGIC_SIZE.width);
    shift({-scroll - basePosition().x, 0});
    if (model == MAP_ENUM::OUT_FOUCS && std::abs(before - focusScale) < 0.02)
        setModel(MAP_ENUM::FOLLOW);
    const double zoom = LOGIC_SIZE.width / (now.right - now.left);
    setScale(follows && zoom > normalScale && before < normalScale ? normalScale : zoom);
}

// Sets `goal` to the part of the map that shows all fighters, within the limits of a battle's zoom.
void BattleMap::frameEverybody()
{
    constexpr double leftMargin = 215, rightMargin = 100, minWidth = LOGIC_SIZE.width / normalScale;
    if (!battle || battle->redTeamList.empty())
        return; // after a defeat, the camera stays where it is
    double low = getLeftRoleX() - leftMargin, high = getRightRoleX() + rightMargin;
    const auto* fighter = dynamic_cast<roleBase*>(target.get());
    if (battle->getState() != GAME_STATE::FIGHT && battle->mainRole && !battle->mainRole->dead() && fighter
        && *fighter->normalATKInfo) {
        const double reach = fighter->normalATKInfo->value->atkradius, x = battle->mainRole->x();
        low = std::min(low, x - LOGIC_SIZE.width / 2 + reach);
        high = std::max(high, x + LOGIC_SIZE.width / 2 + reach);
    }
    high = std::min(high, mapWidth);
    low = std::min(low, mapWidth - maxVisibleWidth);
    if (const double over = high - low - maxVisibleWidth; over >= 0) {
        // Not all fighters fit on the screen. The party on the left stays visible, and the enemies farthest to the
        // right don't.
        low += std::min(over, leftMargin / 3);
        // The front of the fight must always be visible, even if a hero who has stayed far behind is not visible then.
        low = std::max(low, std::min(high, fightFrontX() + leftMargin) - maxVisibleWidth);
        high = low + maxVisibleWidth;
    } else if (const double missing = minWidth - (high - low); missing > 0) {
        low -= missing / 5;
        high += missing * 4 / 5; // more on the right, because new enemies appear there
    }
    // Moves the visible part to the right if it would otherwise reach beyond the map's left end.
    const double beyond = std::max(0.0, LOGIC_SIZE.width / 2 - (low + high) / 2);
    goal = {low + beyond, high + beyond};
}

void BattleMap::showLayers()
{
    const MapView currentView = view();
    currentView.show(*layout);
    currentView.show(*droplayout);
    for (MapLayer* layer : layers)
        layer->show(currentView);
}

// --- positions ---

BattleMap::Window BattleMap::getCameraPos() const
{
    const double x = view().place.x, more = LOGIC_SIZE.width / 2 * (1 - scale()) / scale();
    return {-x - more, -x + LOGIC_SIZE.width + more};
}

Vec2 BattleMap::groundPointAt(Vec2 screenPoint) const
{
    return (screenPoint - MapView::centre) * (1 / scale()) + MapView::centre - view().place;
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

roleBase* BattleMap::getRightRole(int team) const { return battle ? battle->getLeftRoleOfTeam(team) : nullptr; }

double BattleMap::maxFighterX(bool includeSleeping) const
{
    double x = 0;
    if (!battle)
        return x;
    for (const auto& role : battle->redTeamList)
        x = std::max(x, role->x() + role->targetFigureOffset);
    for (const auto& role : battle->blueTeamList)
        if (includeSleeping || role->getState() != SOILDER_STATE::STATE_SLEEP)
            x = std::max(x, role->x() + role->targetFigureOffset);
    return x;
}

// Returns the x of the front of the fight. This is the nearest enemy that is active and can be attacked or, without
// such an enemy, the foremost member of the party.
double BattleMap::fightFrontX() const
{
    double party = 0, enemy = std::numeric_limits<double>::infinity();
    for (const auto& role : battle->redTeamList)
        party = std::max(party, role->x());
    for (const auto& role : battle->blueTeamList)
        if (role->getState() != SOILDER_STATE::STATE_SLEEP && !role->nottarget)
            enemy = std::min(enemy, role->x());
    return std::isinf(enemy) ? party : enemy;
}

double BattleMap::getRightRoleX() const { return maxFighterX(true); }
double BattleMap::getActivedRightRoleX() const { return maxFighterX(false); }

double BattleMap::getLeftRoleX() const
{
    double x = 99999;
    if (!battle)
        return x;
    for (const RoleList* team : {&battle->redTeamList, &battle->blueTeamList})
        for (const auto& role : *team)
            x = std::min(x, role->x() + role->targetFigureOffset);
    return x;
}
