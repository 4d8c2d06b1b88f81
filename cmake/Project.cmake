# Functions that declare the libraries, programs and tests of this project.

add_library(qz_options INTERFACE)
target_compile_definitions(qz_options INTERFACE QT_NO_CAST_FROM_BYTEARRAY QT_NO_KEYWORDS QT_NO_FOREACH)
if(MSVC)
  target_compile_options(qz_options INTERFACE /W4 /WX /utf-8 /permissive-)
else()
  target_compile_options(qz_options INTERFACE -Wall -Wextra -Werror -Wnon-virtual-dtor -Woverloaded-virtual)
endif()
if(QZ_SANITIZE)
  # GCC wrongly reports uninitialised values in the code that the sanitizers add.
  target_compile_options(qz_options INTERFACE -fsanitize=address,undefined -fno-sanitize-recover=undefined
                                              -fno-omit-frame-pointer
                                              $<$<CXX_COMPILER_ID:GNU>:-Wno-maybe-uninitialized>)
  target_link_options(qz_options INTERFACE -fsanitize=address,undefined)
endif()

find_program(QZ_MOLD mold)
if(QZ_MOLD AND CMAKE_CXX_COMPILER_ID STREQUAL "GNU")
  add_link_options(-fuse-ld=mold)
endif()

# Generates the Qt meta-object code of a target. When its list of sources has changed, the timestamp of the last run is
# deleted: otherwise CMake would ignore new headers in a folder that was built before.
function(qz_meta_objects name)
  set_target_properties(${name} PROPERTIES AUTOMOC ON)
  set(known ${CMAKE_CURRENT_BINARY_DIR}/${name}_sources.txt)
  set(before "")
  if(EXISTS ${known})
    file(READ ${known} before)
  endif()
  get_target_property(sources ${name} SOURCES)
  if(NOT sources STREQUAL before)
    file(REMOVE ${CMAKE_CURRENT_BINARY_DIR}/${name}_autogen/timestamp)
    file(WRITE ${known} "${sources}")
  endif()
endfunction()

# qz_headers(<name> LINK <libraries> HEADERS <headers>)
#
# Precompiles headers, for all targets that reuse them.
function(qz_headers name)
  cmake_parse_arguments(arg "" "" "LINK;HEADERS" ${ARGN})
  file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/Empty.cpp CONTENT "")
  add_library(${name} STATIC ${CMAKE_BINARY_DIR}/Empty.cpp)
  target_link_libraries(${name} PRIVATE ${arg_LINK} qz_options)
  target_precompile_headers(${name} PRIVATE ${arg_HEADERS})
endfunction()

# qz_library(<folder name> LINK <libraries> [PCH <name of compiled headers>])
#
# Declares a library with all source files of the current folder. Headers are included as "folder/File.h". Each library
# has its own include folder, which only contains a link to its sources. So a library can only include headers of the
# libraries that it links, and code that uses a higher layer of the architecture doesn't compile.
function(qz_library name)
  cmake_parse_arguments(arg "" "PCH" "LINK" ${ARGN})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/*.cpp ${CMAKE_CURRENT_SOURCE_DIR}/*.h)
  set(published ${CMAKE_BINARY_DIR}/include/${name})
  file(MAKE_DIRECTORY ${published})
  if(NOT EXISTS ${published}/${name})
    file(CREATE_LINK ${CMAKE_CURRENT_SOURCE_DIR} ${published}/${name} SYMBOLIC)
  endif()
  if(NOT sources)
    file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/Empty.cpp CONTENT "")
    set(sources ${CMAKE_BINARY_DIR}/Empty.cpp)
  endif()
  add_library(${name} STATIC ${sources})
  qz_meta_objects(${name})
  target_include_directories(${name} PUBLIC ${published})
  target_link_libraries(${name} PUBLIC ${arg_LINK} PRIVATE qz_options)
  if(arg_PCH)
    target_precompile_headers(${name} REUSE_FROM ${arg_PCH})
  endif()
endfunction()

# qz_program(<target> LINK <libraries>)
#
# Declares a program with all source files of the current folder.
function(qz_program name)
  cmake_parse_arguments(arg "" "" "LINK" ${ARGN})
  file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/*.cpp ${CMAKE_CURRENT_SOURCE_DIR}/*.h)
  add_executable(${name} ${sources})
  qz_meta_objects(${name})
  target_link_libraries(${name} PRIVATE ${arg_LINK} qz_options)
endfunction()

# qz_tests(<folder name> [<more libraries>])
#
# Declares a test program with the tests of the current folder. If a library has the name of the folder, it is linked.
# Every test case runs in a process of its own, on Qt's offscreen platform.
function(qz_tests name)
  file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/*Test.cpp ${CMAKE_CURRENT_SOURCE_DIR}/*Fixture.cpp)
  if(NOT sources)
    return()
  endif()
  add_executable(test_${name} ${sources})
  qz_meta_objects(test_${name})
  target_include_directories(test_${name} PRIVATE ${CMAKE_SOURCE_DIR}/tests)
  set(tested "")
  if(TARGET ${name})
    set(tested ${name})
  endif()
  target_link_libraries(test_${name} PRIVATE test_main ${tested} ${ARGN} GTest::gmock qz_options)
  target_precompile_headers(test_${name} REUSE_FROM test_pch)
  gtest_discover_tests(test_${name} DISCOVERY_MODE PRE_TEST DISCOVERY_TIMEOUT 60
                       PROPERTIES TIMEOUT 120 LABELS ${name})
endfunction()
