// Prints the report of a day, and what the player has in the bag at the end of the simulation.
#pragma once

#include "month/player.h"

#include <set>

class Report {
public:
    explicit Report(SimulatedPlayer& player) : player_(player) {}
    static void printHeading();
    void printDay(int number); // the first day has the number 1
    void printBag() const; // items of which the player has many

private:
    void printDetails(int number);
    std::string newUnlocks();
    std::string goalsReached();

    SimulatedPlayer& player_;
    // Everything that newUnlocks() has reported already: the player's level, the ids of maps, heroes and gods, and the
    // stars of each hero. The main role has the id 0.
    struct {
        std::int64_t level = 0;
        std::set<std::int64_t> maps, heroes, gods;
        std::map<std::int64_t, int> stars;
    } reportedUnlocks_;
    std::set<std::int64_t> reportedGoals_;
};
