// The player's friends, friend requests in both directions, and parcels from friends. The functions return the records
// in gLogicData themselves, not copies, so a screen that shows a record sees its changes.
#pragma once

#include "enginenames.h"

#include <functional>

namespace friends {

// Returns the list of friends and open requests. Until it has been loaded, returns a missing value. Each record is
// {UserID, RoleName, RoleType, Lev, QualityLv, VipLev, HuanHua, GongHuiId, HaoGanDu, LastTime, State, Sponsor,
// RequestTime}. HuanHua is the player's outfit, GongHuiId the guild, and HaoGanDu the affinity, which grows with gifts.
// State is 1 for a friend and 0 for a request; Sponsor is the user who has sent the request.
Value all();
Value find(const Value& userId); // returns a record of all(), or a missing value if this player is not in the list
bool isFriend(const Value& record);
bool hasSentRequest(const Value& record); // returns whether this player's friend request is still unanswered
// Returns whether this player is not a friend and has not sent a friend request either.
inline bool isStranger(const Value& record) { return !isFriend(record) && !hasSentRequest(record); }
std::int64_t count();
std::int64_t maxCount(); // returns how many friends are allowed at the player's VIP level

std::int64_t minLevel(); // returns the level from which on a player can have friends

// Sends a friend request, and shows the player a message about the result. `done` is called if the request was
// successful. `sentMessage` is the message while the other player has not answered yet.
void request(Node& caller, const Value& userId, std::function<void()> done = {},
    std::string_view sentMessage = "好友添加成功,等待审核中...");
bool canAddFriend(); // returns whether the player can have more friends, and shows a message if not

// Stores the list from the server; records that exist already are updated, not replaced.
void storeList(const Value& list);
void add(const Value& record);
void remove(const Value& userId);

// Parcels wait until the player collects them. Each is {id, from, attach, hash}; `attach` is a JSON text with its
// contents.
enum class Parcel { Gift, Help }; // Gift: a friend's gift. Help: a friend's payment for a borrowed hero.
Value parcels(Parcel kind); // returns a list, the newest parcel first
void storeParcels(Parcel kind, const Value& list);
void removeParcels(Parcel kind, const Value& entries);
Value contentsOf(Parcel kind, const Value& entries); // returns the sum of all items in the parcels: [{id, count}, ...]

} // namespace friends
