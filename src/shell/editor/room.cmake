# Some tests need the skins that users have.
if(TARGET shell_editor_tests)
  target_compile_definitions(shell_editor_tests PRIVATE SKINS="${SKINS}" PICTURES="${CMAKE_BINARY_DIR}")
  add_dependencies(shell_editor_tests skins)
endif()
