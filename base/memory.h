// Returns free memory to the operating system. Both functions do nothing if the C library is not glibc.
#pragma once

namespace base {

// From now on, large blocks are returned as soon as they are freed.
void returnLargeBlocks();
// Returns all free memory now, which takes some milliseconds.
void returnFreeMemory();

} // namespace base
