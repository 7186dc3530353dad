#include "server/commands.h"

// Old gods: which of those who are awake fights along.

namespace server {

namespace {

void activate(Player& player, const Value& request, const Value& reply)
{
    const auto god = request["id"].id();
    if (!player.role()["GuShen"][god].isRecord())
        refuse();
    player.role().set("activedGuShen", god);
    reply.set("nID", god);
}

const Feature oldGods([] { answer(CLI_GUSHEN_ACTIVE, activate); });

} // namespace

} // namespace server
