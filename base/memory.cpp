#include "base/memory.h"

#include <cstdlib>

#ifdef __GLIBC__
#include <malloc.h>
#endif

// glibc returns a freed block to the system immediately only if the block is larger than a threshold. By default, glibc
// raises this threshold while the program runs, until even the memory of pictures is no longer returned. Setting the
// threshold keeps it at a fixed value.
void base::returnLargeBlocks()
{
#ifdef __GLIBC__
    mallopt(M_MMAP_THRESHOLD, 256 * 1024);
    // Up to 16 MB of free memory are not returned, because every frame needs some of this memory again.
    mallopt(M_TRIM_THRESHOLD, 16 * 1024 * 1024);
#endif
}

void base::returnFreeMemory()
{
#ifdef __GLIBC__
    malloc_trim(0);
#endif
}
