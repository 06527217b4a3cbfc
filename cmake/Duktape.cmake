# The interpreter of scripts. The packaged library can't stop a script that never ends, so it is compiled here, from the
# source that the package brings, with the settings of src/forms/script/DuktapeSettings.h.
find_path(DUKTAPE_SOURCE duktape.c PATHS /usr/share/duktape NO_DEFAULT_PATH REQUIRED)
set(duktape ${CMAKE_BINARY_DIR}/duktape)

function(copy_patched file old new)
  file(READ ${DUKTAPE_SOURCE}/${file} text)
  string(FIND "${text}" "${old}" place)
  if(place EQUAL -1)
    message(FATAL_ERROR "${DUKTAPE_SOURCE}/${file} has no ${old}")
  endif()
  string(REPLACE "${old}" "${new}" text "${text}")
  file(CONFIGURE OUTPUT ${duktape}/${file} CONTENT "${text}" @ONLY)
endfunction()
copy_patched(duk_config.h "/* __OVERRIDE_DEFINES__ */" "#include \"forms/script/DuktapeSettings.h\"")
# A hostile pattern gives up after a fifth of a second, not after ten.
copy_patched(duktape.c "DUK_RE_EXECUTE_STEPS_LIMIT 1000000000L" "DUK_RE_EXECUTE_STEPS_LIMIT 10000000L")
configure_file(${DUKTAPE_SOURCE}/duktape.h ${duktape}/duktape.h COPYONLY)

add_library(duktape OBJECT ${duktape}/duktape.c)
# Errors that nobody catches leave it as C++ exceptions.
target_compile_options(duktape PRIVATE -O2 -w -fexceptions)
target_sources(all_objects INTERFACE $<TARGET_OBJECTS:duktape>)
add_library(duktape_headers INTERFACE)
target_include_directories(duktape_headers SYSTEM INTERFACE ${duktape})
