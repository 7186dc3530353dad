// The player's guild, as far as it concerns more than one screen. Its record is sceneFun.getUnionData().
#pragma once

#include "house.h"

namespace guild {

double rule(std::string_view name); // of the table `gilde`
double room(double level);          // how many members a guild of this level may have
Value own();                        // DataBuff.GongHui: id, RequestList, TiaoZhanCount ...
bool hasAsked(const Value& id);     // to be taken in there, within the last day: older requests are forgotten
int openRequests();
bool warReward(const Value& record); // waits for the player, by his guild's record

// Attempts at raids grow back with the time, up to what the VIP level allows.
struct Attempts {
    double left, most;
    double next = 0, full = 0; // moments of the server's time; 0 when nothing is missing
};
Attempts attempts();

} // namespace guild
