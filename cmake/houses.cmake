# How every target is compiled, and the functions that make one: house, program and checks.

if(NOT CMAKE_BUILD_TYPE)
  set(CMAKE_BUILD_TYPE Release CACHE STRING "" FORCE)
endif()
option(SANITIZE "Build with the address and undefined-behaviour sanitizers" OFF)

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_CXX_FLAGS_RELEASE "-O2")
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)

add_library(flags INTERFACE)
target_include_directories(flags INTERFACE ${CMAKE_SOURCE_DIR})
target_compile_options(flags INTERFACE -Wall -Wextra -Werror -Wno-missing-field-initializers -g1 -fno-math-errno)
if(SANITIZE)
  target_compile_options(flags INTERFACE -fsanitize=address,undefined -fno-sanitize-recover=all -fno-omit-frame-pointer -O1)
  target_link_options(flags INTERFACE -fsanitize=address,undefined -no-pie)
endif()

find_program(CCACHE ccache)
if(CCACHE)
  set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_SOURCE_DIR}/scripts/compile.sh)
  target_compile_options(flags INTERFACE -fpch-preprocess)
endif()
find_program(MOLD mold)
if(MOLD)
  target_link_options(flags INTERFACE -fuse-ld=mold)
endif()

set(HOUSES "" CACHE INTERNAL "")

# What a house may use: all houses made before it. The SDK does without those of the game.
function(houses_below house result)
  set(below ${HOUSES})
  if(house STREQUAL gs)
    list(REMOVE_ITEM below core board)
  endif()
  set(${result} ${below} PARENT_SCOPE)
endfunction()

# All sources below the folders. "services/*" means the files of that folder alone.
function(sources_below result)
  set(sources)
  foreach(folder ${ARGN})
    set(depth GLOB_RECURSE)
    if(folder MATCHES "/\\*$")
      set(depth GLOB)
      string(REPLACE "/*" "" folder ${folder})
    endif()
    file(${depth} found CONFIGURE_DEPENDS ${folder}/*.cpp)
    list(APPEND sources ${found})
  endforeach()
  set(${result} ${sources} PARENT_SCOPE)
endfunction()

# Nearly all sources and tests of the board include its largest header. Reading it once saves them a fifth to a third.
function(precompile_board target)
  target_precompile_headers(${target} PRIVATE ${CMAKE_SOURCE_DIR}/core/pch.h ${CMAKE_SOURCE_DIR}/board/rules/board_model.h)
endfunction()

# house(NAME FOLDER...): a library of all sources below the folders. It may use the houses below it.
function(house name)
  make_house(${name} ${ARGN})
  string(REPLACE ";" "," layer "${ARGN}")
  string(REPLACE "/*" "" layer "${layer}")
  # A test checks that no layer includes a later one.
  set_property(GLOBAL APPEND PROPERTY LAYERS ${layer})
endfunction()

# house_of_floors(NAME FOLDER[,FOLDER]...): the same, but each argument is a layer of its own.
function(house_of_floors name)
  string(REPLACE "," ";" folders "${ARGN}")
  # A floor may be named before its first file, and a folder inside another one comes with it.
  foreach(folder ${folders})
    string(REGEX REPLACE "/[^/]*$" "" around ${folder})
    if(IS_DIRECTORY ${CMAKE_SOURCE_DIR}/${folder} AND (around STREQUAL folder OR NOT around IN_LIST folders))
      list(APPEND sources ${folder})
    endif()
  endforeach()
  make_house(${name} ${sources})
  set_property(GLOBAL APPEND PROPERTY LAYERS ${ARGN})
endfunction()

# Houses are object libraries, so that programs hold them whole: many types are named only by data.
function(make_house name)
  list(TRANSFORM ARGN PREPEND ${CMAKE_SOURCE_DIR}/ OUTPUT_VARIABLE folders)
  sources_below(sources ${folders})
  add_library(${name} OBJECT ${sources})
  target_link_libraries(${name} PUBLIC flags)
  houses_below(${name} below)
  foreach(lower ${below})
    target_include_directories(${name} PUBLIC $<TARGET_PROPERTY:${lower},INTERFACE_INCLUDE_DIRECTORIES>)
  endforeach()
  set(pch cmake/pch.h)
  if(name STREQUAL core OR core IN_LIST below)
    # The game's code also has the engine's everyday names.
    set(pch core/pch.h)
  endif()
  target_precompile_headers(${name} PRIVATE ${CMAKE_SOURCE_DIR}/${pch})
  if(name STREQUAL board)
    precompile_board(${name})
  endif()
  set(HOUSES ${HOUSES} ${name} CACHE INTERNAL "")
endfunction()

# Links a target with a house and all houses below it.
function(live_in target house)
  houses_below(${house} below)
  foreach(lower ${below})
    target_link_libraries(${target} PRIVATE ${lower})
    if(lower STREQUAL house)
      return()
    endif()
  endforeach()
  message(FATAL_ERROR "${target}: there is no house ${house}")
endfunction()

# program(NAME HOUSE SOURCE...): an executable on top of a house.
function(program name house)
  add_executable(${name} ${ARGN})
  live_in(${name} ${house})
  set_target_properties(${name} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bin)
endfunction()

# checks(NAME HOUSE FOLDER...): a program of all tests or benchmarks below the folders, which lie beside the caller.
function(checks name house)
  list(TRANSFORM ARGN PREPEND ${CMAKE_CURRENT_SOURCE_DIR}/ OUTPUT_VARIABLE folders)
  sources_below(sources ${folders})
  add_executable(${name} ${sources})
  live_in(${name} ${house})
  target_link_libraries(${name} PRIVATE test_support)
  if(house STREQUAL board)
    precompile_board(${name})
  endif()
endfunction()
