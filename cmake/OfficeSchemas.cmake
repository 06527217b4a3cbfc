# The names of office files, which C++ code of several folders includes: io/schema/office/*.h, made from resources/schemas
# while the build is set up, so that all of them are there before anything is compiled.
set(schema_folder ${CMAKE_SOURCE_DIR}/resources/schemas)
set(OFFICE_SCHEMA ${CMAKE_BINARY_DIR}/made/office-schema.bin)
file(GLOB schema_files CONFIGURE_DEPENDS ${schema_folder}/*.txt)
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${schema_files} ${schema_folder}/make_schema.py)
execute_process(COMMAND ${schema_folder}/make_schema.py ${OFFICE_SCHEMA} ${CMAKE_BINARY_DIR}/made/io/schema/office
                COMMAND_ERROR_IS_FATAL ANY)
