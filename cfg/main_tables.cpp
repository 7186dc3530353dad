// The program build/tables. Without arguments, it checks the game's tables, and prints nothing if they are correct.
// With the argument `write`, it also writes the tables that are calculated (cfg/curves/calculatedtables.h).
#include "base/file.h"
#include "base/json.h"
#include "cfg/check/check.h"
#include "cfg/curves/calculatedtables.h"

#include <cstdio>
#include <filesystem>
#include <string_view>

namespace {

// Tables are read from cfg/ in the current folder. If it is not there, continues in the project's folder, which
// contains this program. Returns false if neither has the tables.
bool enterProjectFolder()
{
    constexpr const char* anyTable = "cfg/rolelist.json";
    if (std::filesystem::exists(anyTable))
        return true;
    const auto folder = base::findFolderWith(anyTable);
    if (folder)
        std::filesystem::current_path(*folder);
    return folder.has_value();
}

} // namespace

int main(int count, char** arguments)
{
    const bool writes = count == 2 && std::string_view(arguments[1]) == "write";
    if (count > 1 && !writes)
        return std::fprintf(stderr, "usage: tables [write]\nWithout \"write\", the tables are only checked.\n"), 2;
    if (!enterProjectFolder())
        return std::fprintf(stderr, "cannot find the folder cfg/ here, beside this program or in the folders above it\n"), 2;
    bool allCurrent = true;
    for (const auto& calculated : tables::calculatedTables()) {
        const auto file = "cfg/" + calculated.name + ".json", current = base::readFile(file).value_or("{}");
        const auto text = tables::tableText(calculated, base::readJson(current).value);
        if (text == current)
            continue;
        if (writes && base::writeFile(file, text))
            continue;
        std::printf(writes
                ? "%s: cannot write the table\n"
                : "%s: the table differs from what cfg/curves/ calculates. Change it there, not in the table, "
                  "and then run build/tables write, which overwrites the table.\n",
            calculated.name.c_str());
        allCurrent = false;
    }
    const auto findings = tables::check(tables::readTables("cfg"));
    for (const auto& [table, ids] : findings.missingRows)
        std::printf("%s: %d references to rows that do not exist yet\n", table.c_str(), ids);
    for (const auto& fault : findings.faults)
        std::printf("%s\n", fault.c_str());
    return allCurrent && findings.faults.empty() ? 0 : 1;
}
