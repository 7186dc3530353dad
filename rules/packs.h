// Card packs, as the shop shows them and the server sells them.
#pragma once

#include "base/value.h"

namespace packs {

using base::Value;

// How a pack is opened. Whose draws are counted are the first four; each kind has its call book, too.
enum Look { Green = 1, Blue, Violet, Orange, Gift, TenViolet = 30, TenGreen = 31 };

constexpr int weekly = 3;        // the week's pack in the table `recommend`
Look lookOf(std::int64_t offer); // of the same table
Look kindOf(Look look);          // of ten at once, what each of them is
double price(const Value& offer, const Value& vip); // with the player's row of the table VIP

// Before the first draw of a kind its counter is -1. Some kinds bring a hero with the first draw, and then with
// each last one of a cycle.
bool promises(Look kind);
int drawsLeft(std::int64_t counter, int cycle); // 1: the next one

// Each week has a hero of its own: a row of `orangePackWeeklyHotSale`. Weeks begin on Monday.
int hotWeek(double serverTime);
double hotWeekEnds(double serverTime);
// What a card of one of its bags holds, {id, count}: a hero's shards, or the fragments that make a piece.
Value hotThing(const Value& bag, const Value& summonBook);

} // namespace packs
