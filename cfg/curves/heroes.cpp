// The growth of heroes: the attributes, prices and conditions of each quality stage and each star.
#include "cfg/curves/calculatedtables.h"

#include "base/format.h"

#include <algorithm>
#include <cmath>
#include <map>

namespace tables {

namespace {

using base::Value;

constexpr std::string_view stages[] = {"white1", "green1", "green2", "blue1", "blue2", "blue3", "purple1", "purple2",
    "purple3", "purple4", "golden1", "golden2", "golden3", "golden4", "golden5"};

struct Kind {
    // `primary` is the id of the hero's primary attribute, from 1 (power) to 4 (spirit). It increases the attribute
    // `power`: 101 is attack, 102 spell power.
    int primary, power;
    double strength, endurance; // factors for the primary attribute, and for endurance and health
    double armour, spellArmour, crit, haste, splash, block; // points that the hero gets for each level
};
enum { Guard, Blade, Swift, Caster, Healer, Seer }; // a seer is a caster whose primary attribute is spirit
constexpr Kind kinds[] = {
    {1, 101, 0.75, 1.5, 26, 20, 2, 2, 2, 7},
    {1, 101, 1.1, 1.0, 18, 12, 6, 3, 3, 0},
    {2, 101, 1.15, 0.9, 14, 12, 7, 4, 3, 0},
    {3, 102, 1.15, 0.85, 10, 16, 5, 5, 3, 0},
    {4, 102, 1.0, 0.95, 10, 18, 5, 5, 2, 0},
    {4, 102, 1.15, 0.85, 10, 16, 5, 5, 3, 0},
};

struct Hero {
    int id, kind;
    // Factor for the hero's attributes. It was chosen so that all heroes are about equally strong in battle.
    double strengthFactor;
    int growthId; // the hero's row of `newstagegrow`; goldenGrow() returns the row for a hero of golden rarity
};
constexpr Hero heroes[] = {{200, Caster, 1.04, 30200}, {300, Healer, 1.1, 30300}, {400, Blade, 1.12, 30400},
    {500, Swift, 1.1, 30500}, {31001, Guard, 0.97, 32001}, {31002, Healer, 1.15, 32002}, {31003, Swift, 1.1, 32003},
    {31004, Caster, 1.1, 32004}, {31005, Guard, 1, 32005}, {31006, Blade, 1.06, 32006}, {31007, Swift, 1.13, 32007},
    {31008, Healer, 1.15, 32008}, {31009, Caster, 0.77, 32009}, {31010, Caster, 1.05, 32010},
    {31011, Healer, 1.1, 32011}, {31012, Guard, 1, 32012}, {31013, Caster, 1.19, 32013}, {31014, Swift, 1.17, 32014},
    {31015, Seer, 1.06, 32015}, {31016, Blade, 0.88, 32016}, {31017, Guard, 0.76, 32017}, {31018, Swift, 1.03, 32018},
    {31019, Caster, 1.04, 32019}, {31020, Guard, 0.74, 32020}, {31021, Healer, 0.86, 32021},
    {31022, Caster, 1.19, 32022}, {32016, Swift, 1.17, 30051}};

int goldenGrow(const Hero& hero)
{
    return hero.growthId == 30051 ? 38051 : hero.id < 1000 ? hero.growthId + 8000 : hero.growthId + 6000;
}

void addSet(const Value& sets, std::int64_t id, std::initializer_list<std::pair<int, double>> amounts)
{
    const auto columns = Value::record();
    for (const auto& [attribute, amount] : amounts)
        if (amount != 0) {
            const std::string column = "attribute" + std::to_string(attribute);
            columns.set(column, columns[column].number() + amount);
        }
    addRow(sets, id, columns);
}

double roundedToTenths(double number) { return std::round(number * 10) / 10; }

// Factors for the attributes in each quality stage. The factors rise faster for the stages that players reach after
// level 20. Players then need days for each stage, and should notice that their heroes have become stronger.
constexpr double stageFactors[] = {1, 2.1, 2.9, 3.5, 4, 4.5, 5.2, 6.1, 7.3, 8.9, 10.7, 12.7, 14.9, 17.3, 20};

// Adds the rows of `attribultSet` for a hero. The row growthId * 100 has the attributes that the hero always has. Each
// of the next 15 rows belongs to a quality stage, and has the attributes that the hero gets for each of its levels
// while it is in this stage.
void addStageSets(const Value& sets, int growthId, const Kind& kind, double factor)
{
    addSet(sets, growthId * 100,
        {{kind.primary, std::round(40 * kind.strength * factor)}, {5, std::round(40 * kind.endurance * factor)},
            {100, std::round(300 * kind.endurance * factor)}, {kind.power, 20}, {11, 0.05}});
    for (int stage = 0; stage < 15; ++stage) {
        const double primaryFactor = factor * stageFactors[stage], ratingFactor = factor * (1 + 0.05 * stage);
        addSet(sets, growthId * 100 + stage + 1,
            {{kind.primary, roundedToTenths(2.4 * kind.strength * primaryFactor)},
                {5, roundedToTenths(2 * kind.endurance * primaryFactor)},
                {10, roundedToTenths(kind.crit * ratingFactor)}, {20, roundedToTenths(kind.haste * ratingFactor)},
                {30, roundedToTenths(kind.splash * ratingFactor)}, {40, roundedToTenths(kind.armour * ratingFactor)},
                {50, roundedToTenths(kind.block * ratingFactor)},
                {60, roundedToTenths(kind.spellArmour * ratingFactor)}});
    }
}

// Returns the additional bonus that a hero gets in a quality stage, as the id of a row of `extraattribute`. The
// thousands of the id are the kind of bonus, and the rest is the percentage: 4003 is 3 % for crits.
int bonus(const Kind& kind, int stage)
{
    constexpr int life = 1000, primaryBonus = -1, crit = 4000, haste = 5000, splash = 6000;
    constexpr std::pair<int, int> bonuses[] = {{0, 0}, {life, 2}, {primaryBonus, 2}, {crit, 1}, {life, 3}, {haste, 2},
        {primaryBonus, 3}, {splash, 3}, {life, 4}, {primaryBonus, 4}, {crit, 3}, {life, 5}, {primaryBonus, 5},
        {haste, 4}, {primaryBonus, 8}};
    const auto [bonusKind, percent] = bonuses[stage];
    const bool blocksInstead = kind.block > 0 && (bonusKind == crit || bonusKind == splash);
    return percent + (blocksInstead ? 7000 : bonusKind == primaryBonus ? (kind.power == 101 ? 2000 : 3000) : bonusKind);
}

Value growthRow(const Kind& kind, int growthId)
{
    // The levels at which heroes can advance from each quality stage to the next. They must not be above MaxLevel.
    constexpr int levels[] = {0, 5, 10, 15, 20, 25, 30, 40, 50, 55, 57, 58, 59, 60, 60};
    constexpr int gold[] = {10000, 15000, 25000, 40000, 60000, 90000, 600000, 800000, 800000, 800000, 1000000, 1800000,
        3200000, 5500000, 9000000};
    const auto row = Value::record();
    for (int stage = 0; stage < 15; ++stage) {
        const std::string name(stages[stage]);
        row.set("growAttri_" + name, growthId * 100 + stage + 1);
        row.set("extraAttri_" + name, bonus(kind, stage));
        row.set("level_" + name, levels[stage]);
        row.set("resourceNum_" + name, gold[stage]);
        row.set("resourceId_" + name, 48);
        row.set("propSet_" + name, 3900000 + 100 * kind.primary + stage + 1);
    }
    return row;
}

// --- stars ---

// Heroes are divided into four groups (`heroGroup`), which need different pieces of equipment for their stars. 0: main
// roles, 1: attackers, 2: guards, 3: casters.
constexpr int heroGroupCount = 4;
constexpr int lastStar(int heroGroup) { return heroGroup == 0 ? 7 : 6; }

int heroGroupOf(const Kind& kind) { return kind.block > 0 ? 2 : kind.power == 101 ? 1 : 3; }

// Adds the attributes that heroes get at each step towards a star. Ten steps make a star, and each step uses up eight
// pieces of equipment. The hero permanently gets the attributes of these pieces, multiplied by `pieceFactor`, so that a
// star gives more than the pieces alone.
void addStarSets(const Value& sets)
{
    constexpr double pieceFactor = 2.2;
    const auto pieces = Value::record(), worn = equipmentSets();
    addGearAttributes(pieces);
    for (int heroGroup = 0; heroGroup < heroGroupCount; ++heroGroup) {
        std::map<std::string, double> fromPieces;
        for (int step = 0; step < 10 * (lastStar(heroGroup) + 1); ++step) {
            const double power = std::round(38 * std::pow(step, 1.2)), endurance = std::round(23 * std::pow(step, 1.2));
            const double enduranceFactor = heroGroup == 2 ? 1.4 : heroGroup == 3 ? 0.85 : 1;
            const double attack = heroGroup == 3 ? 0 : std::round(power * (heroGroup == 2 ? 0.6 : 1));
            const double spellPower = heroGroup == 0 || heroGroup == 3 ? power : 0;
            const double armour = heroGroup == 2 ? 12.0 * step : 0;
            const double spellArmour = heroGroup == 2 ? 9.0 * step : 0;
            addSet(sets, 610000 + 10000 * heroGroup + step / 10 * 100 + step % 10,
                {{5, fromPieces["attribute5"] + std::round(endurance * enduranceFactor)},
                    {101, fromPieces["attribute101"] + attack},
                    {102, fromPieces["attribute102"] + spellPower},
                    {40, fromPieces["attribute40"] + armour},
                    {60, fromPieces["attribute60"] + spellArmour}});
            for (int slot = 1; slot <= 8; ++slot)
                for (const auto& [attribute, amount] :
                    pieces[worn[21000 + 1000 * heroGroup + step][base::format("equip%d", slot)]].fields())
                    fromPieces[attribute.toText()] += std::round(pieceFactor * amount.number());
        }
    }
}

} // namespace

Value heroProfiles()
{
    const auto rows = Value::record();
    for (const auto& hero : heroes) {
        const int golden = goldenGrow(hero);
        int star = 111 + heroGroupOf(kinds[hero.kind]);
        if (hero.id < 1000)
            star = 1;
        else if (hero.id == 31019 || hero.id == 31020)
            star = 2;
        addRow(rows, hero.id,
            Value::record({{"initAttri1", hero.growthId * 100}, {"initAttri2", hero.growthId * 100},
                {"initAttri3", golden * 100}, {"newStageGrowId1", hero.growthId}, {"newStageGrowId2", hero.growthId},
                {"newStageGrowId3", golden}, {"newStarGrowId", star}, {"initAttri", hero.growthId * 100},
                {"newStageGrowId", hero.growthId}}));
    }
    return rows;
}

Value stageGrowth()
{
    const auto rows = Value::record();
    // Row 1 doesn't belong to a hero. Other code uses it to find the levels at which heroes can advance to the next
    // quality stage. These levels are the same for all heroes.
    addRow(rows, 1, growthRow(kinds[Blade], 1));
    for (const auto& hero : heroes)
        addRow(rows, hero.growthId, growthRow(kinds[hero.kind], hero.growthId));
    for (const auto& hero : heroes)
        addRow(rows, goldenGrow(hero), growthRow(kinds[hero.kind], goldenGrow(hero)));
    return rows;
}

// Calculates the materials for an advance to the next quality stage. These are advance stones, and from blue quality on
// also essences of the hero's primary attribute.
Value stageMaterials()
{
    constexpr int stones[] = {5, 10, 20, 40, 80, 200, 700, 1300, 1400, 1500, 1500, 1700, 2000, 2400, 3000};
    constexpr int essences[] = {0, 0, 0, 3, 5, 8, 15, 30, 50, 60, 70, 80, 90, 120, 150};
    const auto rows = Value::record();
    for (int primary = 1; primary <= 4; ++primary)
        for (int stage = 0; stage < 15; ++stage) {
            const auto props = Value::list({Value::list({101, stones[stage]})});
            if (essences[stage] > 0)
                props.push(Value::list({53 + primary, essences[stage]}));
            addRow(rows, 3900000 + 100 * primary + stage + 1, Value::record({{"name", "进阶材料"}, {"props", props}}));
        }
    return rows;
}

Value stageBonuses()
{
    constexpr std::pair<int, const char*> bonuses[] = {{110, "生命加成提高%d%%"}, {120, "攻强加成提高%d%%"},
        {130, "法强加成提高%d%%"}, {11, "暴击率提高%d%%"}, {21, "急速率提高%d%%"}, {31, "溅射率提高%d%%"},
        {51, "格挡率提高%d%%"}};
    const auto rows = Value::record();
    for (int kind = 0; kind < 7; ++kind)
        for (int percent = 1; percent <= 50; ++percent)
            addRow(rows, 1000 * (kind + 1) + percent,
                Value::record({{"attriType", bonuses[kind].first}, {"attriNum", percent / 100.0},
                    {"text", bonuses[kind].second}, {"textNum", percent}, {"factor", 100}}));
    return rows;
}

Value starGrowth()
{
    const auto rows = Value::record();
    const auto add = [&rows](int id, int heroGroup, int last) {
        const auto row = Value::record();
        for (int star = 0; star <= last; ++star)
            row.set(base::format("star%dIdSet", star), 11100 + 100 * heroGroup + star);
        addRow(rows, id, row);
    };
    add(1, 0, 7);
    add(2, 0, 7);
    for (int heroGroup = 0; heroGroup < heroGroupCount; ++heroGroup)
        add(111 + heroGroup, heroGroup, 6);
    return rows;
}

Value starSteps()
{
    struct Price {
        double first, last, firstGold, lastGold;
    };
    constexpr Price prices[] = {{50, 600, 30000, 430000}, {400, 1250, 290000, 1700000}, {900, 2400, 1200000, 3600000},
        {1800, 4500, 2500000, 6000000}, {3600, 8000, 4500000, 9000000}, {7000, 14000, 7000000, 13000000},
        {12000, 24000, 10000000, 18000000}, {20000, 40000, 15000000, 30000000}};
    constexpr int first[] = {50, 100, 150, 200, 250, 300, 400, 450, 550, 600};
    const auto rows = Value::record();
    for (int heroGroup = 0; heroGroup < heroGroupCount; ++heroGroup)
        for (int star = 0; star <= lastStar(heroGroup); ++star) {
            const auto row = Value::record();
            for (int step = 0; step < 10; ++step) {
                const auto& price = prices[star];
                const auto between = [step](double a, double b) { return a + (b - a) * step / 9; };
                const bool last = star == lastStar(heroGroup) && step == 9;
                row.set(base::format("initAttri_%d", step), 610000 + 10000 * heroGroup + 100 * star + step);
                row.set(base::format("equip_%d", step), 21000 + 1000 * heroGroup + 10 * star + step);
                if (last)
                    continue; // after the last star, there is no next step to pay for
                row.set(base::format("resourceNum_%d", step),
                    star == 0 ? first[step] : std::round(between(price.first, price.last) / 10) * 10);
                row.set(base::format("gold_%d", step),
                    std::round(between(price.firstGold, price.lastGold) / 10000) * 10000);
                row.set(base::format("resourceId_%d", step), 53);
            }
            addRow(rows, 11100 + 100 * heroGroup + star, row);
        }
    return rows;
}

// Calculates which eight pieces of equipment players use up at each step towards a star. At each step, one or two
// pieces are better than at the step before.
Value equipmentSets()
{
    const auto rows = Value::record();
    for (int heroGroup = 0; heroGroup < heroGroupCount; ++heroGroup)
        for (int step = 0; step < 10 * (lastStar(heroGroup) + 1); ++step) {
            const auto row = Value::record();
            for (int slot = 0; slot < 8; ++slot) {
                const int tier = static_cast<int>((step + slot * 0.75) * 14 / (10 * (lastStar(heroGroup) + 1)));
                row.set(base::format("equip%d", slot + 1), starEquipment(heroGroup, std::min(13, tier), slot));
            }
            row.set("description", step);
            addRow(rows, 21000 + 1000 * heroGroup + step, row);
        }
    return rows;
}

void addGrowthAttributes(const Value& sets)
{
    addStageSets(sets, 1, kinds[Blade], 1);
    for (const auto& hero : heroes) {
        addStageSets(sets, hero.growthId, kinds[hero.kind], hero.strengthFactor);
        addStageSets(sets, goldenGrow(hero), kinds[hero.kind], hero.strengthFactor * 1.2);
    }
    addStarSets(sets);
    // Each level of a skill raises the hero's health, and attack or spell power, by a percentage, because a fixed
    // amount would matter less and less at higher levels. Ultimate skills give more, because players raise them first
    // and should notice the difference.
    constexpr double common = 0.0075, ultimate = 0.03;
    for (const auto& [set, perLevel] : {std::pair(3100001, common), {3100011, ultimate}}) {
        addSet(sets, set, {{110, perLevel}, {120, perLevel}});
        addSet(sets, set + 1, {{110, perLevel}, {130, perLevel}});
    }
    constexpr int endurance = 5, health = 110, attack = 120;
    addSet(sets, 3100104, {{endurance, 4}, {health, common}, {attack, common}}); // a skill that also raises endurance
    addSet(sets, 3102004, {{health, 0.15}}); // a skill that raises health only when it is learnt
}

} // namespace tables
