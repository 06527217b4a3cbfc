/* What the scripts of a form field make of a change of its text. */
#ifndef QOX_KEYSTROKEACTIONRESULT_H
#define QOX_KEYSTROKEACTIONRESULT_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef struct QOX_KeyStrokeActionResultBody* QOX_KeyStrokeActionResult;

QOX_Exception QOX_KeyStrokeActionResultIsValid(QOX_KeyStrokeActionResult data, bool* result); /* is it accepted? */
/* The text to enter, which may be another than the one that was typed. The caller frees it. */
QOX_Exception QOX_KeyStrokeActionResultGetText(QOX_KeyStrokeActionResult data, QOX_UString* result);
QOX_Exception QOX_KeyStrokeActionResultCopy(QOX_KeyStrokeActionResult data, QOX_KeyStrokeActionResult* result);
QOX_Exception QOX_KeyStrokeActionResultAssign(QOX_KeyStrokeActionResult left, QOX_KeyStrokeActionResult right);
QOX_Exception QOX_KeyStrokeActionResultDestroy(QOX_KeyStrokeActionResult data); /* null is allowed */

#ifdef __cplusplus
}
#endif

#endif
