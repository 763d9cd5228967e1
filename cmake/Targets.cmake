include(GoogleTest)

# The sources below the current folder. New files are found at the next build. EXCEPT and ONLY are regular expressions.
function(find_sources result)
  cmake_parse_arguments(ARG "" "EXCEPT;ONLY" "" ${ARGN})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS RELATIVE ${CMAKE_CURRENT_SOURCE_DIR} *.cpp)
  if(ARG_EXCEPT)
    list(FILTER sources EXCLUDE REGEX ${ARG_EXCEPT})
  endif()
  if(ARG_ONLY)
    list(FILTER sources INCLUDE REGEX ${ARG_ONLY})
  endif()
  set(${result} ${sources} PARENT_SCOPE)
endfunction()

# A room's library: add_room(name SOURCES … USES …). What it uses, its users see too.
function(add_room name)
  cmake_parse_arguments(ARG "" "" "SOURCES;USES" ${ARGN})
  add_library(${name} STATIC ${ARG_SOURCES})
  target_include_directories(${name} PUBLIC ${CMAKE_SOURCE_DIR})
  target_link_libraries(${name} PUBLIC ${ARG_USES})
endfunction()

# The tests below the current folder, as one program whose tests CTest runs one by one: add_tests(name USES …)
# RUNNER is a command that starts the program in an environment of its own.
function(add_tests name)
  cmake_parse_arguments(ARG "" "EXCEPT" "SOURCES;USES;RUNNER" ${ARGN})
  if(NOT ARG_SOURCES)
    find_sources(ARG_SOURCES EXCEPT "${ARG_EXCEPT}")
  endif()
  add_executable(${name} ${ARG_SOURCES})
  target_link_libraries(${name} ${ARG_USES} GTest::gtest_main)
  target_precompile_headers(${name} PRIVATE <tests/Printing.h>)
  set_target_properties(${name} PROPERTIES CROSSCOMPILING_EMULATOR "${ARG_RUNNER}")
  gtest_discover_tests(${name} DISCOVERY_MODE PRE_TEST PROPERTIES TIMEOUT 600
                       ENVIRONMENT QT_QPA_PLATFORM=offscreen
                       ENVIRONMENT_MODIFICATION LC_ALL=set:C.UTF-8) # a second variable in the first list gets lost
endfunction()
