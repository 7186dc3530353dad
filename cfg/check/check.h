// Checks the game's tables for mistakes. Compares every row with the columns that its table declares. These
// declarations are in cfg/columns, and cfg/README.md explains them.
#pragma once

#include "base/value.h"

#include <map>
#include <set>
#include <string>
#include <vector>

namespace tables {

struct Tables {
    std::map<std::string, base::Value> rows;         // by table name
    std::map<std::string, base::Value> declarations; // by table name: the content of the table's file in cfg/columns
    // By layout name: all texts on the layout. Contains only layouts that are named in the field `screens` of a
    // declaration.
    std::map<std::string, std::set<std::string>> screens;
    std::vector<std::string> unreadableFiles; // for each file that is not valid JSON: its name and the error
};

struct Findings {
    std::vector<std::string> faults; // "table row column: what is wrong"
    // By table name: the number of references to rows that don't exist. Contains only tables that are not finished yet:
    // they have no file, or their declaration has the field `open`. In all other tables, such a reference is a fault.
    std::map<std::string, int> missingRows;
};

// A declaration can describe several columns with one name. This function returns their names. "skill{1..3}" means
// skill1, skill2 and skill3. "{stage}" is replaced by the name of each quality stage, such as "green2", and
// "{attribute}" by each attribute id.
std::vector<std::string> columnsOf(const std::string& name);

Tables readTables(const std::string& folder);
Findings check(const Tables& tables);

} // namespace tables
