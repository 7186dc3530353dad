// Fights are computed by the client. The server says which may begin and keeps what it has promised
// for them; the report of the end has to name the same token. Each counts once, and nobody has more
// than one: who begins another has given up the last.
#pragma once

#include "server/player.h"

namespace server {

// `promise` is what the end will be measured by. Gives the token; some kinds have one of their own.
Value beginFight(Player& player, std::string_view kind, const Value& promise, const Value& token = {});
// The promise; refuses where there is none of this kind and token.
Value endFight(Player& player, std::string_view kind, const Value& token);

// The first fights, into which guides lead, are played without the server: it books the next one of the
// table `storyfight` when it hears that it is over. Reports may come twice.
void winStoryFight(Player& player);

// What a party of this level does to a strong enemy, and the most that a fight since `began` can have done: many times that.
double damageInASecond(double level);
double mostDamage(const Player& player, double began);

// Up to four of the role's own heroes, each once; refuses others.
void checkLineUp(Player& player, const Value& uids);

} // namespace server
