// A guild's emblems, and what its best fighters earn each day.
#include "cfg/curves/made.h"

#include <cmath>

namespace tables {

using base::Value;

// Ten backgrounds with ten fronts on each; neighbours never share a colour.
Value guildEmblems()
{
    const Value white = Value::list({255, 255, 255});
    const Value colours[] = {Value::list({255, 128, 64}), Value::list({64, 128, 255}), Value::list({255, 214, 64}),
        Value::list({96, 200, 96}), Value::list({224, 64, 64}), Value::list({160, 96, 255}), Value::list({64, 208, 208}),
        Value::list({255, 112, 176}), Value::list({160, 112, 64}), Value::list({176, 224, 64}), Value::list({72, 72, 96}),
        Value::list({255, 176, 128}), Value::list({32, 96, 176}), Value::list({208, 160, 32}), Value::list({32, 128, 80}),
        Value::list({160, 32, 48}), Value::list({208, 160, 255}), Value::list({128, 224, 255}), Value::list({176, 48, 128}),
        Value::list({112, 80, 48}), Value::list({96, 144, 32}), Value::list({144, 152, 168}), Value::list({48, 48, 160})};
    const auto rows = Value::record();
    rows.set("0", Value::record({{"id", 0}, {"backgroundres", 10}, {"foregroundres", 20}, {"backgroundcolour", white},
                      {"foregroundcolour", Value::list({192, 192, 192})}}));
    for (int id = 1; id <= 100; ++id) {
        const int back = (id + 9) / 10, front = 11 + (id - 1) % 10;
        rows.set(std::to_string(id),
            Value::record({{"id", id}, {"backgroundres", back}, {"foregroundres", front}, {"backgroundcolour", white},
                {"foregroundcolour", colours[(id - 1) % std::size(colours)]}, {"queue", 100 * back + front - 10}}));
    }
    return rows;
}

// Each of the first twenty places has its own reward; after them ten places share one.
Value raidDamageRewards()
{
    const Curve best({{1, 1000}, {2, 700}, {4, 400}, {8, 180}, {20, 120}});
    const int shared[] = {100, 80, 70, 60, 50, 40, 30, 20};
    const auto rows = Value::record();
    for (int place = 1; place <= 100; ++place) {
        const double reward = place <= 20 ? std::round(best.at(place) / 10) * 10 : shared[(place - 21) / 10];
        rows.set(std::to_string(place),
            Value::record({{"ID", place}, {"num", place}, {"dailyReward", reward}, {"dailyRewardid", 301}, {"onoff", 1},
                {"spec", "第" + std::to_string(place)}}));
    }
    return rows;
}

} // namespace tables
