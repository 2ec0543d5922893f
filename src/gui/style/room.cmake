# The tests draw both skins; the pictures lie in the build folder for whoever changes one.
if(TARGET gui_style_tests)
  target_compile_definitions(gui_style_tests PRIVATE SKINS="${SKINS}" SKIN_SHEETS="${CMAKE_BINARY_DIR}")
endif()
