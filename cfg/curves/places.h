// The places in the dungeons. Each has fifteen stages, with their enemies and texts.
#pragma once

#include <vector>

namespace tables {

struct Stage {
    const char *name, *description;
    // The enemies of each wave, in the order in which they stand. Spaces separate the waves. Each digit is an enemy: 0
    // to 3 are indexes in Place::enemies, 4 to 8 are leaders, 9 is the boss. If a wave begins with "!", its enemies
    // jump out when the party comes close. If the text is empty, the stage has three waves with the common enemies of
    // the place.
    const char* waveEnemies = "";
    int battleMap = 0; // battle map of this stage; 0: the map of the place
    int addedLevels = 0; // number of levels that are added to the stage's enemies
};

struct Place {
    const char* name;
    int level, heroStageLevel, eliteStageLevel; // the levels of the main role at which the normal, hero and elite stages open
    // How many levels the enemies are above `level`. `levelsAhead`: in common stages. `hardLevelsAhead`: in every fifth
    // stage, and in the last stage before the boss. `bossLevelsAhead`: for the boss. The values were measured in test
    // battles: a team that is four levels behind loses the stages with `hardLevelsAhead`.
    int levelsAhead, hardLevelsAhead, bossLevelsAhead;
    int battleMap;     // the battle map
    int enemies[4]; // two common enemies, one that casts spells, and a tough one
    const char* leaders; // one digit for each stage: the enemy that leads the others, because the stage's text is about it
    int boss;
    std::vector<Stage> stages; // always fifteen stages
};

const std::vector<Place>& places();

} // namespace tables
