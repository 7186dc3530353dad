// Where the program finds what it ships.
#pragma once

#include <string>

// Sets the engine's search paths to the project's folders, and has missing pictures, skeletons
// and sounds made. Throws where the folders are not to be found.
void useShippedResources();
std::string shippedFolder(); // ends with "/"
