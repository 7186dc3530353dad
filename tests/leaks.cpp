// The system's font library keeps what it has read of its settings until the program ends. Leaks of
// our own still count. Nobody asks for this without the address sanitizer.
extern "C" const char* __lsan_default_suppressions() { return "leak:libfontconfig\n"; }
