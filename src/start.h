// The start of the program, up to the first screen.
#pragma once

#include <string_view>

// Reads the addresses and keys of the local server from a file that the server has written. Throws a std::runtime_error
// if the file cannot be read.
void readServices(std::string_view file);
void startGame(); // reads the settings, starts the distribution channel's SDK, and then shows the logo
