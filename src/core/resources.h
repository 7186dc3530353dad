// Finds the files that are delivered with the program.
#pragma once

#include <string>

namespace standin {
class StandInSupplier;
}

// Makes the engine load files from the project's folder. Pictures, skeletons and sounds that have no file are
// generated; if `cached` is true, they are saved for the next start. Throws if the project's folder is not found.
void useShippedResources(bool cached = true);
// Returns the object that generates missing files; call useShippedResources() first.
standin::StandInSupplier& standIns();
std::string shippedFolder(); // returns the project's folder, which has res/ and cfg/ in it; ends with "/"
