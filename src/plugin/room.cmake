# The tests of the host adapters take the host's objects from the host program.
if(TARGET plugin_tests)
  target_link_libraries(plugin_tests PRIVATE hosting)
endif()
