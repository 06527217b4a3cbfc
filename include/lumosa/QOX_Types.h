/* The types that all functions of the C interface share.
 *
 * Every function returns a QOX_Exception: null means success, anything else is an error object that the library
 * keeps until it is stopped (see QOX_Error.h). Results come back through the last parameters and are written only
 * on success. Handles are opaque; each header says who frees what.
 */
#ifndef QOX_TYPES_H
#define QOX_TYPES_H

#include <stdbool.h>
#include <stddef.h>
#include <stdint.h>

#ifdef __cplusplus
extern "C" {
#endif

typedef const struct QOX_ExceptionBody* QOX_Exception;

/* A Unicode string: create it with QOX_UStringCreate..., free it with QOX_UStringDestroy. */
typedef struct QOX_ustring* QOX_UString;

typedef uint16_t QOX_Unicode; /* one UTF-16 code unit */

/* A PDF object: it belongs to its document. */
typedef struct QOX_ObjBody* QOX_Obj;

/* Lists that functions hand out: see QOX_Iterator.h and QOX_Vector.h. */
typedef struct QOX_IteratorBody* QOX_Iterator;
typedef struct QOX_DictIteratorBody* QOX_DictIterator;
typedef struct QOX_VectorBody* QOX_Vector;

#ifdef __cplusplus
}
#endif

#endif
