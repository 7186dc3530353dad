// What every part of the game uses: the house's values and the engine, by their short names.
#pragma once

#include "base/format.h"
#include "base/log.h"
#include "base/value.h"
#include "engine/node.h"

using namespace base;
using namespace engine;
