// Makes the game's rules available to the code that uses them through gFun.
#pragma once

void registerRules();
