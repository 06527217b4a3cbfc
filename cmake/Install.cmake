# cmake --install: the library, its headers and licences, and what lets CMake (find_package(lumosa), lumosa::lumosa) and
# pkg-config find them. Everything that the library needs at run time is built into it.
include(GNUInstallDirs)
include(CMakePackageConfigHelpers)
set(package_dir ${CMAKE_INSTALL_LIBDIR}/cmake/lumosa)

target_include_directories(lumosa INTERFACE $<INSTALL_INTERFACE:${CMAKE_INSTALL_INCLUDEDIR}>)
install(TARGETS lumosa EXPORT lumosa LIBRARY DESTINATION ${CMAKE_INSTALL_LIBDIR})
install(EXPORT lumosa NAMESPACE lumosa:: FILE lumosa-targets.cmake DESTINATION ${package_dir})
install(DIRECTORY include/lumosa DESTINATION ${CMAKE_INSTALL_INCLUDEDIR})
install(FILES NOTICE.md README.md DESTINATION ${CMAKE_INSTALL_DOCDIR})
install(DIRECTORY examples DESTINATION ${CMAKE_INSTALL_DOCDIR} FILES_MATCHING PATTERN "*.[ch]" PATTERN "*.cpp"
        PATTERN "*.java" PATTERN "*.pdf")

file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/lumosa-config.cmake
     CONTENT "include(\${CMAKE_CURRENT_LIST_DIR}/lumosa-targets.cmake)\n" @ONLY)
write_basic_package_version_file(${CMAKE_BINARY_DIR}/lumosa-config-version.cmake COMPATIBILITY SameMajorVersion)
install(FILES ${CMAKE_BINARY_DIR}/lumosa-config.cmake ${CMAKE_BINARY_DIR}/lumosa-config-version.cmake
        DESTINATION ${package_dir})

file(RELATIVE_PATH up /${CMAKE_INSTALL_LIBDIR}/pkgconfig /)
file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/lumosa.pc @ONLY CONTENT [[
prefix=${pcfiledir}/@up@
libdir=${prefix}/@CMAKE_INSTALL_LIBDIR@
includedir=${prefix}/@CMAKE_INSTALL_INCLUDEDIR@

Name: lumosa
Description: Development kit for PDF
Version: @PROJECT_VERSION@
Cflags: -I${includedir}
Libs: -L${libdir} -llumosa
]])
install(FILES ${CMAKE_BINARY_DIR}/lumosa.pc DESTINATION ${CMAKE_INSTALL_LIBDIR}/pkgconfig)
