// What it takes to break through from silver to gold, and what it brings.
#pragma once

#include "scene/rolegrow/growpage.h"

struct BreakThrough {
    struct Cost {
        Value id;
        double need, have;
    };
    std::vector<Cost> props; // his shards, then break stones; none for who never can
    double level = 0, gold = 0;
    std::string skill, skillText; // which he learns

    bool known() const { return !props.empty(); }
};
BreakThrough breakThrough(const GrowRole& role);
std::string whyNotBreak(const GrowRole& role); // "" when he can now
bool isCanBreak(const GrowRole& role);
