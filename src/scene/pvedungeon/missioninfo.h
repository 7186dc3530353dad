// missionInfoUI tells of one stage, and leads into it: by the line-up, or by a sweep of what was won.
#pragma once

#include "scene/base/baseui.h"

class StageHost;

// What tapping "go" or "sweep" leads to.
enum class StageStep { Go, Over, BuyStageRuns, BuyRuns, NoMoreRuns, NoEliteRuns, EliteSellsNone };
struct StageRuns {
    int type = 1; // of the stage
    bool elite = false;
    double left = 0, shared = 0, sharedMost = 0, eliteLeft = 0; // its own plays, and the runs of all stages
    bool alone = false; // shown outside the campaign, where elite stages sell further plays, too
    bool over = false;  // an ordinary one that was won
    bool ownPlays() const;
    StageStep go() const;
    StageStep sweep() const;
    StageStep buy() const;

private:
    StageStep buyOwn() const;
};

class missionInfoUI : public baseUI {
public:
    missionInfoUI(StageHost& scene, const Value& missionId);
    void updateUI(const Value& missionId = {}); // missing: the same, anew
    Node& background() const { return childNode(*rootLayout(), "Image_Bg"); }

    // The first stages have twins for two classes, and the campaign opens with those.
    static Value twinOf(const Value& missionId);

private:
    StageRuns runs() const;
    void bindButtons();
    void showEnemies();
    void showDrops();
    void showPlays();
    void updateTimeUI();
    void take(StageStep step, const std::function<void()>& go);
    void speedUp();
    StageHost* scene_;
    Value missionId_, record_, row_;
    bool IsCoolDown_ = false;
};
