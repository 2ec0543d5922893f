# The product itself. The room's objects go in whole, since only hosts call the exports.
get_target_property(kind module TYPE)
if(kind STREQUAL STATIC_LIBRARY)
  plugin_library(YCorvane YCorvane SOURCES $<TARGET_OBJECTS:module> LINKS module)
endif()
