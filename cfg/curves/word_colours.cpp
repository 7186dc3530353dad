// The numbers in the descriptions of skills and talents stand out in colours.
#include "cfg/curves/made.h"

namespace tables {

namespace {

void colour(const base::Value& rows, const std::string& word, const base::Value& rgb)
{
    rows.set(word, base::Value::record({{"id", word}, {"color", rgb}}));
}

base::Value numbers(int seconds, int percents, const std::vector<std::string>& digits)
{
    const auto yellow = base::Value::list({255, 255, 0}), green = base::Value::list({0, 255, 0});
    const auto rows = base::Value::record();
    for (const auto& digit : digits)
        colour(rows, digit, yellow);
    for (int n = 1; n <= seconds; ++n)
        colour(rows, std::to_string(n) + "秒", yellow);
    for (int n = 1; n <= percents; ++n)
        colour(rows, std::to_string(n) + "%%", green); // the words are patterns, in which %% is a percent sign
    return rows;
}

} // namespace

base::Value skillDescColor()
{
    const auto rows = numbers(240, 500, {"0", "1", "2", "4", "8"});
    colour(rows, "@", base::Value::list({248, 82, 0})); // where the worked out numbers come
    return rows;
}

base::Value talentDesColor() { return numbers(60, 100, {"1", "2", "3", "4", "5", "6", "7", "8", "9"}); }

} // namespace tables
