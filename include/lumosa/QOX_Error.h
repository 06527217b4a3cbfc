/* Error objects: what a function of the C interface returns when it fails.
 *
 * The library owns them. An error object and all its texts stay valid until the library is stopped; nobody frees
 * them. The same failure at the same place always gives the same object, but texts that name files are new ones each
 * time: a program that runs for months calls QOX_LumosaTerminateEx(1) now and then, when no thread has an error object
 * in hand. The readers below take a null error, too: they return an empty text or 0 for it.
 */
#ifndef QOX_ERROR_H
#define QOX_ERROR_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* What went wrong, in words. */
const char* QOX_GetMessage(QOX_Exception error);

/* The condition that did not hold, as it stands in the source; may be empty. */
const char* QOX_GetCondExpr(QOX_Exception error);

/* The source file, without folders; may be empty. */
const char* QOX_GetFileName(QOX_Exception error);

/* The function that failed; may be empty. */
const char* QOX_GetFunction(QOX_Exception error);

/* The line in the source file, 0 when none is known. */
uint32_t QOX_GetLineNum(QOX_Exception error);

/* A number whose meaning belongs to the function that failed; 0 when it gives none. */
uint32_t QOX_GetErrorCode(QOX_Exception error);

/* Everything above in one text of several lines, with the library's version. */
const char* QOX_GetFullMessage(QOX_Exception error);

/* An error object of the caller's own, to return from a callback. Folders are cut off the file name. The texts are
 * copied; a null one counts as empty. */
QOX_Exception QOX_CreateException(const char* condition, const char* file, uint32_t line, const char* function,
                                  const char* message);

/* The same with an error code. Of two errors with equal line, file and message the first one stays. */
QOX_Exception QOX_CreateExceptionEx(const char* condition, const char* file, uint32_t line, const char* function,
                                    const char* message, uint32_t error_code);

#ifdef __cplusplus
}
#endif

#endif
