pkg_check_modules(X11 REQUIRED IMPORTED_TARGET xcb xcb-randr xcb-render xcb-shape xcb-shm xcb-xfixes
                  xcb-xkb xkbcommon xkbcommon-x11)
target_link_libraries(platform PUBLIC Threads::Threads ${CMAKE_DL_LIBS} PkgConfig::X11)
# Programs without windows shall not load what only windows need.
target_link_options(platform INTERFACE -Wl,--as-needed)
