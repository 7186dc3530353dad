// Access to cells of tables that can have more than one form. Places are counted from 1.
#pragma once

#include "rules/basenames.h"

// Returns the item at a place. `many` is either a list, or a record whose keys are the places.
inline Value cell(const Value& many, int place) { return many.isList() ? many[place - 1] : many[place]; }

// Returns the number for a place. The column contains either a single number for all places, or a list with one number
// for each.
inline double numberAt(const Value& column, int place) { return column.isNumber() ? column.number() : cell(column, place).number(); }
inline int placeCount(const Value& many) { return static_cast<int>(many.size()); }

// Returns whether `test` is true for at least one item of the list.
template <class Test> bool anyOf(const Value& many, Test&& test)
{
    for (const Value& one : many.items())
        if (test(one))
            return true;
    return false;
}
