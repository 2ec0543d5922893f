# The tests draw the panel of the demonstration effect, which has everything that forms are made of, in both
# skins; the pictures lie in the build folder.
if(TARGET gui_forms_tests)
  target_compile_definitions(gui_forms_tests PRIVATE SKINS="${SKINS}" PICTURES="${CMAKE_BINARY_DIR}"
                             FORM="${CMAKE_SOURCE_DIR}/tests/demo/panel.xml")
  add_dependencies(gui_forms_tests skins)
endif()
