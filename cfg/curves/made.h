// Tables that a few curves describe better than a hundred rows written by hand.
// Change the curve, run `build/tables write`, and commit both.
#pragma once

#include "base/value.h"

#include <string>
#include <vector>

namespace tables {

struct Made {
    std::string name;
    base::Value (*rows)();
};

const std::vector<Made>& madeTables();
std::string tableText(const base::Value& rows); // one row a line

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

} // namespace tables
