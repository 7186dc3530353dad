// Functions about the player's guild that several screens use. The guild's record is sceneFun.getUnionData().
#pragma once

#include "enginenames.h"

namespace guild {

double rule(std::string_view name); // returns a value of the table `gilde`
double maxMembers(double level); // returns how many members a guild of this level may have
// Returns the player's own guild data (DataBuff.GongHui): {id: the guild or 0, RequestList: the guilds that the player
// has asked to join, TiaoZhanCount: attempts at raids, ...}.
Value own();
bool hasOpenRequest(const Value& id); // returns whether the player has asked to join this guild within the last day
int openRequests();
bool hasLeftRecently(); // returns whether the player has left a guild, and can't join another one yet
// Returns whether the player can claim a reward for a guild war. `record` is the guild's record.
bool canClaimWarReward(const Value& record);

// The player's attempts at guild raids. They regenerate over time, up to the limit of the VIP level.
struct Attempts {
    double left, limit;
    // Server times at which the next attempt and all attempts will have regenerated; 0 if the player has all attempts.
    double next = 0, full = 0;
};
Attempts attempts();

} // namespace guild
