// Battles out of nothing, for programs and tests that try them: no account, no server.
#pragma once

#include "common/gfun.h"

#include "base/clock.h"

// A program that does nothing but fight: without pictures and sounds, and nobody hears how a fight has ended. What it
// writes goes with it.
class FightsOnly : PlotEngine, SimulatedServer {
public:
    FightsOnly();
    ~FightsOnly() override;
    clock::Held clock{1'766'400'000};

private:
    bool isSim() override { return true; }
    bool isExcludMsg(int) override { return false; }
    std::string folder_;
};

struct TrialBattle {
    std::string mode; // its name in common/screens.h; empty for one that there isn't
    Value setUp;

    struct Party {
        std::int64_t mainRole = 400, level = 5;
        std::string heroes = "31001,31002"; // of the same level
        bool grown = false;                 // as who keeps up with his level: quality stages, skills, talents and glyphs
    };
    static Value fighter(std::int64_t id, std::int64_t level, bool grown = true, const Value& uid = "0"); // his record
    // `place` is a stage, a level of the dreamland, a guild's raid, 1 or 2 for a world boss, or 0 for the
    // arena, where the other party waits. The first party becomes the player's role.
    static TrialBattle at(std::int64_t place, const Party& party, const Party& against);
    static TrialBattle replay(std::int64_t seed, const Party& party, const Party& against); // of a guild war
};

// By hand (1), with the main role's skills (2) or with everybody's ultimates, too (3).
class BattleBase;
void fightByItself(BattleBase& battle, int stage);
