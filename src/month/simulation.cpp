#include "month/simulation.h"

Simulation::Simulation(const std::string& folder, const MonthOptions& options)
    : player_(folder, options), battles_(player_, growth_, folder + "tries")
{
}

void Simulation::play(int days)
{
    // The player signs in this number of hours after 8 o'clock. One of the times must be between 14 and 19 o'clock,
    // when members can sign up for a guild war.
    const std::vector<double> hours = player_.options.minutes > 0 ? std::vector<double>{10.5}
                                                                  : std::vector<double>{0, 6.1, 12};
    const server::Clock& clock = player_.realm.clock;
    Report::printHeading();
    for (int number = 1; number <= days; ++number) {
        player_.startDay();
        battles_.startDay(number);
        const double morning = server::Clock::midnight(clock.day()) + 8 * 3600;
        for (const double hour : hours) {
            player_.waitUntil(morning + hour * 3600);
            playSession();
        }
        fightWorldBoss(player_, battles_);
        report_.printDay(number);
        player_.ledger.endDay();
        player_.waitUntil(server::Clock::midnight(clock.day() + 1));
    }
}

void Simulation::playSession()
{
    // Seconds that the player needs for gifts and shops, and for all sweeps of a day (stages that are won without a
    // battle).
    constexpr double giftAndShopSeconds = 300, sweepSeconds = 300, never = 1e18;
    const double minutes = player_.options.minutes;
    const double end = minutes > 0 ? player_.playerTime() + minutes * 60 - giftAndShopSeconds : never;
    player_.sessionEnd = end;
    player_.signIn();
    growth_.startSession();
    // With little time, the player first improves the heroes and does the day's quests. Then comes one side mode, a
    // different one each day.
    if (minutes > 0) {
        growth_.grow();
        doQuests(player_, battles_);
        player_.sessionEnd = std::min(end, player_.playerTime() + minutes * 15);
        sideModes_[static_cast<std::size_t>(player_.realm.clock.day()) % sideModes_.size()]();
        player_.sessionEnd = end - sweepSeconds; // keeps enough time to use up the dungeon runs at the end
    }
    for (bool didSomething = true; didSomething;) {
        didSomething = doTasks(player_, battles_);
        didSomething = growth_.grow() || didSomething;
        didSomething = didSomething || fightNewStage(player_, battles_);
        claimRewards(player_);
        // If none of this was possible, repeats earlier stages, does quests or fights in trials.
        didSomething = didSomething || repeatStages(player_, battles_, growth_) || doQuests(player_, battles_)
            || tryTrials(player_, battles_);
    }
    player_.sessionEnd = end;
    while (repeatStages(player_, battles_, growth_))
        continue;
    tryTrials(player_, battles_); // starts a harvest, which continues while the player is offline
    sendExpeditions(player_);
    for (const auto& playSideMode : sideModes_)
        playSideMode();
    forge(player_, growth_);
    improveOldGods(player_, growth_);
    goShopping(player_, growth_);
    takeGifts(player_);
}

void Simulation::printBalance() const
{
    player_.ledger.printBalance();
    if (player_.options.more)
        report_.printBag();
    battles_.tries.print();
}
