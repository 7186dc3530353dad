// The fair: activities that run for some days, counted from the player's first one. When each of them runs stands in
// `activitytime`; what they ask for and pay are goals (rules/activities.h), in tables named after their keys.
#pragma once

#include "server/player.h"

namespace server {

struct ActivityTime {
    double start = 0, end = 0;
    bool open(double now) const { return start <= now && now < end; }
};
ActivityTime activityTime(const Player& player, std::string_view key); // of one that comes again: the last that has begun
double openingMidnight(const Player& player);
int openingDay(const Player& player); // today, counted from 1

// What somebody has earned and not taken comes by letter, equal things together.
class Unclaimed {
public:
    void add(const Value& things); // [[id, count], ...]
    void send(Player& player, const char* kind, const Value& activity) const; // `kind` as the letters have it

private:
    Value amounts_ = Value::record(); // by item
};

void tellActivities(Player& player, const Value& reply); // the hashes by which a client knows what has changed
void addHolidayPoints(Player& player, double points); // while the holiday lasts

} // namespace server
