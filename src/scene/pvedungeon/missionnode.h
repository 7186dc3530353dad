// A stage on the road across a map. An ordinary stage looks like a stone. A stage that gives stars is shown by its
// enemy.
#pragma once

#include "scene/base/baseui.h"

class pveDungeonScene;

class missionNode : public baseCustomWidget {
public:
    static constexpr const char *_name = "missionNode", *_bindRes = "ui_pvedungeon/n_missionmapnode";
    // `currentMission` is the next stage that the player has to win. `guidedMission` is the stage at which a hand
    // points.
    void setInfo(const Value& missionId, const Value& currentMission, const Value& guidedMission, pveDungeonScene& scene);
    // whether this is the next stage that the player has to win, and an ordinary one
    bool isShowFlag() const { return isNextStage_ && !showsEnemy_; }
    void showSweeps(const Value& missionId); // shows how often the stage can still be swept today

private:
    void addHandSpine();
    void showStone(bool open);
    void showEnemy(const Value& row, bool boss, bool open, int stars);
    bool isNextStage_ = false, showsEnemy_ = false;
};
