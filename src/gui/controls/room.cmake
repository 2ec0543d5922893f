# The tests draw controls in the skins of the product; the pictures lie in the build folder.
if(TARGET gui_controls_tests)
  target_link_libraries(gui_controls_tests PRIVATE gui_style)
  target_compile_definitions(gui_controls_tests PRIVATE SKINS="${SKINS}" PICTURES="${CMAKE_BINARY_DIR}")
endif()
