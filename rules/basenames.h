// Makes names from `base` available in the rules, without the prefix `base::`. src/enginenames.h does the same for
// names from the engine.
#pragma once

#include "base/format.h"
#include "base/log.h"
#include "base/value.h"

using namespace base;
