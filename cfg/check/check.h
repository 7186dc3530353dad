// Finds what is broken in the game's tables before a player does: every row is compared
// with the columns that cfg/columns declares. cfg/README.md tells how to declare them.
#pragma once

#include "base/value.h"

#include <map>
#include <set>
#include <string>
#include <vector>

namespace tables {

struct Tables {
    std::map<std::string, base::Value> rows;     // by table name
    std::map<std::string, base::Value> declared; // by table name: its columns, key and rules
    std::map<std::string, std::set<std::string>> screens; // what stands on the layouts that tables name as screens
    std::vector<std::string> unreadable;                  // files that are no JSON, and why
};

struct Findings {
    std::vector<std::string> faults;    // "table row column: what is wrong"
    std::map<std::string, int> waiting; // by table: ids asked of it whose rows are still to be written
};

// "skill{1..3}" stands for skill1, skill2 and skill3; {stage} and {attribute} for their usual suffixes.
std::vector<std::string> columnsOf(const std::string& name);

Tables readTables(const std::string& folder);
Findings check(const Tables& tables);

} // namespace tables
