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
    // By name of a table that is not finished yet: number of ids that refer to rows which it doesn't have yet.
    std::map<std::string, int> missingRows;
};

// Returns all columns for which a name in a declaration stands. "skill{1..3}" stands for skill1, skill2 and skill3.
// "{stage}" in a name stands for the name of each quality stage, such as "green2", and "{attribute}" for each attribute
// id.
std::vector<std::string> columnsOf(const std::string& name);

Tables readTables(const std::string& folder);
Findings check(const Tables& tables);

} // namespace tables
