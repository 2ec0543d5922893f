# A plug-in with every kind of object that the framework has editors for, built like the product and never
# installed: `build/release/host --plugin build/release/YDemo.so --editor PICTURE`.
file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/demo/*.cpp)
set(tests ${sources})
list(FILTER sources EXCLUDE REGEX "_test.cpp$")
list(FILTER tests INCLUDE REGEX "_test.cpp$")
plugin_library(demo YDemo SOURCES $<TARGET_OBJECTS:module> ${sources} LINKS module shell_editor)
target_include_directories(demo PRIVATE ${CMAKE_SOURCE_DIR}/tests ${CMAKE_BINARY_DIR}/generated)

# The form of the panel travels within the plug-in.
set(form ${CMAKE_SOURCE_DIR}/tests/demo/panel.xml)
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${form})
file(READ ${form} form)
file(CONFIGURE OUTPUT generated/demo/panel_form.h @ONLY
     CONTENT "inline constexpr char kDemoForm[] = R\"form(@form@)form\";\n")

test_program(demo_tests SOURCES ${tests} LINKS library hosting)
target_compile_definitions(demo_tests PRIVATE LIBRARY="$<TARGET_FILE:demo>"
                                              BUNDLE="${CMAKE_BINARY_DIR}/YDemo.vst3")
add_dependencies(demo_tests demo)
