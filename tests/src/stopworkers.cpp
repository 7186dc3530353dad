// Ends background loading after the last test, because it uses data that is destroyed at the end of the program.
#include "engine/director.h"

#include <gtest/gtest.h>

namespace {

struct StopWorkers : testing::Environment {
    void TearDown() override { engine::director().stopWorkers(); }
};
[[maybe_unused]] const testing::Environment* const stopWorkersAtEnd = testing::AddGlobalTestEnvironment(new StopWorkers);

} // namespace
