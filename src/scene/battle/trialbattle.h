// Creates battles without an account or a server, for tests and programs that try out fights.
#pragma once

#include "common/gfun.h"

#include "base/clock.h"

// A set-up for programs that only compute fights. While an object of this class exists, nothing is drawn, no sound is
// played, and no results are sent. Files are written to a temporary folder, which the destructor deletes.
class HeadlessSetup : PlotEngine, SimulatedServer {
public:
    HeadlessSetup();
    ~HeadlessSetup() override;
    clock::ManualClock clock{1'766'400'000};

private:
    bool isSim() override { return true; }
    bool isExcludMsg(int) override { return false; }
    std::string folder_;
};

struct TrialBattle {
    std::string mode; // the battle's name in common/screens.h; empty if at() found no battle
    Value setUp;

    struct Party {
        std::int64_t mainRole = 400, level = 5;
        std::string heroes = "31001,31002"; // `rolelist` ids; the heroes have the same level as the main role
        bool grown = false; // with the quality stages, skills, talents and glyphs that are normal for the level
    };
    // Returns a fighter's record.
    static Value fighter(std::int64_t id, std::int64_t level, bool grown = true, const Value& uid = "0");
    // Prepares a battle of `party`, which becomes the player's team. `place` selects the battle:
    // - the id of a stage, a dreamland level or a guild raid
    // - 1 or 2: one of the two world bosses, with the level `against.level`
    // - 0: an arena fight against `against`
    static TrialBattle at(std::int64_t place, const Party& party, const Party& against);
    // Replays a fight of a guild war.
    static TrialBattle replay(std::int64_t seed, const Party& party, const Party& against);
};

class BattleBase;
// Sets how automatically the player's team fights. Mode 1: the player casts the skills. Mode 2: the main role casts its
// skills automatically. Mode 3: the heroes cast their ultimates automatically, too.
void setAutoFight(BattleBase& battle, int mode);
