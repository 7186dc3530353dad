// What every part of the game uses: the house's values and the engine, by their short names.
#pragma once

#include "engine/node.h"
#include "rules/house.h"

using namespace engine;
