// BattleMap shows a place made of layers that scroll at different speeds, and moves the camera over it. In battles, the
// fighters are on one of the layers (`standLayer`). Towns and story scenes use a map as their background.
#pragma once

#include "common/spine.h"
#include "engine/controls.h"
#include "map/maplayer.h"
#include "scene/battle/records.h"

class BattleBase;
class flyobject;

struct MAP_ENUM {
    enum : int { FOLLOW = 1, STATIC, FOUCS, OUT_FOUCS, WIN };
};

class BattleMap : public Node {
public:
    BattleMap(std::int64_t mapId, int loops);
    static Ref<BattleMap> create(std::int64_t mapId, int loops) { return make<BattleMap>(mapId, loops); }
    ~BattleMap() override;

    void setBattle(BattleBase* scene);
    void setTarget(Node* node); // the camera follows the battle only while a target is set
    Node* getTarget() const { return target.get(); }
    // Sets the camera's mode, a value of MAP_ENUM. For FOUCS, `point` is the caster's position. For WIN, it is {left,
    // right}: the x of both edges of the part that the camera shows.
    void setModel(int mode, std::optional<Vec2> point = {});
    void lock() { locked = true; }
    void unlock() { locked = false; }
    int getZOrderOfMapLayer(int layer) const; // `layer`: number in the table `maplayer`; 1 is the front-most layer
    struct Window {
        double left = 0, right = 0;
    };
    Window getCameraPos() const; // returns the visible part of the fighters' layer
    // Returns the point of the fighters' layer that is visible at `screenPoint`. Shakes of the camera do not change the
    // result.
    Vec2 groundPointAt(Vec2 screenPoint) const;
    double getLeftPosbyWave(int wave) const;
    roleBase* getRightRole(int team) const;
    double getRightRoleX() const;
    double getLeftRoleX() const;
    double getActivedRightRoleX() const;
    double zForY(double y) const { return standLayer + 1000 - y; } // fighters that are lower on the screen are in front
    // Limits y to the part of the ground where fighters can stand. Buttons cover the ground below this part.
    static double clampToGround(double y) { return std::clamp(y, 215.0, 390.0); }

    // --- darkness.cpp: the map gets dark during ultimate skills ---
    void darkMap(roleBase& role, bool first);
    void canceldarkMap(const std::vector<RoleWeak>& roles);

    // --- loot.cpp: loot of enemies, and chests with items for tasks ---
    void enemyDrop(roleBase& role);
    void overKillDrop(roleBase& role);
    void plantCollectObj(const Value& items); // puts chests with these items on the map; `items`: item id -> count
    bool touch(Vec2 screenPoint);
    bool hasClosedChests() const;
    void showChestHints(); // shows a hint above all closed chests
    void moveChestsInto(Window into); // moves the closed chests into the visible part of the map

    // --- map.cpp ---
    void update(double dt) override;
    void onEnter() override;
    void onExit() override;

    Value value; // the map's row in the table `map`
    std::int64_t mapId = 0;
    int loops = 0, standLayer = 0;
    double mapWidth = 0;
    Panel *layout = nullptr, *droplayout = nullptr; // the fighters' layer, and the layer for loot that flies about
    double coreSkillLock = 0; // seconds until another fighter can start an ultimate skill
    int model = MAP_ENUM::FOLLOW;
    Value collectResult = Value::record(); // the items that the player has gathered: item id -> count

private:
    void addLayers();
    MapView view() const;
    void moveCamera(double dt);
    void frameEverybody();
    double mapYAtScale(double scale) const;
    void showLayers();
    double maxFighterX(bool includeSleeping) const;
    double fightFrontX() const;

    void addMask();
    void fadeMask(double opacity);
    bool ignoresDarkness(const roleBase* role) const;
    void dropLoot(const Ref<flyobject>& loot, const roleBase& from);
    void dropCoin(int count, const roleBase& from);
    void initCollectPoints();
    Vec2 takeCollectPoint();
    void addChest(std::int64_t id, int count, Vec2 place);
    void showCollectedItem(const Node& chest, std::int64_t id, int count);

    BattleBase* battle = nullptr; // the battle that owns this map; null if the map is only a background
    std::vector<MapLayer*> layers;
    Weak<Node> target;
    // The part of the map to which the camera moves: `goal` in the mode FOLLOW, `focus` in FOUCS, `fixed` in WIN.
    Window goal, focus, fixed;
    Window edgeSpeed; // current speed of the visible part's left and right edge, in points per second
    // `extraHeight`: how far the map still is from the height that the current camera mode (`model`) needs; shrinks to
    // 0. `modeTime`: seconds since this mode was set.
    double extraHeight = 0, modeTime = 0;
    double focusSlope = 0, focusHeight = 0, focusScale = 1;
    bool locked = false;

    ColourLayer* mask = nullptr;
    std::vector<Vec2> collectPoints;
    struct Collectable {
        SP* node;
        std::int64_t itemId;
        int count;
        bool clicked = false;
        Weak<Node> hint;
    };
    std::vector<Collectable> collectList;
};

inline Weak<BattleMap> CUR_MAP;
inline double FOUC_SCALE_MAX = 1.5; // the camera's zoom during an ultimate skill; some skills set another value
