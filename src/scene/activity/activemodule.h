// ActivityState returns which activities are running in the fair (the screen with all activities), and how far the
// player has got with their goals. The goals come from the server's configuration. The progress is computed from the
// role's record by rules/activities.h.
#pragma once

#include "common/gfun.h"

#include "rules/activities.h"

#include <optional>
#include <vector>

// The goals of one page. They are either a fixed set or one round of a recurring activity.
struct GoalList {
    std::string key;  // key of the set in activities::sets
    Value round = {}; // the recurring activity's row in its table; missing for a fixed set
};

struct GoalProgress {
    double progress = 0, left = -1; // `left`: how many rewards are left for all players; -1: unlimited
    bool reached = false, claimed = false;
    bool soldOut() const { return left == 0 && !claimed; }
    bool hasClaimable() const { return reached && !claimed && left != 0; }
};

class ActivityState : public ActiveModule {
public:
    // Requests how many players have bought the insurance. The insurance is an offer in the fair, and some of its
    // rewards depend on this number. Called when the city opens.
    void load();
    double insuredPlayers() const { return insuredPlayers_; }

    void setBuyInsuranceNum(const Value& number) override;
    bool canClaim(int type) override;
    Value getLoopActivityState(const Value& key, const Value& rewardId) override;

    bool isOpenActivityByType(int type) const;
    std::optional<double> endTimeOf(int type) const; // server time at which the activity ends, or nothing if it has no end
    // Returns the goals in the order in which they are shown: those that can be claimed, those that are not reached
    // yet, then claimed and sold-out ones.
    std::vector<Value> goals(const GoalList& list) const;
    GoalProgress state(const GoalList& list, const Value& goal) const;
    bool hasClaimable(const GoalList& list) const;

private:
    double insuredPlayers_ = 0;
};
extern ActivityState activeModule;
