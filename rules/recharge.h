// What payments cost and what they bring on top: client and server count alike.
#pragma once

#include "base/value.h"

#include <optional>

namespace recharge {

using base::Value;

double price(const Value& products, const Value& product); // in fen; some are sold as several of another

// Each large payment brings a bonus as long as an offer runs, which is until noon of its last day ...
bool offerRuns(double lastDay, double now);
// ... and always from a server's eighth day on. That is told week by week: the days on which this one begins and ends.
struct Week {
    double first, last;
};
std::optional<Week> bonusWeek(double opened, double now);

} // namespace recharge
