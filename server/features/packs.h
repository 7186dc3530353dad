// Card packs: three cards each, drawn from a bag of the table `bagitem`. Whoever sells or gives one has it drawn here.
#pragma once

#include "server/player.h"

#include "rules/packs.h"

#include <set>

namespace server {

enum CardBag : std::int64_t { GreenBag = 18, TicketBag, VioletBag, OrangeBag };

// What three cards of a bag are, [{id, count}, ...], heroes last. Nothing is given yet. With `sure`, one is a hero
// whom the player has not met, while there is one. No hero's card is one of `without`.
Value drawCards(Player& player, std::int64_t bag, bool sure = false, const std::set<std::int64_t>& without = {});

// Opens so many packs of a kind: counts them, and gives what was in them.
Value openPacks(Player& player, packs::Look kind, std::int64_t bag, int count = 1);

// Some main tasks lead to an offer of the shop, whose pack their guide opens without the server. It counts as used as
// far as it was there, and brings what the table `storypack` says; a `bond` of the main role brings shards of who is
// missing there.
void giveStoryPack(Player& player, const Value& taskId);

} // namespace server
