// Makes a test fail when code reads a column that its table does not have.
#pragma once

#include "cfg/columnwatch.h"

#include <gtest/gtest.h>

#ifdef WATCH_COLUMNS
inline const bool unknownColumnsFail = [] {
    tables::onUnknownColumn = [](const std::string& what) { ADD_FAILURE() << what; };
    return true;
}();
#endif
