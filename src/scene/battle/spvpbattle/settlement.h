// Not in use: no code opens these screens.
// Simpler result screens without purchases, for fights that end with a return to the previous screen.
#pragma once

#include "scene/battle/sdtbattle/settlementvictory.h"

namespace spvp {

// Shows the name of the stage that was lost, and four buttons that all leave the battle.
class settlementFailureUI : public baseUI {
public:
    settlementFailureUI(Node* scene, const Value& missionId);
    void onEnter() override;

private:
    Value missionId_;
    bool begun_ = false;
};

// Shows the experience, the rewards and the free chests. If `record` (the result of the battle) is missing, the screen
// shows sample data and does not change the player's data.
class settlementVictoryUI : public ::settlementVictoryUI {
public:
    settlementVictoryUI(Node* scene, const Value& record);
    void onEnter() override;

private:
    void handlePromptShown() override;
    void showExperienceBars() override;
    void showHead(Node& info, const Value& role) override;
    void handleTap() override;
    void applyGains() override;
    void leaveResult() override;
    void handleChestTap(int chest) override;
    void updateCosts() override;
    void openAfterTimeout() override;
    void openRest();
    void end();

    bool example_, begun_ = false, itemsShown_ = false, restOpen_ = false, ended_ = false;
};

} // namespace spvp
