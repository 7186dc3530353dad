// The system's font library keeps what it has read of its settings until the program ends, and the software renderer a little of
// what it has drawn with. Leaks of our own still count. Nobody asks for this without the address sanitizer.
extern "C" const char* __lsan_default_suppressions() { return "leak:libfontconfig\nleak:swrast_dri.so\nleak:libgallium\n"; }
