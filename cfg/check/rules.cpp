#include "cfg/check/rules.h"

#include "base/format.h"

#include <cmath>
#include <cstdlib>

namespace tables {

using base::Value;

bool isNone(const Value& value)
{
    return value.isNull() || (value.isNumber() && value.number() == 0) || (value.isText() && value.view().empty()) ||
        (value.isList() && value.empty());
}

namespace {

using Arguments = std::vector<std::string>;

// Checks a column that contains the id of another row in the same table, such as the next task. Following these ids
// must not lead in a circle.
void checkChain(const Value& rows, const Arguments& arguments, const Report& report)
{
    const auto& column = arguments.front();
    for (const auto& row : rows.fields()) {
        Value next = row.value;
        std::size_t steps = 0;
        while (!isNone(next[column]) && steps <= rows.size()) {
            next = rows[next[column].toText()];
            ++steps;
        }
        if (steps > rows.size())
            report(row.key.toText(), column, "leads in a circle");
    }
}

// Checks that the rows are numbered without gaps, beginning with the number in `arguments`.
void checkNumbering(const Value& rows, const Arguments& arguments, const Report& report)
{
    const long first = std::strtol(arguments.front().c_str(), nullptr, 10);
    for (std::size_t i = 0; i < rows.size(); ++i) {
        const auto key = std::to_string(first + static_cast<long>(i));
        if (!rows.has(key))
            return report(key, "", "is missing, but rows must be numbered without gaps");
    }
}

// Checks that the lists in these columns have the same length, because their items belong together.
void checkSameLength(const Value& rows, const Arguments& arguments, const Report& report)
{
    for (const auto& row : rows.fields())
        for (const auto& column : arguments)
            if (row.value[column].size() != row.value[arguments.front()].size())
                report(row.key.toText(), column, "must have as many entries as " + arguments.front());
}

// Checks that all columns after the first empty one are empty, too, because code stops reading at the first empty
// column.
void checkNoEmptyBetween(const Value& rows, const Arguments& arguments, const Report& report)
{
    for (const auto& row : rows.fields()) {
        bool ended = false;
        for (const auto& column : arguments) {
            const bool none = isNone(row.value[column]);
            if (ended && !none)
                report(row.key.toText(), column, "is never read, because a column before it is empty");
            ended = ended || none;
        }
    }
}

// Checks that the values in a column don't become lower from one row to the next.
void checkRising(const Value& rows, const Arguments& arguments, const Report& report)
{
    for (const auto& column : arguments) {
        double previous = -INFINITY;
        for (const auto& key : rows.keysById()) {
            const double current = rows[key][column].number();
            if (current < previous)
                report(key.toText(), column, "is lower than in the row before");
            previous = current;
        }
    }
}

// Checks that the placeholders of a text fit their values. The text is in the first column, and the values are in the
// other columns. A text without placeholders is also allowed.
void checkPlaceholders(const Value& rows, const Arguments& arguments, const Report& report)
{
    for (const auto& row : rows.fields()) {
        const auto text = row.value[arguments.front()].text();
        std::string kinds;
        for (std::size_t i = 1; i < arguments.size(); ++i) {
            const Value value = row.value[arguments[i]];
            kinds += value.isText() ? 's' : value.number() == std::floor(value.number()) ? 'd' : 'f';
        }
        if (text.find('%') != std::string::npos && !base::formatTakes(text, kinds))
            report(row.key.toText(), arguments.front(),
                "has placeholders that do not fit the values in the other columns");
    }
}

} // namespace

Rule findRule(std::string_view name)
{
    static const std::pair<std::string_view, Rule> rules[] = {{"chain", checkChain}, {"gapless", checkNumbering},
        {"together", checkSameLength}, {"unbroken", checkNoEmptyBetween}, {"rising", checkRising}, {"fits", checkPlaceholders}};
    for (const auto& [ruleName, rule] : rules)
        if (ruleName == name)
            return rule;
    return nullptr;
}

} // namespace tables
