// What still loads in the background reads what the end of the program destroys: it ends first.
#include "engine/director.h"

#include <gtest/gtest.h>

namespace {

struct Ending : testing::Environment {
    void TearDown() override { engine::director().endOthers(); }
};
[[maybe_unused]] const testing::Environment* const ending = testing::AddGlobalTestEnvironment(new Ending);

} // namespace
