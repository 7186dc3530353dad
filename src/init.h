// Sets up the game itself, after the logo and the content update. Also handles the app's change to the background and
// back, and creates the notifications that a phone shows while the game is not running.
#pragma once

#include "enginenames.h"

void setUpGame(); // sets up everything except the tables
void initGame();  // calls setUpGame(), and opens the scene that loads the tables

void applicationDidEnterBackground();
void applicationWillEnterForeground();
void applicationOnDestroy();

// Notifications, for example when the stamina is full again. BuildTimeTask() shows one after a number of seconds,
// BuildDateTask() shows one every day at the given time.
void BuildTimeTask(double seconds, bool once, std::string_view title, std::string_view text);
void BuildDateTask(int hour, int minute, std::string_view title, std::string_view text);
void caluTimeAndPushMessage(); // replaces all notifications; the player's settings decide which kinds there are
const Value& pushTasks();      // returns the list of notifications
