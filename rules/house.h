// What every rule uses: the house's values by their short names. src/house.h adds the engine.
#pragma once

#include "base/format.h"
#include "base/log.h"
#include "base/value.h"

using namespace base;
