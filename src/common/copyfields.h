// Copies fields between records. A field that is missing in the source stays as it is in the target.
#pragma once

#include "enginenames.h"

struct FieldCopy {
    std::string_view from, to;
    constexpr FieldCopy(const char* same) : from(same), to(same) {}
    constexpr FieldCopy(const char* source, const char* target) : from(source), to(target) {}
};

// Returns a value that equals `source`. Records and lists in `target` are changed in place, so code that holds a
// reference to one of them sees the new values. Entries of lists are matched by their position.
Value updateInPlace(const Value& target, const Value& source);

void copyFields(const Value& from, const Value& to, std::initializer_list<FieldCopy> fields);
