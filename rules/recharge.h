// Prices of purchases with real money, and the bonus for large payments. Used by client and server.
#pragma once

#include "base/value.h"

#include <optional>

namespace recharge {

using base::Value;

// Returns the price in fen (1/100 yuan). A product that consists of several units of another product costs as much as
// these units.
double price(const Value& products, const Value& product);

// Returns whether a temporary offer, during which each large payment gives a bonus, is still running. It ends at noon
// of its last day.
bool isOfferRunning(double lastDay, double now);
// From the eighth day of a server on, large payments always give a bonus. Players see this as an offer for the current
// week. bonusWeek() returns the days on which this week begins and ends, or nothing before the eighth day.
struct Week {
    double first, last;
};
std::optional<Week> bonusWeek(double opened, double now);

} // namespace recharge
