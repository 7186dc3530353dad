/*
 * Reads tables from JSON files on first use and keeps them in memory, where rule() looks up single
 * settings. Separate helpers draw a weighted random row and fill in texts.
 */
#include "server/tables.h"

#include "base/file.h"
#include "base/json.h"
#include "base/log.h"
#include "cfg/columnwatch.h"

namespace server {

Value Tables::operator()(std::string_view table)
{
    // A failed search also stays in the map as a missing value, so each table is searched for at
    // most once.
    const auto [found, isNew] = loaded_.try_emplace(std::string(table));
    if (isNew && base::isSafeRelativePath(table)) {
        const std::string file = std::string(table) + ".json";
        std::vector<std::string> places{folder_};
        if (!updates_.empty())
            // The client searches these folders in the same order.
            places = {updates_ + "res/src/cfg/", updates_ + "src/cfg/", folder_};
        for (const std::string& place : places)
            if (const auto text = found->second.missing() ? base::readFile(place + file) : std::nullopt)
                found->second = base::readJson(*text, place + file);
        if (found->second.missing())
            base::logWarning("cannot find the table %s in %s", table, folder_);
#ifdef WATCH_COLUMNS
        tables::watchColumns(tables::Reader::Server, folder_, table, found->second);
#endif
    }
    return found->second;
}

double Tables::rule(std::string_view name, double defaultValue)
{
    const Value row = (*this)("commondata")[name];
    return (row.isRecord() ? row["value"] : row).number(defaultValue);
}

Value drawRow(base::Random& random, const std::vector<Value>& rows, std::string_view weight)
{
    double total = 0;
    for (const Value& row : rows)
        total += row[weight].number();
    double left = random.between(0, total);
    // With weights 1 and 3, a draw of 2.5 leaves 1.5 after the first row and -1.5 after the
    // second, which is returned.
    for (const Value& row : rows)
        if ((left -= row[weight].number()) < 0)
            return row;
    // Reached when no row brings `left` below 0, for example if all weights are 0.
    return rows.empty() ? Value() : rows.back();
}

std::string fillPlaceholders(std::string text, const Value& words)
{
    for (const auto& [name, value] : words.fields()) {
        const std::string placeholder = "{" + name.text() + "}", text_ = value.toText();
        // Searching on behind the inserted text prevents an endless loop when a value contains its
        // own placeholder.
        for (auto at = text.find(placeholder); at != text.npos; at = text.find(placeholder, at + text_.size()))
            text.replace(at, placeholder.size(), text_);
    }
    return text;
}

} // namespace server
