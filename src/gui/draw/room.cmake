# Glyphs, pictures and the blending of pictures come from libraries that only this room calls.
pkg_check_modules(PIXMAN REQUIRED IMPORTED_TARGET pixman-1)
pkg_check_modules(FREETYPE REQUIRED IMPORTED_TARGET freetype2)
pkg_check_modules(PNG REQUIRED IMPORTED_TARGET libpng)
target_link_libraries(gui_draw PRIVATE PkgConfig::PIXMAN PkgConfig::FREETYPE PkgConfig::PNG)

# The tests hold fonts against what FreeType says.
if(TARGET gui_draw_tests)
  target_link_libraries(gui_draw_tests PRIVATE PkgConfig::FREETYPE)
endif()
