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

// The column contains the id of the next row in the same table. The chain of these rows must come to an end.
void checkChain(const Value& rows, const Arguments& arguments, const Report& report)
{
    const auto& column = arguments.front();
    for (const auto& row : rows.fields()) {
        Value at = row.value;
        std::size_t steps = 0;
        while (!isNone(at[column]) && steps <= rows.size()) {
            at = rows[at[column].toText()];
            ++steps;
        }
        if (steps > rows.size())
            report(row.key.toText(), column, "the chain never ends");
    }
}

// The rows must be numbered without gaps, beginning with the given number.
void checkNumbering(const Value& rows, const Arguments& arguments, const Report& report)
{
    const long first = std::strtol(arguments.front().c_str(), nullptr, 10);
    for (std::size_t i = 0; i < rows.size(); ++i) {
        const auto key = std::to_string(first + static_cast<long>(i));
        if (!rows.has(key))
            return report(key, "", "this row is missing between the others");
    }
}

// The lists in these columns must have the same length, because their items belong together.
void checkSameLength(const Value& rows, const Arguments& arguments, const Report& report)
{
    for (const auto& row : rows.fields())
        for (const auto& column : arguments)
            if (row.value[column].size() != row.value[arguments.front()].size())
                report(row.key.toText(), column, "is not as long as " + arguments.front());
}

// After the first empty column, all others must be empty, too, because code stops reading there.
void checkNoEmptyBetween(const Value& rows, const Arguments& arguments, const Report& report)
{
    for (const auto& row : rows.fields()) {
        bool ended = false;
        for (const auto& column : arguments) {
            const bool none = isNone(row.value[column]);
            if (ended && !none)
                report(row.key.toText(), column, "is never read: a member before it is empty");
            ended = ended || none;
        }
    }
}

// The value in this column must not be lower than in the row before.
void checkRising(const Value& rows, const Arguments& arguments, const Report& report)
{
    for (const auto& column : arguments) {
        double before = -INFINITY;
        for (const auto& key : rows.keysById()) {
            const double now = rows[key][column].number();
            if (now < before)
                report(key.toText(), column, "is less than in the row before");
            before = now;
        }
    }
}

// The first column contains a format, and the other columns the values for its placeholders. A text without
// placeholders is also allowed.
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
            report(row.key.toText(), arguments.front(), "its placeholders do not fit the columns that fill them");
    }
}

} // namespace

Rule findRule(std::string_view name)
{
    static const std::pair<std::string_view, Rule> all[] = {{"chain", checkChain}, {"gapless", checkNumbering},
        {"together", checkSameLength}, {"unbroken", checkNoEmptyBetween}, {"rising", checkRising}, {"fits", checkPlaceholders}};
    for (const auto& [known, rule] : all)
        if (known == name)
            return rule;
    return nullptr;
}

} // namespace tables
