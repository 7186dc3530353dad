#include "base/memory.h"

#include <cstdlib>

#ifdef __GLIBC__
#include <malloc.h>
#endif

// By default, glibc soon takes the memory for pictures from the heap, and can't return it when the pictures are
// deleted. With a fixed threshold, glibc maps every large block separately.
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
