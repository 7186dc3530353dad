// Copies fields between records. A field that is missing in the source stays as it is in the target.
#pragma once

#include "enginenames.h"

struct FieldCopy {
    std::string_view from, to;
    constexpr FieldCopy(const char* same) : from(same), to(same) {}
    constexpr FieldCopy(const char* source, const char* target) : from(source), to(target) {}
};

// Changes `known` in place so that it equals `fresh`, and returns it. Code that holds a reference to it, or to a record
// in it, therefore sees the new values. Entries of lists are matched by their position.
Value updateInPlace(const Value& known, const Value& fresh);

void copyFields(const Value& from, const Value& to, std::initializer_list<FieldCopy> fields);
