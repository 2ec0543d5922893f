pkg_check_modules(CRYPTO REQUIRED IMPORTED_TARGET nettle gmp)
target_link_libraries(io_crypto PUBLIC PkgConfig::CRYPTO)
