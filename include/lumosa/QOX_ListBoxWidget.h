/* Lists, of which one or more options are chosen. */
#ifndef QOX_LISTBOXWIDGET_H
#define QOX_LISTBOXWIDGET_H

#include "lumosa/QOX_Vector.h"
#include "lumosa/QOX_WidgetAnnot.h"

#ifdef __cplusplus
extern "C" {
#endif

/* With a new field. An empty name stands for one that no field has. */
QOX_Exception QOX_ListBoxWidgetCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_UString field_name,
                                      QOX_ListBoxWidget* result);
/* Another place for a field of this kind to show. */
QOX_Exception QOX_ListBoxWidgetCreateWithField(QOX_SDFDoc doc, const QOX_Rect* position, const QOX_Field* field,
                                               QOX_ListBoxWidget* result);
QOX_Exception QOX_ListBoxWidgetCreateFromObj(QOX_Obj dictionary, QOX_ListBoxWidget* result);
QOX_Exception QOX_ListBoxWidgetCreateFromAnnot(QOX_Annot annot, QOX_ListBoxWidget* result);

/* The options: see QOX_ComboBoxWidget.h */
QOX_Exception QOX_ListBoxWidgetAddOption(QOX_ListBoxWidget widget, QOX_UString option);
QOX_Exception QOX_ListBoxWidgetAddOptions(QOX_ListBoxWidget widget, const QOX_UString* options, uint32_t count);
QOX_Exception QOX_ListBoxWidgetGetOptions(QOX_ListBoxWidget widget, QOX_Vector* result);
QOX_Exception QOX_ListBoxWidgetReplaceOptions(QOX_ListBoxWidget widget, const QOX_UString* options, uint32_t count);
QOX_Exception QOX_ListBoxWidgetRemoveOption(QOX_ListBoxWidget widget, QOX_UString option);
QOX_Exception QOX_ListBoxWidgetGetSelectedOptions(QOX_ListBoxWidget widget, QOX_Vector* result);
/* Texts that are no options are left out; when none remains, nothing changes. */
QOX_Exception QOX_ListBoxWidgetSetSelectedOptions(QOX_ListBoxWidget widget, const QOX_UString* options, uint32_t count);

#ifdef __cplusplus
}
#endif

#endif
