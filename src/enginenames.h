// Included by all parts of the game. Makes the types of base/ and engine/ available without their namespaces.
#pragma once

#include "engine/node.h"
#include "rules/basenames.h"

using namespace engine;
