# Every file of data/resources becomes part of the library.
file(GLOB resources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/data/resources/*)
set(archive ${CMAKE_BINARY_DIR}/resources.yrf)
set(pack ${CMAKE_SOURCE_DIR}/tools/pack_resources.py)
add_custom_command(OUTPUT ${archive} COMMAND python3 ${pack} ${archive} ${resources}
                   DEPENDS ${pack} ${resources} VERBATIM)
target_sources(library PRIVATE ${archive})
set_source_files_properties(
  ${CMAKE_SOURCE_DIR}/src/library/built_in_resources.cpp
  PROPERTIES OBJECT_DEPENDS ${archive} COMPILE_DEFINITIONS "RESOURCE_ARCHIVE=\"${archive}\"")
