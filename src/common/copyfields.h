// Copies between records what is there: a field that is missing leaves the other record's as it was.
#pragma once

#include "house.h"

struct FieldCopy {
    std::string_view from, to;
    constexpr FieldCopy(const char* same) : from(same), to(same) {}
    constexpr FieldCopy(const char* source, const char* target) : from(source), to(target) {}
};

void copyFields(const Value& from, const Value& to, std::initializer_list<FieldCopy> fields);
