# The interpreter of scripts. The packaged library can't stop a script that never ends, so it is compiled here, from the
# source that the package brings, with the settings of src/forms/script/DuktapeSettings.h.
find_path(DUKTAPE_SOURCE duktape.c PATHS /usr/share/duktape NO_DEFAULT_PATH REQUIRED)
set(duktape ${CMAKE_BINARY_DIR}/duktape)

function(replace_text variable old new)
  string(FIND "${${variable}}" "${old}" place)
  if(place EQUAL -1)
    message(FATAL_ERROR "The source of Duktape has no \"${old}\"")
  endif()
  string(REPLACE "${old}" "${new}" text "${${variable}}")
  set(${variable} "${text}" PARENT_SCOPE)
endfunction()

file(READ ${DUKTAPE_SOURCE}/duk_config.h config)
replace_text(config "/* __OVERRIDE_DEFINES__ */" "#include \"forms/script/DuktapeSettings.h\"")
file(CONFIGURE OUTPUT ${duktape}/duk_config.h CONTENT "${config}" @ONLY)
configure_file(${DUKTAPE_SOURCE}/duktape.h ${duktape}/duktape.h COPYONLY)

file(READ ${DUKTAPE_SOURCE}/duktape.c source)
# A hostile pattern gives up after a fifth of a second, not after ten.
replace_text(source "DUK_RE_EXECUTE_STEPS_LIMIT 1000000000L" "DUK_RE_EXECUTE_STEPS_LIMIT 10000000L")
# When memory runs out, it is collected once, not ten times: later rounds find only what finalizers let go, and scripts
# can't set any.
replace_text(source "10 /* Retry allocation" "1 /* Retry allocation")
replace_text(source "3 /* Starting from this round" "1 /* Starting from this round")
# Where the garbage collector can't follow references any deeper, it leaves a mark and looks for the marks later, in all
# objects each time: a long chain takes it hours. Marked objects move to the front, so it needn't search.
replace_text(source "DUK_HEAPHDR_SET_TEMPROOT(h);" "DUK_HEAPHDR_SET_TEMPROOT(h);
		if (DUK_HEAPHDR_GET_TYPE(h) != DUK_HTYPE_STRING) {
			DUK_HEAP_REMOVE_FROM_HEAP_ALLOCATED(heap, h);
			DUK_HEAP_INSERT_INTO_HEAP_ALLOCATED(heap, h);
		}")
set(search "hdr = heap->heap_allocated;
		while (hdr) {
#if defined(DUK_USE_DEBUG)
			duk__handle_temproot")
string(REPLACE "while (hdr)" "while (hdr && DUK_HEAPHDR_HAS_TEMPROOT(hdr))" short_search "${search}")
replace_text(source "${search}" "${short_search}")
file(CONFIGURE OUTPUT ${duktape}/duktape.c CONTENT "${source}" @ONLY)

add_library(duktape OBJECT ${duktape}/duktape.c)
# Errors that nobody catches leave it as C++ exceptions.
target_compile_options(duktape PRIVATE -O2 -w -fexceptions)
target_sources(all_objects INTERFACE $<TARGET_OBJECTS:duktape>)
add_library(duktape_headers INTERFACE)
target_include_directories(duktape_headers SYSTEM INTERFACE ${duktape})
