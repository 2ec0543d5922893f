find_package(ZLIB REQUIRED)
target_link_libraries(io_files PUBLIC ZLIB::ZLIB)
