target_link_libraries(platform PUBLIC Threads::Threads ${CMAKE_DL_LIBS})
