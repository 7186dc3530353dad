// A stage on the road through a place: a stone, or the stand of an enemy who gives stars.
#pragma once

#include "scene/base/baseui.h"

class pveDungeonScene;

class missionNode : public baseCustomWidget {
public:
    static constexpr const char *_name = "missionNode", *_bindRes = "ui_pvedungeon/n_missionmapnode";
    void setInfo(const Value& missionId, const Value& currentMission, const Value& guidedMission, pveDungeonScene& scene);
    bool isShowFlag() const { return next_ && !ownLook_; } // the next ordinary one
    void showSweeps(const Value& missionId); // how many it has left today

private:
    void addHandSpine();
    void showStone(bool open);
    void showEnemy(const Value& row, bool boss, bool open, int stars);
    bool next_ = false, ownLook_ = false;
};
