// Memory that is free, but still held for this program.
#pragma once

namespace base {

void returnLargeBlocks(); // from now on, each goes back to the system as soon as it is free
void returnFreeMemory(); // to the system, where that can be asked for; takes some milliseconds

} // namespace base
