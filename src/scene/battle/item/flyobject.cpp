#include "scene/battle/item/flyobject.h"

#include "data/cfgloader.h"
#include "scene/battle/battlebase.h"

#include "engine/sprite.h"

namespace {

constexpr double OBJ_FLY_SPEED = 700;

} // namespace

void flyobject::setObjectInfo(std::int64_t itemId, int count)
{
    objNum = count;
    Sprite& icon = add(make<Sprite>(cfg("object", itemId)["icon"].view()));
    icon.setAnchor(0.5, 0.5);
    if (count > 1) {
        Label& number = icon.add(make<Label>(std::to_string(count), 24));
        number.setAnchor(1, 0);
        number.setPosition(icon.width() - 4, 2);
        number.setOutline(2);
    }
}

void flyobject::setCoinInfo(int count)
{
    coinNum = count;
    SP& coin = add(SP::create("ui_0096"));
    coin.setSpineOpacity(255);
    coin.setAnimation(0, "1", true);
}

void flyobject::beginFly()
{
    const Node* hud = battleScene() ? battleScene()->mainUI->node() : nullptr;
    if (!hud)
        return arrive();
    from = toNode(*hud, {});
    flyTime = (dstPos - from).length() / OBJ_FLY_SPEED;
    setUpdating(true);
}

// The loot is a child of the map. Its position is computed again in each time step, because the map may move while the
// loot flies to a counter on the screen.
void flyobject::update(double dt)
{
    const Node* hud = battleScene() ? battleScene()->mainUI->node() : nullptr;
    curflyTime += dt;
    if (!hud || curflyTime >= flyTime)
        return arrive();
    const double part = curflyTime / flyTime;
    setPosition(hud->toNode(*parent(), from + (dstPos - from) * part));
    setOpacity(255 * std::max(0.3, 1 - part));
}

void flyobject::arrive()
{
    if (BattleBase* scene = battleScene()) {
        scene->boxCount += objNum;
        scene->goldCount += coinNum;
        scene->mainUI->setBoxCount(scene->boxCount);
        scene->mainUI->setGoldCount(scene->goldCount);
    }
    remove();
}
