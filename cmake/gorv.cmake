# How this system's targets are built, so that each folder's CMakeLists.txt only
# says what it makes and what it links.

find_program(CCACHE ccache)
if(CCACHE)
    set(CMAKE_CXX_COMPILER_LAUNCHER ${CCACHE})
endif()

# Exceptions name their source file from the source tree's root on, also where the
# compiler cache turned the path into one relative to the build folder.
file(RELATIVE_PATH source_from_build ${CMAKE_BINARY_DIR} ${CMAKE_SOURCE_DIR})
add_compile_options(-Wall -Wextra "-ffile-prefix-map=${CMAKE_SOURCE_DIR}/=" "-ffile-prefix-map=${source_from_build}=")
add_compile_options(-Wno-restrict) # g++ 12 sees overlaps in std::string that aren't there
if(DEFINED ENV{GORV_WERROR})
    add_compile_options(-Werror)
endif()

if(GORV_CHECK)
    enable_testing()
    include(GoogleTest)
    find_package(GTest REQUIRED)
    # With sanitizers g++ 12 finds uninitialized values in its own <regex>.
    set(GORV_CHECK_OPTIONS -Wno-maybe-uninitialized
        -g1 -O1 -fno-omit-frame-pointer -fsanitize=address,undefined -fno-sanitize-recover=undefined)
    add_compile_options(${GORV_CHECK_OPTIONS})
    add_link_options(-fsanitize=address,undefined)
else()
    add_link_options(-Wl,--no-undefined)
endif()

# Where things lie below an installation's root. The programs have it from model/installation.h.
set(GORV_ARCH kavro64)
set(GORV_LIB lib/${GORV_ARCH})
set(GORV_BIN bin/${GORV_ARCH})
set(GORV_LIBEXEC libexec/${GORV_ARCH})

# Adds every listed folder that has a CMakeLists.txt.
macro(gorv_folders)
    foreach(pattern ${ARGN})
        file(GLOB found RELATIVE ${CMAKE_SOURCE_DIR} CONFIGURE_DEPENDS "${CMAKE_SOURCE_DIR}/${pattern}/CMakeLists.txt")
        foreach(file ${found})
            get_filename_component(folder ${file} DIRECTORY)
            add_subdirectory(${folder})
        endforeach()
    endforeach()
endmacro()

# Finds the installation's libraries from wherever the target is installed.
function(gorv_install target destination)
    file(RELATIVE_PATH up "/${destination}" "/${GORV_LIB}")
    set_target_properties(${target} PROPERTIES INSTALL_RPATH "$ORIGIN/${up}")
    install(TARGETS ${target} DESTINATION ${destination})
endfunction()

function(gorv_target_parts target kind)
    cmake_parse_arguments(PARSE_ARGV 2 ARG "" "" "SOURCES;LINKS;USES")
    if(NOT ARG_SOURCES)
        file(GLOB_RECURSE ARG_SOURCES CONFIGURE_DEPENDS src/*.cpp)
    endif()
    target_sources(${target} PRIVATE ${ARG_SOURCES})
    if(IS_DIRECTORY ${CMAKE_CURRENT_SOURCE_DIR}/include)
        target_include_directories(${target} PUBLIC include)
    endif()
    if(IS_DIRECTORY ${CMAKE_CURRENT_SOURCE_DIR}/src)
        target_include_directories(${target} PRIVATE src)
    endif()
    target_link_libraries(${target} ${kind} ${ARG_LINKS})
    target_link_libraries(${target} PRIVATE ${ARG_USES})
endfunction()

# Libraries call the functions that they hold, whatever an embedding program has of the same name,
# and keep those of the archives that they take in for themselves.
function(gorv_keep_own_names target)
    target_link_options(${target} PRIVATE -Wl,-Bsymbolic-functions -Wl,--exclude-libs,ALL)
endfunction()

# gorv_library(NAME [SOURCES ...] [LINKS ...] [USES ...])
# A shared library of this system from src/**/*.cpp, with its headers in include/.
# LINKS reach whoever links it, USES stay inside.
function(gorv_library name)
    add_library(${name} SHARED)
    gorv_keep_own_names(${name})
    gorv_target_parts(${name} PUBLIC ${ARGN})
    gorv_install(${name} ${GORV_LIB})
endfunction()

# gorv_plugin(NAME FOLDER [SOURCES ...] [LINKS ...])
# A module that is opened at run time, installed as FOLDER/NAME.so.
function(gorv_plugin name folder)
    add_library(${name} MODULE)
    gorv_keep_own_names(${name})
    set_target_properties(${name} PROPERTIES PREFIX "")
    gorv_target_parts(${name} PRIVATE ${ARGN})
    gorv_install(${name} ${folder})
endfunction()

# gorv_program(NAME FOLDER [SOURCES ...] [LINKS ...])
# Programs for people get a link in bin as well.
function(gorv_program name folder)
    add_executable(${name})
    gorv_target_parts(${name} PRIVATE ${ARGN})
    gorv_install(${name} ${folder})
    if(folder STREQUAL GORV_BIN)
        file(MAKE_DIRECTORY ${CMAKE_BINARY_DIR}/links)
        file(CREATE_LINK ${GORV_ARCH}/${name} ${CMAKE_BINARY_DIR}/links/${name} SYMBOLIC)
        install(FILES ${CMAKE_BINARY_DIR}/links/${name} DESTINATION bin)
    endif()
endfunction()

# gorv_test(NAME [SOURCES ...] [LINKS ...])
# The unit tests in test/**/*.cpp as one program. GORV_SOURCE_DIR names the
# source tree for tests that read its files.
function(gorv_test name)
    if(NOT GORV_CHECK)
        return()
    endif()
    cmake_parse_arguments(PARSE_ARGV 1 ARG "" "" "SOURCES;LINKS")
    if(NOT ARG_SOURCES)
        file(GLOB_RECURSE ARG_SOURCES CONFIGURE_DEPENDS test/*.cpp)
    endif()
    add_executable(${name} ${ARG_SOURCES})
    target_include_directories(${name} PRIVATE test src ${CMAKE_SOURCE_DIR}/test/support)
    target_compile_definitions(${name} PRIVATE GORV_SOURCE_DIR="${CMAKE_SOURCE_DIR}")
    target_link_libraries(${name} PRIVATE ${ARG_LINKS} GTest::gmock GTest::gtest_main)
    target_compile_options(${name} PRIVATE -O0) # halves the time that most of this build takes
    gtest_discover_tests(${name} DISCOVERY_MODE PRE_TEST DISCOVERY_TIMEOUT 120 NO_PRETTY_VALUES
                         PROPERTIES TIMEOUT 120)
endfunction()
