// Gives unused memory of the program back to the operating system. Both functions do nothing if the C library is not
// glibc.
#pragma once

namespace base {

// Makes sure that large blocks of memory are given back as soon as they are freed. Call it once, at the start.
void returnLargeBlocks();
// Gives all unused memory back immediately. This takes some milliseconds.
void returnFreeMemory();

} // namespace base
