// Currencies and other amounts that a role has outside its bag, such as gold, diamonds and dust. Each of them is
// identified by an item id.
#pragma once

#include "base/value.h"
#include "rules/commands.h"

struct CurrencyField {
    std::int64_t item;
    const char *part, *record, *field; // where the amount is in the role's data; `record` can be ""
    Command push;                      // the command with which the server sends the new total
    // Only for amounts that regenerate: the name of the field, next to `field`, with the time from which the next unit
    // is counted.
    const char* sinceField = nullptr;
};
const CurrencyField* currencyFieldOf(std::int64_t item); // null: items with this id are in the bag
base::Value currencyRecord(const base::Value& role, const CurrencyField& currency); // returns the record that contains `currency.field`
