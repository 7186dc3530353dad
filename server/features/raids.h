// Raids of a guild: all members fight against the same bosses. A boss returns a week after its death.
#pragma once

#include "server/features/guild.h"

namespace server {

// The current state of a boss.
struct RaidBoss {
    RaidBoss(const Guild& guild, const Value& mission, double time); // `mission` is the id of a row in `guildmission`
    Guild guild;
    Value row, record; // `record` is {Hp, Time (when a dead boss returns)}, as clients receive it
    double maxHealth = 0;
    double healthLeft() const { return record["Hp"].number(); }

    // Applies the damage of the member `userId` to the boss. Returns true if this has killed the boss. If it was the
    // last boss of its map, the map is then cleared. If the boss was already dead, the damage only counts for the
    // ranking. The ranking counts all damage, also if the boss had less health left.
    bool applyDamage(std::int64_t userId, double damage, double time);
};

// A mission is the fight against one boss. Returns the mission of a map that the guild can fight now: the first one
// whose boss is alive. Returns a missing value if all bosses are dead.
Value openMission(const Guild& guild, const Value& map, double time);
void endRaidDay(const Guild& guild); // gives rewards for the highest damage of the day
// Makes a simulated member fight against one of the bosses that are alive, if there are any.
void simulateRaid(const Guild& guild, std::int64_t userId, double time, base::Random& random);

} // namespace server
