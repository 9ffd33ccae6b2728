# `cmake --install` puts the program where Linux desktops look for it, `cpack -G DEB` makes a package of it.
set(share ${CMAKE_INSTALL_DATADIR})
set(resources ${CMAKE_SOURCE_DIR}/resources)
install(TARGETS vinekeep)
install(DIRECTORY ${resources}/ DESTINATION ${share}/vinekeep PATTERN places.tsv.xz EXCLUDE)  # it's in the program
install(FILES ${resources}/desktop/vinekeep.desktop DESTINATION ${share}/applications)
install(FILES ${resources}/desktop/vinekeep.xml DESTINATION ${share}/mime/packages)
install(FILES ${resources}/bitmaps/VKWIconProgram.svg DESTINATION ${share}/icons/hicolor/scalable/apps
  RENAME vinekeep.svg)

# Libraries are found by looking into the program, other programs and fonts are named in that list.
set(list ${CMAKE_SOURCE_DIR}/scripts/used-packages)
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${list})
file(STRINGS ${list} used)
list(JOIN used ", " CPACK_DEBIAN_PACKAGE_RECOMMENDS)
set(CPACK_GENERATOR DEB)
set(CPACK_STRIP_FILES ON)
set(CPACK_PACKAGE_CONTACT "The Vinekeep maintainers")
set(CPACK_DEBIAN_FILE_NAME DEB-DEFAULT)
set(CPACK_DEBIAN_PACKAGE_SECTION misc)
set(CPACK_DEBIAN_PACKAGE_SHLIBDEPS ON)
include(CPack)
