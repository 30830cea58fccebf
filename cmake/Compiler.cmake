# Flags, linker and compiler cache for every target.

add_compile_options(-Wall -Wextra)
if(CMAKE_CXX_COMPILER_ID STREQUAL GNU)
    # The first four warn about std::string itself once it is inlined; the last one tells how pairs were passed on ARM
    # by compilers of old.
    add_compile_options(-Wno-array-bounds -Wno-restrict -Wno-stringop-overflow -Wno-stringop-overread
                        -Wno-overloaded-virtual -Wno-psabi)
elseif(CMAKE_CXX_COMPILER_ID STREQUAL Clang)
    # GCC does not warn about these either; the last one is about std::stable_sort itself.
    add_compile_options(-Wno-inconsistent-missing-override -Wno-overloaded-virtual -Wno-deprecated-declarations)
endif()
if(WARNINGS_AS_ERRORS)
    add_compile_options(-Werror)
endif()
if(SANITIZE)
    add_compile_options(-fsanitize=address,undefined -fno-omit-frame-pointer)
    add_link_options(-fsanitize=address,undefined)
endif()

find_program(LLD ld.lld)
if(LLD)
    add_link_options(-fuse-ld=lld)
endif()

find_program(CCACHE ccache)
if(CCACHE)
    # One cache serves every checkout of the project: paths count relative to its root.
    set(CMAKE_CXX_COMPILER_LAUNCHER
        env
        CCACHE_BASEDIR=${CMAKE_SOURCE_DIR}
        CCACHE_NOHASHDIR=1
        CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime
        ${CCACHE})
    add_compile_options(-fpch-preprocess)
endif()
