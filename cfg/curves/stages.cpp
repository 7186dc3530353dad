// All battles against monsters: the dungeons with their three difficulties, and all other modes.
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
    int boss = 0, leaderKind = 0; // the leader of the last wave, and its `kind` for enemyProfile()
    int leaderLevelsBelow = 0;               // number of levels that the leader is below the other enemies
    int addedLevels = 0;             // number of levels that are added to all enemies; the rewards stay the same
    std::vector<int> drops = {};
    std::string waveEnemies = {}; // the enemies of each wave, written as in Stage::met
};

struct StageTables {
    Value missions = Value::record(), maps = Value::record(), waves = Value::record(), drops = Value::record(), bundles = Value::record(),
          paths = Value::record(), rewards = Value::record();
};

constexpr int relicItem = 72; // item id of relics, which players need for enchanting
constexpr int glyphLevel = 20; // level of the player that opens glyphs; from this level on, enemies are stronger
constexpr int breakingShards = 1210371; // item id of the break-through shards for mages; + 1: warriors, + 2: assassins

const Place& placeAt(int index) { return places()[static_cast<std::size_t>(std::clamp(index, 0, 9))]; }
int waveCount(const Stage& stage) { return *stage.waveEnemies ? 1 + static_cast<int>(std::ranges::count(std::string_view(stage.waveEnemies), ' ')) : 3; }
int enemyOf(const Place& place, char which) { return place.boss - 9 + (which - '0'); }
bool hasLeader(const Stage& stage) { return std::string_view(stage.waveEnemies).find_first_of("45678") != std::string_view::npos; }
int leaderOf(const Place& place, int number)
{
    const Stage& stage = place.stages[static_cast<std::size_t>(number - 1)];
    return enemyOf(place, hasLeader(stage) ? stage.waveEnemies[std::string_view(stage.waveEnemies).find_first_of("45678")] : place.leaders[number - 1]);
}

// Returns the kind of a leader for enemyProfile(). Leaders with a special skill have more life, so that they live long
// enough to use the skill. In the mine, they have even more life, because they mostly fight alone.
int leaderKindOf(const Place& place, int leader) { return leader <= place.enemies[3] ? 3 : &place == &places().front() ? 5 : 4; }

// Returns how much wisdom essence, the material for raising skills, a victory gives. While players gain five levels,
// they should get enough essence to raise five skills of the main role, and five skills of each of three heroes.
double essenceOf(int level)
{
    static const Value skills = readTableFile("skillLevel");
    // Number of victories that players need for each level, measured with build/month.
    static const Curve victories({{1, 3}, {10, 7}, {15, 13}, {20, 25}, {30, 50}, {45, 95}, {60, 125}});
    const Value next = skills[std::to_string(std::min(13, level / 5 + 2))];
    return std::round((5 * next["leaderskillcost"].number() + 15 * next["skillcost"].number()) / 5 / victories.at(level));
}

// --- one battle ---

std::string enemyDigits(const Battle& battle, int wave)
{
    std::istringstream all(battle.waveEnemies);
    std::string one;
    while (wave-- > 0)
        all >> one;
    return one;
}

std::vector<int> enemiesIn(const Battle& battle, int wave)
{
    const Place& place = placeAt(battle.place);
    const bool led = battle.boss && wave == battle.waves;
    std::vector<int> all;
    for (const char which : enemyDigits(battle, wave))
        if (which != '!')
            all.push_back(enemyOf(place, which));
    if (all.empty())
        for (int slot = 1; slot <= (led ? std::min(battle.enemiesPerWave, 3) : battle.enemiesPerWave); ++slot)
            all.push_back(place.enemies[(battle.id + 2 * wave + 3 * slot) % 4]);
    if (led && std::ranges::find(all, battle.boss) == all.end())
        all.front() = battle.boss;
    return all;
}

void addWave(StageTables& to, const Battle& battle, int wave)
{
    const Place& place = placeAt(battle.place);
    const std::vector<int> enemies = enemiesIn(battle, wave);
    const auto leader = wave == battle.waves ? std::ranges::find(enemies, battle.boss) : enemies.end();
    const bool led = leader != enemies.end(), ambush = enemyDigits(battle, wave).starts_with('!');
    const auto row = Value::record();
    for (int slot = 1; slot <= std::ssize(enemies); ++slot) {
        const int who = enemies[static_cast<std::size_t>(slot - 1)];
        const bool leads = led && slot - 1 == leader - enemies.begin();
        row.set(base::format("enemy%d", slot), who);
        row.set(base::format("enemy%d_content", slot), enemyProfile(battle.level + battle.addedLevels - (leads ? battle.leaderLevelsBelow : 0), leads ? battle.leaderKind : who == place.enemies[2] ? 2 : 1));
        if (!battle.drops.empty())
            row.set(base::format("enemyDrop%d", slot), 10 * battle.id + leads);
    }
    row.set("standid", led ? 2016 : wave == 1 ? 1004 : 1000 + wave - 1);
    if (led) {
        row.set("bossPlace", static_cast<int>(leader - enemies.begin()) + 1);
        row.set("bosshpnum", battle.leaderKind > 4 ? 5 : 2);
        row.set("bosshpnummax", 9);
        row.set("enrageTime", 90);
        row.set("enrageBuff", 7001);
    }
    row.set("timeLimit", led ? 240 : 120);
    row.set("refreshdis", wave == 1 ? 1700 : ambush ? 450 : 1150); // the first wave is already there when the party arrives
    row.set("monsterrefreshdis", 250);
    row.set("activedis", wave == 1 ? 900 : 600); // the enemies of the first wave attack from a greater distance
    row.set("monsteractivedis", 50);
    addRow(to.waves, 10 * battle.id + wave, row);
}

// Returns how many of an item a single drop gives. Shards for the break-through of main roles, and the shards of the
// first three heroes, drop in larger numbers.
int dropAmount(int item)
{
    constexpr std::pair<int, int> many[] = {{48, 500}, {53, 8}, {70, 180}, {relicItem, 15}, {1210401, 3}, {1210411, 3}, {1210421, 3}, {173, 80}, {breakingShards, 30}, {breakingShards + 1, 30}, {breakingShards + 2, 30}};
    const auto found = std::ranges::find(many, item, &std::pair<int, int>::first);
    return found == std::end(many) ? 1 : found->second;
}

// Adds the drop lists of a battle. Common enemies drop each item with a chance of 17 % or 12 %, independently of the
// other items. Leaders always drop one of the items.
void addDrops(StageTables& to, const Battle& battle)
{
    for (const int led : {0, 1}) {
        if (led && !battle.boss)
            continue;
        const auto row = Value::record({{"name", battle.name}, {"type", led ? 2 : 1}});
        int at = 0;
        for (const int item : battle.drops) {
            ++at;
            row.set(base::format("bag%d", at), item);
            row.set(base::format("value%d", at), led ? 100 : item < 120000 ? 17 : 12);
        }
        addRow(to.drops, 10 * battle.id + led, row);
    }
    for (const int item : battle.drops)
        addRow(to.bundles, item, Value::record({{"obj1", item}, {"num1", dropAmount(item)}, {"qipai1", item > 15000000 ? 5000 : 450},
            {"jiajia1", item > 15000000 ? 500 : 45}, {"yikou1", item > 15000000 ? 100000 : 2700}, {"jiazhi1", item > 15000000 ? 100 : 9}}));
}

Value addBattle(StageTables& to, const Battle& battle)
{
    constexpr const char* tunes[] = {"lm_fuben1.ogg", "lm_fuben2.ogg", "bl_fuben2.ogg"};
    const Place& place = placeAt(battle.place);
    const auto row = Value::record({{"type", battle.type}, {"name", battle.name}, {"describe", battle.description}, {"mapId", battle.battleMap ? battle.battleMap : place.battleMap},
        {"maploop", battle.waves}, {"bgmusic", battle.type == Boss ? "boss1.ogg" : tunes[battle.id % 3]}});
    std::set<int> seen;
    int coming = 0;
    for (int wave = 1; wave <= battle.waves; ++wave) {
        row.set(base::format("wave%d", wave), 10 * battle.id + wave);
        addWave(to, battle, wave);
        for (const int who : enemiesIn(battle, wave)) {
            seen.insert(who);
            ++coming;
        }
    }
    // The leader is shown separately, so it is removed from the list of enemies. But if all enemies are of the same
    // kind as the leader, this kind must stay in the list.
    if (seen.size() > 1 || coming == 1)
        seen.erase(battle.boss);
    for (int at = 1; const int who : seen) {
        row.set(base::format("enemyTeam%d", at), who);
        row.set(base::format("rarity%d", at++), 1);
    }
    if (battle.boss) {
        row.set("boss", battle.boss);
        row.set("rarityboss", battle.type);
    }
    row.set("essence", essenceOf(battle.level));
    row.set("chestId", (battle.type == Boss ? 210 : 20) + std::clamp(battle.place, 0, 9));
    row.set("uiEnemyId", battle.boss ? battle.boss : battle.waveEnemies.empty() ? place.enemies[battle.id % 4] : enemiesIn(battle, battle.waves).front());
    for (std::size_t at = 0; at < battle.drops.size(); ++at)
        row.set(base::format("dropPropsId%d", at + 1), battle.drops[at]);
    if (!battle.drops.empty())
        addDrops(to, battle);
    addRow(to.missions, battle.id, row);
    return to.missions[std::to_string(battle.id)];
}

// --- the dungeons ---

// Returns the experience for a victory, as a share of the experience that the stage's level needs. Stages that can be
// repeated (`again`) give less, because players can win about fifty of them a day.
double experienceOf(int level, bool again)
{
    static const Value levels = roleLevel();
    static const Curve once({{1, 0.28}, {5, 0.26}, {9, 0.12}, {10, 0.065}, {14, 0.045}, {18, 0.06}, {30, 0.06}, {45, 0.05}, {60, 0.04}}), daily({{1, 0.05}, {9, 0.04}, {14, 0.024}, {18, 0.0225}, {20, 0.0195}, {25, 0.0117}, {30, 0.007}, {36, 0.0053}, {45, 0.0038}, {50, 0.0033}, {60, 0.0021}});
    const auto threshold = [](int at) { return levels[std::to_string(at)]["exp"].number(); };
    return rounded((again ? daily : once).at(level) * (threshold(level + 1) - threshold(level)));
}

int levelOf(int place, int stage)
{
    const int next = place < 9 ? placeAt(place + 1).level : 57;
    return placeAt(place).level + (next - placeAt(place).level) * (stage - 1) / 15;
}

void addSource(StageTables& to, int mission, int type, const std::string& where)
{
    addRow(to.paths, mission, Value::record({{"get_type", type}, {"get_id", mission}, {"get_icon", base::format("icon_guankatubiao%d.png", type)}, {"get_desc", where}}));
}

// Adds a set of rewards. Returns its list of items, so that the caller can add more.
Value addReward(StageTables& to, int id, const std::string& name, std::initializer_list<Value> props)
{
    const Value list = Value::list(props);
    addRow(to.rewards, id, Value::record({{"name", name}, {"props", list}}));
    return list;
}

Value itemAndCount(int item, double count) { return Value::list({item, count}); }

// Returns the item id of an essence. For consecutive values of `turn`, these are the essences of power, agility,
// intelligence and spirit by turns.
int essenceItem(int turn) { return 54 + turn % 4; }

// Returns the gear in the chests of a place. Only the fourth place and later ones have gear in their chests. The kind
// of gear changes from chest to chest.
int chestGear(int at, int chest)
{
    enum { Necklace = 1, Ring, Trinket = 5, Cloak };
    constexpr int turns[][2] = {{Necklace, Necklace}, {Ring, Trinket}, {Cloak, Ring}, {Necklace, Trinket}, {Ring, Cloak}, {Trinket, Necklace}, {Cloak, Trinket}};
    return firstGear(turns[at - 3][chest % 2], at < 6 ? 2 : at < 8 ? 3 : 4);
}

// Returns the slots for which a stage drops equipment. Usually, this is one of the eight slots. The first four places
// are an exception: hero stages don't drop their equipment, and only every fifth stage can be repeated. So these three
// stages together drop the equipment for all eight slots.
std::vector<int> droppedSlots(int at, int stage)
{
    static const std::map<int, std::vector<int>> all{{5, {4, 0, 2}}, {10, {1, 3}}, {15, {6, 5, 7}}};
    return at < 4 && stage % 5 == 0 ? all.at(stage) : std::vector{(stage - 1) % 8};
}

void addStages(StageTables& to, int at)
{
    const Place& place = placeAt(at);
    const int map = 37 + at;
    const auto row = Value::record({{"name", place.name}, {"desc", place.name}, {"unLockLevel", place.level}, {"preMapId", at ? map - 1 : 0}, {"qianzhi", at ? map - 1 : 0},
        {"awardProps", 9000000 + map}, {"mapRes", base::format("dungeonmap_%d.csb", at + 1)}, {"iconImage", base::format("dungeonmap_%d.png", at + 1)}});
    for (int stage = 1; stage <= 15; ++stage) {
        const auto& told = place.stages[static_cast<std::size_t>(stage - 1)];
        const Type type = stage == 15 ? Boss : stage % 5 == 0 ? Leader : Common;
        Battle battle{.id = 10100 + 100 * at + stage, .type = type, .name = told.name, .description = told.description, .place = at, .battleMap = told.battleMap, .level = levelOf(at, stage),
            .waves = waveCount(told), .enemiesPerWave = std::min(5, 2 + (at > 0) + (at > 2) + (at > 5)), .waveEnemies = told.waveEnemies};
        const int ahead = type == Boss ? place.bossLevelsAhead : type == Leader || stage == 14 ? place.hardLevelsAhead - (stage == 5) : place.levelsAhead;
        battle.addedLevels = told.addedLevels + (at ? place.level + ahead - battle.level : 0);
        if (type != Common || hasLeader(told)) {
            battle.boss = type == Boss ? place.boss : leaderOf(place, stage);
            battle.leaderKind = type == Boss ? 5 : leaderKindOf(place, battle.boss);
            // The bosses of the third, fourth and fifth place are weaker, because players who meet them have few skills
            // and no glyphs yet.
            battle.leaderLevelsBelow = type != Boss ? 0 : at == 2 ? 4 : at == 3 ? 3 : at == 4 ? 2 : 0;
        }
        battle.drops = {48, 121001 + at / 2, 59, 1311001 + std::min(2, at / 4)};
        for (const int slot : droppedSlots(at, stage))
            for (int line = 0; line < 4; ++line)
                battle.drops.push_back(starEquipment(line, at, slot, true));
        battle.drops.push_back(2 + at % 4); // mushrooms, salt, fish or pepper, which players need for tasks in the town
        if (&place == &placeAt(3))
            battle.drops.push_back(60); // an item that players need for a task of the night watch
        const Value mission = addBattle(to, battle);
        const double experience = experienceOf(battle.level, type != Common);
        mission.set("mainroleExp", experience);
        mission.set("heroExp", rounded(experience * 0.8));
        mission.set("battlegold", rounded(1500 + 90 * std::pow(place.level, 1.33)));
        if (type != Common)
            mission.set("performNumMax", 3);
        if (type == Boss) {
            const int talk = 100 * (at + 1);
            mission.set("dialogue1", Value::list({talk + 1, talk + 2}));
            mission.set("dialogue2", Value::list({talk + 11}));
            mission.set("dialogue3", Value::list({talk + 21}));
        }
        if (stage % 3 == 0) {
            mission.set("mapchest", 9100000 + battle.id);
            // The first chest contains an item that players must open in the bag, so that they learn how to use the
            // bag.
            const bool first = battle.id == 10103;
            const Value chest = addReward(to, 9100000 + battle.id, told.name, {itemAndCount(49, stage == 15 ? 50 : 10), itemAndCount(101, 5 + 3 * at), first ? itemAndCount(1349001, 1)
                : at >= 5 && stage < 10 ? itemAndCount(breakingShards + stage / 3 - 1, 60) : itemAndCount(48, rounded(1200 + 800.0 * place.level))});
            if (at >= 2) // players are at level 15 by now, and need essences for the next quality stages
                chest.push(itemAndCount(essenceItem(stage / 3 + at), 2 * at));
            if (at >= 3) // from about this place on, heroes can wear the gear
                chest.push(itemAndCount(chestGear(at, stage / 3), 3));
        }
        row.set(base::format("MissionId%d", stage), battle.id);
        addSource(to, battle.id, 1, base::format("%s 第%d关", place.name, stage));
    }
    addRow(to.maps, map, row);
    addReward(to, 9000000 + map, place.name, {itemAndCount(49, 100), itemAndCount(1332001, 2), itemAndCount(101, 20 + 10 * at), itemAndCount(48, rounded(5000 + 3000.0 * place.level))});
}

// Adds the hero stages of a place. They show the same place at night. Their enemies are stronger, and drop better
// equipment, evolve stones, and shards of heroes.
void addHeroStages(StageTables& to, int at)
{
    constexpr int shards[] = {1210401, 1210411, 1210421, 1210431, 1210441, 1210451, 1210461, 1210471, 1210481, 1210491, 1210501, 1210511, 1210521, 1210531, 1210541,
        1210551, 1210561, 1210571, 1210601, 1210611, 1210621};
    static const std::vector<int> weapons[] = {weaponFragments(1), weaponFragments(2), weaponFragments(3), weaponFragments(4), weaponFragments(5)};
    const Place& place = placeAt(at);
    const int map = 2101 + at, level = place.heroStageLevel;
    // Number of levels that the boss of each place is below the other enemies. Otherwise, players would need days to
    // defeat it.
    constexpr int heldAtNight[] = {7, 5, 5, 8, 7, 10, 10, 8, 9, 7};
    constexpr int aheadAtNight[] = {0, 0, -2, 1, 2, 2, 2, 2, 2, 2};
    // Number of levels that are added to the enemies of each place. The values were measured in test battles: players
    // have just got glyphs when the third place opens, and their heroes' stars make them stronger from the seventh
    // place on.
    constexpr int harderAtNight[] = {0, 0, -4, 0, -1, 0, 3, 9, 12, 15};
    const bool evolves = at >= 5; // when the sixth place opens, players can raise the stars of heroes
    const auto row = Value::record({{"name", place.name}, {"desc", place.name}, {"unLockLevel", level}, {"preMapId", at ? map - 1 : 0}, {"qianzhi", at ? map - 1 : 0},
        {"preMapId2", 37 + at}, {"awardProps", 9000000 + map}, {"mapRes", base::format("dungeonmap_%d.csb", at + 1)}, {"iconImage", base::format("dungeonmap_%d.png", at + 1)}});
    for (int stage = 1; stage <= 12; ++stage) {
        const auto& told = place.stages[static_cast<std::size_t>(stage == 12 ? 14 : stage - 1)];
        const Type type = stage % 4 == 0 ? Boss : Leader;
        const int ahead = aheadAtNight[at] + (at > 1 && type != Boss ? 2 : 0) + stage / 3;
        Battle battle{.id = 510100 + 100 * at + stage, .type = type, .name = told.name, .description = told.description, .place = at, .battleMap = told.battleMap,
            .level = level < glyphLevel ? std::min(glyphLevel, level + ahead) : level + ahead, .waves = waveCount(told), .enemiesPerWave = std::min(5, 3 + at / 3),
            .boss = stage == 12 ? place.boss : leaderOf(place, stage), .leaderKind = stage == 12 ? 6 : type == Boss ? 5 : 3,
            .leaderLevelsBelow = stage == 12 ? heldAtNight[at] : 0, .addedLevels = harderAtNight[at], .waveEnemies = told.waveEnemies};
        if (at == 0 && stage == 8)
            battle.addedLevels = -2; // fewer levels, because this stage has many more enemies than the others
        const auto& arms = weapons[at / 2];
        // Bosses are in every fourth stage, and there are four essences. Without `stage / 4`, all bosses would drop the
        // same essence.
        battle.drops = {48, 121001 + std::min(4, (at + 2) / 2), 59, essenceItem(stage + stage / 4)};
        if (evolves)
            battle.drops.push_back(53);
        const std::size_t turn = static_cast<std::size_t>(at % 2 * 12 + stage - 1) % std::min<std::size_t>(24, arms.size());
        // The stages of two neighbouring places together drop all weapons of one quality.
        for (std::size_t arm = turn; arm < arms.size(); arm += 24)
            battle.drops.push_back(arms[arm]);
        for (int line = 0; line < 4; ++line)
            battle.drops.push_back(starEquipment(line, at + 4, (stage - 1) % 8, true));
        if (type == Boss)
            // The bosses of a place drop the shards of two heroes, those of the last place the shards of three heroes.
            battle.drops.push_back(shards[stage < 12 || at == 9 ? static_cast<std::size_t>(2 * at + stage / 4 - 1) : static_cast<std::size_t>(at)]);
        const Value mission = addBattle(to, battle);
        mission.set("performNumMax", 3);
        mission.set("mainroleExp", experienceOf(battle.level, true));
        mission.set("heroExp", experienceOf(battle.level, true));
        mission.set("battlegold", rounded(70 * std::pow(level, 1.4)));
        if (stage % 3 == 0) {
            mission.set("mapchest", 9100000 + battle.id);
            const Value chest = addReward(to, 9100000 + battle.id, told.name, {itemAndCount(49, 15), evolves ? itemAndCount(53, 350) : itemAndCount(101, 10 + 5 * at), itemAndCount(48, rounded(1200.0 * level))});
            if (at >= 2) // players can already enchant gear when they reach the third place
                chest.push(itemAndCount(relicItem, 20 + 5 * at));
        }
        row.set(base::format("MissionId%d", stage), battle.id);
        addSource(to, battle.id, 2, base::format("%s 第%d关", place.name, stage));
    }
    addRow(to.maps, map, row);
    addReward(to, 9000000 + map, place.name, {itemAndCount(49, 150), evolves ? itemAndCount(53, 700) : itemAndCount(101, 40 + 10 * at), itemAndCount(1332001, 3)});
}

void addEliteStage(StageTables& to, int at)
{
    const Place& place = placeAt(at);
    const int map = 500001 + at, level = place.eliteStageLevel, strength = level + 3 + at / 3;
    // Number of levels that are added to the enemies of each place. The values were measured in test battles.
    constexpr int harder[] = {-4, -1, -1, 1, 1, 3, -3, 4, 2, 5};
    // The items with which players wake three of the old gods. Only these stages drop them. The last place, where
    // players stay longest, drops the item for the last of these gods.
    constexpr int wakes[] = {174, 175, 176, 174, 175, 176, 174, 175, 174, 176};
    const Value mission = addBattle(to, {.id = 10 * map, .type = Leader, .name = std::string(place.name) + "深处", .description = "只有一波敌人，但它们知道你们会来。每天只有几次机会。", .place = at,
        .level = strength, .waves = 1, .enemiesPerWave = 3, .boss = place.boss, .leaderKind = 6, .leaderLevelsBelow = at < 6 ? 4 : 0, .addedLevels = harder[at], .drops = {48, 70, relicItem, 173, 53, 1416136 + std::min(3, at / 3), wakes[at], breakingShards + at % 3}});
    mission.set("performNumMax", 1);
    mission.set("mainroleExp", 2 * experienceOf(strength, true));
    mission.set("heroExp", 2 * experienceOf(strength, true));
    mission.set("battlegold", rounded(600.0 * level));
    addRow(to.maps, map, Value::record({{"MissionId1", 10 * map}, {"name", std::string(place.name) + "深处"}, {"desc", std::string(place.name) + "深处"}, {"unLockLevel", level},
        {"preMapId", at ? map - 1 : 0}, {"qianzhi", at ? map - 1 : 0}, {"preMapId2", 37 + at}, {"awardProps", 9000000 + map}, {"mapRes", base::format("dungeonmap_%d.csb", at + 1)},
        {"iconImage", base::format("dungeonmap_%d.png", at + 1)}}));
    addReward(to, 9000000 + map, place.name, {itemAndCount(49, 50), itemAndCount(70, 50 + 20 * at), itemAndCount(173, 10 + 5 * at), itemAndCount(breakingShards + at % 3, 30)});
    addSource(to, 10 * map, 15, std::string(place.name) + "深处");
}

// --- the side modes ---

// Texts that players see for every ten levels of each dreamland, and for each difficulty of the trials.
constexpr const char* dreams[][6] = {{"金子软得像枕头，守着它的人睡得很浅。", "梦里的钱袋有底，底下还有一层。", "满街都是金币铺的路，踩响了就有人收路钱。", "金子在这里会长，夜里能听见拔节的声音。", "有座金山在打呼噜，绕着它搬。", "最里面坐着一个人，用金币数羊，数到你们了。"},
    {"海里没有水，全是灰，浪头照样会打湿鞋。", "灰做的鱼从船底游过，影子比鱼先到。", "浪头里有脸，有一张像你昨天的样子。", "灯塔倒在海底，还在一圈一圈地照。", "有人在沙滩上写信，潮水替他寄走了。", "海到头了，边上有一道门槛，别绊着。"},
    {"它们没有心跳，只有滴答声，有一只走得快。", "齿轮咬着齿轮，谁也不肯先松口。", "这里的鸟上足了弦才飞，飞到一半要人帮忙。", "有台机器在造机器，造出来的都比它高一点。", "你走过的地板会记住脚步，再走回来还给你。", "最大的那只钟没有指针，它说现在几点就是几点。"}};
constexpr const char* trials[][5] = {{"矿灯只借一盏，走在前面的人拿着，走在后面的人也算亮。", "这次矿灯没油了。骷髅矿工说，习惯就好。", "绞盘替你们把退路收起来了，往前走就行。", "石皮傀儡站满了一条道，它们在排队领工钱，轮不到也不走。", "监工亲自来考。题目是：天黑以前把他打倒。"},
    {"水只到脚踝，声音听起来有十丈深。", "水到膝盖。刚才还在岸上的石头，现在在你后面。", "水到腰。浮着的那顶帽子，请不要去捡。", "水到胸口，藤从下面伸上来，先量了量你们的尺寸。", "水不涨了，因为藤后站起来了。"},
    {"第一页经文念完，蜡烛灭一支，没有人去点。", "第二页念完，画像都转过来看你们，姿势很端正。", "第三页念完，门关上了。请把经文念慢一点。", "第四页少了一个字，唱诗班用你们的名字补上了。", "最后一页是空白的，院长之魂说，由你们来写。"},
    {"中午的影子最短，先到的那些只有膝盖高。", "影子长到腰，它们开始学你们拿武器的样子。", "影子和人一样高了，打之前先看看谁有脚印。", "影子比人高，太阳也站到了它们那一边。", "太阳落下去，沙海龙把影子全部收了回来。"},
    {"入学考试，考官心情不错，只收左手的手套。", "期中考试，坐在你前面的那位没有头，不许抄。", "补考。上次补考的人还坐着，粉笔灰落了一肩。", "论文答辩，问题会自己举手，还会自己走下来。", "毕业考试由院长监考，交白卷的，留下来当标本。"}};

void addSideModes(StageTables& to)
{
    const Value floors = readTableFile("dragonTemple");
    for (int floor = 1; floor <= 200; ++floor) {
        const int place = (floor - 1) / 5 % 10;
        const bool last = floor % 5 == 0;
        const Value mission = addBattle(to, {.id = 201000 + floor, .type = last ? Boss : Common, .name = base::format("龙眠神殿第%d层", floor), .description = floors[floor]["Spec"].text(), .place = place, .battleMap = 18,
            .level = static_cast<int>(18 + 0.4 * floor), .waves = last ? 1 : 2, .enemiesPerWave = 3 + floor / 80, .boss = last ? placeAt(place).boss : 0, .leaderKind = 5});
        if (const Value modifier = floors[floor]["enemyBuffID"]; !modifier.missing())
            mission.set("enemygh", Value::list({modifier}));
    }
    // Level of the enemies for each level of a dream. It is higher than the dream's own level, because players are
    // stronger: their level is a quarter above that of the dream, and from dream level 34 on, their heroes have stars.
    static const Curve dreamt({{1, 1}, {19, 20}, {20, 23}, {23, 29}, {28, 38}, {32, 46}, {35, 51}, {40, 57}, {48, 64}, {60, 75}});
    constexpr int grounds[] = {20, 21, 24};
    constexpr const char* kinds[] = {"金币幻境", "粉尘幻境", "机械幻境"};
    constexpr int machines = 2, much = 8; // `much`: the third dreamland gives eight times as much essence
    for (int kind = 0; kind < 3; ++kind)
        for (int level = 1; level <= 60; ++level) {
            const Value mission = addBattle(to, {.id = 200000 + 100 * kind + level, .name = base::format("%s %d级", kinds[kind], level), .description = dreams[kind][(level - 1) / 10], .place = level / 7,
                .battleMap = grounds[kind], .level = dreamLevel(level), .waves = kind ? 3 : 1, .enemiesPerWave = kind ? 3 : 5, .addedLevels = static_cast<int>(dreamt.at(level)) - dreamLevel(level)});
            if (kind == machines)
                mission.set("essence", much * mission["essence"].number());
        }
    // Measured without stars, at the level that a trial requires: a team with the right quality and gear for this level
    // wins nine of ten fights. A team that is four levels behind wins three of four.
    constexpr int needed[] = {20, 28, 36, 44, 52}, chosen[] = {0, 2, 4, 6, 8};
    constexpr int ahead[5][5] = {{-1, -3, -3, -1, -2}, {1, 2, 4, 4, 5}, {5, 5, 6, 6, 8}, {4, 5, 6, 6, 6}, {5, 5, 5, 5, 6}};
    for (int trial = 0; trial < 5; ++trial)
        for (int difficulty = 1; difficulty <= 5; ++difficulty) {
            const int level = needed[trial] + 2 * (difficulty - 1);
            const Value mission = addBattle(to, {.id = 701000 + 1000 * trial + difficulty, .type = Boss, .name = base::format("试炼·%s", placeAt(chosen[trial]).name), .description = trials[trial][difficulty - 1],
                .place = chosen[trial], .level = level, .waves = 3, .enemiesPerWave = 4, .boss = placeAt(chosen[trial]).boss, .leaderKind = 5, .addedLevels = ahead[trial][difficulty - 1]});
            // Trials give more experience than all other battles that can be repeated.
            mission.set("mainroleExp", rounded(10 + 7 * level));
        }
    for (int quest = 1; quest <= 95; ++quest) {
        const int level = 1 + quest * 59 / 95, number = quest % 14 + 1;
        const Place& place = placeAt(level / 5);
        const auto& told = place.stages[static_cast<std::size_t>(number - 1)];
        // Whether a leader comes with the other enemies, because the stage's text is about this leader.
        const bool led = number % 5 == 0 || hasLeader(told);
        const int further = led ? 0 : level > glyphLevel ? 3 : std::min(3, glyphLevel - level);
        addBattle(to, {.id = 300000 + quest, .name = told.name, .description = told.description, .place = std::min(9, level / 5), .level = level + further, .waves = 2, .enemiesPerWave = std::min(5, 2 + level / 15),
            .boss = led ? leaderOf(place, number) : 0, .leaderKind = led ? leaderKindOf(place, leaderOf(place, number)) : 0});
    }
    // Players can dig at a place after they have won the place before it, at any level. `awake` contains the levels of
    // the bosses that they can meet there. These levels suit players who have just won the place before.
    constexpr int awake[] = {20, 20, 20, 20, 21, 21, 27, 38, 46, 52};
    const Value meetings = readTableFile("archaeologyEvent");
    // The bosses that players can wake while digging. They are the bosses of the places, each in four variants with
    // different texts.
    for (int find = 1; find <= 56; ++find) {
        const int site = std::min(9, find / 4), mood = find % 4;
        const Value told = meetings[10001 + 1000 * mood + site];
        addBattle(to, {.id = 400000 + find, .type = Boss, .name = told["name"].text(), .description = told["txt"].text(), .place = site, .level = 33 + 2 * site, .waves = 1, .enemiesPerWave = 3,
            .boss = placeAt(site).boss, .leaderKind = 5, .addedLevels = awake[site] - (33 + 2 * site)});
    }
    for (int boss = 0; boss < 2; ++boss) {
        const int id = 600159 + boss;
        addBattle(to, {.id = id, .type = Boss, .name = boss ? "铁岩堡主" : "沉渊巫王", .description = "全服的勇士一起对付它，谁出的力多，谁的名字就排在前面。", .battleMap = 19 + 4 * boss, .level = 40, .waves = 1,
            .enemiesPerWave = 1, .boss = boss ? 310201 : 310191, .leaderKind = 6});
        const Value wave = to.waves[std::to_string(10 * id + 1)];
        wave.set("bosshpnum", 500);
        wave.set("enrageTime", 240);
        wave.set("timeLimit", 300);
    }
    addBattle(to, {.id = 20000, .type = Boss, .name = "第一次试炼", .description = "灯长想看看你们能走多远。", .level = 8, .enemiesPerWave = 3, .boss = 10019, .leaderKind = 3});
    addBattle(to, {.id = 1, .name = "演练", .description = "练习用的假人不会还手太狠。", .level = 1, .waves = 1, .waveEnemies = "00"});
    addBattle(to, {.id = 4, .name = "竞技场", .description = "对手也是玩家。", .battleMap = 15, .level = 1, .waves = 1, .enemiesPerWave = 1});
    addBattle(to, {.id = 999999, .type = Boss, .name = "开场", .description = "影子比龙先到。", .battleMap = 22, .level = 60, .waves = 1, .enemiesPerWave = 1, .boss = 2005, .leaderKind = 6});
    const Value opening = to.waves["9999991"];
    opening.set("enemy1_content", 12005);
    opening.set("enemy2", 2004);
    opening.set("enemy2_content", enemyProfile(60, 4));
    struct Variant {
        int id, of;
        const char* tale = nullptr;
    };
    // The first missions have variants for some character classes.
    constexpr Variant variants[] = {{9101, 10101}, {9102, 10102}, {9202, 10102, "矿工们逃走时没来得及关门。后面那两个皮厚，毒一层一层往上叠。"}};
    for (const auto& [variant, of, tale] : variants) {
        const Value row = to.missions[std::to_string(of)].clone();
        row.set("id", variant);
        if (tale)
            row.set("describe", tale);
        to.missions.set(std::to_string(variant), row);
    }
}

StageTables makeStageTables()
{
    StageTables all;
    for (int at = 0; at < 10; ++at) {
        addStages(all, at);
        addHeroStages(all, at);
        addEliteStage(all, at);
    }
    addSideModes(all);
    return all;
}

const StageTables& stageTables()
{
    static const StageTables all = makeStageTables();
    return all;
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
    std::vector<int> again, once;
    for (const auto& mission : stageTables().missions.fields())
        if (!stageTables().paths[mission.key].missing() && dropsItem(mission.value, [item](const Value& drop) { return drop.integer() == item; }))
            (mission.value["type"].integer() == Common ? once : again).push_back(static_cast<int>(mission.value["id"].integer()));
    again.insert(again.end(), once.begin(), once.end());
    return again;
}

int firstStageWith(std::initializer_list<int> items)
{
    const auto wanted = [items](const Value& item) { return std::ranges::find(items, item.integer()) != items.end(); };
    for (const auto& mission : stageTables().missions.fields()) {
        bool given = dropsItem(mission.value, wanted);
        for (const auto& prop : stageTables().rewards[mission.value["mapchest"].toText()]["props"].items())
            given = given || wanted(prop[0]);
        if (given)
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
    constexpr int likely[][3] = {{9000, 9000, 9000}, {1000, 4500, 9000}, {100, 1000, 4500}, {1, 100, 1000}};
    constexpr int advanceStone = 101, potion = 1311001, ticket = 1332001;
    const auto rows = Value::record();
    for (const bool boss : {false, true})
        for (int at = 0; at < 10; ++at) {
            const double gold = rounded((boss ? 600 : 350) + (boss ? 36 : 20) * std::pow(placeAt(at).level, 1.33));
            const std::pair<int, double> prizes[] = {{48, gold}, {advanceStone, boss ? 6 : 4}, {potion + std::min(1, at / 3), boss ? 2 : 1}, {boss ? ticket : potion + 2, 1}};
            const auto row = Value::record();
            for (int prize = 1; prize <= 4; ++prize) {
                row.set(base::format("prop%dID", prize), prizes[prize - 1].first);
                row.set(base::format("prop%dnum", prize), prizes[prize - 1].second);
                for (int stars = 1; stars <= 3; ++stars)
                    row.set(base::format("prop%dstar%d", prize, stars), likely[prize - 1][stars - 1]);
            }
            addRow(rows, (boss ? 210 : 20) + at, row, "ID");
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
