// `tables` checks the game's tables. `tables write` also writes the tables that are calculated from curves.
#include "base/file.h"
#include "base/json.h"
#include "cfg/check/check.h"
#include "cfg/curves/calculatedtables.h"

#include <cstdio>
#include <string_view>

int main(int count, char** arguments)
{
    const bool writes = count > 1 && std::string_view(arguments[1]) == "write";
    bool good = true;
    for (const auto& made : tables::calculatedTables()) {
        const auto file = "cfg/" + made.name + ".json", now = base::readFile(file).value_or("{}");
        const auto text = tables::tableText(made, base::readJson(now).value);
        if (text == now)
            continue;
        if (writes && base::writeFile(file, text))
            continue;
        std::printf(writes ? "%s: cannot be written\n" : "%s: differs from its curve, run build/tables write\n", made.name.c_str());
        good = false;
    }
    const auto found = tables::check(tables::readTables("cfg"));
    for (const auto& [table, ids] : found.missingRows)
        std::printf("%s: %d ids wait for rows still to be written\n", table.c_str(), ids);
    for (const auto& fault : found.faults)
        std::printf("%s\n", fault.c_str());
    return good && found.faults.empty() ? 0 : 1;
}
