# The product itself. The room's objects go in whole, since only hosts call the exports.
get_target_property(kind module TYPE)
if(kind STREQUAL STATIC_LIBRARY)
  plugin_library(YCorvane YCorvane SOURCES $<TARGET_OBJECTS:module> LINKS module)
endif()

# Shown to VST 3 hosts and in the editor's menu. The server behind the web address also exchanges presets,
# knows the latest version and takes notes.
set(YCORVANE_WEB_ADDRESS "" CACHE STRING "The makers' web address")
set(YCORVANE_MAIL_ADDRESS "" CACHE STRING "The makers' mail address")
set(YCORVANE_CONTACT_MULTIPLIER "1" CACHE STRING "A number of 32 bits by which the server knows our notes")
set_source_files_properties(
  ${CMAKE_SOURCE_DIR}/src/module/vst3_entry.cpp ${CMAKE_SOURCE_DIR}/src/module/product.cpp
  PROPERTIES COMPILE_DEFINITIONS "YCORVANE_WEB_ADDRESS=\"${YCORVANE_WEB_ADDRESS}\";YCORVANE_MAIL_ADDRESS=\"${YCORVANE_MAIL_ADDRESS}\";YCORVANE_CONTACT_MULTIPLIER=${YCORVANE_CONTACT_MULTIPLIER}")

# The tests link the room, and load the finished library as hosts do.
if(TARGET module_tests)
  add_executable(two_kinds ${CMAKE_SOURCE_DIR}/tests/module/two_kinds.c)
  target_link_libraries(two_kinds PRIVATE ${CMAKE_DL_LIBS})
  target_link_libraries(module_tests PRIVATE hosting)
  target_compile_definitions(module_tests PRIVATE LIBRARY="$<TARGET_FILE:YCorvane>"
                                                  BUNDLE="${CMAKE_BINARY_DIR}/YCorvane.vst3"
                                                  TWO_KINDS="$<TARGET_FILE:two_kinds>")
  add_dependencies(module_tests YCorvane two_kinds)
endif()
