#include "base/memory.h"

#include <cstdlib>

#ifdef __GLIBC__
#include <malloc.h>
#endif

// Left to itself, the heap keeps pictures' room in larger and larger holes.
void base::returnLargeBlocks()
{
#ifdef __GLIBC__
    mallopt(M_MMAP_THRESHOLD, 256 * 1024);
    mallopt(M_TRIM_THRESHOLD, 16 * 1024 * 1024); // what each frame takes and gives back stays here meanwhile
#endif
}

void base::returnFreeMemory()
{
#ifdef __GLIBC__
    malloc_trim(0);
#endif
}
