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
    std::map<std::string, base::Value> rows;     // by table name
    std::map<std::string, base::Value> declarations; // by table name: the declaration with the table's columns, key and rules
    std::map<std::string, std::set<std::string>> screens; // by table name: the texts on the layouts that `screens` names
    std::vector<std::string> unreadableFiles;                  // names of files that are not valid JSON, and the reason
};

struct Findings {
    std::vector<std::string> faults;    // "table row column: what is wrong"
    std::map<std::string, int> missingRows; // by table name: number of ids that refer to rows which have not been written yet
};

// Returns all columns that a declared name stands for. "skill{1..3}" stands for skill1, skill2 and skill3. {stage} in a
// name stands for each quality stage, and {attribute} for each attribute id.
std::vector<std::string> columnsOf(const std::string& name);

Tables readTables(const std::string& folder);
Findings check(const Tables& tables);

} // namespace tables
