// A stage on the road across a campaign map. An ordinary stage is shown as a stone, a stage that gives stars as a
// figure of its enemy.
#pragma once

#include "scene/base/baseui.h"

class pveDungeonScene;

class missionNode : public baseCustomWidget {
public:
    static constexpr const char *_name = "missionNode", *_bindRes = "ui_pvedungeon/n_missionmapnode";
    // `currentMission` is the next stage that the player has to win. `guidedMission` is the stage to which a task or an
    // item has led the player; the picture of a hand points at it.
    void setInfo(const Value& missionId, const Value& currentMission, const Value& guidedMission, pveDungeonScene& scene);
    // Returns whether this is an ordinary stage, and the next one that the player has to win.
    bool isShowFlag() const { return isNextStage_ && !showsEnemy_; }
    // Shows how many more sweeps (rewards without a fight) the player can get in this stage today.
    void showSweeps(const Value& missionId);

private:
    void addHandSpine();
    void showStone(bool open);
    void showEnemy(const Value& row, bool boss, bool open, int stars);
    bool isNextStage_ = false, showsEnemy_ = false;
};
