// tables: checks the game's tables. tables write: writes those that are made from curves.
#include "base/file.h"
#include "cfg/check/check.h"
#include "cfg/curves/made.h"

#include <cstdio>
#include <string_view>

int main(int count, char** arguments)
{
    if (count > 1 && std::string_view(arguments[1]) == "write")
        for (const auto& made : tables::madeTables())
            if (!base::writeFile("cfg/" + made.name + ".json", tables::tableText(made.rows())))
                return 1;
    const auto found = tables::check(tables::readTables("cfg"));
    for (const auto& [table, ids] : found.waiting)
        std::printf("%s: %d ids wait for rows still to be written\n", table.c_str(), ids);
    for (const auto& fault : found.faults)
        std::printf("%s\n", fault.c_str());
    return found.faults.empty() ? 0 : 1;
}
