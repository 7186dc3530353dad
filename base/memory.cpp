#include "base/memory.h"

#include <cstdlib>

#ifdef __GLIBC__
#include <malloc.h>
#endif

// Only memory that was mapped separately is returned to the system as soon as it is freed. By default, glibc maps fewer
// and fewer large blocks separately, and takes even the memory for pictures from the heap. The fixed threshold prevents
// this.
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
