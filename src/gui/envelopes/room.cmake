# The tests draw the editors in both skins; the pictures lie in the build folder.
if(TARGET gui_envelopes_tests)
  target_compile_definitions(gui_envelopes_tests PRIVATE SKINS="${SKINS}" PICTURES="${CMAKE_BINARY_DIR}")
  add_dependencies(gui_envelopes_tests skins)
endif()
