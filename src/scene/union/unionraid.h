// The guild's third page: gates to its raids. Behind each lies a map with bosses whose life all members share.
#pragma once

#include "scene/union/unionscene.h"

class pageViewEx;
class union_raid_map;

class unionraid : public unionPage {
public:
    explicit unionraid(Node* hall);
    void updateRecord() override { refresh(); }
    void update(double dt) override;

    Value MissionData, MapData; // {mission: {Hp, Time}}, {map: 1}; missing until they have been loaded
    static void buyAttempts();  // a box sells more, once none is left

private:
    void refresh();
    void showKind(int kind); // 1 normal, 2 hero
    void fill(Node& page, int entry);
    void fillDoor(Node& door, int number, bool left);
    void enter(const Value& map);
    void showArrows();

    int kind_ = 1;
    std::array<pageViewEx*, 3> views_{}; // by kind
    Weak<union_raid_map> map_;
};

// How a boss stands, for the map and for his own dialog.
struct RaidState {
    bool met = false, alive = true; // whether anybody has fought him
    bool blocked = false;           // one before him lives
    double percent = 100, returns = 0; // of his life; when he is back
    bool closed() const { return blocked && !met; }
};
RaidState raidState(const Value& map, int stage, const Value& bosses, double now);
Value raidMission(const Value& map, int stage); // its id; missing behind the last one
double raidBossLife(const Value& mission);
