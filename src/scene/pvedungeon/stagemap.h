// mapUI shows one place of the campaign: the road with its stages, the chests beside it, and the box
// that all stars open.
#pragma once

#include "scene/base/baseui.h"

class pveDungeonScene;
class roleBase;

class missionNode : public baseCustomWidget {
public:
    static constexpr const char *_name = "missionNode", *_bindRes = "ui_pvedungeon/n_missionmapnode";
    void setInfo(const Value& missionId, const Value& currentMission, pveDungeonScene& scene);
    bool isShowFlag() const { return new_; } // the next ordinary one

private:
    void showEnemy(Node& look, bool open);
    bool new_ = false;
};

class mapUI : public baseUI {
public:
    mapUI(pveDungeonScene& scene, const Value& mapId);

    void setMissionId(const Value& mapId);
    void updateUI(bool enters);
    void updateCount();
    void updateChest(const Value& missionId); // it has just been opened
    void starsRewarded(bool good);
    void onEnter() override;

private:
    void build();
    void showStars();
    void showBox(std::string_view title, const Value& rewards, int state, std::function<void()> claim);
    void scrollToNext();
    void chestTapped(const Value& missionId);

    pveDungeonScene* scene_;
    Value row_, guided_;
    Weak<Node> picture_;
    Weak<Node> starBox_;
};
