/* What happens in a form field while somebody types: a change of its text, for QOX_ActionExecuteKeyStrokeAction. */
#ifndef QOX_KEYSTROKEEVENTDATA_H
#define QOX_KEYSTROKEEVENTDATA_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef struct QOX_KeyStrokeEventDataBody* QOX_KeyStrokeEventData;

/* The field by its full name, its text before the change, what is typed or pasted, and the part of the text that this
 * replaces: from a character up to another. The caller frees the record and keeps the texts. */
QOX_Exception QOX_KeyStrokeEventDataCreate(QOX_UString field_name, QOX_UString current, QOX_UString change,
                                           int32_t selection_start, int32_t selection_end,
                                           QOX_KeyStrokeEventData* result);
QOX_Exception QOX_KeyStrokeEventDataCopy(QOX_KeyStrokeEventData data, QOX_KeyStrokeEventData* result);
QOX_Exception QOX_KeyStrokeEventDataAssign(QOX_KeyStrokeEventData left, QOX_KeyStrokeEventData right);
QOX_Exception QOX_KeyStrokeEventDataDestroy(QOX_KeyStrokeEventData data); /* null is allowed */

#ifdef __cplusplus
}
#endif

#endif
