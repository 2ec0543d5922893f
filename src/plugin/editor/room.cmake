# The tests draw the panel in the skins; the pictures lie in the build folder.
if(TARGET plugin_editor_tests)
  target_compile_definitions(plugin_editor_tests PRIVATE SKINS="${SKINS}" PICTURES="${CMAKE_BINARY_DIR}")
  add_dependencies(plugin_editor_tests skins)
endif()
