// The game begins: after the core's screens, everything that the game proper needs is set up, and
// the tables are loaded. Also what the host app tells and asks when it leaves the screen.
#pragma once

#include "house.h"

void setUpGame(); // all but the tables
void initGame();  // replaces the running scene with the one that loads the tables

void applicationDidEnterBackground();
void applicationWillEnterForeground();
void applicationOnDestroy();

// Messages for later, when something has filled up again or begins.
void BuildTimeTask(double seconds, bool once, std::string_view title, std::string_view text);
void BuildDateTask(int hour, int minute, std::string_view title, std::string_view text);
void caluTimeAndPushMessage(); // by the player's settings
const Value& pushTasks();      // those that were built last
