# plugin_library(TARGET OUTPUT SOURCES... LINKS libraries...)
#
# Declares the shared library OUTPUT.so that plug-in hosts load, and beside it the same library in the
# folder OUTPUT.vst3, where VST 3 hosts look for it. What hosts call comes with the objects of module/, so a
# product names $<TARGET_OBJECTS:module> among its sources.
function(plugin_library target output)
  cmake_parse_arguments(PLUGIN "" "" "SOURCES;LINKS" ${ARGN})
  add_library(${target} MODULE ${PLUGIN_SOURCES})
  target_link_libraries(${target} PRIVATE ${PLUGIN_LINKS})
  set_target_properties(${target} PROPERTIES PREFIX "" OUTPUT_NAME ${output}
                                             LIBRARY_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR})
  target_link_options(
    ${target} PRIVATE
    # Rooms name the libraries that they use; the plug-in needs only those of the code in it.
    LINKER:--as-needed
    # Threads of the library may still run when a host unloads it.
    LINKER:-z,nodelete
    # A host may load the library twice, once for each interface; each copy keeps to itself.
    LINKER:-Bsymbolic
    # Old hosts ask for the VST 2.4 entry by this name. Only the linker may give it: in the sources it
    # would become the main function of every program that links them.
    LINKER:--defsym=main=VSTPluginMain
    LINKER:--version-script=${CMAKE_SOURCE_DIR}/cmake/exports.map
    LINKER:-z,defs)
  # A true copy, since the loader takes two names of one file for the same library.
  set(bundle ${CMAKE_BINARY_DIR}/${output}.vst3/Contents/x86_64-linux)
  add_custom_command(
    TARGET ${target} POST_BUILD
    COMMAND ${CMAKE_COMMAND} -E make_directory ${bundle}
    COMMAND ${CMAKE_COMMAND} -E copy $<TARGET_FILE:${target}> ${bundle}/${output}.so
    VERBATIM)
endfunction()
