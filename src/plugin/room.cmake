# The presets that every plug-in brings along become part of the library.
set(presets ${CMAKE_SOURCE_DIR}/data/ypresets.xml)
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${presets})
file(READ ${presets} YPRESETS)
configure_file(${CMAKE_SOURCE_DIR}/src/plugin/built_in_presets.cpp.in built_in_presets.cpp @ONLY)
target_sources(plugin PRIVATE ${CMAKE_BINARY_DIR}/built_in_presets.cpp)
