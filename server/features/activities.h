// Activities are events with goals and rewards. Players see all of them on one screen (`Activity_scene`). Most run for
// some days. The table `activities` has their times, usually counted from the player's first day. The goals of an
// activity (rules/activities.h) are in a table that is named after the activity's key.
#pragma once

#include "server/player.h"

namespace server {

struct ActivityTime {
    double start = 0, end = 0;
    bool isOpen(double now) const { return start <= now && now < end; }
};
// Returns when an activity is open. For a recurring activity, this is the latest period that has begun.
ActivityTime activityTime(const Player& player, std::string_view key);
double playersFirstMidnight(const Player& player); // midnight at the beginning of the player's first day
int playersDayNumber(const Player& player); // the player's current day, counted from 1

// Collects rewards that a player has earned but not taken, and sends them in letters. Equal items are combined.
class UnclaimedRewards {
public:
    void add(const Value& items); // [[id, count], ...]
    // Sends the letters. `kind` selects their text, and `activity` is the activity's name, which appears in this text.
    void send(Player& player, const char* kind, const Value& activity) const;

private:
    Value amounts_ = Value::record(); // by the item's id
};

// Adds hashes of all activities to `reply`. Clients compare them to notice that an activity has changed.
void addActivityHashes(Player& player, const Value& reply);
void addHolidayPoints(Player& player, double points); // does nothing if there is no holiday event

} // namespace server
