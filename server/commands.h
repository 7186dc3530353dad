// Each feature of the game brings its commands in a file of its own below features/, and names
// its function in features.h.
//
//   answer(CLI_VIP_MEI_RI, [](Player& player, const Value& request, const Value& reply) {
//       if (...) return REFUSED;
//       player.give(48, 1000);
//       reply.set("Gold", player.has(48));
//       return DONE;
//   });
#pragma once

#include "server/player.h"

#include "base/format.h"
#include "base/log.h"

namespace server {

enum Result : int { DONE = 0, REFUSED = 1, UNKNOWN_COMMAND = 9999 };

using Answer = std::function<int(Player&, const Value& request, const Value& reply)>;
void answer(Command command, Answer answer);
const Answer* answerTo(int command);

// What begins anew at the server's midnight, for those who are there and those who come later.
void onNewDay(std::function<void(Player&)> function);
// What a role must have before it is sent to its client: counters that have filled up, fields of
// features that are younger than the role.
void onSelect(std::function<void(Player&)> function);

void beginDay(Player& player); // when its last day is not today
void prepare(Player& player);

} // namespace server
