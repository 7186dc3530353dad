// Emblems of guilds, and the daily rewards for the members who have done the most damage in raids.
#include "cfg/curves/calculatedtables.h"

#include "base/format.h"

#include <cmath>

namespace tables {

using base::Value;

Value colourValue(unsigned rgb)
{
    return Value::list({static_cast<int>(rgb >> 16), static_cast<int>(rgb >> 8 & 255), static_cast<int>(rgb & 255)});
}

// An emblem is a combination of one of ten backgrounds and one of ten symbols. Each background has its own colour.
// Symbols are light on dark backgrounds and dark on light ones.
Value guildEmblems()
{
    struct Background {
        unsigned colour;
        bool isLight = false;
    };
    constexpr Background backgrounds[] = {{0x2f5fc0}, {0xa8342f}, {0xf4ead0, true}, {0x2f7a4a}, {0xf2bc42, true},
        {0x5a3a8a}, {0xb8dcee, true}, {0x2a2f4a}, {0xc8642e}, {0x2f7f8c}};
    constexpr unsigned light[] = {
        0xfff4d0, 0xffd24a, 0x9adcff, 0xb0f0b8, 0xffb0b8, 0xffffff, 0xffc896, 0xdcc0ff, 0xd0d8e8, 0xf0f07a};
    constexpr unsigned dark[] = {
        0x2a3f8a, 0x8a2430, 0x1f5a3a, 0x5a2a6a, 0x6a3f24, 0x2a2238, 0x1f5f6a, 0x9a3a5a, 0x3f3a9a, 0x5a6420};
    const auto rows = Value::record();
    rows.set("0",
        Value::record({{"id", 0}, {"backgroundres", 10}, {"foregroundres", 20},
            {"backgroundcolour", colourValue(0xffffff)}, {"foregroundcolour", Value::list({192, 192, 192})}}));
    for (int id = 1; id <= 100; ++id) {
        const int back = (id + 9) / 10, front = 11 + (id - 1) % 10;
        const Background& background = backgrounds[back - 1];
        rows.set(std::to_string(id),
            Value::record({{"id", id}, {"backgroundres", back}, {"foregroundres", front},
                {"backgroundcolour", colourValue(background.colour)},
                {"foregroundcolour", colourValue((background.isLight ? dark : light)[(front - 11 + back) % 10])},
                {"queue", 100 * back + front - 10}}));
    }
    return rows;
}

// Calculates the daily rewards for the guild members who have done the most damage in raids. Each of the first twenty
// ranks has its own reward. Lower ranks share a reward in groups of ten.
Value raidDamageRewards()
{
    const Curve rewardCurve({{1, 1000}, {2, 700}, {4, 400}, {8, 180}, {20, 120}});
    const int sharedRewards[] = {100, 80, 70, 60, 50, 40, 30, 20};
    const auto rows = Value::record();
    for (int rank = 1; rank <= 100; ++rank) {
        const double reward = rank <= 20 ? std::round(rewardCurve.at(rank) / 10) * 10 : sharedRewards[(rank - 21) / 10];
        rows.set(std::to_string(rank),
            Value::record({{"ID", rank}, {"num", rank}, {"dailyReward", reward}, {"dailyRewardid", 301}, {"onoff", 1},
                {"spec", "第" + std::to_string(rank)}}));
    }
    return rows;
}

// Adds the rewards that players see for the bosses of a raid. They are copied from the drop lists of these bosses,
// because players must see what they can really get.
void addRaidRewards(const Value& rows)
{
    const Value drops = readTableFile("droplist"), bundles = readTableFile("baglist");
    for (const Value& mission : readTableFile("guildmission").items())
        for (const auto& [rewardColumn, dropColumn] :
            {std::pair{"dropPropsId", "dropconfigid"}, {"jishazhanshi", "jishaconfigid"}}) {
            const Value list = drops[mission[dropColumn].toText()], props = Value::list();
            for (int at = 1; list.has(base::format("bag%d", at)); ++at) {
                const Value bundle = bundles[list[base::format("bag%d", at)].toText()];
                props.push(Value::list({bundle["obj1"], bundle["num1"]}));
            }
            addRow(rows, mission[rewardColumn].id(), Value::record({{"name", list["name"]}, {"props", props}}));
        }
}

} // namespace tables
