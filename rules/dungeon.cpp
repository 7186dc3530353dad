/*
 * Keeps track of how far a player has come in the dungeons, and opens what comes next. A chapter,
 * map or mission counts as open once the player's data has a record for it. The order of maps and
 * missions comes from lookup tables built from the game's tables, and the functions for the
 * current and the next place combine both. After a battle, setPveDungeonBattleReturn() updates the
 * mission's record, marks a finished map as cleared and opens what follows. Most lookups by id go
 * through the dungeon type, which throws DungeonError for an id without a row.
 */
#include "rules/dungeon.h"

#include "rules/systems.h"

#include "base/format.h"
#include "base/log.h"

#include <map>

using base::format;

namespace dungeon {

namespace {

// Columns beyond these limits are ignored, so raise them before a table gets more columns.
constexpr int maxMaps = 16, maxMissions = 15; // maximum number of maps in a chapter, and of missions in a map
constexpr int maxStars = 3;                   // maximum number of stars for a mission
constexpr int onceOnlyType = 1;               // type of missions that can be won only once
enum Type : int { NORMAL = 1, HERO, DIFFCULT }; // types of dungeons
enum Class : int { Warrior = 400, Thief = 500 };

// Null means that currentProgress() supplies the data. Otherwise it points into a living
// TemporaryProgress, which owns the data.
const PlayerProgress* temporaryProgress = nullptr;

// Returns the player's data. Don't keep the result, because the records may be replaced at any time.
PlayerProgress playerProgress() { return temporaryProgress ? *temporaryProgress : currentProgress(); }
// The tables come from the same source as the player's records, so a TemporaryProgress replaces
// both.
Value cfg(std::string_view table) { return playerProgress().table(table); }
Value cfg(std::string_view table, const Value& id) { return cfg(table)[id]; }

// `next` is the following map in the same chapter or the following mission in the same map, and 0
// for the last one. In the entry of a map, `map` repeats `id`.
struct Entry {
    Id id, chapter, map, next;
};
struct Index {
    std::map<Id, Entry> maps, missions;
};

// Returns the ids in numbered columns of a row, such as mapId1, mapId2 and so on. Stops at the first column that is
// missing, and skips empty cells.
std::vector<Id> idsInColumns(const Value& row, const char* prefix, int maxColumns)
{
    std::vector<Id> ids;
    for (int at = 1; at <= maxColumns && row.has(format("%s%d", prefix, at)); ++at)
        if (const Id id = row[format("%s%d", prefix, at)].id(); id != 0)
            ids.push_back(id);
    return ids;
}
std::vector<Id> mapsOf(const Value& chapter) { return idsInColumns(chapter, "mapId", maxMaps); }
std::vector<Id> missionsOf(Id map) { return idsInColumns(cfg("chapterMap", map), "MissionId", maxMissions); }

// Returns the lookup tables for the maps and missions in a type of dungeon. They are built again when the game's tables
// have been reloaded.
Index& index(int type)
{
    // The table from which the lookup tables were built. Only a different `chapter` object causes
    // a rebuild. Changes inside the same object go unnoticed.
    static Value chapters;
    static std::map<int, Index> all;
    if (const Value current = cfg("chapter"); !current.isSameObject(chapters)) {
        chapters = current;
        all.clear();
        for (const Value& chapter : current.items()) {
            Index& newIndex = all[static_cast<int>(chapter["type"].integer())];
            const Id chapterId = chapter["id"].id();
            const std::vector<Id> maps = mapsOf(chapter);
            for (std::size_t at = 0; at < maps.size(); ++at) {
                // For the maps 11, 12 and 13, the entry of 12 has 13 as `next`, and that of 13 has
                // 0. The links never lead into another chapter.
                newIndex.maps[maps[at]] = {maps[at], chapterId, maps[at], at + 1 < maps.size() ? maps[at + 1] : 0};
                const std::vector<Id> missions = missionsOf(maps[at]);
                for (std::size_t stage = 0; stage < missions.size(); ++stage)
                    newIndex.missions[missions[stage]] = {
                        missions[stage], chapterId, maps[at], stage + 1 < missions.size() ? missions[stage + 1] : 0};
            }
        }
    }
    // A type without chapters gets an empty index, so that lookups in it simply find nothing.
    return all[type];
}

// Returns null if the mission has a row but belongs to no map in the index. The pointer leads into
// the lookup tables and becomes invalid when index() rebuilds them, so don't store it.
const Entry* missionEntry(Id mission)
{
    const Index& dungeonIndex = index(getTypeByMissionId(mission));
    const auto found = dungeonIndex.missions.find(mission);
    return found == dungeonIndex.missions.end() ? nullptr : &found->second;
}
const Entry* mapEntry(Id map)
{
    const Index& dungeonIndex = index(getTypeByMapId(map));
    const auto found = dungeonIndex.maps.find(map);
    return found == dungeonIndex.maps.end() ? nullptr : &found->second;
}

// Id 0 stands for "none" in this code, so it gives an empty value without a lookup.
Value missionRecord(Id mission) { return mission == 0 ? Value() : playerProgress().missions[mission]; }
Value mapRecord(Id map) { return map == 0 ? Value() : playerProgress().maps[map]; }
std::int64_t missionType(Id mission) { return cfg("mission", mission)["type"].integer(); }

} // namespace

// Puts `progress` in place of the current data until the destructor restores the previous pointer.
// Such objects can be nested, but must be destroyed in reverse order. The global pointer refers to
// a member, so the object must not move.
TemporaryProgress::TemporaryProgress(PlayerProgress progress)
    : progress_(std::move(progress)), previous_(std::exchange(temporaryProgress, &progress_))
{
}
TemporaryProgress::~TemporaryProgress() { temporaryProgress = previous_; }

// The type follows from the size of the id, but only after the table has confirmed that the
// mission exists. Id 500000 itself belongs to no type and throws.
int getTypeByMissionId(Id mission)
{
    if (cfg("mission", mission).isRecord()) {
        if (mission < 500000)
            return Type::NORMAL;
        if (mission > 500000 && mission < 5000000)
            return Type::HERO;
        if (mission >= 5000000)
            return Type::DIFFCULT;
    }
    throw DungeonError(format("%d mission id is error ", mission));
}

// Maps have their own limits: for example, 1999 is normal, 2001 is heroic and 500000 is difficult.
// Id 2000 throws.
int getTypeByMapId(Id map)
{
    if (cfg("chapterMap", map).isRecord()) {
        if (map < 2000)
            return Type::NORMAL;
        if (map > 2000 && map < 500000)
            return Type::HERO;
        if (map >= 500000)
            return Type::DIFFCULT;
    }
    throw DungeonError(format("%d map id is error ", map));
}

std::string getDungeionTypeNameByMapId(Id map)
{
    const int type = getTypeByMapId(map);
    return type == Type::NORMAL ? "普通" : type == Type::HERO ? "英雄" : type == Type::DIFFCULT ? "精英" : "其他";
}

Id getMapIdByMissionId(Id mission)
{
    const Entry* entry = missionEntry(mission);
    return entry ? entry->map : 0;
}

Value getMapDataByMissionId(Id mission)
{
    const Id map = getMapIdByMissionId(mission);
    const Entry* entry = map != 0 ? mapEntry(map) : nullptr;
    if (!entry)
        return {};
    // For the last map of a chapter, `next` is an empty value here, not 0 as in the entry.
    return Value::record({{"id", entry->id}, {"mapId", entry->id}, {"chapterId", entry->chapter},
        {"isEnd", entry->next == 0}, {"next", entry->next == 0 ? Value() : Value(entry->next)}});
}

int getNumberIdByMissionId(Id mission)
{
    // Counts columns, including empty ones. If the cells are 7, 0 and 9, mission 9 has number 3,
    // although it is the second item of missionsOf().
    const Value row = cfg("chapterMap", getMapIdByMissionId(mission));
    for (int at = 1; at <= maxMissions && row.has(format("MissionId%d", at)); ++at)
        if (row[format("MissionId%d", at)].id() == mission)
            return at;
    return 0;
}

bool isMapEnd(Id mission)
{
    const Entry* entry = missionEntry(mission);
    return entry && entry->next == 0;
}
bool isOnlyOneTime(Id mission) { return missionType(mission) == onceOnlyType; }

// --- how far the player has come ---

Id getCurrChapterIdByType(int type)
{
    // Sorts the chapters by `index`, because the walk below needs the places 1, 2, 3 and so on. It
    // stops at the first gap or unopened chapter: with places 1, 2 and 4 open, the result is the
    // chapter at place 2.
    std::map<std::int64_t, Id> inOrder;
    for (const Value& chapter : cfg("chapter").items())
        if (chapter["type"].integer() == type)
            inOrder.emplace(chapter["index"].integer(), chapter["id"].id());
    Id current = 0;
    for (int place = 1; inOrder.contains(place) && !playerProgress().chapters[inOrder[place]].missing(); ++place)
        current = inOrder[place];
    return current;
}

Id getCurrMapIdByType(int type)
{
    const Id chapter = getCurrChapterIdByType(type);
    Id current = 0;
    if (chapter != 0)
        for (const Id map : mapsOf(cfg("chapter", chapter))) {
            // A map after a closed one doesn't count, even if it has a record.
            if (mapRecord(map).missing())
                break;
            current = map;
        }
    return current;
}

Id getCurrMissionIdByType(int type)
{
    const Id map = getCurrMapIdByType(type);
    const std::vector<Id> missions = map == 0 ? std::vector<Id>() : missionsOf(map);
    // Falls back to the first mission if none is open yet. Unlike the search for maps, the loop
    // doesn't stop at a gap, so the last open mission of the map wins.
    Id current = missions.empty() ? 0 : missions[0];
    for (const Id mission : missions)
        if (!missionRecord(mission).missing())
            current = mission;
    return current;
}

MapOpenState getMapState(Id map)
{
    // An open map stays open, even if its conditions in the table change later.
    if (const Value known = mapRecord(map); known.isRecord() && known["id"].id() == map)
        return {true, true, true, true};
    const Value row = cfg("chapterMap", map);
    if (!row.isRecord())
        return {};
    const auto cleared = [](Id otherMap) { return mapRecord(otherMap)["tongGuan"].integer() == 1; };
    const Id first = row["preMapId"].id(), second = row["preMapId2"].id();
    MapOpenState state;
    // An id of 0 means that there is no condition. The map in `preMapId` also passes if it has no
    // record, while the one in `preMapId2` must be cleared.
    state.isCompletPreMap = first == 0 || mapRecord(first).missing() || cleared(first);
    state.isCompletLastMap = second == 0 || cleared(second);
    state.isEnoughLevel = row["unLockLevel"].integer() <= playerProgress().level;
    state.isOpen = state.isCompletPreMap && state.isCompletLastMap && state.isEnoughLevel;
    return state;
}

Id getNextMapIdByMapId(Id map)
{
    const Entry* entry = mapEntry(map);
    return entry ? entry->next : 0;
}

Id getNextMissionIdByMissionId(Id mission)
{
    const Entry* entry = missionEntry(mission);
    // Within a map the entry already knows the answer. Only after the last mission does the search
    // go on to the first mission of the next map, and it ends with 0 at the end of the chapter.
    if (!entry || entry->next != 0)
        return entry ? entry->next : 0;
    const Id nextMap = getNextMapIdByMapId(entry->map);
    return nextMap == 0 ? 0 : cfg("chapterMap", nextMap)["MissionId1"].id();
}

Id getCanFightMissionIdByMissionId(Id mission)
{
    Id next = getNextMissionIdByMissionId(mission);
    // Passes over missions that can't be fought again. If the next one is a once-only mission that
    // is already won, the result is the one after it.
    while (next != 0 && isOnlyOneTime(next) && isMissionComplete(next))
        next = getNextMissionIdByMissionId(next);
    return next;
}

// --- opening chapters, maps and missions ---

namespace {

void addIfMissing(const Value& list, Id id, const Value& record)
{
    // Opening something twice must not reset the stars and counts that its record already has.
    if (list[id].missing())
        list.set(std::to_string(id), record);
}

bool isSystemUnlocked(int system) // takes one of OPEN_SYSTEM_LEVEL_TYPE
{
    const Value row = cfg("systemFunction", system);
    return row.isRecord() && playerProgress().level >= row["clickLevel"].integer();
}

} // namespace

void openChapter(Id chapter) { addIfMissing(playerProgress().chapters, chapter, Value::record({{"id", chapter}})); }
void openMap(Id map)
{
    addIfMissing(playerProgress().maps, map, Value::record({{"id", map}, {"tongGuan", 0}, {"isGetRewards", 0}}));
}
void openMission(Id mission)
{
    addIfMissing(playerProgress().missions, mission,
        Value::record({{"id", mission}, {"count", 0}, {"getStarNum", 0}, {"baoXiang", 0}, {"boss", 0},
            {"VipBuyBossCount", 0}}));
}

void openDungeonByMissionId(Id mission)
{
    const Entry* entry = missionEntry(mission);
    // Check the state before openMap(), because a map with a record always counts as open.
    if (!entry || !getMapState(entry->map).isOpen)
        return;
    openChapter(entry->chapter);
    openMap(entry->map);
    openMission(mission);
}

void openMapFirstMission(Id map)
{
    if (const Id first = cfg("chapterMap", map)["MissionId1"].id(); first != 0 && getMapState(map).isOpen)
        openDungeonByMissionId(first);
}

void openFirstDungeon(int type)
{
    // Only the first matching chapter is used, because the return ends the loop.
    for (const Value& chapter : cfg("chapter").items())
        if (chapter["type"].integer() == type && chapter["index"].integer() == 1)
            return openMapFirstMission(chapter["mapId1"].id());
}

void tryOpenFirstDungeon()
{
    if (isSystemUnlocked(OPEN_SYSTEM_LEVEL_TYPE::HERO_DUNGION))
        openFirstDungeon(Type::HERO);
    if (isSystemUnlocked(OPEN_SYSTEM_LEVEL_TYPE::DIFFCULT_DUNGION))
        openFirstDungeon(Type::DIFFCULT);
}

void tryOpenNeedDungeon()
{
    // Moves each type forward by at most one map. Its conditions may depend on the level as well
    // as on cleared maps, so a map that stays closed now can open in a later call.
    for (const int type : {Type::HERO, Type::DIFFCULT, Type::NORMAL})
        if (const Id map = getCurrMapIdByType(type); map != 0)
            if (const Id next = getNextMapIdByMapId(map); next != 0)
                openMapFirstMission(next);
}

void tryOpenDungeons()
{
    // This comes first, because tryOpenNeedDungeon() skips a type that has no open map yet.
    tryOpenFirstDungeon();
    tryOpenNeedDungeon();
}

// --- after a battle ---

Id progressIdOf(Id mission)
{
    // Some missions share the record of another mission, depending on the role type: for Warrior,
    // 9101 becomes 10101 and 9102 becomes 10102, and for Thief, 9202 becomes 10102.
    const auto role = playerProgress().roleType;
    if (role == Warrior && (mission == 9101 || mission == 9102))
        return mission + 1000;
    return role == Thief && mission == 9202 ? 10102 : mission;
}

void setMissionStar(Id mission, int stars)
{
    // Overwrites the stars even with a lower number, so the caller has to keep the best result.
    if (const Value record = missionRecord(mission); record.isRecord())
        record.set("getStarNum", stars);
}

void setPveDungeonBattleReturn(Id missionId, int stars)
{
    const Id mission = progressIdOf(missionId);
    const Value record = missionRecord(mission);
    if (!record.isRecord())
        return base::logError("cannot record the result of mission %d, because it is not open", mission);
    // A defeat has 0 stars. It uses up no run and opens nothing.
    if (stars > 0) {
        const Value runs = playerProgress().runsLeft;
        record.add("count", 1);
        runs.add("ShuaXinCount", -1);
        // A victory in a difficult dungeon lowers both counters.
        if (getTypeByMissionId(mission) == Type::DIFFCULT)
            runs.add("JingYingCount", -1);
        // After the last mission of a map, the next one is in a map that may still be closed,
        // because this map isn't marked as cleared yet. tryOpenNeedDungeon() tries again below.
        if (const Id next = getNextMissionIdByMissionId(mission); next != 0)
            openDungeonByMissionId(next);
    }
    // Read this before the new stars are stored, because 0 identifies the first victory. Going
    // from 2 stars to 3 only changes the stars, and a worse result changes nothing from here on.
    const auto previousStars = record["getStarNum"].integer();
    if (previousStars > stars)
        return;
    if (previousStars == 0 && stars > 0 && isMapEnd(mission)) {
        const Id map = getMapIdByMissionId(mission);
        // Makes sure that there is a record in which `tongGuan` can be set.
        openMap(map);
        mapRecord(map).set("tongGuan", 1);
    }
    if (previousStars == 0 && stars > 0) {
        // Must follow the change of `tongGuan`, on which the conditions of the next map can
        // depend.
        tryOpenNeedDungeon();
        // During the callback, the mission still has 0 stars.
        if (const auto callback = playerProgress().onFirstVictory)
            callback();
    }
    // Looks up the record again instead of using `record`, so it still finds the right one if the
    // callback has replaced the player's data.
    setMissionStar(mission, stars);
}

// --- stars and chests ---

bool isMissionComplete(Id mission) { return missionRecord(mission)["getStarNum"].integer() > 0; }

// The states are not in numerical order: 0 before the first victory, then 2, and 1 once `baoXiang`
// is 1.
int getMissionChestState(Id mission)
{
    if (!isMissionComplete(mission))
        return 0;
    return missionRecord(mission)["baoXiang"].integer() == 1 ? 1 : 2;
}

// Leaves out once-only missions, as getMissionMapStarMax() does, so that the two numbers can be
// compared.
int getMissionMapStarNum(Id map)
{
    int stars = 0;
    for (const Id mission : missionsOf(map))
        if (!isOnlyOneTime(mission))
            stars += static_cast<int>(missionRecord(mission)["getStarNum"].integer());
    return stars;
}

int getMissionMapStarMax(Id map)
{
    int stars = 0;
    // A map with five missions, one of them once-only, has a maximum of 4 * 3 = 12 stars.
    for (const Id mission : missionsOf(map))
        stars += isOnlyOneTime(mission) ? 0 : maxStars;
    return stars;
}

// Counts once-only missions too, unlike the sums of stars, so it reaches getDungeonLength() when
// every mission is won.
int getDungeonProgress(Id map)
{
    int cleared = 0;
    for (const Id mission : missionsOf(map))
        cleared += isMissionComplete(mission) ? 1 : 0;
    return cleared;
}

int getDungeonLength(Id map) { return static_cast<int>(missionsOf(map).size()); }

} // namespace dungeon
