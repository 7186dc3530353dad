// A test fails when code asks a table for a column that no such table has.
#pragma once

#include "cfg/columnwatch.h"

#include <gtest/gtest.h>

#ifdef WATCH_COLUMNS
inline const bool unknownColumnsFail = [] {
    tables::onUnknownColumn = [](const std::string& what) { ADD_FAILURE() << what; };
    return true;
}();
#endif
