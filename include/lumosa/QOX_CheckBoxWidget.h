/* Check boxes. */
#ifndef QOX_CHECKBOXWIDGET_H
#define QOX_CHECKBOXWIDGET_H

#include "lumosa/QOX_WidgetAnnot.h"

#ifdef __cplusplus
extern "C" {
#endif

/* With a new field. An empty name stands for one that no field has. */
QOX_Exception QOX_CheckBoxWidgetCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_UString field_name,
                                       QOX_CheckBoxWidget* result);
/* Another place for a field of this kind to show. */
QOX_Exception QOX_CheckBoxWidgetCreateWithField(QOX_SDFDoc doc, const QOX_Rect* position, const QOX_Field* field,
                                                QOX_CheckBoxWidget* result);
QOX_Exception QOX_CheckBoxWidgetCreateFromObj(QOX_Obj dictionary, QOX_CheckBoxWidget* result);
QOX_Exception QOX_CheckBoxWidgetCreateFromAnnot(QOX_Annot annot, QOX_CheckBoxWidget* result);

QOX_Exception QOX_CheckBoxWidgetIsChecked(QOX_CheckBoxWidget widget, bool* result);
QOX_Exception QOX_CheckBoxWidgetSetChecked(QOX_CheckBoxWidget widget, bool checked);

#ifdef __cplusplus
}
#endif

#endif
