// Friendships, with their affinity, belong to both sides. What friends leave for each other waits until it is taken.
#pragma once

#include "server/player.h"

namespace server {

// With another player's id: {State: 1 for a friend, 0 for a request, HaoGanDu, Sponsor, RequestTime}; missing for neither.
Value friendshipWith(Player& player, const Value& other);

void returnToFriends(Player& player); // whom a damaged disk has taken from his record; players remind him when they look at theirs
bool hasRoomForFriends(Player& player);
void askFriend(Player& player, const Value& other);                 // as his client would; refuses as well
void answerFriend(Player& player, const Value& other, bool accepts);

void addAffinity(Player& player, const Value& other, double affinity); // also on his side; both hear of it

enum class Parcel { Gift, Help };
// [{id, count}, ...]: gifts are worth what their items stand for, help is paid in these things themselves.
void leaveFor(Player& player, Parcel kind, const Value& from, const Value& things);

} // namespace server
