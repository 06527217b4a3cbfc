/* Buttons that do something when they are pressed: see QOX_WidgetAnnotSetAction. */
#ifndef QOX_PUSHBUTTONWIDGET_H
#define QOX_PUSHBUTTONWIDGET_H

#include "lumosa/QOX_WidgetAnnot.h"

#ifdef __cplusplus
extern "C" {
#endif

/* With a new field. An empty name stands for one that no field has. */
QOX_Exception QOX_PushButtonWidgetCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_UString field_name,
                                         QOX_PushButtonWidget* result);
/* Another place for a field of this kind to show. */
QOX_Exception QOX_PushButtonWidgetCreateWithField(QOX_SDFDoc doc, const QOX_Rect* position, const QOX_Field* field,
                                                  QOX_PushButtonWidget* result);
QOX_Exception QOX_PushButtonWidgetCreateFromObj(QOX_Obj dictionary, QOX_PushButtonWidget* result);
QOX_Exception QOX_PushButtonWidgetCreateFromAnnot(QOX_Annot annot, QOX_PushButtonWidget* result);

#ifdef __cplusplus
}
#endif

#endif
