// Ends background loading after the last test, because it uses data that is destroyed at the end of the program.
#include "engine/director.h"

#include <gtest/gtest.h>

namespace {

struct Ending : testing::Environment {
    void TearDown() override { engine::director().stopWorkers(); }
};
[[maybe_unused]] const testing::Environment* const ending = testing::AddGlobalTestEnvironment(new Ending);

} // namespace
