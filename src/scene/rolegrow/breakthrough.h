// The price and the gains of a breakthrough, with which a role rises from silver to golden rarity.
#pragma once

#include "scene/rolegrow/growpage.h"

struct BreakThrough {
    struct Cost {
        Value id;
        double need, have;
    };
    std::vector<Cost> costs; // shards of the role, then breakthrough stones; empty if the role can never break through
    double level = 0, gold = 0;
    std::string skill, skillText; // name and description of the new skill; "" for none

    bool isPossible() const { return !costs.empty(); }
};
BreakThrough breakThrough(const GrowRole& role);
std::string whyNotBreak(const GrowRole& role); // a message with the reason; "" if the role can break through now
bool isCanBreak(const GrowRole& role);
