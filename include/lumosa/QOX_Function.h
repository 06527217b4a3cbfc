/* Functions of documents: they turn some numbers into others.
 *
 * The caller frees each handle with QOX_FunctionDestroy. The function behind it is shared and belongs to its document.
 */
#ifndef QOX_FUNCTION_H
#define QOX_FUNCTION_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

enum QOX_FunctionType {
  QOX_FunctionSampled = 0,
  QOX_FunctionExponential = 2,
  QOX_FunctionStitching = 3,
  QOX_FunctionPostScript = 4,
  QOX_FunctionIdentity = 5
};

/* Of a dictionary, a stream or the name Identity. Null gives an empty handle, for which the queries fail. */
QOX_Exception QOX_FunctionCreate(QOX_Obj object, QOX_Function* result);
QOX_Exception QOX_FunctionAssign(QOX_Function left, QOX_Function right);
QOX_Exception QOX_FunctionDestroy(QOX_Function function); /* null is allowed */

QOX_Exception QOX_FunctionGetType(QOX_Function function, int32_t* result); /* a QOX_FunctionType */
QOX_Exception QOX_FunctionGetInputCardinality(QOX_Function function, uint32_t* result);
QOX_Exception QOX_FunctionGetOutputCardinality(QOX_Function function, uint32_t* result);
/* The arrays have as many numbers as the function has inputs and outputs. */
QOX_Exception QOX_FunctionEval(QOX_Function function, const double* inputs, double* outputs);
QOX_Exception QOX_FunctionGetSDFObj(QOX_Function function, QOX_Obj* result); /* null for an empty handle */

#ifdef __cplusplus
}
#endif

#endif
