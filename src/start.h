// From the program's start to the first screen.
#pragma once

#include <string_view>

// Takes the addresses of the services from where the local server has written them.
bool readServices(std::string_view file);
void startGame(); // sets everything up and shows the logo
