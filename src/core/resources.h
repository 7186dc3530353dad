// Where the program finds what it ships.
#pragma once

#include <string>

namespace standin {
class StandIns;
}

// Sets the engine's search paths to the project's folders, and has missing pictures, skeletons
// and sounds made; `cached` ones are kept for the next start. Throws where the folders are not to be found.
void useShippedResources(bool cached = true);
standin::StandIns& standIns(); // who makes them
std::string shippedFolder(); // ends with "/"
