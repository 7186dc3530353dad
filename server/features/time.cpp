#include "server/commands.h"

#include "rules/commands.h"

// Sends the server's time to clients. Each day, also resets the numbers of victories in each stage, of elite runs, and
// of bought dungeon runs. Other features reset their own counters with resetDaily() and onNewDay().

namespace server {

const Feature days([] {
    onCommand(CLI_SERVERTIME_UPDATE,
        [](Player& player, const Value&, const Value& reply) { reply.set("time", player.clock.now()); });

    resetDaily("DataBuff.ShuaBen.VipBuyCount", 0);
    resetDaily("DataBuff.ShuaBen.JingYingCount", 3);
    onNewDay([](Player& player) {
        for (const Value& mission : player.role()["MissionData"].items()) {
            mission.set("count", 0);
            mission.set("VipBuyBossCount", 0);
        }
    });
    onDailyLogin([](Player& player) { player.buff().add("loginDays", 1); });
    onRoleSelected([](Player& player) { player.regenerate(); });
    // Before version 11, the first use of a role on a day counted as a login. So today's login may have been counted
    // already.
    addRoleMigration(11, [](Player& player) { player.buff().set("loginDay", player.buff()["day"].integer(-1)); });
});

} // namespace server
