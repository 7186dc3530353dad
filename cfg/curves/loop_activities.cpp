// Calculates the tables of the events that are held every few days. They give rewards for spending diamonds, for the
// sum of all payments, or for a single large payment.
#include "cfg/curves/calculatedtables.h"

#include "base/format.h"

#include <algorithm>

namespace tables {

namespace {

using base::Value;

// One of the three kinds of events. They give rewards for spent diamonds, for the sum of all payments, or for a single
// payment. `targets` are the amounts that players must reach, in diamonds.
struct Kind {
    int type, conditionType;
    const char *name, *goal, *directions;
    std::vector<int> targets;
    int rounds; // number of different sets of rewards; each time the event is held again, it has the next set
};

const Kind kinds[] = {
    {1, 31, "消耗%d", "累计消耗氪钻数量达到", "活动期间累计消耗氪钻，达到目标即可领取奖励。",
        {500, 1000, 2000, 3000, 5000, 10000, 15000, 20000, 30000, 40000, 60000, 80000}, 4},
    {2, 33, "充值%d", "累计充值达到", "活动期间累计充值，达到目标即可领取奖励。",
        {60, 300, 600, 2000, 5000, 10000, 20000}, 7},
    {3, 32, "单笔%d", "单笔充值达到", "活动期间单笔充值达到目标即可领取奖励。", {300, 980, 2980, 6480}, 8},
};

int goalId(const Kind& kind, int round, int target) { return kind.type * 1000000 + round * 100 + target + 1; }

// Returns the row of a goal. `target` is an index in Kind::targets. In the event for spending diamonds, players can
// choose the reward of every fourth goal: the shards of one of two heroes.
Value goalRow(const Kind& kind, int round, int target)
{
    static const int shards[] = {1210431, 1210551, 1210621};
    const int targetAmount = kind.targets[target], first = shards[round % 3], second = shards[(round + 1) % 3];
    const bool hasChoice = kind.type == 1 && target % 4 == 3;
    const int count = std::clamp(targetAmount / 250, 1, 80);
    const auto row = Value::record({{"id", goalId(kind, round, target)}, {"condition_type", kind.conditionType},
        {"condition", targetAmount}, {"name", base::format(kind.name, targetAmount)}, {"des", kind.goal},
        {"itemicon", "baoxiang" + std::to_string(1 + 3 * target / static_cast<int>(kind.targets.size())) + ".png"}});
    int slot = 0;
    const auto reward = [&](int item, int number) {
        row.set("reid" + std::to_string(++slot), item);
        row.set("renum" + std::to_string(slot), number);
    };
    reward(first, count);
    if (hasChoice) {
        reward(second, count);
        row.set("choice", 1);
    } else {
        reward(48, 50 * targetAmount);
        reward(101, std::max(5, targetAmount / 50));
    }
    return row;
}

Value goals(const Kind& kind)
{
    const auto rows = Value::record();
    for (int round = 0; round < kind.rounds; ++round)
        for (int target = 0; target < static_cast<int>(kind.targets.size()); ++target)
            rows.set(std::to_string(goalId(kind, round, target)), goalRow(kind, round, target));
    return rows;
}

} // namespace

Value spendingGoals() { return goals(kinds[0]); }
Value rechargeGoals() { return goals(kinds[1]); }
Value singleRechargeGoals() { return goals(kinds[2]); }

// Calculates when the events are held. From a server's third day on, all three kinds of events begin again every three
// days. They were also held on all servers at the Mid-Autumn Festival of 2016.
Value loopActivities()
{
    const auto rows = Value::record();
    const auto add = [&rows](const Kind& kind, int id, int day, const char* date) {
        const auto row = Value::record({{"ID", id}, {"type", kind.type}, {"timetype", day ? 1 : 2}});
        if (day)
            row.set("day", day);
        row.set("date", date);
        row.set("last", 3);
        row.set("directions", kind.directions);
        for (int target = 0; target < static_cast<int>(kind.targets.size()); ++target)
            row.set("item" + std::to_string(target + 1), goalId(kind, day / 3 % kind.rounds, target));
        rows.set(std::to_string(id), row);
    };
    for (const auto& kind : kinds)
        for (int day = 3; day < 700; day += 3)
            add(kind, kind.type * 10000 + day * 10, day, "1900/1/1");
    for (const auto& kind : kinds)
        add(kind, 60040 + 10 * kind.type, 0, "2016/9/16");
    return rows;
}

} // namespace tables
