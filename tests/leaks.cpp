// Returns which leaks the address sanitizer ignores: the system's libraries for fonts and for drawing in software do
// not free all memory when the program ends. Both use libexpat. Leaks of this project are still reported. Only the
// sanitizer calls this function.
extern "C" const char* __lsan_default_suppressions()
{
    return "leak:libfontconfig\nleak:libexpat\nleak:libEGL_mesa\nleak:swrast_dri.so\nleak:libgallium\n";
}
