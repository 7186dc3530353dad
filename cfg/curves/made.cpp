/*
 * Pairs table names with the functions that calculate their rows, writes rows as JSON text, and
 * interpolates between the points of a Curve. The constructor of Curve calculates one slope for
 * each point, and at() blends the two around x.
 */
#include "cfg/curves/made.h"

#include "base/json.h"

#include <algorithm>

namespace tables {

const std::vector<Made>& madeTables()
{
    static const std::vector<Made> all = {
        {"roleLevel", roleLevel},
        {"dailyformula", dailyFormula},
        {"ratetransform", rateTransform},
        {"skilldesccolor", skillDescColor},
        {"talentdescolor", talentDesColor},
        {"autoactivitytype1", spendingGoals},
        {"autoactivitytype2", rechargeGoals},
        {"autoactivitytype3", singleRechargeGoals},
        {"autoactivityoverall", loopActivities},
        {"gildesignet", guildEmblems},
        {"dailydps", raidDamageRewards},
    };
    return all;
}

std::string tableText(const base::Value& rows)
{
    std::string text = "{";
    // Only before the first row is the text a lone brace, so commas stand just between rows.
    for (const auto& row : rows.fields())
        text += (text.size() > 1 ? ",\n" : "\n") + base::writeJson(row.key) + ": " + base::writeJson(row.value);
    return text + "\n}\n";
}

// Needs at least two points with rising x, because steepness() divides by the distance between
// neighbours.
Curve::Curve(std::vector<Point> points) : points_(std::move(points)), slopes_(points_.size())
{
    const auto steepness = [this](std::size_t i) {
        return (points_[i + 1].y - points_[i].y) / (points_[i + 1].x - points_[i].x);
    };
    const std::size_t last = points_.size() - 1;
    slopes_[0] = steepness(0);
    slopes_[last] = steepness(last - 1);
    for (std::size_t i = 1; i < last; ++i) {
        const double before = steepness(i - 1), after = steepness(i);
        // The harmonic mean leans towards the flatter side, so that the curve doesn't overshoot:
        // -300 and -150 give -200. Peaks, valleys and flat sides get 0.
        slopes_[i] = before * after > 0 ? 2 * before * after / (before + after) : 0;
    }
}

double Curve::at(double x) const
{
    std::size_t i = 0;
    while (i + 2 < points_.size() && x > points_[i + 1].x)
        ++i;
    const Point &a = points_[i], &b = points_[i + 1];
    // Beyond the outer points, the clamp holds the curve at their y.
    const double width = b.x - a.x, t = std::clamp((x - a.x) / width, 0.0, 1.0), u = 1 - t;
    return a.y * (1 + 2 * t) * u * u + b.y * t * t * (3 - 2 * t) + width * t * u * (slopes_[i] * u - slopes_[i + 1] * t);
}

} // namespace tables
