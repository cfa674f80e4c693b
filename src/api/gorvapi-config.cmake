# find_package(gorvapi) gives the target gorvapi::gorvapi.
get_filename_component(gorvapi_root ${CMAKE_CURRENT_LIST_DIR}/../../.. ABSOLUTE)
if(NOT TARGET gorvapi::gorvapi)
    add_library(gorvapi::gorvapi SHARED IMPORTED)
    set_target_properties(gorvapi::gorvapi PROPERTIES
        IMPORTED_LOCATION ${gorvapi_root}/lib/kavro64/libgorvapi.so
        INTERFACE_LINK_LIBRARIES ${gorvapi_root}/lib/kavro64/libkesta.so
        INTERFACE_INCLUDE_DIRECTORIES ${gorvapi_root}/include
        INTERFACE_COMPILE_FEATURES cxx_std_20)
endif()
