# Writes the source file OUT with the hash `generatorVersion`. GeneratorVersion.cmake runs this script when one of the
# hashed files has changed. FOLDER is the project's folder.
file(GLOB_RECURSE files ${FOLDER}/standin/*.cpp ${FOLDER}/standin/*.h ${FOLDER}/res/score/*.txt)
list(SORT files)
set(all "")
foreach(file ${files} ${FOLDER}/cfg/rolelist.json ${FOLDER}/cfg/activities.json)
    file(SHA1 ${file} one)
    string(APPEND all ${one})
endforeach()
string(SHA1 all "${all}")
string(SUBSTRING ${all} 0 12 all)
file(WRITE ${OUT} "extern const char* const generatorVersion;\nconst char* const generatorVersion = \"${all}\";\n")
