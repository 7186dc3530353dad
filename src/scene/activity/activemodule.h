// ActivityState returns which activities of the activity screen are running, and how far the player has got with their
// goals. The goals come from the server's configuration. The progress is computed from the role's record by
// rules/activities.h.
#pragma once

#include "common/gfun.h"

#include "rules/activities.h"

#include <optional>
#include <vector>

// Identifies the goals of an activity. Recurring activities change their goals each time, so `round` is needed, too.
struct GoalList {
    std::string key;  // the activity's key in activities::goalSets
    Value round = {}; // the current round's row in the table of recurring activities; missing for all other activities
};

struct GoalProgress {
    double progress = 0, left = -1; // `left`: how many rewards are left for all players; -1: unlimited
    bool reached = false, claimed = false;
    bool soldOut() const { return left == 0 && !claimed; }
    bool hasClaimable() const { return reached && !claimed && left != 0; }
};

class ActivityState : public ActiveModule {
public:
    // Requests how many players have bought the arena insurance, which compensates players for a lost rank in the
    // arena. Some of its rewards depend on this number. Called when the city opens.
    void load();
    double insuredPlayers() const { return insuredPlayers_; }

    void setBuyInsuranceNum(const Value& number) override;
    bool canClaim(int type) override;
    Value getLoopActivityState(const Value& key, const Value& rewardId) override;

    bool isOpenActivityByType(int type) const;
    // Server time at which the activity ends, or nothing if it has no end.
    std::optional<double> endTimeOf(int type) const;
    // Returns the goals in the order in which they are shown: those that can be claimed, those that are not reached
    // yet, then claimed and sold-out ones.
    std::vector<Value> goals(const GoalList& list) const;
    GoalProgress state(const GoalList& list, const Value& goal) const;
    bool hasClaimable(const GoalList& list) const;

private:
    double insuredPlayers_ = 0;
};
extern ActivityState activeModule;
