#include "cfg/columnwatch.h"

#include "base/file.h"
#include "base/format.h"
#include "base/json.h"
#include "base/log.h"
#include "base/number.h"
#include "cfg/check/check.h"

#include <map>
#include <set>
#include <unordered_map>

namespace tables {

using base::Value;

void (*onUnknownColumn)(const std::string& message) = [](const std::string& message) { base::logError("%s", message); };

namespace {

struct WatchedTable {
    std::string table;
    std::set<std::string, std::less<>> columns; // all declared columns, and unknown ones that were already reported
    // Keeps the rows in memory, so that no other record can get the address of a row. Otherwise, Watch::tableOf would
    // take that record for a row of this table.
    Value rows;
};

struct Watch {
    std::map<std::pair<Reader, std::string>, WatchedTable> tables;
    std::unordered_map<const void*, WatchedTable*> tableOf; // the table of each row, by the row's address
};

Watch& watch()
{
    static auto& all = *new Watch; // never deleted, because tables may still be read while the program ends
    return all;
}

// Returns whether the field would be the next or the previous one in a series of numbered columns. Reading such a field
// is not a mistake: a loop over skill1, skill2 and so on ends at the first number that doesn't exist, and code reads
// skill0 if a role has no skill.
bool isNextToNumberedColumns(const WatchedTable& table, std::string_view field)
{
    const auto last = field.find_last_of("0123456789");
    if (last == field.npos)
        return false;
    const auto before = field.find_last_not_of("0123456789", last);
    const auto first = before == field.npos ? 0 : before + 1;
    const auto number = base::parseInteger(field.substr(first, last + 1 - first));
    const auto has = [&](std::int64_t other) {
        return table.columns.contains(base::format("%s%d%s", field.substr(0, first), other, field.substr(last + 1)));
    };
    return number && (has(*number - 1) || has(*number + 1));
}

void reportUnknownColumn(const Value& record, std::string_view field)
{
    const auto row = watch().tableOf.find(record.identity());
    if (row == watch().tableOf.end())
        return;
    WatchedTable& table = *row->second;
    if (table.columns.contains(field) || isNextToNumberedColumns(table, field))
        return;
    table.columns.emplace(field);
    onUnknownColumn(base::format("the table %s has no column \"%s\"", table.table, field));
}

} // namespace

void watchColumns(Reader reader, const std::string& folder, std::string_view name, const Value& rows)
{
    const auto text = base::readFile(folder + "columns/" + std::string(name) + ".json");
    if (!text || !rows.isRecord())
        return;
    WatchedTable& table = watch().tables[{reader, std::string(name)}];
    for (const auto& row : table.rows.fields())
        watch().tableOf.erase(row.value.identity());
    table.table = name;
    table.rows = rows;
    for (const auto& column : base::readJson(*text).value["columns"].fields())
        for (const auto& columnName : columnsOf(column.key.text()))
            table.columns.insert(columnName);
    for (const auto& row : rows.fields())
        watch().tableOf[row.value.identity()] = &table;
    Value::onMissingField = reportUnknownColumn;
}

} // namespace tables
