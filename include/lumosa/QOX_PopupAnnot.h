/* The windows that show the texts of other annotations. */
#ifndef QOX_POPUPANNOT_H
#define QOX_POPUPANNOT_H

#include "lumosa/QOX_Annot.h"

#ifdef __cplusplus
extern "C" {
#endif

QOX_Exception QOX_PopupAnnotCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_PopupAnnot* result);
QOX_Exception QOX_PopupAnnotCreateFromObj(QOX_Obj dictionary, QOX_PopupAnnot* result);
QOX_Exception QOX_PopupAnnotCreateFromAnnot(QOX_Annot annot, QOX_PopupAnnot* result);

/* The annotation whose text it shows. That one gets no link to the window: see QOX_MarkupAnnotSetPopup. */
QOX_Exception QOX_PopupAnnotGetParent(QOX_PopupAnnot annot, QOX_Annot* result);
QOX_Exception QOX_PopupAnnotSetParent(QOX_PopupAnnot annot, QOX_Annot parent);
QOX_Exception QOX_PopupAnnotIsOpen(QOX_PopupAnnot annot, bool* result);
QOX_Exception QOX_PopupAnnotSetOpen(QOX_PopupAnnot annot, bool value);

#ifdef __cplusplus
}
#endif

#endif
