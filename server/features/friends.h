// Friendships. The records of both players have an entry for their friendship, with the same affinity (a number that
// grows with gifts and help). Gifts from friends are saved until the player takes them.
#pragma once

#include "server/player.h"

namespace server {

// Returns the player's entry for the player with the id `other`. It is missing if there is neither a friendship nor a
// friend request between them. It has these fields:
//   State        1 for a friendship, 0 for a request
//   HaoGanDu     affinity
//   Sponsor      the player who sent the request
//   RequestTime  when the request was sent
Value friendshipWith(Player& player, const Value& other);

// Restores friendships with simulated players that are missing in the player's record because of a damaged disk.
// Friendships with real players are restored when the other player opens the list of friends.
void restoreFriendships(Player& player);
bool hasRoomForFriends(Player& player);
// Sends a friend request from the player to `other`. Refuses under the same conditions as when the client sends the
// request, for example if one of the players has no room for more friends.
void sendFriendRequest(Player& player, const Value& other);
void answerFriendRequest(Player& player, const Value& other, bool accepts);

// Changes the affinity in both players' entries for each other, and notifies both players.
void addAffinity(Player& player, const Value& other, double affinity);

// A `Gift` is a present from a friend. A `Help` parcel is the reward for help in a friend's expedition.
enum class Parcel { Gift, Help };
// Leaves a parcel for the player, who can open it later. `items` is [{id, count}, ...]. The player gets these items
// from a `Help` parcel. The items in a `Gift` parcel are wrapped: for each of them, the player gets the row of
// `propsSet` that is named in the item's column `addBuff`.
void leaveParcel(Player& player, Parcel kind, const Value& from, const Value& items);

} // namespace server
