// Memory that is free, but still held for this program.
#pragma once

namespace base {

void returnFreeMemory(); // to the system, where that can be asked for; takes some milliseconds

} // namespace base
