# Sources named *_levels.cpp hold operations as templates over the processor level. They are compiled
# twice: as part of the room for levels 0 to 3, and here with AVX for level 4.
file(GLOB_RECURSE levels CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/src/vector/*_levels.cpp)
add_library(vector_avx OBJECT ${levels})
target_include_directories(vector_avx PRIVATE ${CMAKE_SOURCE_DIR}/src)
target_compile_options(vector_avx PRIVATE -mavx)
target_sources(vector PRIVATE $<TARGET_OBJECTS:vector_avx>)
