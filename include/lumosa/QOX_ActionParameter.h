/* An action with the field, annotation or page that it runs for. Both belong to the document and must be there as long
 * as the record, which the caller frees. */
#ifndef QOX_ACTIONPARAMETER_H
#define QOX_ACTIONPARAMETER_H

#include "lumosa/QOX_Field.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef struct QOX_ActionParameterBody* QOX_ActionParameter;

QOX_Exception QOX_ActionParameterCreate(QOX_Action action, QOX_ActionParameter* result);
QOX_Exception QOX_ActionParameterCreateWithField(QOX_Action action, const QOX_Field* field,
                                                 QOX_ActionParameter* result);
QOX_Exception QOX_ActionParameterCreateWithAnnot(QOX_Action action, QOX_Annot annot, QOX_ActionParameter* result);
QOX_Exception QOX_ActionParameterCreateWithPage(QOX_Action action, QOX_Page page, QOX_ActionParameter* result);
QOX_Exception QOX_ActionParameterGetAction(QOX_ActionParameter parameter, QOX_Action* result);
QOX_Exception QOX_ActionParameterAssign(QOX_ActionParameter left, QOX_ActionParameter right);
QOX_Exception QOX_ActionParameterDestroy(QOX_ActionParameter parameter); /* null is allowed */

#ifdef __cplusplus
}
#endif

#endif
