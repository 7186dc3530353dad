// The ten places in the dungeons, such as a mine and a prison. Each has fifteen stages, with their enemies and texts.
#pragma once

#include <vector>

namespace tables {

struct Stage {
    const char *name, *description;
    // The enemies of each wave, from front to back. Spaces separate the waves. Each digit is an enemy: 0 to 3 are
    // indexes in Place::enemies, 4 to 8 are leaders, 9 is the boss. If a wave begins with "!", its enemies appear only
    // when the party is very close. If the text is empty, the stage has three waves of the enemies in Place::enemies.
    const char* waveEnemies = "";
    int battleMap = 0;   // battle map of this stage; 0: the map of the place
    int addedLevels = 0; // number of levels that are added to the stage's enemies
};

struct Place {
    const char* name;
    int level, heroStageLevel, eliteStageLevel; // the player's level at which the normal, hero and elite stages open
    // How many levels the enemies are above `level`: in common stages, in hard stages, and in the stage of the boss.
    // Every fifth stage is hard, and so is the last one before the boss. The values were measured in test battles:
    // teams that are four levels behind lose the hard stages.
    int levelsAhead, hardLevelsAhead, bossLevelsAhead;
    int battleMap;  // row of the table `map`
    int enemies[4]; // role ids of two common enemies, one that casts spells, and a tough one
    // One digit for each stage: the leader of the stage's enemies, with the same digits as in Stage::waveEnemies. It is
    // the enemy that the stage's text is about. Stages that have a leader in their `waveEnemies` ignore this digit.
    const char* leaders;
    int boss;
    std::vector<Stage> stages; // always fifteen stages
};

const std::vector<Place>& places();

} // namespace tables
