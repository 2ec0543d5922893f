# room(NAME [USES room...])       declares a room.
# rooms(NAME... [USES room...])   declares several from the ground up; each may use those before it, too.
# build_rooms()                   makes the targets, once all rooms are declared.
#
# A room is a folder below src/ and tests/. Its name is the path, and its targets are called after it:
# gui/draw is the library gui_draw, with the tests gui_draw_tests. Sources are found by themselves, so a new
# file, or the first one of an empty room, needs no change here. A folder that is a room of its own doesn't
# belong to the one around it. What a room includes is held against these lines by tools/check_arrows.py.
#
# A room.cmake in the folder adds what only this room needs, such as
#   pkg_check_modules(PIXMAN REQUIRED IMPORTED_TARGET pixman-1)
#   target_link_libraries(gui_draw PUBLIC PkgConfig::PIXMAN)
# It is read once the room has a source.
#
# Sources named *_levels.cpp hold operations as templates over the processor level (src/vector/level.h). They
# are compiled twice: for levels 0 to 3, and with AVX for level 4.
function(room name)
  cmake_parse_arguments(ROOM "" "" "USES" ${ARGN})
  set_property(GLOBAL APPEND PROPERTY ROOMS ${name})
  set_property(GLOBAL PROPERTY USES_OF_${name} ${ROOM_USES})
endfunction()

function(rooms)
  cmake_parse_arguments(ROOMS "" "" "USES" ${ARGN})
  foreach(name IN LISTS ROOMS_UNPARSED_ARGUMENTS)
    room(${name} USES ${ROOMS_USES})
    list(APPEND ROOMS_USES ${name})
  endforeach()
endfunction()

include(GoogleTest)

# The sources below a folder, without those of the rooms in it.
function(find_sources variable folder name pattern)
  file(GLOB_RECURSE found CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/${folder}/${name}/${pattern})
  get_property(rooms GLOBAL PROPERTY ROOMS)
  foreach(room IN LISTS rooms)
    if(room MATCHES "^${name}/")
      list(FILTER found EXCLUDE REGEX "/${folder}/${room}/")
    endif()
  endforeach()
  set(${variable} ${found} PARENT_SCOPE)
endfunction()

# test_program(TARGET SOURCES... LINKS libraries...)
#
# Builds a program of tests and makes its tests known. Half of all compiling is tests, so what most of them
# include is compiled once for all, and they are optimised little. Without any optimisation, those that
# reckon a result of their own would take three times as long. What they test is optimised as ever.
function(test_program target)
  cmake_parse_arguments(TEST "" "" "SOURCES;LINKS" ${ARGN})
  add_executable(${target} ${TEST_SOURCES})
  target_link_libraries(${target} PRIVATE ${TEST_LINKS} GTest::gmock GTest::gtest_main)
  compile_as_test(${target})
  target_precompile_headers(${target} REUSE_FROM test_support)
  # They open displays of their own: on a desktop, its window manager would have a say in the sizes.
  gtest_discover_tests(${target} DISCOVERY_TIMEOUT 60
                       PROPERTIES TIMEOUT 300 LABELS ${target} ENVIRONMENT XDG_DATA_DIRS=${SHARED_DATA}
                                  ENVIRONMENT_MODIFICATION DISPLAY=unset:)
endfunction()

# The precompiled header serves only what is compiled with the options that it was compiled with.
function(compile_as_test target)
  target_include_directories(${target} PRIVATE ${CMAKE_SOURCE_DIR}/tests)
  target_compile_options(${target} PRIVATE $<$<CONFIG:Release>:-O1>)
  if(CMAKE_CXX_COMPILER_ID STREQUAL "GNU")
    # GCC warns of what can't happen: with little optimisation it takes long strings for short ones, and it
    # expects what is looked up by a name to end with that name.
    target_compile_options(
      ${target} PRIVATE -Wno-array-bounds -Wno-stringop-overflow -Wno-dangling-reference
                        $<$<BOOL:${CCACHE}>:-fpch-preprocess>)
  endif()
  set_target_properties(${target} PROPERTIES POSITION_INDEPENDENT_CODE OFF)
endfunction()

function(build_rooms)
  # What every test of a room with exceptions brings along.
  add_library(test_support OBJECT ${CMAKE_SOURCE_DIR}/tests/support/reports.cpp)
  target_link_libraries(test_support PRIVATE text GTest::gmock)
  compile_as_test(test_support)
  target_precompile_headers(test_support PRIVATE ${CMAKE_SOURCE_DIR}/tests/support/precompiled.h)

  get_property(rooms GLOBAL PROPERTY ROOMS)
  set(arrows)
  foreach(name IN LISTS rooms)
    get_property(uses GLOBAL PROPERTY USES_OF_${name})
    string(REPLACE "/" "_" target ${name})
    string(REPLACE "/" "_" links "${uses}")
    build_room(${name} ${target} "${links}")
    string(REPLACE ";" " " uses "${uses}")
    string(APPEND arrows "${name}: ${uses}\n")
  endforeach()
  file(WRITE ${CMAKE_BINARY_DIR}/rooms.txt "${arrows}")
  add_test(NAME Arrows COMMAND python3 ${CMAKE_SOURCE_DIR}/tools/check_arrows.py
                               ${CMAKE_BINARY_DIR}/rooms.txt)
endfunction()

function(build_room name target links)
  find_sources(sources src ${name} *.cpp)
  if(sources)
    add_library(${target} STATIC ${sources})
    target_include_directories(${target} PUBLIC ${CMAKE_SOURCE_DIR}/src)
    target_link_libraries(${target} PUBLIC ${links})
    find_sources(levels src ${name} *_levels.cpp)
    if(levels)
      add_library(${target}_avx OBJECT ${levels})
      target_include_directories(${target}_avx PRIVATE ${CMAKE_SOURCE_DIR}/src)
      target_compile_options(${target}_avx PRIVATE -mavx)
      target_sources(${target} PRIVATE $<TARGET_OBJECTS:${target}_avx>)
    endif()
  else()
    add_library(${target} INTERFACE)
    target_include_directories(${target} INTERFACE ${CMAKE_SOURCE_DIR}/src)
    target_link_libraries(${target} INTERFACE ${links})
  endif()

  find_sources(tests tests ${name} *.cpp)
  if(YCORVANE_SANITIZE STREQUAL "thread")
    keep_tests_of_threads(tests)
  endif()
  if(tests)
    test_program(${target}_tests SOURCES ${tests} LINKS ${target})
    if(name STREQUAL "text" OR "text" IN_LIST links)
      target_link_libraries(${target}_tests PRIVATE test_support)
    endif()
  endif()
  if(sources)
    include(${CMAKE_SOURCE_DIR}/src/${name}/room.cmake OPTIONAL)
  endif()
endfunction()

# ThreadSanitizer has nothing to find but in the suites named after threads. The other sources would take
# most of the time of its build.
function(keep_tests_of_threads variable)
  set(kept)
  foreach(test IN LISTS ${variable})
    file(STRINGS ${test} suites REGEX "TEST.*Threads" LIMIT_COUNT 1)
    if(suites)
      list(APPEND kept ${test})
    endif()
  endforeach()
  set(${variable} ${kept} PARENT_SCOPE)
endfunction()
