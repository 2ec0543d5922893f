# The tests draw the face in both skins; the pictures lie in the build folder.
if(TARGET effect_editor_tests)
  target_compile_definitions(effect_editor_tests PRIVATE SKINS="${SKINS}" PICTURES="${CMAKE_BINARY_DIR}")
  add_dependencies(effect_editor_tests skins)
endif()
