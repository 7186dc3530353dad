// Currencies, such as gold, diamonds and dust. They have item ids like the items in the bag, but the role's record has
// a separate field for the amount of each currency.
#pragma once

#include "base/value.h"
#include "rules/commands.h"

struct CurrencyField {
    std::int64_t item;
    // The amount is in role[part][record][field]. If `record` is "", it is in role[part][field].
    const char *part, *record, *field;
    Command push; // the command with which the server sends the new amount
    // Only for amounts that regenerate: the name of another field in the same record. It has the time from which the
    // wait for the next unit is counted.
    const char* sinceField = nullptr;
};
const CurrencyField* currencyFieldOf(std::int64_t item); // null if the item is not a currency
// Returns the record that contains `currency.field`. Creates it if it is missing. `role` is the role's whole record.
base::Value currencyRecord(const base::Value& role, const CurrencyField& currency);
