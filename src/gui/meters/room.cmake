# The tests draw the meters in both skins; the pictures lie in the build folder.
if(TARGET gui_meters_tests)
  target_compile_definitions(gui_meters_tests PRIVATE SKINS="${SKINS}" PICTURES="${CMAKE_BINARY_DIR}")
  add_dependencies(gui_meters_tests skins)
endif()
