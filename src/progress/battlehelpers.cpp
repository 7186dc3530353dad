/*
 * Looks up positions and map sections for battles and loads their pictures and skeletons in the
 * background. Two values in gBattle are shared by the callers: a flag that is set while a skeleton
 * is requested, and a counter of pictures that are still on their way.
 */
#include "progress/battlehelpers.h"

#include "common/spine.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"

#include "engine/picture.h"
#include "engine/sprite.h"

std::array<Vec2, 5> BattleHelpers::createPosFromStandId(const Value& formation)
{
    const Value row = cfg("initpos", formation);
    std::array<Vec2, 5> places;
    for (int at = 1; at <= 5; ++at)
        places[static_cast<std::size_t>(at - 1)] = {row[format("x%d", at)].number(), row[format("y%d", at)].number()};
    return places;
}

// Mode 2 is the average of the other two. With 5 loops of 500, a tail of 500, a screen width of
// 1000 and an extra road of 200, the map is 3000 wide, and the modes give 200, 1100 and 2000.
// Other modes give an empty result.
std::optional<double> BattleHelpers::getMapWidthWave(const Value& map, int loops, int mode)
{
    const Value row = cfg("map", map);
    const double width = row["loopunitwidth"].number() * loops + row["tailwidth"].number();
    switch (mode) {
    case 1: return MAP_EXTRA_ROAD;
    case 2: return (width - LOGIC_SIZE.width + MAP_EXTRA_ROAD) / 2;
    case 3: return width - LOGIC_SIZE.width;
    default: return {};
    }
}

void BattleHelpers::priLoadRoleRes(const Value& role)
{
    const Value res = cfg("rolelist", role)["res"][0];
    if (res.isNull()) // this position in the wave of enemies is empty
        return;
    openLoadingbar(true);
    Skeleton::loadAsync(SP::pathOf(res.toText(), true), [](const Ref<Skeleton>&) {});
    openLoadingbar(false);
}

void loadImageSync(std::string_view picture, Node* node, std::function<void()> done)
{
    gBattle.syncCallback(1);
    if (node)
        node->setVisible(false);
    pictures().loadAsync(picture, [node = Ref<Node>(node), done = std::move(done)](const Ref<Picture>& loaded) {
        // `done` runs before the counter goes down. If it loads another picture, the counter goes
        // from 1 to 2 and back to 1, and doesn't reach 0 in between.
        if (done)
            done();
        gBattle.syncCallback(-1);
        if (const auto sprite = dynamic_cast<Sprite*>(node.get()))
            sprite->setPicture(loaded);
        if (node)
            node->setVisible(true);
    });
}
