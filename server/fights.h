// Fights are computed by the client. When a fight begins, the server sends the client a token. It also saves the
// fight's data, which it needs to check the client's report and to give the rewards. The report must have the same
// token. Each fight counts only once. A role has only one open fight: if it begins another one, the earlier fight is
// cancelled.
#pragma once

#include "server/player.h"

namespace server {

// Saves the data of a fight and returns the fight's token, which is a random number unless the caller passes a token.
// `kind` is a name for the type of fight.
Value beginFight(Player& player, std::string_view kind, const Value& fightData, const Value& token = {});
// Ends the open fight and returns its data. Refuses if the role has no open fight of this kind with this token.
Value endFight(Player& player, std::string_view kind, const Value& token);

// Gives the rewards of the next fight in the table `storyfight`. The client plays these first fights of the tutorial
// without the server, and only reports that the player has won. It may report the same fight twice, which counts once.
void winStoryFight(Player& player);

// Returns the usual damage per second of a team of this level against a strong enemy.
double usualDamagePerSecond(double level);
// Returns the highest damage that the server accepts for a fight that began at the time `began`. It is many times the
// usual damage.
double maxDamage(const Player& player, double began);

// Refuses the line-up `uids` unless it consists of at most four of the role's own heroes, all different.
void checkLineUp(Player& player, const Value& uids);

} // namespace server
