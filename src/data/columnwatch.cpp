/*
 * Logs requests for columns that a watched table doesn't have. watchColumns() records a table's
 * column names and the identities of its rows, and installs report() as Value::whenLacking. When a
 * record lacks a field, report() finds its table by the record's identity and logs the name once.
 * Both work on the state in watch().
 */
#include "data/columnwatch.h"

#include "base/json.h"
#include "base/log.h"
#include "base/number.h"
#include "cfg/check/check.h"
#include "engine/files.h"

#include <map>
#include <set>
#include <unordered_map>

namespace {

struct Watched {
    std::set<std::string, std::less<>> columns; // those that were reported, too
    Value rows;                                 // kept, so that no other record takes their place
};

struct Watch {
    std::map<std::string, Watched, std::less<>> tables;
    // The pointers refer to keys of `tables`. They stay valid because a std::map doesn't move its
    // nodes and no table is erased.
    std::unordered_map<const void*, const std::string*> tableOf; // by row
};

Watch& watch()
{
    static auto& all = *new Watch; // still asked while the program ends
    return all;
}

// Readers of skill1, skill2 ... ask for one more than there are.
bool endsFamily(const Watched& table, std::string_view field)
{
    const auto last = field.find_last_of("0123456789");
    if (last == field.npos)
        return false;
    // For "skill12Lv", `last` is 6, `before` is 4 and `first` is 5, so the number is 12 and the
    // column looked for is "skill11Lv".
    const auto before = field.find_last_not_of("0123456789", last);
    const auto first = before == field.npos ? 0 : before + 1;
    const auto number = base::parseInteger(field.substr(first, last + 1 - first));
    return number && table.columns.contains(format("%s%d%s", field.substr(0, first), *number - 1, field.substr(last + 1)));
}

void report(const Value& record, std::string_view field)
{
    const auto row = watch().tableOf.find(record.identity());
    if (row == watch().tableOf.end())
        return;
    Watched& table = watch().tables[*row->second];
    if (table.columns.contains(field) || endsFamily(table, field))
        return;
    // Through endsFamily(), a reported "skill5" also silences a later "skill6".
    table.columns.emplace(field);
    logError("no table %s has a column called \"%s\"", *row->second, field);
}

} // namespace

void watchColumns(std::string_view name, const Value& rows)
{
    const auto text = files::read("cfg/columns/" + std::string(name) + ".json");
    if (!text || !rows.isRecord())
        return;
    const auto at = watch().tables.try_emplace(std::string(name)).first;
    // The old identities must go before the old rows are released below, or a new record at the
    // same address could be taken for a row of this table.
    for (const auto& row : at->second.rows.fields())
        watch().tableOf.erase(row.value.identity());
    at->second.rows = rows;
    for (const auto& column : readJson(*text, name)["columns"].fields())
        for (const auto& each : tables::columnsOf(column.key.text()))
            at->second.columns.insert(each);
    for (const auto& row : rows.fields())
        watch().tableOf[row.value.identity()] = &at->first;
    Value::whenLacking = report;
}
