# The tests draw the editors in both skins; the pictures lie in the build folder.
if(TARGET gui_generators_tests)
  target_compile_definitions(gui_generators_tests PRIVATE SKINS="${SKINS}" PICTURES="${CMAKE_BINARY_DIR}")
  add_dependencies(gui_generators_tests skins)
endif()
