# The program "sample", which bakes sample/, serves it and starts the client. The tests of the whole client link the
# same code. The HTTP server is a library of its own, because the tests of lower folders use it too.

add_library(sample_http STATIC EXCLUDE_FROM_ALL sample/servers/LoopbackServer.cpp sample/servers/HttpServer.cpp)
target_include_directories(sample_http PUBLIC ${PROJECT_SOURCE_DIR})
target_link_libraries(sample_http PUBLIC dependencies)

find_sources(sources sample program)
add_library(sample_program STATIC EXCLUDE_FROM_ALL ${sources} sample/servers/GameServer.cpp)
target_link_libraries(sample_program PUBLIC sample_http)
set_source_files_properties(sample/program/Baker.cpp PROPERTIES
  COMPILE_DEFINITIONS SAMPLE_SOURCE_FOLDER="${PROJECT_SOURCE_DIR}/sample")

add_executable(sample EXCLUDE_FROM_ALL sample/program/main.cpp)
target_link_libraries(sample PRIVATE sample_program ${FOLDER_LIBRARIES})
add_dependencies(sample client)

if(TARGET bench)
  target_link_libraries(bench_Catalogue PRIVATE sample_http)
  target_link_libraries(bench_Crowd PRIVATE sample_program)
  target_link_libraries(bench_LongNight PRIVATE sample_program)
endif()

# The random players of fuzz/players are programs in the optimised build, and `./test` plays a little of each.
find_sources(players fuzz players)
if(TARGET bench)
  add_library(player_main STATIC EXCLUDE_FROM_ALL tests/main.cpp)
  target_link_libraries(player_main PUBLIC dependencies GTest::gtest GTest::gmock)
  add_custom_target(play)
  add_programs(play "player_main;sample_program" ${players})
endif()

if(TARGET test_support)
  target_link_libraries(test_support PUBLIC sample_http)
  target_sources(client PRIVATE tests/LeakSuppressions.cpp)
  get_target_property(kind client_tests TYPE)
  if(kind STREQUAL "EXECUTABLE")
    target_link_libraries(client_tests PRIVATE sample_program)
    add_dependencies(client_tests client)
    if(SANITIZE STREQUAL "address")
      add_sources(client_tests ${players})
    endif()
  endif()
endif()
