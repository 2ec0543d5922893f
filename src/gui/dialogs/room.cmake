# The tests draw windows in both skins; the pictures lie in the build folder.
if(TARGET gui_dialogs_tests)
  target_compile_definitions(gui_dialogs_tests PRIVATE SKINS="${SKINS}" PICTURES="${CMAKE_BINARY_DIR}")
endif()
