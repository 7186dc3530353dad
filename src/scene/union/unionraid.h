// The guild's third page: the gates to its raids. Each gate leads to a map with bosses. All members of the guild fight
// the same bosses, so their damage adds up.
#pragma once

#include "scene/union/unionscene.h"

class pageViewEx;
class union_raid_map;

class unionraid : public unionPage {
public:
    explicit unionraid(Node* scene);
    void updateRecord() override { refresh(); }
    void update(double dt) override;

    // MissionData has the bosses that were fought: {mission id: {Hp, Time}}. `Time` is when a dead boss comes back.
    // MapData is {map id: 1 if cleared}. Both are missing until they are loaded.
    Value MissionData, MapData;
    // Opens the box that sells attempts to fight raid bosses; only shows a message if the player still has attempts.
    static void buyAttempts();

private:
    void refresh();
    void showDifficulty(int difficulty); // 1 normal, 2 hero
    void fill(Node& page, int entry);
    void fillGate(Node& door, int number, bool left);
    void openMap(const Value& map);
    void showArrows();

    int difficulty_ = 1;
    std::array<pageViewEx*, 3> views_{}; // index: difficulty
    Weak<union_raid_map> map_;
};

// The state of a raid's boss.
struct RaidState {
    bool wasFought = false, alive = true; // wasFought: somebody has already fought the boss
    bool blocked = false;                 // an earlier boss is still alive
    // percent: the boss's health in percent; revivalTime: server time at which a dead boss comes back, or 0
    double percent = 100, revivalTime = 0;
    bool isLocked() const { return blocked && !wasFought; }
};
RaidState raidState(const Value& map, int stage, const Value& bosses, double now);
Value raidMission(const Value& map, int stage); // id of the stage's mission; missing if the map has fewer stages
double raidBossHealth(const Value& mission);
