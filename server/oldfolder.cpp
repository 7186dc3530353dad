#include "server/oldfolder.h"

#include "base/file.h"
#include "base/json.h"

#include <filesystem>
#include <set>

namespace server {

using base::Value;

namespace {

// Returns the last line that can be read as JSON. Later lines can be incomplete, if the server was killed while
// writing.
Value lastLine(std::string lines, const std::string& file)
{
    lines.resize(lines.rfind('\n') + 1);
    while (!lines.empty()) {
        lines.pop_back();
        const std::size_t begin = lines.rfind('\n') + 1;
        if (const Value line = base::readJson(std::string_view(lines).substr(begin), file); line.isRecord())
            return line;
        lines.resize(begin);
    }
    return {};
}

} // namespace

void readOldFolder(const std::string& folder,
    const std::function<void(const std::string& name, const Value& record, std::int64_t number)>& handleRecord)
{
    std::set<std::string> names;
    std::error_code none;
    for (const std::string part : {"accounts/", "people/", "shared/"})
        for (const auto& entry : std::filesystem::directory_iterator(folder + part, none)) {
            const std::string file = entry.path().filename();
            if (file.ends_with(".json") || file.ends_with(".json.new"))
                names.insert(part + file.substr(0, file.find('.')));
        }
    for (const std::string& name : names) {
        const std::string file = folder + name + ".json";
        const auto text = base::readFile(file), lines = base::readFile(file + ".new");
        const Value own = text ? base::readJson(*text, file) : Value();
        const Value newer = lines ? lastLine(*lines, file + ".new") : Value();
        const Value record = newer.isRecord() && (!own.isRecord() || newer["upTo"].number() > own["upTo"].number())
            ? newer
            : own;
        if (!record.isRecord())
            continue;
        const auto number = record["upTo"].integer();
        // The old server saved the last number of Store::nextNumber() as a field `upTo` in each file. This field does
        // not belong to the record, so it is removed. If the record had a field `upTo` of its own, its value is lost.
        record.remove("upTo");
        if (record["last"].isNull())
            record.remove("last");
        handleRecord(name, record, number);
    }
}

} // namespace server
