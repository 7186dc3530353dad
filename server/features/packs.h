// Card packs. A pack has three cards. They are drawn at random from a bag, which is a list of cards in the table
// `bagitem`. All features that sell or give packs draw the cards here.
#pragma once

#include "server/player.h"

#include "rules/packs.h"

#include <set>

namespace server {

enum CardBag : std::int64_t { GreenBag = 18, TicketBag, VioletBag, OrangeBag };

// Draws three cards of a bag and returns them, [{id, count}, ...], heroes last. Doesn't give them to the player. If
// `withHero` is true, one card is a hero. It is a hero that the player doesn't have yet, unless the player already has
// all heroes in the bag. The hero cards in `except` are never drawn.
Value drawCards(Player& player, std::int64_t bag, bool withHero = false, const std::set<std::int64_t>& except = {});

// Opens `count` packs of a kind, and returns their cards, which the player has then received. They are drawn from `bag`
// (a list of cards in the table `bagitem`). The packs are counted, because a hero is guaranteed after a certain number.
Value openPacks(Player& player, packs::Kind kind, std::int64_t bag, int count = 1);

// Gives the player the card pack that a tutorial has shown. The tutorial of a main task only pretends to open a pack in
// the shop: the client sends no request for it. This function is called when the tutorial has ended. It gives the cards
// from the task's row of the table `storypack`, and uses up the free draw or the ticket for this pack, if the player
// has one. If the row has a `bond` (a bonus for owning certain heroes), the player also gets shards of the heroes that
// are missing for this bonus.
void giveStoryPack(Player& player, const Value& taskId);

} // namespace server
