// The schedule of the simulated player: how often they play each day, and what they do first.
#pragma once

#include "month/activities.h"
#include "month/report.h"

class Simulation {
public:
    // All files are written to `folder`, which ends with "/".
    Simulation(const std::string& folder, const MonthOptions& options);

    void play(int days); // prints a report after each day
    void printBalance() const;

private:
    void playSession();

    SimulatedPlayer player_;
    HeroGrowth growth_{player_};
    Battles battles_;
    std::vector<std::function<void()>> sideModes_ = sideModes(player_, battles_, growth_);
    Report report_{player_};
};
