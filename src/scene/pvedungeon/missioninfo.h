// missionInfoUI tells of one stage, and leads into it: by the line-up, or by a sweep of what was won.
#pragma once

#include "scene/base/baseui.h"

class pveDungeonScene;

// What tapping "go" or "sweep" leads to.
enum class StageStep { Go, BuyStageRuns, BuyRuns, NoMoreRuns };
struct StageRuns {
    int type = 1; // of the stage
    bool elite = false;
    double left = 0, shared = 0, sharedMost = 0; // its own plays, and the runs of all stages
    StageStep go() const;
    StageStep sweep() const;
};

class missionInfoUI : public baseUI {
public:
    missionInfoUI(pveDungeonScene& scene, const Value& missionId);
    void updateUI(const Value& missionId); // missing: the same, anew
    Node& background() const { return childNode(*rootLayout(), "Image_Bg"); }

private:
    StageRuns runs() const;
    void showEnemies();
    void showDrops();
    void refuse(StageStep step);
    void close();
    pveDungeonScene* scene_;
    Value missionId_, record_, row_;
};
