// Brings the game's rules to those who reach them through gFun.
#pragma once

void registerRules();
