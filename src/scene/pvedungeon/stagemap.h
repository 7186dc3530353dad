// mapUI shows one map of the campaign: the road with its stages, the chests beside the road, and the chest for winning
// all stars of the map.
#pragma once

#include "scene/base/baseui.h"

class pveDungeonScene;

class mapUI : public baseUI {
public:
    mapUI(pveDungeonScene& scene, const Value& mapId);

    void setMissionId(const Value& mapId);
    void updateUI(bool enters); // `enters`: the map has just been opened, so its controls slide in
    void updateCount();
    void updateChest(const Value& missionId); // called when the player has opened the chest of this stage

private:
    void bindButtons();
    void build();
    void refresh();
    std::string progress() const;
    void updateStarChest();
    void updateButtons();
    void scrollToNextStage();
    void slideControlsIn();
    void driftClouds();

    pveDungeonScene* scene_;
    Value row_, guidedStage_;
    Weak<Node> picture_;
    std::string shownProgress_; // progress() when the stages were last drawn
    double mistOpacity_ = 0;
};
