// Tables that a few curves describe better than a hundred rows written by hand.
// Change the curve, run `build/tables write`, and commit both.
#pragma once

#include "base/value.h"

#include <initializer_list>
#include <string>
#include <vector>

namespace tables {

struct Made {
    std::string name;
    base::Value (*rows)();
    bool shared = false; // rows written by hand stand between the made ones
};

const std::vector<Made>& madeTables();
std::string tableText(const base::Value& rows); // one row a line
std::string tableText(const Made& made, const base::Value& now); // the table as it should be, given what it holds

// Adds a row, its key first, without the columns that are 0 or empty.
void put(const base::Value& rows, std::int64_t id, const base::Value& columns, std::string_view key = "id");
base::Value written(const std::string& name); // a table written by hand, for those that follow from it
double rounded(double number); // to two figures, as prices are

// A smooth line through the given points that never turns back between two of them.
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
int gearPiece(int line, int tier, int slot, bool byDigit = false); // of the equipment that stars ask for
std::vector<int> weaponFragments(int quality);
int usualGear(int place, int quality); // the first of those that are enchanted, as it is found
int godGem(int slot, int level);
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
int enemyProfile(int level, int kind); // 1 common, 2 casting, 3 leader, 4 like a hero, 5 boss, 6 great boss
int dreamLevel(int level); // of the enemies on a level of the dreamland

base::Value attributeSets(); // all of the above together

// stages.cpp
base::Value missions();
base::Value dungeonMaps();
base::Value enemyWaves();
base::Value stageDrops();
base::Value dropBundles();
base::Value victoryPrizes();
base::Value stageSources();
int stageWith(std::initializer_list<int> items); // the first that leaves one of them or has it in its chest; 0: none
std::vector<int> stagesWith(int item);           // that leave it: first those that can be won again
base::Value rewardSets();

// expeditions.cpp
base::Value expeditions();
base::Value expeditionEnemies();
void addExpeditionRewards(const base::Value& rows);
void addRaidRewards(const base::Value& rows);

} // namespace tables
