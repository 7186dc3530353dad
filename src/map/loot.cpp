#include "map/map.h"

#include "common/glocal.h"
#include "data/datadefine.h"
#include "scene/battle/battlebase.h"
#include "scene/battle/item/flyobject.h"

// The loot that enemies drop, and chests with items for tasks.

namespace {

constexpr std::string_view chestsKnownKey = "knowsChests";

} // namespace

// --- loot ---

void BattleMap::dropLoot(const Ref<flyobject>& loot, const roleBase& from)
{
    // Loot jumps at most `maxSideways` points to the side and `maxDown` points down, but not below `controlsTop`,
    // because buttons would cover it there.
    constexpr double maxSideways = 300, maxDown = 120, controlsTop = 215;
    const double down = std::min(0.0, std::max(-maxDown, controlsTop - from.y()));
    droplayout->add(loot);
    loot->setPosition(from.position());
    loot->setOpacity(0);
    loot->run(fadeIn(0.4));
    loot->run(sequence({jumpBy(1.5, {visualRandom().between(-maxSideways, maxSideways), down}, 140, 2), delay(0.8),
        [object = loot.get()] { object->beginFly(); }}));
}

void BattleMap::dropCoin(int count, const roleBase& from)
{
    const auto coin = flyobject::create(battle->mainUI->coinFlyDst());
    coin->setCoinInfo(count);
    dropLoot(coin, from);
}

void BattleMap::enemyDrop(roleBase& role)
{
    if (!battle)
        return;
    for (const Value& entry : role.dropList.items()) {
        const std::int64_t id = entry["id"].id();
        const int count = static_cast<int>(entry["count"].integer());
        if (id == OBJID::GOLD) {
            dropCoin(count, role);
            continue;
        }
        const auto item = flyobject::create(battle->mainUI->objFlyDst());
        item->setObjectInfo(id, count);
        dropLoot(item, role);
    }
}

void BattleMap::overKillDrop(roleBase& role)
{
    if (!battle || role.overKill == 0)
        return;
    dropCoin(static_cast<int>(role.overKill), role);
    for (int more = 0; more < 4; ++more)
        dropCoin(0, role); // coins without value, which make the reward look larger
}

// --- chests with items for tasks ---

void BattleMap::initCollectPoints()
{
    const auto read = [this](const char* column, double from) {
        for (int i = 1; i <= 20 && value[format(column, i)].isRecord(); ++i)
            collectPoints.push_back({from + value[format(column, i)]["x"].number(),
                value[format(column, i)]["y"].number()});
    };
    const double unit = value["loopunitwidth"].number();
    for (int loop = 0; loop < loops; ++loop)
        read("collect%d", loop * unit);
    read("tailCollect%d", loops * unit);
}

Vec2 BattleMap::takeCollectPoint()
{
    if (collectPoints.empty())
        initCollectPoints(); // each point has a chest already, so the next chests use the same points again
    if (collectPoints.empty())
        return {mapWidth / 2, 340};
    const auto index = battle::random.integer(0, static_cast<std::int64_t>(collectPoints.size()) - 1);
    const auto at = collectPoints.begin() + index;
    const Vec2 point = *at;
    collectPoints.erase(at);
    return point;
}

// Puts three chests on the map for each kind of item, and divides the items among them. If there are fewer than three
// items of a kind, each gets its own chest. A count of 0 means three items.
void BattleMap::plantCollectObj(const Value& items)
{
    constexpr std::int64_t places = 3;
    if (value["type"].integer() != 1)
        return;
    for (const auto& [id, amount] : items.fields()) {
        const std::int64_t count = amount.integer() > 0 ? amount.integer() : places;
        std::vector<std::int64_t> shares(static_cast<std::size_t>(std::min(count, places)), 1);
        for (std::int64_t more = count - places; more > 0; --more)
            ++shares[static_cast<std::size_t>(battle::random.integer(0, places - 1))];
        for (const std::int64_t share : shares)
            addChest(id.id(), static_cast<int>(share), takeCollectPoint());
    }
}

void BattleMap::addChest(std::int64_t id, int count, Vec2 place)
{
    SP& chest = layout->add(SP::create("ui_0366"), zForY(place.y));
    chest.setPosition(place);
    chest.setAnimation(0, "1_1", true);
    collectList.push_back({&chest, id, count});
    chest.registerSpineEventHandler([this, &chest, id, count](const Skeleton::EventInfo& event) {
        if (event.name == "daoju")
            showCollectedItem(chest, id, count);
    }, SP::Event::Custom);
    // Called after each round of the animation. The chest stays until the player has tapped it.
    chest.onComplete([this, &chest] {
        const auto found = std::ranges::find(collectList, &chest, &Collectable::node);
        if (found == collectList.end() || !found->clicked)
            return;
        collectList.erase(found);
        chest.remove();
    });
    if (gLocal.getRoleParam({chestsKnownKey}).isNull())
        showChestHints();
}

// Shows an arrow and a hint above each closed chest. During a battle, only players who have never opened all chests of
// a stage see them. At the end of a battle, every player does, because a player who misses a chest has to fight the
// battle again for its items.
void BattleMap::showChestHints()
{
    constexpr double arrowHeight = 90, textHeight = 260;
    if (!battle || !battle::pictures)
        return;
    for (Collectable& chest : collectList) {
        if (chest.clicked || chest.hint)
            continue;
        const Ref<Node> hint = make<Node>();
        SP& arrow = hint->add(SP::create("ui_0087"));
        arrow.setAnimation(0, "1_2", true);
        arrow.setPosition(0, arrowHeight);
        Label& text = hint->create<Label>("点一下箱子", 28, Colour::hex(0xffe08a));
        text.setOutline(3);
        text.setPosition(0, textHeight);
        chest.node->add(hint);
        chest.hint = hint.get();
    }
}

// Moves closed chests that are outside this window into it. Called after the battle, because the party can't walk back
// to chests that it has passed.
void BattleMap::moveChestsInto(Window into)
{
    constexpr double edge = 110, apart = 190, depth = 220;
    const auto hasChestAt = [this](double x) {
        return std::ranges::any_of(collectList,
            [x](const Collectable& chest) { return !chest.clicked && std::abs(chest.node->x() - x) < apart; });
    };
    double x = into.left + edge;
    for (const Collectable& chest : collectList) {
        if (chest.clicked || (chest.node->x() > into.left + edge / 2 && chest.node->x() < into.right - edge / 2))
            continue;
        while (hasChestAt(x))
            x += apart;
        chest.node->setPosition(x, depth);
        chest.node->setZ(zForY(depth));
        chest.node->setOpacity(0);
        chest.node->run(fadeIn(0.3));
    }
}

bool BattleMap::hasClosedChests() const { return !std::ranges::all_of(collectList, &Collectable::clicked); }

bool BattleMap::touch(Vec2 screenPoint)
{
    const Vec2 place = layout->fromScreen(screenPoint);
    bool any = false;
    for (Collectable& chest : collectList) {
        if (chest.clicked || !chest.node->getBoundBox().contains(place))
            continue;
        chest.clicked = any = true;
        // Counts the items now, because the battle can end before the chest's animation has shown them.
        collectResult.add(std::to_string(chest.itemId), chest.count);
        chest.node->setAnimation(0, "1_2", true);
        if (chest.hint)
            chest.hint->remove();
    }
    if (any && !hasClosedChests())
        gLocal.setRoleParam(1, {chestsKnownKey});
    return any;
}

// Shows how the item comes out of the chest and flies to the counter at the top of the screen.
void BattleMap::showCollectedItem(const Node& chest, std::int64_t id, int count)
{
    if (!battle || !battle::pictures)
        return;
    const auto item = flyobject::create(battle->mainUI->objFlyDst());
    item->setObjectInfo(id, count);
    layout->add(item, MAP_LAYER_ZORER::MASK);
    item->setPosition(chest.position());
    item->setScale(0.5);
    item->setOpacity(0);
    item->run(fadeIn(0.2));
    item->run(sequence({jumpBy(0.4, {30, -80}, 70), scaleTo(0.2, 0.5, 0.35),
        together({moveBy(0.1, {0, 20}), scaleTo(0.2, 0.5, 0.6)}),
        together({moveBy(0.1, {0, -20}), scaleTo(0.1, 0.5, 0.5)}), delay(1),
        [object = item.get()] { object->beginFly(); }}));
}
