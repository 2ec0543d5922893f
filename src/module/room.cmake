# The product itself. The room's objects go in whole, since only hosts call the exports.
get_target_property(kind module TYPE)
if(kind STREQUAL STATIC_LIBRARY)
  plugin_library(YCorvane YCorvane SOURCES $<TARGET_OBJECTS:module> LINKS module)
endif()

# Shown to VST 3 hosts.
set(YCORVANE_WEB_ADDRESS "" CACHE STRING "The makers' web address")
set(YCORVANE_MAIL_ADDRESS "" CACHE STRING "The makers' mail address")
set_source_files_properties(
  ${CMAKE_SOURCE_DIR}/src/module/vst3_entry.cpp
  PROPERTIES COMPILE_DEFINITIONS "YCORVANE_WEB_ADDRESS=\"${YCORVANE_WEB_ADDRESS}\";YCORVANE_MAIL_ADDRESS=\"${YCORVANE_MAIL_ADDRESS}\"")
