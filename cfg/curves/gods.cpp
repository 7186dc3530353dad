// The stars, runes and gems of the six old gods, with their prices and attributes.
#include "cfg/curves/calculatedtables.h"

#include "base/format.h"

#include <algorithm>
#include <cmath>

namespace tables {

namespace {

using base::Value;

constexpr int godCount = 6;

// A bonus to an attribute of all heroes. The runes, stars and gems of an old god give such bonuses.
struct AttributeBonus {
    int attribute;
    // The minimum amount of the bonus. A star always gives this amount. A rune gives more if the god has more stars. A
    // gem gives more if its level is higher. The runes and gems of later gods also give more.
    double amount;
};
constexpr AttributeBonus runes[10] = {
    {5, 4}, {101, 3}, {102, 3}, {40, 8}, {5, 5}, {60, 8}, {101, 4}, {102, 4}, {10, 8}, {20, 8}};
constexpr AttributeBonus starBonuses[] = {{5, 12}, {101, 10}, {102, 10}}; // about as much as one level of a skill
constexpr AttributeBonus gems[6] = {{101, 6}, {102, 6}, {100, 80}, {40, 20}, {60, 20}, {10, 15}};

double runeBonus(int god, int star, int rune)
{
    return std::round(runes[rune].amount * (1 + 0.35 * star) * (1 + 0.2 * (god - 1)));
}

} // namespace

Value godStars()
{
    const auto rows = Value::record();
    for (int god = 1; god <= godCount; ++god) {
        const auto row = Value::record();
        for (int star = 0; star <= 10; ++star)
            row.set(base::format("Star%dproperty", star), 10000 + 100 * god + star);
        addRow(rows, 100 + god, row, "starid");
    }
    return rows;
}

Value godStarSteps()
{
    constexpr int stones[] = {0, 20, 60, 120, 200, 300, 450, 600, 800, 1000, 1500};
    const auto rows = Value::record();
    for (int god = 1; god <= godCount; ++god)
        for (int star = 0; star <= 10; ++star) {
            const auto row = Value::record({{"starnum", star}, {"cumulative", 800099 + 10000 * god + 100 * star}});
            for (int rune = 1; rune <= 10; ++rune)
                row.set(base::format("Rune%did", rune), 1000000 + 10000 * god + 100 * star + rune);
            if (star > 0) {
                row.set("type1", 48);
                row.set("consumption1", 25000 + 1000 * star);
                row.set("type2", 173);
                row.set("consumption2", stones[star]);
            }
            addRow(rows, 10000 + 100 * god + star, row, "starid");
        }
    return rows;
}

Value godRunes()
{
    constexpr double starPrices[] = {5000, 16800, 30000, 48800, 70000, 87800, 110000, 152300, 213415, 244800, 400000};
    constexpr double runeFactors[] = {1, 1.55, 2.05, 2.55, 3.05, 4.05, 5.1, 6.1, 7.15, 8.2};
    const auto rows = Value::record();
    for (int god = 1; god <= godCount; ++god)
        for (int star = 0; star <= 10; ++star)
            for (int rune = 0; rune < 10; ++rune) {
                // Runes of the first four gods are cheaper. The fifth and sixth god have the full price.
                const double price = starPrices[star] * runeFactors[rune] * std::min(1.0, 0.5 + 0.1 * god);
                const double gold = std::round(price / 5000) * 5000 + (star == 0 && rune == 0 ? 500 : 0);
                addRow(rows, 1000001 + 10000 * god + 100 * star + rune,
                    Value::record({{"Addition", 800001 + 10000 * god + 100 * star + rune}, {"type1", 48},
                        {"consumption1", gold}, {"type2", 160}, {"consumption2", gold / 500}}),
                    "Runeid");
            }
    return rows;
}

Value godGemSlots()
{
    const auto rows = Value::record();
    for (int slot = 1; slot <= 6 * godCount; ++slot) {
        const auto row = Value::record();
        for (int level = 1; level <= 10; ++level)
            row.set(base::format("level%dgemid", level), 500000 + 100 * slot + level);
        addRow(rows, slot, row, "gembarid");
    }
    return rows;
}

Value godGems()
{
    constexpr const char* names[] = {"攻强", "法强", "生命", "护甲", "法抗", "暴击"};
    constexpr int levels[] = {15, 20, 30, 35, 40, 45, 50, 52, 55, 60}, qualities[] = {1, 1, 2, 2, 3, 3, 4, 4, 5, 5};
    const auto rows = Value::record();
    for (int slot = 1; slot <= 6 * godCount; ++slot)
        for (int level = 1; level <= 10; ++level) {
            const int kind = (slot - 1) % 6, id = 500000 + 100 * slot + level;
            const int below = level > 1 ? godGem(kind, level - 1) : 0;
            addRow(rows, id,
                Value::record({{"gemlevel", level}, {"gemname", base::format("%d级%s宝石", level, names[kind])},
                    {"gemquality", qualities[level - 1]}, {"gemproperties", id}, {"eachgemid", godGem(kind, level)},
                    {"score", level > 1 ? std::pow(3, level - 1) : 0}, {"type1", 48},
                    {"consumption1", slot == 13 ? 500 + 500 * level : 6000 + 500 * level + 500 * slot},
                    {"type2", below}, {"consumption2", below ? 3 : 0}, {"none", below}, {"level", levels[level - 1]}}),
                "gemid");
        }
    return rows;
}

void addGodAttributes(const Value& sets)
{
    for (int god = 1; god <= godCount; ++god) {
        const auto sum = Value::record(); // the attributes from all stars below `star`, including their runes
        for (int star = 0; star <= 10; ++star) {
            addRow(sets, 800099 + 10000 * god + 100 * star, sum.clone());
            for (int rune = 0; rune < 10; ++rune) {
                const auto column = "attribute" + std::to_string(runes[rune].attribute);
                const double amount = runeBonus(god, star, rune);
                addRow(sets, 800001 + 10000 * god + 100 * star + rune, Value::record({{column, amount}}));
                sum.set(column, sum[column].number() + amount);
            }
            sum.set("attribute100", sum["attribute100"].number() + 100 * (star + 1));
            for (const AttributeBonus& bonus : starBonuses) {
                const std::string column = "attribute" + std::to_string(bonus.attribute);
                sum.set(column, sum[column].number() + bonus.amount);
            }
        }
    }
    for (int slot = 1; slot <= 6 * godCount; ++slot)
        for (int level = 1; level <= 10; ++level) {
            const auto& gem = gems[(slot - 1) % 6];
            const double amount = std::round(gem.amount * std::pow(level, 1.4) * (1 + 0.1 * ((slot - 1) / 6)));
            addRow(sets, 500000 + 100 * slot + level,
                Value::record({{"attribute" + std::to_string(gem.attribute), amount}}));
        }
}

} // namespace tables
