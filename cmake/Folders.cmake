# Defines add_folder, which turns a folder of src/ into a library and its counterparts in tests/, fuzz/ and bench/
# into programs:
#
#   FOLDER_tests    tests/FOLDER/, in the address and thread builds; the target "tests" builds all of them
#   fuzz_NAME       fuzz/FOLDER/NAME.cpp, in the fuzz build
#   bench_NAME      bench/FOLDER/NAME.cpp, in the optimised build; the target "bench" builds all of them

set(FOLDER_LIBRARIES dependencies)  # the libraries of all folders added so far
set(FOLDER_LEVELS "")               # the folder names in order; those that link as one are joined by "+"

if(SANITIZE MATCHES "address|thread")
  # Test programs share the folders' libraries, so that none of them carries a copy of everything below it. A library
  # is linked even if no symbol of it is used, because it registers types that only data files name.
  set(FOLDER_LIBRARY_KIND SHARED)
  add_compile_options(-fno-semantic-interposition)
  add_link_options(LINKER:--no-as-needed)

  enable_testing()
  find_package(GTest REQUIRED)
  add_custom_target(tests)
  file(GLOB support_sources CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/tests/support/*.cpp)
  add_library(test_support STATIC EXCLUDE_FROM_ALL ${support_sources} tests/main.cpp)
  target_sources(test_support INTERFACE ${PROJECT_SOURCE_DIR}/tests/LeakSuppressions.cpp)
  target_include_directories(test_support PUBLIC ${PROJECT_SOURCE_DIR})
  target_compile_options(test_support PUBLIC "SHELL:-include tests/support/PrintMath.h")
  target_link_libraries(test_support PUBLIC dependencies GTest::gtest GTest::gmock)
else()
  # An object library keeps the types that only data files name; a static library would drop them.
  set(FOLDER_LIBRARY_KIND OBJECT)
  if(NOT SANITIZE)
    find_package(benchmark REQUIRED)
    find_package(GTest REQUIRED)
    add_custom_target(bench)
  endif()
endif()

# Sets OUT to the C++ sources below ROOT/FOLDER for each of the folders, relative to the project.
function(find_sources out root)
  list(TRANSFORM ARGN REPLACE ".+" "${PROJECT_SOURCE_DIR}/${root}/\\0/*.cpp" OUTPUT_VARIABLE patterns)
  file(GLOB_RECURSE sources RELATIVE ${PROJECT_SOURCE_DIR} CONFIGURE_DEPENDS ${patterns})
  list(FILTER sources EXCLUDE REGEX "/main\\.cpp$")
  set(${out} ${sources} PARENT_SCOPE)
endfunction()

# Adds sources to a target, one translation unit for each directory. Unlike CMake's own unity files, these include by
# relative path, so that ccache can share the results between copies of the tree.
function(add_sources target)
  if(NOT UNITY)
    target_sources(${target} PRIVATE ${ARGN})
    return()
  endif()
  list(TRANSFORM ARGN REPLACE "/[^/]*$" "" OUTPUT_VARIABLE directories)
  list(REMOVE_DUPLICATES directories)
  file(RELATIVE_PATH root ${PROJECT_BINARY_DIR}/unity ${PROJECT_SOURCE_DIR})
  string(REGEX REPLACE "/$" "" root ${root})
  foreach(directory ${directories})
    set(includes ${ARGN})
    list(FILTER includes INCLUDE REGEX "^${directory}/[^/]*$")
    list(TRANSFORM includes REPLACE ".+" "#include \"${root}/\\0\"\n")
    list(JOIN includes "" content)
    string(REPLACE "/" "_" unit ${directory})
    file(CONFIGURE OUTPUT unity/${unit}.cpp CONTENT "${content}")
    target_sources(${target} PRIVATE ${PROJECT_BINARY_DIR}/unity/${unit}.cpp)
  endforeach()
endfunction()

# Adds one program PREFIX_NAME for each source file.
function(add_programs prefix library)
  foreach(source ${ARGN})
    get_filename_component(name ${source} NAME_WE)
    add_executable(${prefix}_${name} EXCLUDE_FROM_ALL ${source} tests/support/Workers.cpp)
    target_include_directories(${prefix}_${name} PRIVATE ${PROJECT_SOURCE_DIR})
    target_link_libraries(${prefix}_${name} PRIVATE ${FOLDER_LIBRARIES} ${library})
    if(TARGET ${prefix})
      add_dependencies(${prefix} ${prefix}_${name})
    endif()
  endforeach()
endfunction()

# The address build runs all tests and replays the inputs that fuzzing found. The thread build compiles only the files
# that have tests with "Threads" in their name, and runs only those.
function(add_folder_tests name)
  find_sources(sources tests ${name})
  if(SANITIZE STREQUAL "thread")
    set(filter --gtest_filter=*Threads*)
    # The sanitizer cannot see how the software renderer synchronises its own threads, so it gets none.
    set(environment LP_NUM_THREADS=0)
    set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${sources})
    foreach(source ${sources})
      file(STRINGS ${source} found REGEX "^TEST.*Threads" LIMIT_COUNT 1)
      if(NOT found)
        list(REMOVE_ITEM sources ${source})
      endif()
    endforeach()
  endif()
  if(NOT sources)
    add_custom_target(${name}_tests)
    return()
  endif()

  add_executable(${name}_tests EXCLUDE_FROM_ALL)
  add_sources(${name}_tests ${sources})
  find_sources(fuzz_sources fuzz ${name})
  if(fuzz_sources AND SANITIZE STREQUAL "address")
    add_sources(${name}_tests ${fuzz_sources})
    target_sources(${name}_tests PRIVATE tests/FoundInputsTest.cpp)
  endif()
  target_link_libraries(${name}_tests PRIVATE test_support ${FOLDER_LIBRARIES})
  add_dependencies(tests ${name}_tests)
  # The tests of the whole client take most of the time, so several processes share them.
  set(shards 1)
  if(name STREQUAL "client" AND SANITIZE STREQUAL "address")
    set(shards 16)
  endif()
  foreach(shard RANGE 1 ${shards})
    math(EXPR index "${shard} - 1")
    add_test(NAME ${name}.${shard} COMMAND ${name}_tests --gtest_brief=1 ${filter} WORKING_DIRECTORY ${PROJECT_SOURCE_DIR})
    set_tests_properties(${name}.${shard} PROPERTIES
                         ENVIRONMENT "GTEST_TOTAL_SHARDS=${shards};GTEST_SHARD_INDEX=${index};${environment}")
  endforeach()
endfunction()

function(add_folder name)
  list(JOIN ARGV "+" level)
  set(FOLDER_LEVELS ${FOLDER_LEVELS} ${level} PARENT_SCOPE)
  find_sources(sources src ${ARGV})
  if(sources)
    add_library(src_${name} ${FOLDER_LIBRARY_KIND})
    add_sources(src_${name} ${sources})
    target_link_libraries(src_${name} PRIVATE dependencies)
    list(APPEND FOLDER_LIBRARIES src_${name})
    set(FOLDER_LIBRARIES ${FOLDER_LIBRARIES} PARENT_SCOPE)
  endif()

  if(SANITIZE MATCHES "address|thread")
    foreach(folder ${ARGV})
      add_folder_tests(${folder})
    endforeach()
  elseif(SANITIZE STREQUAL "fuzz")
    find_sources(sources fuzz ${ARGV})
    set_source_files_properties(${sources} PROPERTIES COMPILE_DEFINITIONS WITH_LIBFUZZER)
    find_package(GTest REQUIRED)
    add_programs(fuzz "-fsanitize=fuzzer;GTest::gtest" ${sources})  # A target may use the fixtures of the tests.
  else()
    find_sources(sources bench ${ARGV})
    add_programs(bench "benchmark::benchmark;GTest::gtest" ${sources})  # A bench may use the fixtures of the tests.
  endif()
endfunction()
