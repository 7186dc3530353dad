// The classes in this folder contain rules of the game. registerRules() stores their objects in gFun (common/gfun.h),
// so that other parts of the game can call them.
#pragma once

void registerRules();
