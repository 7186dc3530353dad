// Registers the objects with the game's rules in gFun (common/gfun.h), through which other code calls them.
#pragma once

void registerRules();
