# How a folder becomes a library or a test. Sources are found by their place: a new file needs no entry.

find_package(PkgConfig REQUIRED)
find_package(GTest REQUIRED)
include(GoogleTest)

set(PRECOMPILED
    <algorithm> <array> <chrono> <cmath> <cstdint> <cstring> <functional> <map> <memory> <mutex>
    <optional> <set> <string> <string_view> <tuple> <type_traits> <utility> <variant> <vector>)

# The .cpp files below the calling folder, without those of its tests, tools and benchmarks.
function(room_sources result)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS RELATIVE ${CMAKE_CURRENT_SOURCE_DIR} *.cpp)
    list(FILTER sources EXCLUDE REGEX "^(Test|Tools|Bench)/")
    set(${result} ${sources} PARENT_SCOPE)
endfunction()

# platform_library(Util USES ...): a library of Platform/, its headers in Include/.
function(platform_library name)
    cmake_parse_arguments(ARG "" "" "USES;INSIDE" ${ARGN})
    room_sources(sources)
    add_library(${name} SHARED ${sources})
    target_include_directories(${name} PUBLIC Include PRIVATE .)
    target_link_libraries(${name} PUBLIC ${ARG_USES} PRIVATE ${ARG_INSIDE})
    target_precompile_headers(${name} PRIVATE ${PRECOMPILED})
endfunction()

# addon_library(Tunnel sources... USES ...): the library TunnelQ7_VC8.dll of add-on applications. A unique symbol would
# keep it in memory for good, and it has to go and come again with the sensor mode.
function(addon_library name)
    cmake_parse_arguments(ARG "" "" "USES" ${ARGN})
    add_library(${name} MODULE ${ARG_UNPARSED_ARGUMENTS})
    target_link_libraries(${name} PRIVATE ${ARG_USES} HeadersMark)
    target_compile_options(${name} PRIVATE $<$<CXX_COMPILER_ID:GNU>:-fno-gnu-unique>)
    set_target_properties(${name} PROPERTIES PREFIX "" SUFFIX ".dll" OUTPUT_NAME ${name}Q7_VC8)
endfunction()

# addon_program(Tunnel sources... USES ...): such a library with its texts and its description, Tunnel.txt and Tunnel.app,
# in a folder of their own: what is copied to a card.
function(addon_program name)
    set(folder ${CMAKE_BINARY_DIR}/AddOns/Card/${name})
    addon_library(${name} ${ARGN})
    set_target_properties(${name} PROPERTIES LIBRARY_OUTPUT_DIRECTORY ${folder})
    configure_file(${name}.txt ${folder}/${name}.txt COPYONLY)
    # The description ends with what the loader asks for before it opens the library.
    set(description ${CMAKE_CURRENT_SOURCE_DIR}/${name}.app)
    set_property(TARGET ${name} APPEND PROPERTY LINK_DEPENDS ${description})
    add_custom_command(TARGET ${name} POST_BUILD COMMAND ${CMAKE_COMMAND} -DFROM=${description}
        -DTO=${folder}/${name}.app -DLIBRARY=$<TARGET_FILE:${name}> -P ${CMAKE_SOURCE_DIR}/cmake/Describe.cmake
        VERBATIM)
endfunction()

# instrument_room(): the calling folder of Src/ joins the one shared library of the applications.
function(instrument_room)
    room_sources(sources)
    target_sources(Instrument PRIVATE ${sources})
endfunction()

# room_test(Util USES ...): the program UtilTest from the .cpp files of Test/.
function(room_test name)
    cmake_parse_arguments(ARG "" "" "USES" ${ARGN})
    file(GLOB tests CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/Test/*.cpp)
    add_executable(${name}Test ${tests})
    target_include_directories(${name}Test PRIVATE . Test)
    target_link_libraries(${name}Test PRIVATE ${ARG_USES} GTest::gtest_main)
    target_precompile_headers(${name}Test PRIVATE ${PRECOMPILED} <gtest/gtest.h>)
    # An assertion is an if of its own, also where it is the whole body of another one.
    target_compile_options(${name}Test PRIVATE -Wno-dangling-else)
    gtest_discover_tests(${name}Test DISCOVERY_MODE PRE_TEST DISCOVERY_TIMEOUT 60 PROPERTIES TIMEOUT 120
        ENVIRONMENT "LSAN_OPTIONS=suppressions=${CMAKE_SOURCE_DIR}/cmake/leaks.txt:print_suppressions=0")
endfunction()
