# Glyphs, pictures and the blending of pictures come from libraries that only this room calls.
pkg_check_modules(PIXMAN REQUIRED IMPORTED_TARGET pixman-1)
target_link_libraries(gui_draw PRIVATE PkgConfig::PIXMAN)
