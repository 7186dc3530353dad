# One number for everything that pictures and sounds are made with: the painters, the scores and what
# the table says of roles. Caches go by it, so that nobody sees what older painters made.
file(GLOB_RECURSE madeWith CONFIGURE_DEPENDS standin/*.cpp standin/*.h res/score/*.txt)
list(APPEND madeWith ${PROJECT_SOURCE_DIR}/cfg/rolelist.json)
set(madeWithFile ${CMAKE_BINARY_DIR}/builtin/madewith.cpp)
add_custom_command(OUTPUT ${madeWithFile} DEPENDS ${madeWith} ${PROJECT_SOURCE_DIR}/cmake/madewith-step.cmake
    COMMAND ${CMAKE_COMMAND} -DFOLDER=${PROJECT_SOURCE_DIR} -DOUT=${madeWithFile} -P ${PROJECT_SOURCE_DIR}/cmake/madewith-step.cmake)
target_sources(standin PRIVATE ${madeWithFile})
