// Prices of purchases with real money, and the bonus for large payments. Used by client and server.
#pragma once

#include "base/value.h"

#include <optional>

namespace recharge {

using base::Value;

// Returns the price in fen (1/100 yuan). A product that consists of several units of another product costs as much as
// these units.
double price(const Value& products, const Value& product);

// Returns whether a temporary offer is still valid. During this offer, each large payment gives a bonus. It ends at
// noon of its last day. `lastDay` can be any time on this day.
bool isOfferRunning(double lastDay, double now);
// From the eighth day of a server on, large payments always give a bonus. But the shop shows this as an offer for the
// current week only, and as a new offer in the next week. bonusWeek() returns the first and the last day of the current
// week, or nothing before the eighth day. `opened` is the time at which the server was opened. Weeks are counted from
// this day.
struct Week {
    double first, last; // the first and the last day of the week, each as the time at which the day begins
};
std::optional<Week> bonusWeek(double opened, double now);

} // namespace recharge
