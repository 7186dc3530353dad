// Simulated players, who make the world lively for somebody who plays alone. The table `people` lists them. Their roles
// are like those of real players. From the first day on, there are simulated players of every level. Their levels rise
// slowly, and some hardly rise at all. So every real player always finds simulated players of similar strength.
//
// realm.find(id) returns their roles, too, and features can store data in them. all() returns the ids without creating
// the roles. Simulated players do nothing by themselves: a feature in which they fight, write or bid checks isOnline(),
// and then chooses what they do.
#pragma once

#include "base/value.h"

#include <unordered_map>
#include <vector>

namespace server {

using base::Value;
class Player;
class Realm;

class Population {
public:
    explicit Population(Realm& realm) : realm_(realm) {}

    static bool isSimulated(std::int64_t userId); // whether the id is in the range of the simulated players
    const std::vector<std::int64_t>& all();
    Value profileOf(std::int64_t userId); // the player's row in `people`: name, temper, hours online
    bool hasName(std::string_view name);
    std::int64_t levelOf(std::int64_t userId);
    double strengthOf(std::int64_t userId); // the total strength of the main role and the line-up; updated once a day
    bool isOnline(std::int64_t userId);
    bool isOnline(std::int64_t userId, double time);
    // Returns when the player was last online. This is the current time if the player is online now.
    double lastSeen(std::int64_t userId);
    // A `day` is a number from Clock::dayOf().
    double hoursOnline(std::int64_t userId, int day); // the number of hours that the player is online on this day
    // Returns the time at which `share` (0 to 1) of the player's hours online on this day have passed. For example, 0.5
    // is the middle of these hours.
    double timeAfterShare(std::int64_t userId, int day, double share);

private:
    friend class Realm;
    Value ensureAccount(std::int64_t userId); // created by the first call; a missing value for an unknown id
    void raiseToTodaysLevel(Player& player);  // raises the role to the level that the player has today
    // The highest levels take very long. So players near the highest level get small improvements instead, such as
    // better glyphs and more stars. This returns the number of these improvements.
    std::int64_t extraStepsOf(std::int64_t userId);
    double firstLevelOf(std::int64_t userId); // the level on the first day, with a fraction
    double ageInDays(); // the number of days since the simulated players were created

    Realm& realm_;
    std::vector<std::int64_t> all_;
    struct Strength {
        int day = 0;
        double force = 0;
    };
    std::unordered_map<std::int64_t, Strength> strengths_;
};

} // namespace server
