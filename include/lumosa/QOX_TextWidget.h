/* Places for text fields. */
#ifndef QOX_TEXTWIDGET_H
#define QOX_TEXTWIDGET_H

#include "lumosa/QOX_WidgetAnnot.h"

#ifdef __cplusplus
extern "C" {
#endif

/* With a new field. An empty name stands for one that no field has. */
QOX_Exception QOX_TextWidgetCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_UString field_name,
                                   QOX_TextWidget* result);
/* Another place for a field of this kind to show. */
QOX_Exception QOX_TextWidgetCreateWithField(QOX_SDFDoc doc, const QOX_Rect* position, const QOX_Field* field,
                                            QOX_TextWidget* result);
QOX_Exception QOX_TextWidgetCreateFromObj(QOX_Obj dictionary, QOX_TextWidget* result);
QOX_Exception QOX_TextWidgetCreateFromAnnot(QOX_Annot annot, QOX_TextWidget* result);

/* The value of the field. Pages show it after QOX_AnnotRefreshAppearance. */
QOX_Exception QOX_TextWidgetSetText(QOX_TextWidget widget, QOX_UString text);
QOX_Exception QOX_TextWidgetGetText(QOX_TextWidget widget, QOX_UString* result);

#ifdef __cplusplus
}
#endif

#endif
