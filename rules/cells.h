// Cells of tables and records that come in more than one form. Places count from 1.
#pragma once

#include "rules/house.h"

// Of a list, or of a record whose keys are the places.
inline Value cell(const Value& many, int place) { return many.isList() ? many[place - 1] : many[place]; }

// The place's own number where a column may hold one number for all: 5, [5] or [5, 6].
inline double numberAt(const Value& column, int place) { return column.isNumber() ? column.number() : cell(column, place).number(); }
inline int placesOf(const Value& many) { return static_cast<int>(many.size()); }

// Whether a test holds for one of a list's items.
template <class Test> bool anyOf(const Value& many, Test&& test)
{
    for (const Value& one : many.items())
        if (test(one))
            return true;
    return false;
}
