pkg_check_modules(FLAC REQUIRED IMPORTED_TARGET flac)
target_link_libraries(dsp PUBLIC PkgConfig::FLAC)
