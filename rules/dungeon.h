// How far somebody has come in the three dungeons, each a chain of chapters, maps and stages, and
// what a won battle opens. The server owns all this; the client does the same at once, so that
// screens need not wait. Both use this file: the client for its player, the server for whoever asks.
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

struct Traveller {
    std::function<Value(std::string_view)> table; // by its name
    Value chapters, maps, missions;               // their records, by id
    Value runs;                                   // what is left: ShuaXinCount, JingYingCount
    std::int64_t level = 1, roleType = 0;
    std::function<void()> cleared = {};           // a stage, for the first time
};
// Whom the functions below are about when nobody says otherwise.
inline std::function<Traveller()> player = [] { return Traveller{.table = [](std::string_view) { return Value(); }}; };
// Until it goes, they are about this one.
class About {
public:
    explicit About(Traveller who);
    ~About();
    About(const About&) = delete;
    About& operator=(const About&) = delete;

private:
    Traveller who_;
    const Traveller* before_;
};

int getTypeByMissionId(Id mission); // DUNGEON_TYPE; throws for what is in no dungeon
int getTypeByMapId(Id map);
std::string getDungeionTypeNameByMapId(Id map);
Id getMapIdByMissionId(Id mission);
Value getMapDataByMissionId(Id mission); // {id, chapterId, isEnd, next}
int getNumberIdByMissionId(Id mission);  // which of its map's stages it is, from 1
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
Id getCanFightMissionIdByMissionId(Id mission); // the next that is worth a fight

void openChapter(Id chapter);
void openMap(Id map);
void openMission(Id mission);
void openDungeonByMissionId(Id mission);
void openMapFirstMission(Id map);
void openFirstDungeon(int type);
void tryOpenFirstDungeon();
void tryOpenNeedDungeon();
void tryOpenDungeons(); // both: whenever somebody has come further or reached a new level
Id storedAs(Id mission); // the first stages have a variant for each class
void setPveDungeonBattleReturn(Id mission, int stars);
void setMissionStar(Id mission, int stars);

bool isMissionComplete(Id mission);
int getMissionChestState(Id mission); // 0 not cleared, 1 taken, 2 waits
int getMissionMapStarNum(Id map);
int getMissionMapStarMax(Id map);
int getDungeonProgress(Id map); // stages won
int getDungeonLength(Id map);   // of how many

} // namespace dungeon
