// Reads cells of tables that contain several values. The values are numbered from 1.
#pragma once

#include "rules/basenames.h"

// Returns the value with this number. `values` is either a list, or a record whose keys are the numbers.
inline Value cell(const Value& values, int number) { return values.isList() ? values[number - 1] : values[number]; }

// Returns the number for a place. `values` is a list or record as in cell(), or a single number that is valid for all
// places.
inline double numberAt(const Value& values, int place) { return values.isNumber() ? values.number() : cell(values, place).number(); }
inline int placeCount(const Value& values) { return static_cast<int>(values.size()); }

// Returns whether `test` is true for at least one item of the list.
template <class Test> bool anyOf(const Value& list, Test&& test)
{
    for (const Value& item : list.items())
        if (test(item))
            return true;
    return false;
}
