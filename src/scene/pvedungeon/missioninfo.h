// missionInfoUI shows one stage. From here, the player opens the line-up for a fight, or sweeps the stage: a stage that
// was won before gives its rewards again without a fight.
#pragma once

#include "scene/base/baseui.h"

class StageHost;

// The result of a tap on the button for a fight, for a sweep, or for buying more plays.
enum class StageStep { Go, Closed, BuyStageRuns, BuyRuns, NoMoreRuns, NoEliteRuns, NoElitePurchases };
struct StageRuns {
    int type = 1; // type of the stage, such as gCon.missionType_Normal
    bool isElite = false;
    // `left`: how often this stage can still be played today. `sharedLeft`: how often the player can still play any
    // stage; its maximum is `maxShared`. `eliteLeft`: how often the player can still play elite stages, all of them
    // together.
    double left = 0, sharedLeft = 0, maxShared = 0, eliteLeft = 0;
    bool isSingleStage = false; // opened outside the campaign, where more plays are also sold for elite stages
    bool isClosed = false;      // an ordinary stage that has already been won
    bool hasOwnLimit() const;
    StageStep checkFight() const;
    StageStep checkSweep() const;
    StageStep checkPurchase() const;

private:
    StageStep checkOwnPurchase() const;
};

class missionInfoUI : public baseUI {
public:
    missionInfoUI(StageHost& scene, const Value& missionId);
    void updateUI(const Value& missionId = {}); // without an id, updates the stage that is shown
    Node& background() const { return childNode(*rootLayout(), "Image_Bg"); }

    // Returns the stage to open for `missionId`. It is usually `missionId` itself, but warriors and thieves have their
    // own versions of the first stages.
    static Value classVersionOf(const Value& missionId);

private:
    StageRuns runs() const;
    void bindButtons();
    void showEnemies();
    void showDrops();
    void showRunsLeft();
    void updateTimeUI();
    void carryOut(StageStep step, const std::function<void()>& go);
    void skipCooldown();
    StageHost* scene_;
    Value missionId_, record_, row_;
    bool IsCoolDown_ = false;
};
