#include "server/commands.h"

#include "rules/commands.h"

// The clock, and what belongs to days.

namespace server {

const Feature days([] {
    answer(CLI_SERVERTIME_UPDATE, [](Player& player, const Value&, const Value& reply) { reply.set("time", player.clock.now()); });

    eachDay("DataBuff.ShuaBen.VipBuyCount", 0);
    eachDay("DataBuff.ShuaBen.JingYingCount", 3);
    onNewDay([](Player& player) {
        player.buff().add("loginDays", 1);
        player.buff().needRecord("QiDay").add("reaward", 0);
        for (const Value& mission : player.role()["MissionData"].items()) {
            mission.set("count", 0);
            mission.set("VipBuyBossCount", 0);
        }
    });
    onSelect([](Player& player) { player.growBack(); });
});

} // namespace server
