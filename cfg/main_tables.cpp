// tables: checks the game's tables. tables write: writes those that are made from curves.
#include "base/file.h"
#include "base/json.h"
#include "cfg/check/check.h"
#include "cfg/curves/made.h"

#include <cstdio>
#include <string_view>

int main(int count, char** arguments)
{
    if (count > 1 && std::string_view(arguments[1]) == "write")
        for (const auto& made : tables::madeTables()) {
            const auto file = "cfg/" + made.name + ".json";
            if (!base::writeFile(file, tables::tableText(made, base::readJson(base::readFile(file).value_or("{}")).value)))
                return 1;
        }
    const auto found = tables::check(tables::readTables("cfg"));
    for (const auto& [table, ids] : found.waiting)
        std::printf("%s: %d ids wait for rows still to be written\n", table.c_str(), ids);
    for (const auto& fault : found.faults)
        std::printf("%s\n", fault.c_str());
    return found.faults.empty() ? 0 : 1;
}
