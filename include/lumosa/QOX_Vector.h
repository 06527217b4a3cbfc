/* Lists whose length only the library knows. The function that makes one says what its elements are.
 *
 * The caller owns a vector and frees it with one of the two destroy functions. It never changes; addresses taken
 * from it are valid until then. A null vector is an error, except where a function says otherwise.
 */
#ifndef QOX_VECTOR_H
#define QOX_VECTOR_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* The number of elements. */
QOX_Exception QOX_VectorGetSize(QOX_Vector vector, uint32_t* result);

/* The address of the first element; the others follow it. */
QOX_Exception QOX_VectorGetData(QOX_Vector vector, void** result);

/* One element: the address of a value (a byte, a number, a record), or the handle itself in a vector of handles.
 * Fails when the index is not below the size. */
QOX_Exception QOX_VectorGetAt(QOX_Vector vector, uint32_t index, void** result);

/* Frees the vector with the strings or bitmaps in it. Handles of any other kind, such as certificates, stay: the caller
 * frees each of them, too. Null is allowed. */
QOX_Exception QOX_VectorDestroy(QOX_Vector vector);

/* Frees the vector only: the caller has taken its elements and frees them later. Null is allowed. */
QOX_Exception QOX_VectorDestroyKeepContents(QOX_Vector vector);

#ifdef __cplusplus
}
#endif

#endif
