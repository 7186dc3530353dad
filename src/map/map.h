// BattleMap is a place in layers that scroll past each other, with the camera that looks at it.
// Battles fight on its stand layer; towns and plot scenes use it as a backdrop.
#pragma once

#include "engine/controls.h"
#include "scene/battle/records.h"

class BattleBase;

struct MAP_ENUM {
    enum : int { FOLLOW = 1, STATIC, FOUCS, OUT_FOUCS, WIN };
};

class BattleMap : public Node {
public:
    BattleMap(std::int64_t mapId, int loops);
    static Ref<BattleMap> create(std::int64_t mapId, int loops) { return make<BattleMap>(mapId, loops); }
    ~BattleMap() override;

    void setBattle(BattleBase* scene);
    void setTarget(Node* node);
    Node* getTarget() const { return target.get(); }
    void setModel(int mode, Vec2 point = {}); // of MAP_ENUM; a window is {left edge, right edge}
    void lock() { locked = true; }
    void unlock() { locked = false; }
    int getZOrderOfMapLayer(int layer) const;
    struct Window {
        double left, right;
    };
    Window getCameraPos() const;
    double getLeftPosbyWave(int wave) const;
    roleBase* getRightRole(int team) const;
    double getRightRoleX() const;
    double getLeftRoleX() const;
    double getActivedRightRoleX() const;
    double zAt(double y) const { return standLayer + 1000 - y; } // who stands lower stands in front

    // --- darkness.cpp ---
    void darkMap(roleBase& role, bool first);
    void canceldarkMap(const std::vector<RoleWeak>& roles);
    void enemyDrop(roleBase& role);
    void overKillDrop(roleBase& role);
    void plantCollectObj(const Value& items); // item id -> count
    bool touch(Vec2 screenPoint);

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
    struct Inside; // layers and camera
    std::unique_ptr<Inside> inside;
    Weak<Node> target;
    bool locked = false;
};

inline Weak<BattleMap> CUR_MAP;
inline double FOUC_SCALE_MAX = 1.5; // how near the camera comes; casts set it
