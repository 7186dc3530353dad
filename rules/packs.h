// Rules of card packs, for the shop and the server.
#pragma once

#include "base/value.h"

namespace packs {

using base::Value;

// The kinds of card packs. For the first four kinds, the server counts how many packs the player has opened. Players
// can also keep packs of these four kinds as summoning books, and open them later.
enum Kind { Green = 1, Blue, Violet, Orange, Gift, TenViolet = 30, TenGreen = 31, TenBlue = 32 };

// Ids of two rows in the table `recommend`: the weekly pack, and the blue pack that costs a ticket.
constexpr int weeklyPackOffer = 3, ticketPackOffer = 4;
Kind kindOfOffer(std::int64_t offer); // `offer` is the number of a row in the table `recommend`
Kind singleKindOf(Kind kind); // returns Violet for TenViolet, for example; other kinds unchanged
// Returns the price with the player's VIP discount. `offer` is a row of `recommend`, and `vip` the row of the table
// `VIP` for the player's VIP level.
double price(const Value& offer, const Value& vip);

// Some kinds of packs regularly contain a guaranteed hero: the first pack that the player opens, and then the last one
// of each cycle. It is a new hero if the pack can contain one. The server counts the opened packs of each kind. The
// counter is -1 before the first pack.
bool guaranteesHero(Kind kind);
// Returns how many packs the player must open to get the next guaranteed hero. 1 means that it is in the next pack.
// `cycle` is the number of packs in a cycle.
int packsUntilHero(std::int64_t counter, int cycle);

// The weekly pack contains a different hero each week. The heroes are in the rows of `orangePackWeeklyHotSale`. A week
// begins on Monday.
int weeklyPackRow(double serverTime);    // number of this week's row
double weeklyPackEnd(double serverTime); // time at which this week ends
// Returns a reward that the weekly pack can contain besides the hero, as {id, count}: shards of another hero, or
// fragments of a piece of gear. `bag` is a row of the table `bag`, and `summonBook` the table `newsummonbook`.
Value weeklyPackItem(const Value& bag, const Value& summonBook);

} // namespace packs
