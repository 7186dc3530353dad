// The player's progress in the three dungeons. A dungeon is a sequence of chapters, maps and stages, and each victory
// opens the next stage. The server has the authoritative data. The client makes the same changes immediately, so that
// its screens needn't wait for the server.
#pragma once

#include "base/value.h"

#include <functional>
#include <stdexcept>
#include <string>

struct DungeonError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

namespace dungeon {

using base::Value;
using Id = std::int64_t; // 0 for none

struct PlayerProgress {
    std::function<Value(std::string_view)> table; // returns the table with this name
    Value chapters, maps, missions;               // the player's progress by id; contains only what is already open
    Value runsLeft; // ShuaXinCount: runs left today in all dungeons; JingYingCount: those left in the elite dungeon
    std::int64_t level = 1, roleType = 0;
    std::function<void()> onFirstVictory = {};    // called after the first victory in a stage
};
// The functions below get the player's data from this function, unless an object of the class TemporaryProgress exists.
inline std::function<PlayerProgress()> currentProgress = [] {
    return PlayerProgress{.table = [](std::string_view) { return Value(); }};
};
// While an object of this class exists, the functions below use the data that was passed to it.
class TemporaryProgress {
public:
    explicit TemporaryProgress(PlayerProgress progress);
    ~TemporaryProgress();
    TemporaryProgress(const TemporaryProgress&) = delete;
    TemporaryProgress& operator=(const TemporaryProgress&) = delete;

private:
    PlayerProgress progress_;
    const PlayerProgress* previous_;
};

int getTypeByMissionId(Id mission); // a DUNGEON_TYPE; throws if the stage is in no dungeon
int getTypeByMapId(Id map);
std::string getDungeionTypeNameByMapId(Id map);
Id getMapIdByMissionId(Id mission);
Value getMapDataByMissionId(Id mission); // {id, chapterId, isEnd, next}
int getNumberIdByMissionId(Id mission);  // the stage's position in its map, counted from 1
bool isMapEnd(Id mission);
bool isOnlyOneTime(Id mission);

Id getCurrChapterIdByType(int type);
Id getCurrMapIdByType(int type);
Id getCurrMissionIdByType(int type);

struct MapOpenState {
    bool isOpen = false, isCompletPreMap = false, isCompletLastMap = false, isEnoughLevel = false;
};
MapOpenState getMapState(Id map);

Id getNextMapIdByMapId(Id map);
Id getNextMissionIdByMissionId(Id mission);
// Returns the next stage that the player can fight, or 0 if there is none. Skips stages that can be won only once
// and have already been won.
Id getCanFightMissionIdByMissionId(Id mission);

void openChapter(Id chapter);
void openMap(Id map);
void openMission(Id mission);
void openDungeonByMissionId(Id mission);
void openMapFirstMission(Id map);
void openFirstDungeon(int type);
void tryOpenFirstDungeon(); // opens the hero and elite dungeons, if the player's level is high enough
void tryOpenNeedDungeon();  // opens the next map of each dungeon, if its conditions are met
void tryOpenDungeons();     // calls both functions above; must be called after each victory and each new level
// Returns the id under which the progress in a stage is saved. It differs from the stage's own id for some of the
// first stages, because these have a variant for each class.
Id progressIdOf(Id mission);
// Records the result of a fight. `stars` is 0 if the player has lost. After a victory, also opens the next stage.
void setPveDungeonBattleReturn(Id mission, int stars);
void setMissionStar(Id mission, int stars);

bool isMissionComplete(Id mission);
int getMissionChestState(Id mission); // 0: not won yet, 1: chest already taken, 2: chest can be taken
int getMissionMapStarNum(Id map); // number of stars that the player has won in the map
int getMissionMapStarMax(Id map); // number of stars that can be won in the map
int getDungeonProgress(Id map); // number of stages of the map that have been won
int getDungeonLength(Id map);   // number of all stages of the map

} // namespace dungeon
