# Draws the skins from their sources in data/skins, each into one style file. They lie as in the data
# folder of all users, so that programs find them with XDG_DATA_DIRS=${SHARED_DATA}.
set(SHARED_DATA ${CMAKE_BINARY_DIR}/data)
set(SKINS ${SHARED_DATA}/Kestova/YTexturedStyles)
set(make_skin ${CMAKE_SOURCE_DIR}/tools/make_skin.py)
file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/data/skins/*.xml ${CMAKE_SOURCE_DIR}/data/skins/*.svg)
foreach(skin Silver Default)
  set(colours ${CMAKE_SOURCE_DIR}/data/skins/${skin}.ini)
  add_custom_command(
    OUTPUT ${SKINS}/${skin}.yrf
    COMMAND python3 ${make_skin} ${colours} ${SKINS}/${skin}.yrf
    DEPENDS ${colours} ${sources} ${make_skin} ${CMAKE_SOURCE_DIR}/tools/pack_resources.py
    COMMENT "Drawing the skin ${skin}"
    VERBATIM)
endforeach()
add_custom_target(skins DEPENDS ${SKINS}/Silver.yrf ${SKINS}/Default.yrf)
