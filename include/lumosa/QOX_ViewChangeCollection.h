/* What a viewer has to refresh after a form field got another value. The caller frees each record with
 * QOX_ViewChangeCollectionDestroy. */
#ifndef QOX_VIEWCHANGECOLLECTION_H
#define QOX_VIEWCHANGECOLLECTION_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef struct QOX_ViewChangeCollectionBody* QOX_ViewChangeCollection;

QOX_Exception QOX_ViewChangeCollectionCreate(QOX_ViewChangeCollection* result);
/* The first becomes a copy of the second. */
QOX_Exception QOX_ViewChangeCollectionAssign(QOX_ViewChangeCollection left, QOX_ViewChangeCollection right);
QOX_Exception QOX_ViewChangeCollectionDestroy(QOX_ViewChangeCollection changes); /* null is allowed */

#ifdef __cplusplus
}
#endif

#endif
