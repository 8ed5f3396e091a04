# Compiler flags, the compiler cache and the precompiled headers.

if(NOT CMAKE_CXX_COMPILER_ID STREQUAL "Clang" OR CMAKE_CXX_COMPILER_VERSION VERSION_LESS 19)
    message(FATAL_ERROR "Morvask 2 needs Clang 19 (GCC 12 miscompiles its coroutines): run cmake --preset release")
endif()

option(MORVASK_SANITIZE "Build with the address and undefined-behaviour sanitizers" OFF)
option(MORVASK_FUZZ "Let the fuzzers see which branches their inputs take" OFF)

# No fast-math: infinity is used as a value. No contraction: peers must build the same map from the same seed.
set(MORVASK_FLAGS
    -std=c++20 -pthread -ffp-contract=off -fno-math-errno
    -gline-tables-only -gz -fdebug-compilation-dir=.
    -DGLM_FORCE_CTOR_INIT -DGLM_FORCE_LEFT_HANDED -DGLM_ENABLE_EXPERIMENTAL -DFMT_SHARED)
if(MORVASK_SANITIZE)
    set(sanitizers -fsanitize=address,undefined -fno-sanitize=vptr -fno-sanitize-recover=all)
    list(APPEND MORVASK_FLAGS -O1 -fno-omit-frame-pointer ${sanitizers})
    add_link_options(${sanitizers})
else()
    list(APPEND MORVASK_FLAGS -O2)
endif()
if(MORVASK_FUZZ)
    list(APPEND MORVASK_FLAGS -fsanitize=fuzzer-no-link)
endif()

add_compile_options(${MORVASK_FLAGS} -Wall -Wextra -Werror -Wno-missing-field-initializers)
# So that a message names a file by its place in the project, whichever checkout filled the cache.
add_compile_options("-ffile-prefix-map=${PROJECT_SOURCE_DIR}/=")
add_link_options(-pthread -fuse-ld=mold)
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY "${PROJECT_BINARY_DIR}/bin")
set(CMAKE_CXX_ARCHIVE_CREATE "<CMAKE_AR> qcTs <TARGET> <OBJECTS>")
set(CMAKE_CXX_ARCHIVE_FINISH "")

# Paths are made relative to the checkout, so that every checkout shares one cache.
find_program(CCACHE ccache)
if(CCACHE)
    set(CMAKE_CXX_COMPILER_LAUNCHER env
        "CCACHE_BASEDIR=${PROJECT_SOURCE_DIR}" CCACHE_NOHASHDIR=1 CCACHE_DEPEND=1 CCACHE_PCH_EXTSUM=1
        CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime "${CCACHE}")
endif()

# Precompiles cmake/<name>.h, which may include system headers only. CMake's own mechanism writes the checkout's path into
# the result and so defeats the cache; here ccache reads a checksum of the flags and the preprocessed text in its place.
# A package's new headers can be older than the build, so their dates tell nothing. dpkg's status changes each time.
file(GLOB installed_packages /var/lib/dpkg/status)
function(morvask_precompile name)
    set(header "${PROJECT_SOURCE_DIR}/cmake/${name}.h")
    set(output "${PROJECT_BINARY_DIR}/${name}.pch")
    add_custom_command(
        OUTPUT "${output}"
        COMMAND "${PROJECT_SOURCE_DIR}/cmake/precompile" "${header}" "${output}" "${CMAKE_CXX_COMPILER}" ${MORVASK_FLAGS}
        DEPENDS "${header}" "${PROJECT_SOURCE_DIR}/cmake/precompile" ${installed_packages} ${ARGN}
        DEPFILE "${output}.d"
        COMMENT "Precompiling ${name}.h"
        VERBATIM)
    add_custom_target(${name} DEPENDS "${output}")
endfunction()

morvask_precompile(precompiled)
morvask_precompile(precompiled_tests "${PROJECT_SOURCE_DIR}/cmake/precompiled.h")
