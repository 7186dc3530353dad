// Not in use: nothing opens it.
// Simpler results, for fights that end where they began: nothing is sold, and there is one way on.
#pragma once

#include "scene/battle/sdtbattle/settlementvictory.h"

namespace spvp {

// The stage that was lost, and four ways back.
class settlementFailureUI : public baseUI {
public:
    settlementFailureUI(Node* scene, const Value& missionId);
    void onEnter() override;

private:
    Value missionId_;
    bool begun_ = false;
};

// What was learnt, what was found, and the free chests. Without a record it shows an example, which
// brings nothing.
class settlementVictoryUI : public ::settlementVictoryUI {
public:
    settlementVictoryUI(Node* scene, const Value& record);
    void onEnter() override;

private:
    void promptShown() override;
    void showLearners() override;
    void showHead(Node& info, const Value& role) override;
    void tapped() override;
    void applyGains() override;
    void leaveResult() override;
    void chestTapped(int chest) override;
    void updateCosts() override;
    void timeOver() override;
    void openRest();
    void end();

    bool example_, begun_ = false, itemsShown_ = false, restOpen_ = false, ended_ = false;
};

} // namespace spvp
