# The system libraries, as targets named lib::<name>. tools/packages.txt lists the Debian packages that hold them.

find_package(PkgConfig REQUIRED)

function(morvask_package name)
    pkg_check_modules(${name} REQUIRED QUIET IMPORTED_TARGET GLOBAL ${ARGN})
    add_library(lib::${name} ALIAS PkgConfig::${name})
endfunction()

morvask_package(bullet bullet)
morvask_package(enet libenet)
morvask_package(fmt fmt)
morvask_package(gles egl glesv2)
morvask_package(openal openal)
morvask_package(openssl openssl)
morvask_package(opus opus)
morvask_package(sdl sdl2)
morvask_package(sodium libsodium)
morvask_package(spdlog spdlog)
morvask_package(sqlite sqlite3)
morvask_package(stb stb)
morvask_package(text freetype2 raqm libunibreak)
morvask_package(utf8proc libutf8proc)

# Without these there are no tests and no benchmarks. ./check installs them, and ./play does without.
pkg_check_modules(for_check QUIET benchmark gmock gtest)
if(for_check_FOUND)
    morvask_package(benchmark benchmark)
    morvask_package(gtest gmock gtest)
endif()

add_library(lib::recast INTERFACE IMPORTED GLOBAL)
find_path(RECAST_INCLUDE_DIR Recast.h PATH_SUFFIXES recastnavigation REQUIRED)
target_include_directories(lib::recast INTERFACE "${RECAST_INCLUDE_DIR}")
target_link_libraries(lib::recast INTERFACE Recast Detour DetourCrowd)
