// mapUI shows one place of the campaign: the road with its stages, the chests beside it, and the box
// that all stars open.
#pragma once

#include "scene/base/baseui.h"

class pveDungeonScene;

class mapUI : public baseUI {
public:
    mapUI(pveDungeonScene& scene, const Value& mapId);

    void setMissionId(const Value& mapId);
    void updateUI(bool enters);
    void updateCount();
    void updateChest(const Value& missionId); // it has just been opened
    void onEnter() override;

private:
    void bindButtons();
    void build();
    void showStars();
    void showSigns();
    void scrollToNext();
    void slideIn();
    void driftClouds();

    pveDungeonScene* scene_;
    Value row_, guided_;
    Weak<Node> picture_;
    double mist_ = 0; // how thick it lies
};
