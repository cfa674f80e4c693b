# How the math library's arithmetic is built: the only sources with instruction-set flags.

set(VORN_SSE3 -msse3)
set(VORN_SSSE3 -mssse3)
set(VORN_SSE42 -msse4.2)
set(VORN_AVX -mavx)
set(VORN_AVX2 -mavx2 -mfma)
set(VORN_AVX512_ZEP ${VORN_AVX2} -mavx512f)
set(VORN_AVX512 ${VORN_AVX512_ZEP} -mavx512bw -mavx512dq -mavx512vl)

# The sources of this folder and those below it are built alike in every kind of build: optimized,
# with their assertions and without sanitizers. Protected pages check them in the tests.
macro(vorn_build_as_kernels)
    string(TOUPPER "${CMAKE_BUILD_TYPE}" kind)
    set(CMAKE_CXX_FLAGS_${kind} "")
    get_directory_property(options COMPILE_OPTIONS)
    list(REMOVE_ITEM options ${GORV_CHECK_OPTIONS})
    set_directory_properties(PROPERTIES COMPILE_OPTIONS "${options};-O2")
    include_directories(${CMAKE_SOURCE_DIR}/vorn)
endmacro()

# vorn_kernels(NAME)
# The sources of this folder, as objects NAME that become part of the library.
function(vorn_kernels name)
    file(GLOB sources CONFIGURE_DEPENDS *.cpp)
    add_library(${name} OBJECT ${sources})
    target_sources(vorn PRIVATE $<TARGET_OBJECTS:${name}>)
endfunction()

# vorn_flags(SOURCE FLAG...)
# A source without such a line is built for plain x86-64.
function(vorn_flags source)
    set_property(SOURCE ${source} APPEND PROPERTY COMPILE_OPTIONS ${ARGN})
endfunction()
