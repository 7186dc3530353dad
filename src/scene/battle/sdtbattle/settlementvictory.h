// settlementVictoryUI is the result screen of a victory. It shows the stars, the experience, the rewards and the
// chests. A tap skips the animations, but not the rewards.
//   settlementvictory.cpp  the result
//   victorychests.cpp      the chests, and the buttons that leave the screen
#pragma once

#include "scene/base/baseui.h"
#include "scene/battle/resultscreen.h"
#include "scene/battle/sdtbattle/chestchoice.h"
#include "scene/battle/sdtbattle/expbar.h"

#include "common/spine.h"

#include <map>
#include <memory>

class goldAndToken;

class settlementVictoryUI : public baseUI, public ResultScreen {
public:
    settlementVictoryUI(Node* scene, const Value& record, bool beginsAtOnce = true);

    void onEnter() override;
    void update(double dt) override;
    void pressPageButton() override;
    void backOpenCostBoxMessage() override;
    void updateKeJin() override;
    void retryWithNewRuns() override;
    void doMissionAgain();
    void goToNextMission();
    // Sends the numbers (1 to 4) of the chests that the player has picked. No code calls this, because the screen sends
    // a request for each purchase.
    void sendMissionBaoXiangMessage();
    void setCallbackShiLian(std::function<void()> done) { onClosed(std::move(done)); }

protected:
    // --- settlementvictory.cpp ---
    Node& part(std::string_view name) const { return childNode(*rootLayout(), name); }
    bool isTrial() const { return record_["shiLianId"].id() != 0; }
    void showWinners();
    void prompt();
    // Called when the page with the word "victory" has opened. The button that leaves this page is still hidden.
    virtual void handlePromptShown();
    void showResultButton();
    void leavePrompt();
    void countDownToCity(int seconds);
    void showResult();
    void showStars();
    void lightStar(int star);
    void showItems();
    void showExperience();
    virtual void showExperienceBars();
    void showMainRole();
    void showHeroes();
    virtual void showHead(Node& info, const Value& role);
    void celebrateLevels();
    virtual void handleTap();
    // Returns whether the role's record already contains the experience of this victory. Usually it does not, because
    // the client adds the experience when the player leaves the result. It does for harvests, and if the client has
    // loaded the role again since the victory, for example at midnight.
    bool isGainIncluded() const;
    virtual void applyGains();
    virtual void leaveResult();
    void endTrial();

    // --- victorychests.cpp ---
    void showChests();
    void openPreview();
    void showClosedChests();
    virtual void handleChestTap(int chest);
    void askToPay(int chest);
    void openChest(int chest, bool picked, double delaySeconds = 0);
    void revealReward(int chest, const Value& reward);
    virtual void updateCosts();
    virtual void openAfterTimeout();
    void showExits();
    void back();
    void backToCity();
    std::string launchScreenName() const;
    bool checkRuns();

    Value record_, boxItems_;
    int roleLoads_; // how often the role had been loaded when the battle was won
    std::vector<std::unique_ptr<ExpBar>> bars_;
    enum class Phase { Prompt, Opening, FillingBars, BarsFilled, Left } phase_ = Phase::Prompt;
    bool mainRoleLevelsUp_ = false;

    ChestChoice choice_;
    std::vector<SP*> chestSpines_;
    goldAndToken* money_ = nullptr;
    // The countdown stops while `shortageBox_`, the message that the player has too few diamonds, is open.
    Weak<Node> payBox_, shortageBox_;
    Weak<Node> runsBox_;         // the box that sells dungeon runs
    double purchasesBefore_ = 0; // today's purchases of runs at the last check while `runsBox_` was open
    // How much of each item (by its id) is in the chests that the player can open for free, but has not opened yet. The
    // player already owns these rewards, but the money bar at the top does not show them until the chests are open.
    std::map<std::int64_t, double> unrevealedRewards_;
    static constexpr double countdownSeconds = 10;
    std::optional<double> countdown_;
    int shownSeconds_ = -1, paidChest_ = -1; // paidChest_: the chest that the player is paying for, or -1
    bool openingRest_ = false, exitsShown_ = false, wantsNextStage_ = false, wantsRetry_ = false;
};
