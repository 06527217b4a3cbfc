# load_late(TARGET libraries...): TARGET does not need these libraries to start. It loads each of them when it first calls
# one of its functions (src/os/LateCalls.S says how). A missing one is an error of that call. Where calls can't be held back
# so, on other processors, or where TARGET uses variables of a library, they are linked as all others.
function(load_late target)
  if(NOT CMAKE_SYSTEM_PROCESSOR STREQUAL x86_64)
    return()
  endif()
  set(stubs "#include \"os/LateCalls.S\"\n")
  foreach(name IN LISTS ARGN)
    find_library(LATE_${name} ${name} REQUIRED)
    execute_process(COMMAND ${CMAKE_OBJDUMP} -pT ${LATE_${name}} OUTPUT_VARIABLE library COMMAND_ERROR_IS_FATAL ANY)
    string(REGEX MATCH "SONAME +([^\n]+)" soname "${library}")
    set(soname ${CMAKE_MATCH_1})
    string(REGEX MATCHALL " DF \\.?text[^\n(]+\n" functions "${library}")   # in parentheses: versions for old programs
    set(cpp_functions ${functions})
    list(FILTER cpp_functions INCLUDE REGEX " _ZNK?(10ClipperLib|4pugi)")   # of polyclipping and pugixml, which are in C++
    list(FILTER functions EXCLUDE REGEX " _Z")
    list(APPEND functions ${cpp_functions})
    list(TRANSFORM functions REPLACE "^.* ([^ ]+)\n$" "late_function \\1 ${soname}\n")
    string(APPEND stubs ${functions})
    set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${LATE_${name}})
  endforeach()
  file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/late.S CONTENT "${stubs}" @ONLY)
  target_sources(${target} PRIVATE ${CMAKE_BINARY_DIR}/late.S)
endfunction()
