// Tables that are calculated by the code in this folder, not written by hand. To change such a table, change its code,
// run `build/tables write`, and commit both the code and the table.
#pragma once

#include "base/value.h"

#include <initializer_list>
#include <string>
#include <vector>

namespace tables {

struct CalculatedTable {
    std::string name;
    base::Value (*rows)();
    bool hasManualRows = false; // true: the table also has rows that are written by hand, and these are not changed
};

const std::vector<CalculatedTable>& calculatedTables();
std::string tableText(const base::Value& rows); // returns JSON with one row on each line
// Calculates a table and returns its text. `currentRows` is its content so far. Rows that are written by hand are
// copied from there.
std::string tableText(const CalculatedTable& table, const base::Value& currentRows);

// Adds a row to `rows`. `key` is the name of the column with the row's id. Columns that are 0 or empty are left out.
void addRow(const base::Value& rows, std::int64_t id, const base::Value& columns, std::string_view key = "id");
// Reads a table from its file. Used by functions that calculate a table from the rows of another one.
base::Value readTableFile(const std::string& name);
double rounded(double number); // rounds to two significant digits, but numbers below 20 to a whole number

// A smooth curve through the given points. Between two neighbouring points, it either only rises or only falls.
class Curve {
public:
    struct Point {
        double x, y;
    };
    explicit Curve(std::vector<Point> points);
    double at(double x) const;

private:
    std::vector<Point> points_;
    std::vector<double> slopes_;
};

// Each function below that returns a base::Value calculates one table. The list in calculatedTables() has the names of
// the tables.

base::Value roleLevel();
base::Value dailyFormula();
base::Value rateTransform();
base::Value skillDescColor();
base::Value talentDesColor();
base::Value spendingGoals();
base::Value rechargeGoals();
base::Value singleRechargeGoals();
base::Value loopActivities();
base::Value guildEmblems();
base::Value raidDamageRewards();

// heroes.cpp
base::Value heroProfiles();
base::Value stageGrowth();
base::Value stageMaterials();
base::Value stageBonuses();
base::Value starGrowth();
base::Value starSteps();
base::Value equipmentSets();
void addGrowthAttributes(const base::Value& sets);

// gear.cpp
base::Value gearItems();
base::Value enchantPrices();
base::Value recipes();
// Returns the item id of a piece of equipment that players use up to raise a hero's stars. `heroGroup` is the group of
// heroes that needs the piece: 0 main roles, 1 attackers, 2 guards, 3 casters. `tier` (0 to 13) and `slot` (0 to 7) are
// indexes in the arrays `tiers` and `slots` of gear.cpp. With `byDigit`, `slot` refers to another order of the slots:
// the order of the item ids.
int starEquipment(int heroGroup, int tier, int slot, bool byDigit = false);
std::vector<int> weaponFragments(int quality); // item ids of the fragments of weapons and off-hand items
// Returns the item id of the first piece of gear of a kind and quality, at enchant level 1. `kind` is: 1 necklace, 2
// ring, 3 weapon, 4 off-hand item, 5 trinket, 6 cloak.
int firstGear(int kind, int quality);
int godGem(int slot, int level); // item id of a gem for an old god
void addGearAttributes(const base::Value& sets);

// gods.cpp
base::Value godStars();
base::Value godStarSteps();
base::Value godRunes();
base::Value godGemSlots();
base::Value godGems();
void addGodAttributes(const base::Value& sets);

// creatures.cpp
base::Value creatureCards();
void addCreatureAttributes(const base::Value& sets);

// monsters.cpp
base::Value monsterAttributes();
base::Value inheritance();
// Returns the id of the row of `monsterattribute` with the strength of an enemy. `kind` is: 1 common enemy, 2 caster, 3
// leader, 4 strong leader, 5 boss, 6 great boss.
int enemyProfile(int level, int kind);
// Returns the player level for which the rewards on a level of the dreamland are calculated. It is up to an eighth
// higher than the dreamland's level.
int dreamLevel(int level);

base::Value attributeSets(); // collects the rows of all functions add...Attributes() above

// stages.cpp
base::Value missions();
base::Value dungeonMaps();
base::Value enemyWaves();
base::Value stageDrops();
base::Value dropBundles();
base::Value victoryRewards();
base::Value stageSources();
// Returns the first stage where the player can get one of the items, as a drop or from a chest. Returns 0 if there is
// none.
int firstStageWith(std::initializer_list<int> items);
std::vector<int> stagesWith(int item); // all stages that drop the item; first those that can be repeated
base::Value rewardSets();

// expeditions.cpp
base::Value expeditions();
base::Value expeditionEnemies();
void addExpeditionRewards(const base::Value& rows);
void addRaidRewards(const base::Value& rows);

} // namespace tables
