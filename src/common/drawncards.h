// What drawn cards are compared with when they are turned over.
#pragma once

#include "common/listoperation.h"

inline ServerList roletemptab; // the heroes from before the draw: whoever is not among them is new
