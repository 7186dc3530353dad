// missionInfoUI shows one stage. From here, the player opens the line-up for a fight, or sweeps the stage: a stage that
// was won before gives its rewards again without a fight.
#pragma once

#include "scene/base/baseui.h"

class StageHost;

// The result of a tap on the button for a fight, for a sweep (rewards without a fight), or for buying more plays. `Go`
// starts the fight or the sweep, `BuyStageRuns` and `BuyRuns` offer more plays. All others show why the player can't
// continue.
enum class StageStep { Go, Closed, BuyStageRuns, BuyRuns, NoMoreRuns, NoEliteRuns, NoElitePurchases };
struct StageRuns {
    int type = 1; // type of the stage, such as gCon.missionType_Normal
    bool isElite = false;
    // How often the player can still play today: this stage (`left`), all stages together (`sharedLeft`, of at most
    // `maxShared`), and all elite stages together (`eliteLeft`).
    double left = 0, sharedLeft = 0, maxShared = 0, eliteLeft = 0;
    // True if the stage was opened from a task or an item, not from the campaign's map. The player can then buy more
    // plays for elite stages, too.
    bool isSingleStage = false;
    bool isClosed = false; // true for an ordinary stage that the player has already won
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
