// What a role has beside its bag, by the item that stands for it: gold, diamonds, dust and the like.
#pragma once

#include "base/value.h"
#include "rules/commands.h"

struct Purse {
    std::int64_t item;
    const char *part, *record, *field; // where the role keeps it
    Command push;                      // tells its new total
    const char* since = nullptr;       // beside the field, where it grows with the time: from when the next one is counted
};
const Purse* purseOf(std::int64_t item); // null for what lies in the bag
base::Value openedIn(const base::Value& role, const Purse& purse); // the record with its field
