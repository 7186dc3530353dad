#include "map/map.h"

#include "data/datadefine.h"
#include "data/gamesetting.h"
#include "scene/battle/battlebase.h"

// The map gets dark during ultimate skills.

void BattleMap::addMask()
{
    constexpr double margin = 2048; // on each side, so that the dark layer fills the screen wherever the camera is
    mask = &layout->add(make<ColourLayer>(Colour(0, 0, 0), Size{mapWidth + 2 * margin, 2 * margin}), MAP_LAYER_ZORER::MASK);
    mask->setAnchor(0, 0);
    mask->setPosition(-margin, -margin / 2);
    mask->setOpacity(0);
}

void BattleMap::fadeMask(double opacity)
{
    if (!mask)
        return;
    mask->stopActions();
    mask->run(fadeTo(0.2, opacity));
    // The map is dark while a fighter uses an ultimate skill. Layers in front of the fighters move behind them during
    // this time, so that they don't hide this fighter.
    for (MapLayer* layer : layers) {
        if (opacity > 0 && layer->z() > standLayer) {
            layer->zBeforeDarkness = layer->z();
            layer->setZ(standLayer); // the fighters have the same z, but are in front because they were added later
        } else if (opacity == 0 && layer->zBeforeDarkness != 0) {
            layer->setZ(std::exchange(layer->zBeforeDarkness, 0));
        }
    }
}

// Returns whether the map stays bright when this fighter uses an ultimate skill. Only the boss of the opening story
// does not darken it.
bool BattleMap::ignoresDarkness(const roleBase* role) const
{
    return isNewbieAni() && battle && role && battle->mainUI->boss() == role;
}

void BattleMap::darkMap(roleBase& role, bool first)
{
    if (ignoresDarkness(&role))
        return;
    if (first)
        fadeMask(180);
    role.visuals->onDark();
}

void BattleMap::canceldarkMap(const std::vector<RoleWeak>& roles)
{
    if (!roles.empty() && ignoresDarkness(roles.front().get()))
        return;
    fadeMask(0);
    for (const RoleWeak& role : roles)
        if (role)
            role->visuals->underDark();
}
