# The tests try the presets that the product ships.
if(TARGET shell_tests)
  target_compile_definitions(
    shell_tests PRIVATE DELIVERED_PRESETS="${CMAKE_SOURCE_DIR}/data/YCorvanepresets.xml")
endif()
