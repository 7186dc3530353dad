// Copies between records what is there: a field that is missing leaves the other record's as it was.
#pragma once

#include "house.h"

struct FieldCopy {
    std::string_view from, to;
    constexpr FieldCopy(const char* same) : from(same), to(same) {}
    constexpr FieldCopy(const char* source, const char* target) : from(source), to(target) {}
};

// Makes a record like another one, in place: whoever holds it, or anything in it, sees the new state.
// Fields are matched by their names, list entries by their places.
Value renewed(const Value& known, const Value& fresh);

void copyFields(const Value& from, const Value& to, std::initializer_list<FieldCopy> fields);
