# Builds the tables and default data into the library src. Generates an assembler file that includes their contents
# unchanged, and a C++ file with a list of their names and addresses, which src/core/modules.cpp uses.
file(GLOB tables CONFIGURE_DEPENDS cfg/*.json cfg/randname/*.json)
file(GLOB defaults CONFIGURE_DEPENDS src/data/*.json)
set(assembler "    .section .rodata\n")
set(list "")
set(count 0)
foreach(file ${tables} ${defaults})
    get_filename_component(name ${file} NAME_WE)
    if(file MATCHES "/cfg/(randname/)?")
        set(path "cfg/${CMAKE_MATCH_1}${name}")
    else()
        set(path "data/${name}")
    endif()
    string(APPEND assembler "    .global file${count}begin\nfile${count}begin:\n    .incbin \"${file}\"\n    .global file${count}end\nfile${count}end:\n    .byte 0\n")
    string(APPEND externs "extern \"C\" const char file${count}begin[], file${count}end[];\n")
    string(APPEND list "    {\"${path}\", file${count}begin, file${count}end},\n")
    math(EXPR count "${count} + 1")
endforeach()
string(APPEND assembler "    .section .note.GNU-stack,\"\",%progbits\n")
set(folder ${CMAKE_BINARY_DIR}/builtin)
# With the ending .S, the compiler would also write a list of included files. Ninja misreads this list if the project's
# path has an apostrophe or "&", and would compile the file again each time.
file(CONFIGURE OUTPUT ${folder}/files.s CONTENT "${assembler}" @ONLY)
file(CONFIGURE OUTPUT ${folder}/files.cpp CONTENT "#include <cstddef>\n${externs}
struct BuiltInFile {\n    const char* name;\n    const char* begin;\n    const char* end;\n};
extern const BuiltInFile builtInFiles[] = {\n${list}    {nullptr, nullptr, nullptr}};
extern const std::size_t builtInCount = ${count};\n" @ONLY)
set_source_files_properties(${folder}/files.s PROPERTIES OBJECT_DEPENDS "${tables};${defaults}")
target_sources(src PRIVATE ${folder}/files.s ${folder}/files.cpp)
