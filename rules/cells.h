// Reads table cells that contain several values. The values of a cell are numbered from 1.
#pragma once

#include "rules/basenames.h"

// Returns value `number` of a cell, counted from 1. `values` is the content of the cell: a list, or a record with the
// keys 1, 2 and so on.
inline Value cell(const Value& values, int number) { return values.isList() ? values[number - 1] : values[number]; }

// Like cell(), but the cell may also contain a single number, which is then valid for all positions.
inline double numberAt(const Value& values, int position)
{
    return values.isNumber() ? values.number() : cell(values, position).number();
}
inline int valueCount(const Value& values) { return static_cast<int>(values.size()); }

// Returns whether `test` is true for at least one item of the list.
template <class Test> bool anyOf(const Value& list, Test&& test)
{
    for (const Value& item : list.items())
        if (test(item))
            return true;
    return false;
}
