// Plays the simulated player's battles with the client's battle code, but without pictures.
#pragma once

#include "common/gfun.h"
#include "month/growth.h"
#include "scene/battle/firsttrycounts.h"

#include <fstream>
#include <set>

// Receives the requests that the client sends during a battle, and passes them to the game server. Also replaces the
// client's tutorials, so that none starts.
class Battles : PlotEngine, SimulatedServer {
public:
    // With the options behind= and keeps=1, the first battle in each stage is written to the file `triesPath`. The
    // program `fight` can then play these battles again.
    Battles(SimulatedPlayer& player, const HeroGrowth& growth, const std::string& triesPath);

    void startDay(int number); // the first day has the number 1
    // Whether all battles of this day are won without being played (option won=).
    bool winsWithoutFighting() const { return winsWithoutFighting_; }

    // Fights in a stage and returns whether the battle was won. Does not fight and returns false if the session is
    // over, if the server refuses, or if the stage was lost twice and the team has hardly become stronger since.
    // `purpose` has additional fields for the request, such as the task for which the player fights.
    bool fight(std::int64_t stage, SimulatedPlayer::Fields purpose = {});

    // Plays a battle that is not part of the story, such as one in the dragon temple, and returns whether it was won.
    // The battle itself reports its result to the server. `place` is its name in the output, and `mode` one of
    // `battleMode`.
    bool fightInMode(const char* place, const char* mode, const Value& setUp);
    // Plays a battle of the arena and returns whether the player has won.
    bool fightInArena(const Value& heroes, const Value& opponent);
    Value setUpFor(const Value& stage); // returns a set-up for fightInMode() with the strongest heroes
    const Value& endReply() const { return endReply_; } // the server's reply to the end of the last battle

    FirstTryCounts tries;

private:
    bool isSim() override { return true; }
    bool isExcludMsg(int) override { return false; }
    std::vector<Value> getSimData(const Value& request) override;

    struct Outcome {
        bool won;
        double seconds, health; // `health`: the part of the team's health that is left, from 0 to 1
    };
    double playWhile(const std::function<bool()>& isRunning);
    Outcome playBattle(const char* mode, const Value& setUp);
    Outcome playStage(std::int64_t stage, const char* mode, const Value& setUp);
    void tryWithOldGrowth(std::int64_t stage, const char* mode, const Value& setUp);

    SimulatedPlayer& player_;
    const HeroGrowth& growth_;
    std::ofstream triesFile_;
    bool winsWithoutFighting_ = false;
    bool usesOldGrowth_ = false; // true during a battle that only the option behind= needs
    Value chestItems_; // items that a task has put on the battle's map
    Value endReply_;
    std::set<std::int64_t> foughtStages_;
    // For each stage: the team's power in the last battle there, and the number of defeats in a row.
    std::map<std::int64_t, std::pair<double, int>> defeats_;
};
