# A target is a folder: every .cpp file below it belongs to it, so a new file needs no edit of any list.

include(GoogleTest)

function(morvask_sources target folder header)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS "${folder}/*.cpp")
    set(precompiled "${PROJECT_BINARY_DIR}/${header}.pch")
    target_sources(${target} PRIVATE ${sources})
    target_include_directories(${target} PRIVATE "${PROJECT_SOURCE_DIR}/src")
    target_compile_options(${target} PRIVATE "SHELL:-include-pch \"${precompiled}\"")
    set_source_files_properties(${sources} PROPERTIES OBJECT_DEPENDS "${precompiled}")
    add_dependencies(${target} ${header})
endfunction()

# morvask_library(engine/render USES <our libraries> HIDES <system libraries>) makes the library engine_render.
function(morvask_library folder)
    cmake_parse_arguments(library "" "" "USES;HIDES" ${ARGN})
    string(REPLACE "/" "_" target "${folder}")
    add_library(${target} STATIC)
    morvask_sources(${target} "${folder}" precompiled)
    target_link_libraries(${target} PUBLIC ${library_USES} PRIVATE ${library_HIDES})
endfunction()

# morvask_program(<name> <folder> <libraries>) makes bin/<name>.
function(morvask_program name folder)
    add_executable(${name})
    morvask_sources(${name} "${folder}" precompiled)
    target_link_libraries(${name} PRIVATE ${ARGN})
endfunction()

# morvask_test_support(screen <libraries>) makes the library support_screen from tests/support/screen.
function(morvask_test_support name)
    add_library(support_${name} STATIC)
    morvask_sources(support_${name} "support/${name}" precompiled_tests)
    target_include_directories(support_${name} PUBLIC "${PROJECT_SOURCE_DIR}/tests")
    target_link_libraries(support_${name} PUBLIC ${ARGN})
endfunction()

# morvask_tests("game/*" <libraries>) makes one test program of each matching folder: test_game_menu, and so on.
# The tests of a folder marked ALONE run while no other does.
function(morvask_tests pattern)
    cmake_parse_arguments(tests "ALONE" "" "" ${ARGN})
    file(GLOB folders CONFIGURE_DEPENDS LIST_DIRECTORIES true RELATIVE "${CMAKE_CURRENT_SOURCE_DIR}" "${pattern}")
    foreach(folder IN LISTS folders)
        string(REPLACE "/" "_" target "test_${folder}")
        file(GLOB_RECURSE sources CONFIGURE_DEPENDS "${folder}/*.cpp")
        if(TARGET ${target} OR NOT sources)
            continue()
        endif()
        add_executable(${target})
        morvask_sources(${target} "${folder}" precompiled_tests)
        target_link_libraries(${target} PRIVATE ${tests_UNPARSED_ARGUMENTS})
        gtest_discover_tests(${target} DISCOVERY_MODE PRE_TEST DISCOVERY_TIMEOUT 120 NO_PRETTY_VALUES
            PROPERTIES TIMEOUT 900 RUN_SERIAL ${tests_ALONE})
    endforeach()
endfunction()

# morvask_fuzzer(cloud <libraries>) makes bin/fuzz_cloud from tests/fuzz/cloud. Every preset compiles it; run the one of "fuzz".
function(morvask_fuzzer name)
    add_executable(fuzz_${name})
    morvask_sources(fuzz_${name} "fuzz/${name}" precompiled_tests)
    target_link_libraries(fuzz_${name} PRIVATE ${ARGN})
    target_link_options(fuzz_${name} PRIVATE -fsanitize=fuzzer)
endfunction()
