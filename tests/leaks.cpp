// Tells the address sanitizer which leaks to ignore: the system's font library and the software renderer do not free
// all memory when the program ends. Leaks of this project are still reported. Only the sanitizer calls this function.
extern "C" const char* __lsan_default_suppressions() { return "leak:libfontconfig\nleak:swrast_dri.so\nleak:libgallium\n"; }
