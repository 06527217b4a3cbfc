/* Checks of the C programs: each prints what does not hold; `failures` counts them for main's result. */
#ifndef CHECK_H
#define CHECK_H

#include <stdio.h>
#include <string.h>

#include "lumosa/QOX_Error.h"

static int failures;

#ifdef __SANITIZE_ADDRESS__
/* By default it guesses where the thread-local data of libraries begin, and crashes over an unlucky address. */
const char* __asan_default_options(void);
const char* __asan_default_options(void) { return "intercept_tls_get_addr=0"; }
#endif

#define CHECK(condition)                                              \
  do {                                                                \
    if (!(condition)) {                                               \
      fprintf(stderr, "%s:%d: %s\n", __FILE__, __LINE__, #condition); \
      ++failures;                                                     \
    }                                                                 \
  } while (0)

#define OK(call)                                                                                 \
  do {                                                                                           \
    const QOX_Exception error_ = (call);                                                         \
    if (error_) {                                                                                \
      fprintf(stderr, "%s:%d: %s\n%s\n", __FILE__, __LINE__, #call, QOX_GetFullMessage(error_)); \
      ++failures;                                                                                \
    }                                                                                            \
  } while (0)

#define FAILS(call, message) CHECK(strstr(QOX_GetMessage(call), message))

#endif
