// Functions about the player's guild that several screens use. The guild's record is sceneFun.getUnionData().
#pragma once

#include "enginenames.h"

namespace guild {

double rule(std::string_view name); // returns a value of the table `gilde`
double maxMembers(double level);          // returns how many members a guild of this level may have
Value own();                        // returns DataBuff.GongHui of the player: {id, RequestList, TiaoZhanCount, ...}
bool hasOpenRequest(const Value& id);     // returns whether the player has asked to join this guild within the last day
int openRequests();
bool canClaimWarReward(const Value& record); // returns whether the player can claim a war reward; takes the guild's record

// The player's attempts at guild raids. They regenerate over time, up to the limit of the VIP level.
struct Attempts {
    double left, limit;
    double next = 0, full = 0; // server times at which the next attempt and all attempts will have regenerated; 0 if none is missing
};
Attempts attempts();

} // namespace guild
