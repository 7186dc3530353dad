// The player's friends, requests in both directions, and what friends have left for him. The records are those of
// gLogicData: whoever shows one sees it change.
#pragma once

#include "house.h"

#include <functional>

namespace friends {

// {UserID, RoleName, RoleType, Lev, QualityLv, VipLev, HuanHua, GongHuiId, HaoGanDu, LastTime, State: 1 for a friend, and
// for a request 0, its Sponsor and RequestTime}. Missing until they have been loaded.
Value all();
Value find(const Value& userId); // missing for who is neither
bool isFriend(const Value& record);
bool asksMe(const Value& record); // waits for the player's answer
inline bool isStranger(const Value& record) { return !isFriend(record) && !asksMe(record); } // also whom the player has asked
std::int64_t count();
std::int64_t most(); // with the player's VIP level

std::int64_t leastLevel(); // of who may be one

// Asks somebody to be one, and tells the player how that went. `done` is called when he was asked, or is one now.
void request(Node& who, const Value& userId, std::function<void()> done = {});
bool hasRoom(); // or the player is told that he has none

void take(const Value& list); // as loaded: records that are known stay the same ones
void add(const Value& record);
void remove(const Value& userId);

// Things that wait to be taken: {id, from, attach: JSON of what is in it, hash}, the newest first.
enum class Parcel { Gift, Help };
Value parcels(Parcel kind); // a list
void takeParcels(Parcel kind, const Value& list);
void parcelsTaken(Parcel kind, const Value& entries);
Value whatIsIn(Parcel kind, const Value& entries); // [{id, count}, ...], each thing once

} // namespace friends
