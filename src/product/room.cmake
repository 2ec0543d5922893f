# The finished library. The objects of both rooms go in whole, since only hosts call the exports.
plugin_library(YCorvane YCorvane SOURCES $<TARGET_OBJECTS:module> $<TARGET_OBJECTS:product> LINKS product)

# Shown to VST 3 hosts and in the editor's menu. The server behind the web address also exchanges presets,
# knows the latest version and takes notes.
set(YCORVANE_WEB_ADDRESS "" CACHE STRING "The makers' web address")
set(YCORVANE_MAIL_ADDRESS "" CACHE STRING "The makers' mail address")
set(YCORVANE_CONTACT_MULTIPLIER "1" CACHE STRING "A number of 32 bits by which the server knows our notes")
target_compile_definitions(product PRIVATE YCORVANE_WEB_ADDRESS="${YCORVANE_WEB_ADDRESS}"
                                           YCORVANE_MAIL_ADDRESS="${YCORVANE_MAIL_ADDRESS}"
                                           YCORVANE_CONTACT_MULTIPLIER=${YCORVANE_CONTACT_MULTIPLIER})

# The tests link the room, and load the finished library as hosts do.
if(TARGET product_tests)
  add_executable(two_kinds ${CMAKE_SOURCE_DIR}/tests/product/two_kinds.c)
  target_link_libraries(two_kinds PRIVATE ${CMAKE_DL_LIBS})
  target_link_libraries(product_tests PRIVATE hosting)
  target_compile_definitions(product_tests PRIVATE LIBRARY="$<TARGET_FILE:YCorvane>"
                                                   BUNDLE="${CMAKE_BINARY_DIR}/YCorvane.vst3"
                                                   TWO_KINDS="$<TARGET_FILE:two_kinds>")
  add_dependencies(product_tests YCorvane two_kinds)
endif()
