# Every file of data/resources becomes part of the library, and a skin for windows that nobody has given one.
file(GLOB resources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/data/resources/*)
set(style ${CMAKE_BINARY_DIR}/ystyle.yrf)
add_custom_command(OUTPUT ${style} COMMAND ${CMAKE_COMMAND} -E copy ${SKINS}/Silver.yrf ${style}
                   DEPENDS ${SKINS}/Silver.yrf VERBATIM)
list(APPEND resources ${style})
add_dependencies(library skins)
set(archive ${CMAKE_BINARY_DIR}/resources.yrf)
set(pack ${CMAKE_SOURCE_DIR}/tools/pack_resources.py)
add_custom_command(OUTPUT ${archive} COMMAND python3 ${pack} ${archive} ${resources}
                   DEPENDS ${pack} ${resources} VERBATIM)
target_sources(library PRIVATE ${archive})
set_source_files_properties(
  ${CMAKE_SOURCE_DIR}/src/library/built_in_resources.cpp
  PROPERTIES OBJECT_DEPENDS ${archive} COMPILE_DEFINITIONS "RESOURCE_ARCHIVE=\"${archive}\"")
