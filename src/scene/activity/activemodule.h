// What the fair has for the player: which of its activities run, and how far he is with their goals. The rows come from
// the server's configuration, what they count from the role's record (rules/activities.h).
#pragma once

#include "common/gfun.h"

#include "rules/activities.h"

#include <optional>
#include <vector>

// The goals of one page: a set, or a round of those that come again and again.
struct GoalList {
    std::string key;  // of activities::sets
    Value round = {}; // its definition
};

struct GoalProgress {
    double measured = 0, left = -1; // -1: there are always more
    bool reached = false, claimed = false;
    bool soldOut() const { return left == 0 && !claimed; }
    bool waits() const { return reached && !claimed && left != 0; }
};

class FairState : public ActiveModule {
public:
    void load(); // asks how many are insured; the city does so on its way in
    double insured() const { return insured_; }

    void setBuyInsuranceNum(const Value& number) override;
    bool canClaim(int type) override;
    Value getLoopActivityState(const Value& key, const Value& rewardId) override;

    bool isOpenActivityByType(int type) const;
    std::optional<double> endOf(int type) const; // nothing for what does not end
    std::vector<Value> goals(const GoalList& list) const; // as they are shown: what pays now, what is open, what is over
    GoalProgress state(const GoalList& list, const Value& goal) const;
    bool waits(const GoalList& list) const;

private:
    double insured_ = 0;
};
extern FairState activeModule;
