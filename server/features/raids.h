// A guild's raids: bosses whose life all members share, and who return after a week.
#pragma once

#include "server/features/guild.h"

namespace server {

// One boss, as he is now.
struct RaidBoss {
    RaidBoss(const Guild& guild, const Value& mission, double time); // a row of `guildmission`
    Guild guild;
    Value row, record; // record: {Hp, Time}, as clients get it
    double full = 0;
    double left() const { return record["Hp"].number(); }

    // Takes that much off his life; true for the last blow, which may have cleared the map. Of a fight that was still going on
    // when he fell, it only counts for the ranking.
    bool hurt(std::int64_t by, double damage, double time);
};

// The stage that can be fought: alive, with all before it dead. Missing while none is.
Value openMission(const Guild& guild, const Value& map, double time);
void endRaidDay(const Guild& guild); // what the best have earned
void raidsAlone(const Guild& guild, std::int64_t who, double time, base::Random& dice); // a made-up member

} // namespace server
