# Compiles a hash of everything that generated pictures and sounds depend on into the library standin: its sources, the
# scores and the tables that it reads. Caches use this hash as a version, so that they never return files from older
# sources.
file(GLOB_RECURSE hashedFiles CONFIGURE_DEPENDS standin/*.cpp standin/*.h res/score/*.txt)
list(APPEND hashedFiles ${PROJECT_SOURCE_DIR}/cfg/rolelist.json ${PROJECT_SOURCE_DIR}/cfg/activities.json)
set(versionFile ${CMAKE_BINARY_DIR}/builtin/generatorversion.cpp)
add_custom_command(OUTPUT ${versionFile} DEPENDS ${hashedFiles} ${PROJECT_SOURCE_DIR}/cmake/write-generator-version.cmake
    COMMAND ${CMAKE_COMMAND} -DFOLDER=${PROJECT_SOURCE_DIR} -DOUT=${versionFile} -P ${PROJECT_SOURCE_DIR}/cmake/write-generator-version.cmake
    VERBATIM)
target_sources(standin PRIVATE ${versionFile})
