# The tests draw the graphs in both skins; the pictures lie in the build folder.
if(TARGET gui_graphs_tests)
  target_compile_definitions(gui_graphs_tests PRIVATE SKINS="${SKINS}" PICTURES="${CMAKE_BINARY_DIR}")
  add_dependencies(gui_graphs_tests skins)
endif()
