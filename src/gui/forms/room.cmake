# The tests draw a window with everything that definitions know, in both skins; the pictures lie in the build
# folder.
if(TARGET gui_forms_tests)
  target_compile_definitions(gui_forms_tests PRIVATE SKINS="${SKINS}" PICTURES="${CMAKE_BINARY_DIR}"
                             FORMS="${CMAKE_SOURCE_DIR}/tests/gui/forms")
  add_dependencies(gui_forms_tests skins)
endif()
