# The tests use the windows in one of the skins.
if(TARGET presets_window_tests)
  target_compile_definitions(presets_window_tests PRIVATE SKINS="${SKINS}" PICTURES="${CMAKE_BINARY_DIR}")
  add_dependencies(presets_window_tests skins)
endif()
