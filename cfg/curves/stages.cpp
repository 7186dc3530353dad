// All battles against monsters: the normal, hero and elite dungeons, and other battles, such as trials and quests.
#include "cfg/curves/places.h"

#include "base/format.h"
#include "cfg/curves/calculatedtables.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <set>
#include <sstream>

namespace tables {

namespace {

using base::Value;

enum Type { Common = 1, Leader, Boss };

struct Battle {
    int id = 0;
    Type type = Common;
    std::string name, description;
    int place = 0, battleMap = 0, level = 1, waves = 3, enemiesPerWave = 3;
    int boss = 0, leaderKind = 0; // the leader of the last wave (0: none), and its `kind` for enemyProfile()
    int leaderLevelsBelow = 0;    // number of levels that the leader is below the other enemies
    int addedLevels = 0;          // number of levels that are added to all enemies; the rewards stay the same
    std::vector<int> drops = {};  // item ids
    std::string waveEnemies = {}; // the enemies of each wave, in the format of Stage::waveEnemies
};

// The tables that this file calculates.
struct StageTables {
    Value missions = Value::record(), maps = Value::record(), waves = Value::record();
    Value drops = Value::record(), bundles = Value::record();
    Value paths = Value::record(), rewards = Value::record();
};

constexpr int relicItem = 72;  // item id of relics, which players need for enchanting
constexpr int glyphLevel = 20; // the level at which players get glyphs; from this level on, enemies are stronger
// Item id of the shards that mages need for their breakthrough. The next two ids are for warriors and assassins.
constexpr int breakingShards = 1210371;

const Place& placeAt(int index) { return places()[static_cast<std::size_t>(std::clamp(index, 0, 9))]; }
int waveCount(const Stage& stage)
{
    return *stage.waveEnemies ? 1 + static_cast<int>(std::ranges::count(std::string_view(stage.waveEnemies), ' ')) : 3;
}
// Returns the role id of an enemy. `digit` is explained at Stage::waveEnemies.
int enemyOf(const Place& place, char digit) { return place.boss - 9 + (digit - '0'); }
bool hasLeader(const Stage& stage)
{
    return std::string_view(stage.waveEnemies).find_first_of("45678") != std::string_view::npos;
}
// Returns the role id of the leader of a stage's enemies. This is the leader in the stage's `waveEnemies`. If they
// contain none, it is the enemy that Place::leaders names for the stage.
int leaderOf(const Place& place, int stageNumber)
{
    const Stage& stage = place.stages[static_cast<std::size_t>(stageNumber - 1)];
    return enemyOf(place,
        hasLeader(stage) ? stage.waveEnemies[std::string_view(stage.waveEnemies).find_first_of("45678")]
                         : place.leaders[stageNumber - 1]);
}

// Returns the `kind` of a leader for enemyProfile(). Leaders with a special skill have more health, so that they live
// long enough to use the skill. In the mine, they have even more health, because they mostly fight alone.
int leaderKindOf(const Place& place, int leader)
{
    return leader <= place.enemies[3] ? 3 : &place == &places().front() ? 5 : 4;
}

// Returns how much wisdom essence a victory gives. Players need this essence to raise skills. Every five levels,
// players should have won enough of it to raise 20 skills by one level: five skills of the main role, and five of each
// of three heroes.
double essenceOf(int level)
{
    static const Value skills = readTableFile("skillLevel");
    // Number of victories that players need to reach the next level. It was measured with the program build/month,
    // which plays the game like a player.
    static const Curve victories({{1, 3}, {10, 7}, {15, 13}, {20, 25}, {30, 50}, {45, 95}, {60, 125}});
    const Value prices = skills[std::to_string(std::min(13, level / 5 + 2))];
    return std::round((5 * prices["leaderskillcost"].number() + 15 * prices["skillcost"].number()) / 5 / victories.at(level));
}

// --- one battle ---

// Returns the part of Battle::waveEnemies for a wave, or "" if there is none. Waves are counted from 1.
std::string enemyDigits(const Battle& battle, int wave)
{
    std::istringstream parts(battle.waveEnemies);
    std::string digits;
    while (wave-- > 0)
        parts >> digits;
    return digits;
}

std::vector<int> enemiesIn(const Battle& battle, int wave)
{
    const Place& place = placeAt(battle.place);
    const bool withLeader = battle.boss && wave == battle.waves;
    std::vector<int> enemies;
    for (const char digit : enemyDigits(battle, wave))
        if (digit != '!')
            enemies.push_back(enemyOf(place, digit));
    if (enemies.empty())
        for (int slot = 1; slot <= (withLeader ? std::min(battle.enemiesPerWave, 3) : battle.enemiesPerWave); ++slot)
            enemies.push_back(place.enemies[(battle.id + 2 * wave + 3 * slot) % 4]);
    if (withLeader && std::ranges::find(enemies, battle.boss) == enemies.end())
        enemies.front() = battle.boss;
    return enemies;
}

void addWave(StageTables& tables, const Battle& battle, int wave)
{
    const Place& place = placeAt(battle.place);
    const std::vector<int> enemies = enemiesIn(battle, wave);
    const auto leader = wave == battle.waves ? std::ranges::find(enemies, battle.boss) : enemies.end();
    const bool withLeader = leader != enemies.end(), ambush = enemyDigits(battle, wave).starts_with('!');
    const auto row = Value::record();
    for (int slot = 1; slot <= std::ssize(enemies); ++slot) {
        const int enemy = enemies[static_cast<std::size_t>(slot - 1)];
        const bool isLeader = withLeader && slot - 1 == leader - enemies.begin();
        row.set(base::format("enemy%d", slot), enemy);
        const int level = battle.level + battle.addedLevels - (isLeader ? battle.leaderLevelsBelow : 0);
        const int kind = isLeader ? battle.leaderKind : enemy == place.enemies[2] ? 2 : 1;
        row.set(base::format("enemy%d_content", slot), enemyProfile(level, kind));
        if (!battle.drops.empty())
            row.set(base::format("enemyDrop%d", slot), 10 * battle.id + isLeader);
    }
    row.set("standid", withLeader ? 2016 : wave == 1 ? 1004 : 1000 + wave - 1);
    if (withLeader) {
        row.set("bossPlace", static_cast<int>(leader - enemies.begin()) + 1);
        row.set("bosshpnum", battle.leaderKind > 4 ? 5 : 2);
        row.set("bosshpnummax", 9);
        row.set("enrageTime", 90);
        row.set("enrageBuff", 7001);
    }
    row.set("timeLimit", withLeader ? 240 : 120);
    // The wave appears as soon as the player's team is nearer to it than this. With 1700, it appears when the battle
    // begins.
    row.set("refreshdis", wave == 1 ? 1700 : ambush ? 450 : 1150);
    row.set("monsterrefreshdis", 250);
    row.set("activedis", wave == 1 ? 900 : 600); // the enemies of the first wave attack from a greater distance
    row.set("monsteractivedis", 50);
    addRow(tables.waves, 10 * battle.id + wave, row);
}

// Returns how many pieces of an item a single drop gives. Some items drop in larger numbers, for example the shards for
// the breakthrough of main roles, and the shards of the first three heroes.
int dropAmount(int item)
{
    constexpr std::pair<int, int> amounts[] = {{48, 500}, {53, 8}, {70, 180}, {relicItem, 15}, {1210401, 3},
        {1210411, 3}, {1210421, 3}, {173, 80}, {174, 2}, {175, 2}, {176, 8},
        {breakingShards, 30}, {breakingShards + 1, 30}, {breakingShards + 2, 30}};
    const auto found = std::ranges::find(amounts, item, &std::pair<int, int>::first);
    return found == std::end(amounts) ? 1 : found->second;
}

// Adds the drop lists of a battle: one for common enemies, and one for their leader. For common enemies, each item has
// its own chance: 16 %, or 11 % for items with an id from 120000 on. The table has these numbers plus 1. Leaders always
// drop one of the items.
void addDrops(StageTables& tables, const Battle& battle)
{
    for (const int isLeader : {0, 1}) {
        if (isLeader && !battle.boss)
            continue;
        const auto row = Value::record({{"name", battle.name}, {"type", isLeader ? 2 : 1}});
        int slot = 0;
        for (const int item : battle.drops) {
            ++slot;
            row.set(base::format("bag%d", slot), item);
            row.set(base::format("value%d", slot), isLeader ? 100 : item < 120000 ? 17 : 12);
        }
        addRow(tables.drops, 10 * battle.id + isLeader, row);
    }
    for (const int item : battle.drops)
        addRow(tables.bundles, item,
            Value::record({{"obj1", item}, {"num1", dropAmount(item)}, {"qipai1", item > 15000000 ? 5000 : 450},
                {"jiajia1", item > 15000000 ? 500 : 45}, {"yikou1", item > 15000000 ? 100000 : 2700},
                {"jiazhi1", item > 15000000 ? 100 : 9}}));
}

Value addBattle(StageTables& tables, const Battle& battle)
{
    constexpr const char* tunes[] = {"lm_fuben1.ogg", "lm_fuben2.ogg", "bl_fuben2.ogg"};
    const Place& place = placeAt(battle.place);
    const auto row = Value::record({{"type", battle.type}, {"name", battle.name}, {"describe", battle.description},
        {"mapId", battle.battleMap ? battle.battleMap : place.battleMap}, {"maploop", battle.waves},
        {"bgmusic", battle.type == Boss ? "boss1.ogg" : tunes[battle.id % 3]}});
    std::set<int> kinds;
    int enemyCount = 0;
    for (int wave = 1; wave <= battle.waves; ++wave) {
        row.set(base::format("wave%d", wave), 10 * battle.id + wave);
        addWave(tables, battle, wave);
        for (const int enemy : enemiesIn(battle, wave)) {
            kinds.insert(enemy);
            ++enemyCount;
        }
    }
    // Before a battle, players see the leader separately from the other enemies. So it is removed from this list. But
    // if all enemies are of the same kind as the leader, this kind must stay in the list.
    if (kinds.size() > 1 || enemyCount == 1)
        kinds.erase(battle.boss);
    for (int at = 1; const int enemy : kinds) {
        row.set(base::format("enemyTeam%d", at), enemy);
        row.set(base::format("rarity%d", at++), 1);
    }
    if (battle.boss) {
        row.set("boss", battle.boss);
        row.set("rarityboss", battle.type);
    }
    row.set("essence", essenceOf(battle.level));
    row.set("chestId", (battle.type == Boss ? 210 : 20) + std::clamp(battle.place, 0, 9));
    int shownEnemy = battle.boss;
    if (!shownEnemy)
        shownEnemy = battle.waveEnemies.empty() ? place.enemies[battle.id % 4]
                                                : enemiesIn(battle, battle.waves).front();
    row.set("uiEnemyId", shownEnemy);
    for (std::size_t at = 0; at < battle.drops.size(); ++at)
        row.set(base::format("dropPropsId%d", at + 1), battle.drops[at]);
    if (!battle.drops.empty())
        addDrops(tables, battle);
    addRow(tables.missions, battle.id, row);
    return tables.missions[std::to_string(battle.id)];
}

// --- the dungeons ---

// Returns the experience for a victory. It is a share of the experience that players need for the next level. Stages
// that can be repeated give less, because players can win about fifty of them a day.
double experienceOf(int level, bool isRepeatable)
{
    static const Value levels = roleLevel();
    static const Curve singleShares({{1, 0.28}, {5, 0.26}, {9, 0.12}, {10, 0.065}, {14, 0.045}, {18, 0.06}, {30, 0.06},
        {45, 0.05}, {60, 0.04}});
    static const Curve repeatedShares({{1, 0.05}, {9, 0.04}, {14, 0.024}, {18, 0.0225}, {20, 0.0195}, {25, 0.0117},
        {30, 0.007}, {36, 0.0053}, {45, 0.0038}, {50, 0.0033}, {60, 0.0021}});
    const auto totalFor = [](int atLevel) { return levels[std::to_string(atLevel)]["exp"].number(); };
    return rounded((isRepeatable ? repeatedShares : singleShares).at(level) * (totalFor(level + 1) - totalFor(level)));
}

// Returns the level of a stage. The levels rise evenly from the first stage of a place to the first stage of the next
// place.
int levelOf(int place, int stage)
{
    const int nextPlaceLevel = place < 9 ? placeAt(place + 1).level : 57;
    return placeAt(place).level + (nextPlaceLevel - placeAt(place).level) * (stage - 1) / 15;
}

// Adds a row to the table `path`, which says where players can get items. `type` is 1 for normal stages, 2 for hero
// stages and 15 for elite stages.
void addSource(StageTables& tables, int mission, int type, const std::string& description)
{
    addRow(tables.paths, mission,
        Value::record({{"get_type", type}, {"get_id", mission},
            {"get_icon", base::format("icon_guankatubiao%d.png", type)}, {"get_desc", description}}));
}

// Adds a set of rewards. Returns its list of items, so that the caller can add more.
Value addReward(StageTables& tables, int id, const std::string& name, std::initializer_list<Value> props)
{
    const Value list = Value::list(props);
    addRow(tables.rewards, id, Value::record({{"name", name}, {"props", list}}));
    return list;
}

Value itemAndCount(int item, double count) { return Value::list({item, count}); }

// Returns the item id of one of the four essences (power, agility, intelligence, spirit). `turn` can be any number: 0
// is power, 1 is agility, and 4 is power again.
int essenceItem(int turn) { return 54 + turn % 4; }

// Returns the item id of the gear in a chest. `placeIndex` must be at least 3, because the chests of the first three
// places have no gear. The kind of gear changes from chest to chest.
int chestGear(int placeIndex, int chest)
{
    enum { Necklace = 1, Ring, Trinket = 5, Cloak };
    constexpr int kindsOfPlace[][2] = {{Necklace, Necklace}, {Ring, Trinket}, {Cloak, Ring}, {Necklace, Trinket},
        {Ring, Cloak}, {Trinket, Necklace}, {Cloak, Trinket}};
    return firstGear(kindsOfPlace[placeIndex - 3][chest % 2], placeIndex < 6 ? 2 : placeIndex < 8 ? 3 : 4);
}

// Returns the slots for which a stage drops equipment. Usually, this is one of the eight slots. In the first four
// places, stages 5, 10 and 15 together drop the equipment for all slots. Otherwise, players could not collect enough of
// it: only these stages can be repeated, and hero stages drop other equipment.
std::vector<int> droppedSlots(int placeIndex, int stage)
{
    static const std::map<int, std::vector<int>> slotsOfStage{{5, {4, 0, 2}}, {10, {1, 3}}, {15, {6, 5, 7}}};
    return placeIndex < 4 && stage % 5 == 0 ? slotsOfStage.at(stage) : std::vector{(stage - 1) % 8};
}

void addStages(StageTables& tables, int placeIndex)
{
    const Place& place = placeAt(placeIndex);
    const int map = 37 + placeIndex;
    const auto row = Value::record({{"name", place.name}, {"desc", place.name}, {"unLockLevel", place.level},
        {"preMapId", placeIndex ? map - 1 : 0}, {"qianzhi", placeIndex ? map - 1 : 0}, {"awardProps", 9000000 + map},
        {"mapRes", base::format("dungeonmap_%d.csb", placeIndex + 1)},
        {"iconImage", base::format("dungeonmap_%d.png", placeIndex + 1)}});
    for (int stage = 1; stage <= 15; ++stage) {
        const auto& details = place.stages[static_cast<std::size_t>(stage - 1)];
        const Type type = stage == 15 ? Boss : stage % 5 == 0 ? Leader : Common;
        Battle battle{.id = 10100 + 100 * placeIndex + stage, .type = type, .name = details.name,
            .description = details.description, .place = placeIndex, .battleMap = details.battleMap,
            .level = levelOf(placeIndex, stage), .waves = waveCount(details),
            .enemiesPerWave = std::min(5, 2 + (placeIndex > 0) + (placeIndex > 2) + (placeIndex > 5)),
            .waveEnemies = details.waveEnemies};
        int enemyLevelsAhead = place.levelsAhead;
        if (type == Boss)
            enemyLevelsAhead = place.bossLevelsAhead;
        else if (type == Leader || stage == 14)
            enemyLevelsAhead = place.hardLevelsAhead - (stage == 5);
        battle.addedLevels = details.addedLevels + (placeIndex ? place.level + enemyLevelsAhead - battle.level : 0);
        if (type != Common || hasLeader(details)) {
            battle.boss = type == Boss ? place.boss : leaderOf(place, stage);
            battle.leaderKind = type == Boss ? 5 : leaderKindOf(place, battle.boss);
            // The bosses of the third, fourth and fifth dungeon place are weaker, because players have few skills and
            // no glyphs yet when they get there.
            battle.leaderLevelsBelow = type != Boss ? 0 : placeIndex == 2 ? 4 : placeIndex == 3 ? 3 : placeIndex == 4 ? 2 : 0;
        }
        battle.drops = {48, 121001 + placeIndex / 2, 59, 1311001 + std::min(2, placeIndex / 4)};
        for (const int slot : droppedSlots(placeIndex, stage))
            for (int heroGroup = 0; heroGroup < 4; ++heroGroup)
                battle.drops.push_back(starEquipment(heroGroup, placeIndex, slot, true));
        battle.drops.push_back(2 + placeIndex % 4); // mushrooms, salt, fish or pepper, for tasks in the town
        if (&place == &placeAt(3))
            battle.drops.push_back(60); // an item that players need for a task of the night watch
        const Value mission = addBattle(tables, battle);
        const double experience = experienceOf(battle.level, type != Common);
        mission.set("mainroleExp", experience);
        mission.set("heroExp", rounded(experience * 0.8));
        mission.set("battlegold", rounded(1500 + 90 * std::pow(place.level, 1.33)));
        if (type != Common)
            mission.set("performNumMax", 3);
        if (type == Boss) {
            const int firstLine = 100 * (placeIndex + 1);
            mission.set("dialogue1", Value::list({firstLine + 1, firstLine + 2}));
            mission.set("dialogue2", Value::list({firstLine + 11}));
            mission.set("dialogue3", Value::list({firstLine + 21}));
        }
        if (stage % 3 == 0) {
            mission.set("mapchest", 9100000 + battle.id);
            // The first chest contains an item that players must open in the bag, so that they learn how to use the
            // bag.
            const bool first = battle.id == 10103;
            const Value usualItem = placeIndex >= 5 && stage < 10
                ? itemAndCount(breakingShards + stage / 3 - 1, 60)
                : itemAndCount(48, rounded(1200 + 800.0 * place.level));
            const Value chest = addReward(tables, 9100000 + battle.id, details.name,
                {itemAndCount(49, stage == 15 ? 50 : 10), itemAndCount(101, 5 + 3 * placeIndex),
                    first ? itemAndCount(1349001, 1) : usualItem});
            if (placeIndex >= 2) // players are at level 15 by now, and need essences for the next quality stages
                chest.push(itemAndCount(essenceItem(stage / 3 + placeIndex), 2 * placeIndex));
            if (placeIndex >= 3) // before this dungeon place, heroes can't wear the gear yet
                chest.push(itemAndCount(chestGear(placeIndex, stage / 3), 3));
        }
        row.set(base::format("MissionId%d", stage), battle.id);
        addSource(tables, battle.id, 1, base::format("%s 第%d关", place.name, stage));
    }
    addRow(tables.maps, map, row);
    addReward(tables, 9000000 + map, place.name,
        {itemAndCount(49, 100), itemAndCount(1332001, 2), itemAndCount(101, 20 + 10 * placeIndex),
            itemAndCount(48, rounded(5000 + 3000.0 * place.level))});
}

// Adds the hero stages of a place. They show the same place at night. Their enemies are stronger, and drop better
// equipment, evolve stones, and shards of heroes.
void addHeroStages(StageTables& tables, int placeIndex)
{
    constexpr int shards[] = {1210401, 1210411, 1210421, 1210431, 1210441, 1210451, 1210461, 1210471, 1210481, 1210491,
        1210501, 1210511, 1210521, 1210531, 1210541, 1210551, 1210561, 1210571, 1210601, 1210611, 1210621};
    static const std::vector<int> weapons[] = {
        weaponFragments(1), weaponFragments(2), weaponFragments(3), weaponFragments(4), weaponFragments(5)};
    const Place& place = placeAt(placeIndex);
    const int map = 2101 + placeIndex, level = place.heroStageLevel;
    // For each dungeon place: number of levels that the boss of the last stage is below the other enemies. If it had
    // the same level, players would need days until they are strong enough to defeat it.
    constexpr int bossLevelsBelow[] = {7, 5, 5, 8, 7, 10, 10, 8, 9, 7};
    // For each dungeon place: number of levels that the enemies are above `level`, the player's level at which the hero
    // stages open. Later stages add more levels.
    constexpr int placeLevelsAhead[] = {0, 0, -2, 1, 2, 2, 2, 2, 2, 2};
    // For each dungeon place: number of levels that are added to the enemies, but not to the rewards, so that only the
    // battles become harder. The values were found in test battles. The third dungeon place is easier, because players
    // have only just got glyphs when it opens. From the seventh place on, enemies are much stronger, because the
    // players' heroes have more stars.
    constexpr int placeAddedLevels[] = {0, 0, -4, 0, -1, 0, 3, 9, 12, 15};
    const bool dropsEvolveStones = placeIndex >= 5; // when the sixth place opens, players can raise the stars of heroes
    const auto row = Value::record({{"name", place.name}, {"desc", place.name}, {"unLockLevel", level},
        {"preMapId", placeIndex ? map - 1 : 0}, {"qianzhi", placeIndex ? map - 1 : 0}, {"preMapId2", 37 + placeIndex},
        {"awardProps", 9000000 + map}, {"mapRes", base::format("dungeonmap_%d.csb", placeIndex + 1)},
        {"iconImage", base::format("dungeonmap_%d.png", placeIndex + 1)}});
    for (int stage = 1; stage <= 12; ++stage) {
        const bool isLastStage = stage == 12;
        const auto& details = place.stages[static_cast<std::size_t>(isLastStage ? 14 : stage - 1)];
        const Type type = stage % 4 == 0 ? Boss : Leader;
        const int enemyLevelsAhead = placeLevelsAhead[placeIndex] + (placeIndex > 1 && type != Boss ? 2 : 0) + stage / 3;
        const int enemyLevel = level + enemyLevelsAhead;
        Battle battle{.id = 510100 + 100 * placeIndex + stage, .type = type, .name = details.name,
            .description = details.description, .place = placeIndex, .battleMap = details.battleMap,
            .level = level < glyphLevel ? std::min(glyphLevel, enemyLevel) : enemyLevel,
            .waves = waveCount(details), .enemiesPerWave = std::min(5, 3 + placeIndex / 3),
            .boss = isLastStage ? place.boss : leaderOf(place, stage),
            .leaderKind = isLastStage ? 6 : type == Boss ? 5 : 3,
            .leaderLevelsBelow = isLastStage ? bossLevelsBelow[placeIndex] : 0,
            .addedLevels = placeAddedLevels[placeIndex], .waveEnemies = details.waveEnemies};
        if (placeIndex == 0 && stage == 8)
            battle.addedLevels = -2; // fewer levels, because this stage has many more enemies than the others
        const auto& fragments = weapons[placeIndex / 2];
        // Every fourth stage has a boss, and there are four essences. Without `stage / 4`, all bosses would drop the
        // same essence.
        battle.drops = {48, 121001 + std::min(4, (placeIndex + 2) / 2), 59, essenceItem(stage + stage / 4)};
        if (dropsEvolveStones)
            battle.drops.push_back(53);
        const std::size_t firstIndex = static_cast<std::size_t>(placeIndex % 2 * 12 + stage - 1)
            % std::min<std::size_t>(24, fragments.size());
        // Two neighbouring places together drop the fragments of all weapons of one quality.
        for (std::size_t index = firstIndex; index < fragments.size(); index += 24)
            battle.drops.push_back(fragments[index]);
        for (int heroGroup = 0; heroGroup < 4; ++heroGroup)
            battle.drops.push_back(starEquipment(heroGroup, placeIndex + 4, (stage - 1) % 8, true));
        if (type == Boss) {
            // Each boss drops the shards of one hero. For the first two bosses of a place, and for the third boss of
            // the last place, this is a new hero. Each other boss drops the same shards as an earlier boss.
            const bool isNewHero = stage < 12 || placeIndex == 9;
            battle.drops.push_back(shards[isNewHero ? 2 * placeIndex + stage / 4 - 1 : placeIndex]);
        }
        const Value mission = addBattle(tables, battle);
        mission.set("performNumMax", 3);
        mission.set("mainroleExp", experienceOf(battle.level, true));
        mission.set("heroExp", experienceOf(battle.level, true));
        mission.set("battlegold", rounded(70 * std::pow(level, 1.4)));
        if (stage % 3 == 0) {
            mission.set("mapchest", 9100000 + battle.id);
            const Value chest = addReward(tables, 9100000 + battle.id, details.name,
                {itemAndCount(49, 15),
                    dropsEvolveStones ? itemAndCount(53, 350) : itemAndCount(101, 10 + 5 * placeIndex),
                    itemAndCount(48, rounded(1200.0 * level))});
            if (placeIndex >= 2) // players can already enchant gear when they reach the third place
                chest.push(itemAndCount(relicItem, 20 + 5 * placeIndex));
        }
        row.set(base::format("MissionId%d", stage), battle.id);
        addSource(tables, battle.id, 2, base::format("%s 第%d关", place.name, stage));
    }
    addRow(tables.maps, map, row);
    addReward(tables, 9000000 + map, place.name,
        {itemAndCount(49, 150), dropsEvolveStones ? itemAndCount(53, 700) : itemAndCount(101, 40 + 10 * placeIndex),
            itemAndCount(1332001, 3)});
}

void addEliteStage(StageTables& tables, int placeIndex)
{
    const Place& place = placeAt(placeIndex);
    const int map = 500001 + placeIndex, level = place.eliteStageLevel, enemyLevel = level + 3 + placeIndex / 3;
    // Number of levels that are added to the enemies in the elite stage of each dungeon place, but not to the rewards.
    // The values were found in test battles.
    constexpr int placeAddedLevels[] = {-4, -1, -1, 1, 1, 3, -3, 4, 2, 5};
    // The items with which players wake three of the old gods. Only elite stages drop them. The last dungeon place,
    // where players stay longest, drops the item for the last of these gods.
    constexpr int awakeningItems[] = {174, 175, 176, 174, 175, 176, 174, 175, 174, 176};
    const Value mission = addBattle(tables,
        {.id = 10 * map, .type = Leader, .name = std::string(place.name) + "深处",
            .description = "只有一波敌人，但它们知道你们会来。每天只能赢一次，输了不算。", .place = placeIndex, .level = enemyLevel, .waves = 1,
            .enemiesPerWave = 3, .boss = place.boss, .leaderKind = 6, .leaderLevelsBelow = placeIndex < 6 ? 4 : 0,
            .addedLevels = placeAddedLevels[placeIndex],
            .drops = {48, 70, relicItem, 173, 53, 1416136 + std::min(3, placeIndex / 3), awakeningItems[placeIndex],
                breakingShards + placeIndex % 3}});
    mission.set("performNumMax", 1);
    mission.set("mainroleExp", 2 * experienceOf(enemyLevel, true));
    mission.set("heroExp", 2 * experienceOf(enemyLevel, true));
    mission.set("battlegold", rounded(600.0 * level));
    addRow(tables.maps, map,
        Value::record({{"MissionId1", 10 * map}, {"name", std::string(place.name) + "深处"},
            {"desc", std::string(place.name) + "深处"}, {"unLockLevel", level}, {"preMapId", placeIndex ? map - 1 : 0},
            {"qianzhi", placeIndex ? map - 1 : 0}, {"preMapId2", 37 + placeIndex}, {"awardProps", 9000000 + map},
            {"mapRes", base::format("dungeonmap_%d.csb", placeIndex + 1)},
            {"iconImage", base::format("dungeonmap_%d.png", placeIndex + 1)}}));
    addReward(tables, 9000000 + map, place.name,
        {itemAndCount(49, 50), itemAndCount(70, 50 + 20 * placeIndex), itemAndCount(173, 10 + 5 * placeIndex),
            itemAndCount(breakingShards + placeIndex % 3, 30)});
    addSource(tables, 10 * map, 15, std::string(place.name) + "深处");
}

// --- all other battles: temple, dreamlands, trials, quests, digging, world bosses ---

// Texts that players see in the dreamlands and in the trials. Each dreamland has one text for every ten levels, and
// each trial has one for each difficulty.
constexpr const char* dreams[][6] = {{"金子软得像枕头，守着它的人睡得很浅。", "梦里的钱袋有底，底下还有一层。", "满街都是金币铺的路，踩响了就有人收路钱。", "金子在这里会长，夜里能听见拔节的声音。", "有座金山在打呼噜，绕着它搬。", "最里面坐着一个人，用金币数羊，数到你们了。"},
    {"海里没有水，全是灰，浪头照样会打湿鞋。", "灰做的鱼从船底游过，影子比鱼先到。", "浪头里有脸，有一张像你昨天的样子。", "灯塔倒在海底，还在一圈一圈地照。", "有人在沙滩上写信，潮水替他寄走了。", "海到头了，边上有一道门槛，别绊着。"},
    {"它们没有心跳，只有滴答声，有一只走得快。", "齿轮咬着齿轮，谁也不肯先松口。", "这里的鸟上足了弦才飞，飞到一半要人帮忙。", "有台机器在造机器，造出来的都比它高一点。", "你走过的地板会记住脚步，再走回来还给你。", "最大的那只钟没有指针，它说现在几点就是几点。"}};
constexpr const char* trials[][5] = {{"矿灯只借一盏，走在前面的人拿着，走在后面的人也算亮。", "这次矿灯没油了。骷髅矿工说，习惯就好。", "绞盘替你们把退路收起来了，往前走就行。", "石皮傀儡站满了一条道，它们在排队领工钱，轮不到也不走。", "监工亲自来考。题目是：天黑以前把他打倒。"},
    {"水只到脚踝，声音听起来有十丈深。", "水到膝盖。刚才还在岸上的石头，现在在你后面。", "水到腰。浮着的那顶帽子，请不要去捡。", "水到胸口，藤从下面伸上来，先量了量你们的尺寸。", "水不涨了，因为藤后站起来了。"},
    {"第一页经文念完，蜡烛灭一支，没有人去点。", "第二页念完，画像都转过来看你们，姿势很端正。", "第三页念完，门关上了。请把经文念慢一点。", "第四页少了一个字，唱诗班用你们的名字补上了。", "最后一页是空白的，院长之魂说，由你们来写。"},
    {"中午的影子最短，先到的那些只有膝盖高。", "影子长到腰，它们开始学你们拿武器的样子。", "影子和人一样高了，打之前先看看谁有脚印。", "影子比人高，太阳也站到了它们那一边。", "太阳落下去，沙海龙把影子全部收了回来。"},
    {"入学考试，考官心情不错，只收左手的手套。", "期中考试，坐在你前面的那位没有头，不许抄。", "补考。上次补考的人还坐着，粉笔灰落了一肩。", "论文答辩，问题会自己举手，还会自己走下来。", "毕业考试由院长监考，交白卷的，留下来当标本。"}};

void addOtherBattles(StageTables& tables)
{
    const Value floors = readTableFile("dragonTemple");
    for (int floor = 1; floor <= 200; ++floor) {
        const int place = (floor - 1) / 5 % 10;
        const bool isBossFloor = floor % 5 == 0;
        const Value mission = addBattle(tables,
            {.id = 201000 + floor, .type = isBossFloor ? Boss : Common, .name = base::format("龙眠神殿第%d层", floor),
                .description = floors[floor]["Spec"].text(), .place = place, .battleMap = 18,
                .level = static_cast<int>(18 + 0.4 * floor), .waves = isBossFloor ? 1 : 2,
                .enemiesPerWave = 3 + floor / 80, .boss = isBossFloor ? placeAt(place).boss : 0, .leaderKind = 5});
        if (const Value modifier = floors[floor]["enemyBuffID"]; !modifier.missing())
            mission.set("enemygh", Value::list({modifier}));
    }
    // Level of the enemies for each level of a dreamland. It is higher than the dreamland's level, because players
    // reach a level of the dreamland only when their own level is about a quarter higher. From dreamland level 34 on,
    // their heroes also have stars.
    static const Curve enemyLevels({{1, 1}, {19, 20}, {20, 23}, {23, 29}, {28, 38}, {32, 46}, {35, 51}, {40, 57},
        {48, 64}, {60, 75}});
    constexpr int battleMaps[] = {20, 21, 24};
    constexpr const char* kinds[] = {"金币幻境", "粉尘幻境", "机械幻境"};
    constexpr int machineKind = 2, essenceFactor = 8; // the third dreamland gives eight times as much essence
    for (int kind = 0; kind < 3; ++kind)
        for (int level = 1; level <= 60; ++level) {
            const Value mission = addBattle(tables,
                {.id = 200000 + 100 * kind + level, .name = base::format("%s %d级", kinds[kind], level),
                    .description = dreams[kind][(level - 1) / 10], .place = level / 7, .battleMap = battleMaps[kind],
                    .level = dreamLevel(level), .waves = kind ? 3 : 1, .enemiesPerWave = kind ? 3 : 5,
                    .addedLevels = static_cast<int>(enemyLevels.at(level)) - dreamLevel(level)});
            if (kind == machineKind)
                mission.set("essence", essenceFactor * mission["essence"].number());
        }
    constexpr int requiredLevels[] = {20, 28, 36, 44, 52}, trialPlaces[] = {0, 2, 4, 6, 8};
    // Number of levels that are added to the enemies of each trial, by difficulty. In test battles with these values, a
    // team at the required level, with the right quality and gear but without stars, wins nine of ten fights. A team
    // that is four levels lower wins three of four.
    constexpr int trialAddedLevels[5][5] = {
        {-1, -3, -3, -1, -2}, {1, 2, 4, 4, 5}, {5, 5, 6, 6, 8}, {4, 5, 6, 6, 6}, {5, 5, 5, 5, 6}};
    for (int trial = 0; trial < 5; ++trial)
        for (int difficulty = 1; difficulty <= 5; ++difficulty) {
            const int level = requiredLevels[trial] + 2 * (difficulty - 1);
            const Value mission = addBattle(tables,
                {.id = 701000 + 1000 * trial + difficulty, .type = Boss,
                    .name = base::format("试炼·%s", placeAt(trialPlaces[trial]).name),
                    .description = trials[trial][difficulty - 1], .place = trialPlaces[trial], .level = level,
                    .waves = 3, .enemiesPerWave = 4, .boss = placeAt(trialPlaces[trial]).boss, .leaderKind = 5,
                    .addedLevels = trialAddedLevels[trial][difficulty - 1]});
            // Trials give more experience than all other battles that can be repeated.
            mission.set("mainroleExp", rounded(10 + 7 * level));
        }
    for (int quest = 1; quest <= 95; ++quest) {
        const int level = 1 + quest * 59 / 95, number = quest % 14 + 1;
        const Place& place = placeAt(level / 5);
        const auto& details = place.stages[static_cast<std::size_t>(number - 1)];
        // The quest uses the text of one of the place's stages. This text is about the leader of the enemies if the
        // stage has one: every fifth stage does, and so do stages with a leader in their `waveEnemies`.
        const bool withLeader = number % 5 == 0 || hasLeader(details);
        const int extraLevels = withLeader ? 0 : level > glyphLevel ? 3 : std::min(3, glyphLevel - level);
        addBattle(tables,
            {.id = 300000 + quest, .name = details.name, .description = details.description,
                .place = std::min(9, level / 5), .level = level + extraLevels, .waves = 2,
                .enemiesPerWave = std::min(5, 2 + level / 15), .boss = withLeader ? leaderOf(place, number) : 0,
                .leaderKind = withLeader ? leaderKindOf(place, leaderOf(place, number)) : 0});
    }
    // Players can dig in a place, such as the mine, as soon as they have won all stages of the place before it.
    // `bossLevels` has the level of the boss that they can find in each place. It is low enough for players who have
    // just reached the place.
    constexpr int bossLevels[] = {20, 20, 20, 20, 21, 21, 27, 38, 46, 52};
    const Value encounters = readTableFile("archaeologyEvent");
    // While digging in a place, players can find the boss of the place's dungeon. There are four variants with
    // different texts.
    for (int encounter = 1; encounter <= 56; ++encounter) {
        const int placeIndex = std::min(9, encounter / 4), textVariant = encounter % 4;
        const Value details = encounters[10001 + 1000 * textVariant + placeIndex];
        addBattle(tables,
            {.id = 400000 + encounter, .type = Boss, .name = details["name"].text(),
                .description = details["txt"].text(), .place = placeIndex, .level = 33 + 2 * placeIndex, .waves = 1,
                .enemiesPerWave = 3, .boss = placeAt(placeIndex).boss, .leaderKind = 5,
                .addedLevels = bossLevels[placeIndex] - (33 + 2 * placeIndex)});
    }
    for (int boss = 0; boss < 2; ++boss) {
        const int id = 600159 + boss;
        addBattle(tables,
            {.id = id, .type = Boss, .name = boss ? "铁岩堡主" : "沉渊巫王", .description = "全服的勇士一起对付它，谁出的力多，谁的名字就排在前面。",
                .battleMap = 19 + 4 * boss, .level = 40, .waves = 1, .enemiesPerWave = 1,
                .boss = boss ? 310201 : 310191, .leaderKind = 6});
        const Value wave = tables.waves[std::to_string(10 * id + 1)];
        wave.set("bosshpnum", 500);
        wave.set("enrageTime", 240);
        wave.set("timeLimit", 300);
    }
    addBattle(tables,
        {.id = 20000, .type = Boss, .name = "第一次试炼", .description = "灯长想看看你们能走多远。", .level = 8, .enemiesPerWave = 3,
            .boss = 10019, .leaderKind = 3});
    addBattle(tables,
        {.id = 1, .name = "演练", .description = "练习用的假人不会还手太狠。", .level = 1, .waves = 1, .waveEnemies = "00"});
    addBattle(tables,
        {.id = 4, .name = "竞技场", .description = "对手也是玩家。", .battleMap = 15, .level = 1, .waves = 1,
            .enemiesPerWave = 1});
    addBattle(tables,
        {.id = 999999, .type = Boss, .name = "开场", .description = "影子比龙先到。", .battleMap = 22, .level = 60, .waves = 1,
            .enemiesPerWave = 1, .boss = 2005, .leaderKind = 6});
    const Value opening = tables.waves["9999991"];
    opening.set("enemy1_content", 12005);
    opening.set("enemy2", 2004);
    opening.set("enemy2_content", enemyProfile(60, 4));
    struct Variant {
        int id, original;
        const char* text = nullptr;
    };
    // The first missions have variants for some character classes.
    constexpr Variant variants[] = {{9101, 10101}, {9102, 10102}, {9202, 10102, "矿工们逃走时没来得及关门。后面那两个皮厚，毒一层一层往上叠。"}};
    for (const auto& [variant, original, text] : variants) {
        const Value row = tables.missions[std::to_string(original)].clone();
        row.set("id", variant);
        if (text)
            row.set("describe", text);
        tables.missions.set(std::to_string(variant), row);
    }
}

StageTables makeStageTables()
{
    StageTables tables;
    for (int placeIndex = 0; placeIndex < 10; ++placeIndex) {
        addStages(tables, placeIndex);
        addHeroStages(tables, placeIndex);
        addEliteStage(tables, placeIndex);
    }
    addOtherBattles(tables);
    return tables;
}

const StageTables& stageTables()
{
    static const StageTables tables = makeStageTables();
    return tables;
}

} // namespace

namespace {

template <class F> bool dropsItem(const Value& mission, const F& wanted)
{
    for (int drop = 1; !mission[base::format("dropPropsId%d", drop)].missing(); ++drop)
        if (wanted(mission[base::format("dropPropsId%d", drop)]))
            return true;
    return false;
}

} // namespace

std::vector<int> stagesWith(int item)
{
    std::vector<int> repeatable, once;
    for (const auto& mission : stageTables().missions.fields())
        if (!stageTables().paths[mission.key].missing()
            && dropsItem(mission.value, [item](const Value& drop) { return drop.integer() == item; }))
            (mission.value["type"].integer() == Common ? once : repeatable)
                .push_back(static_cast<int>(mission.value["id"].integer()));
    repeatable.insert(repeatable.end(), once.begin(), once.end());
    return repeatable;
}

int firstStageWith(std::initializer_list<int> items)
{
    const auto isWanted = [items](const Value& item) { return std::ranges::find(items, item.integer()) != items.end(); };
    for (const auto& mission : stageTables().missions.fields()) {
        bool found = dropsItem(mission.value, isWanted);
        for (const auto& prop : stageTables().rewards[mission.value["mapchest"].toText()]["props"].items())
            found = found || isWanted(prop[0]);
        if (found)
            return static_cast<int>(mission.value["id"].integer());
    }
    return 0;
}

Value missions() { return stageTables().missions; }
Value dungeonMaps() { return stageTables().maps; }
Value enemyWaves() { return stageTables().waves; }
Value stageDrops() { return stageTables().drops; }
Value dropBundles() { return stageTables().bundles; }
Value stageSources() { return stageTables().paths; }

// The items in the chests after a victory. The chests of bosses contain better items. The more stars the player has
// won, the more likely are the last items of the list.
Value victoryRewards()
{
    constexpr int chances[][3] = {{9000, 9000, 9000}, {1000, 4500, 9000}, {100, 1000, 4500}, {1, 100, 1000}};
    constexpr int advanceStone = 101, potion = 1311001, ticket = 1332001;
    const auto rows = Value::record();
    for (const bool boss : {false, true})
        for (int placeIndex = 0; placeIndex < 10; ++placeIndex) {
            const double gold = rounded((boss ? 600 : 350)
                + (boss ? 36 : 20) * std::pow(placeAt(placeIndex).level, 1.33));
            const std::pair<int, double> rewards[] = {{48, gold}, {advanceStone, boss ? 6 : 4},
                {potion + std::min(1, placeIndex / 3), boss ? 2 : 1}, {boss ? ticket : potion + 2, 1}};
            const auto row = Value::record();
            for (int reward = 1; reward <= 4; ++reward) {
                row.set(base::format("prop%dID", reward), rewards[reward - 1].first);
                row.set(base::format("prop%dnum", reward), rewards[reward - 1].second);
                for (int stars = 1; stars <= 3; ++stars)
                    row.set(base::format("prop%dstar%d", reward, stars), chances[reward - 1][stars - 1]);
            }
            addRow(rows, (boss ? 210 : 20) + placeIndex, row, "ID");
        }
    return rows;
}

Value rewardSets()
{
    const auto rows = stageMaterials();
    addExpeditionRewards(rows);
    addRaidRewards(rows);
    for (const auto& row : stageTables().rewards.fields())
        rows.set(row.key, row.value);
    return rows;
}

} // namespace tables
