// BattleMap is a place in layers that scroll past each other, with the camera that looks at it.
// Battles fight on its stand layer; towns and plot scenes use it as a backdrop.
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
    void setTarget(Node* node); // the camera moves while there is one
    Node* getTarget() const { return target.get(); }
    void setModel(int mode, std::optional<Vec2> point = {}); // of MAP_ENUM; a window is {left edge, right edge}
    void lock() { locked = true; }
    void unlock() { locked = false; }
    int getZOrderOfMapLayer(int layer) const; // as the table counts, from the front-most, 1
    struct Window {
        double left = 0, right = 0;
    };
    Window getCameraPos() const;         // what it sees of the stand layer
    Vec2 seenAt(Vec2 screenPoint) const; // on the stand layer; shakes don't count
    double getLeftPosbyWave(int wave) const;
    roleBase* getRightRole(int team) const;
    double getRightRoleX() const;
    double getLeftRoleX() const;
    double getActivedRightRoleX() const;
    double zAt(double y) const { return standLayer + 1000 - y; } // who stands lower stands in front
    static double onGround(double y) { return std::clamp(y, 215.0, 390.0); } // between the controls and where the ground ends

    // --- darkness.cpp ---
    void darkMap(roleBase& role, bool first);
    void canceldarkMap(const std::vector<RoleWeak>& roles);
    void enemyDrop(roleBase& role);
    void overKillDrop(roleBase& role);
    void plantCollectObj(const Value& items); // item id -> count
    bool touch(Vec2 screenPoint);
    bool hasClosedChests() const;
    void pointAtChests(); // that are still closed
    void bringChests(Window into); // those that were passed by

    // --- map.cpp again ---
    void update(double dt) override;
    void onEnter() override;
    void onExit() override;

    Value value; // its row
    std::int64_t mapId = 0;
    int loops = 0, standLayer = 0;
    double mapWidth = 0;
    Panel *layout = nullptr, *droplayout = nullptr; // where figures stand; where loot flies
    double coreSkillLock = 0;
    int model = MAP_ENUM::FOLLOW;
    Value collectResult = Value::record(); // item id -> count

private:
    void addLayers();
    MapView view() const;
    void moveCamera(double dt);
    void frameEverybody();
    double heightAt(double scale) const;
    void showLayers();
    double rightmost(bool sleepersToo) const;
    double foremostX() const;

    void addMask();
    void fadeMask(double opacity);
    bool staysBright(const roleBase* role) const;
    void spill(const Ref<flyobject>& loot, const roleBase& from);
    void spillCoin(int count, const roleBase& from);
    void initCollectPoints();
    Vec2 takeCollectPoint();
    void plant(std::int64_t id, int count, Vec2 place);
    void collect(const Node& from, std::int64_t id, int count);

    BattleBase* battle = nullptr; // it owns this map
    std::vector<MapLayer*> layers;
    Weak<Node> target;
    Window goal, focus, fixed;    // for FOLLOW, FOUCS and WIN
    Window pace;                  // of the window's edges
    double lift = 0, modeTime = 0; // left over from the last mode's height, and since when
    double focusSlope = 0, focusHeight = 0, focusScale = 1;
    bool locked = false;

    ColourLayer* mask = nullptr;
    std::vector<Vec2> collectPoints;
    struct Collectable {
        SP* node;
        bool clicked = false;
        Weak<Node> hint;
    };
    std::vector<Collectable> collectList;
};

inline Weak<BattleMap> CUR_MAP;
inline double FOUC_SCALE_MAX = 1.5; // how near the camera comes; casts set it
