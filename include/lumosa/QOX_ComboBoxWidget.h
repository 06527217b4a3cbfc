/* Fields that offer options, of which one is chosen. */
#ifndef QOX_COMBOBOXWIDGET_H
#define QOX_COMBOBOXWIDGET_H

#include "lumosa/QOX_Vector.h"
#include "lumosa/QOX_WidgetAnnot.h"

#ifdef __cplusplus
extern "C" {
#endif

/* With a new field. An empty name stands for one that no field has. */
QOX_Exception QOX_ComboBoxWidgetCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_UString field_name,
                                       QOX_ComboBoxWidget* result);
/* Another place for a field of this kind to show. */
QOX_Exception QOX_ComboBoxWidgetCreateWithField(QOX_SDFDoc doc, const QOX_Rect* position, const QOX_Field* field,
                                                QOX_ComboBoxWidget* result);
QOX_Exception QOX_ComboBoxWidgetCreateFromObj(QOX_Obj dictionary, QOX_ComboBoxWidget* result);
QOX_Exception QOX_ComboBoxWidgetCreateFromAnnot(QOX_Annot annot, QOX_ComboBoxWidget* result);

QOX_Exception QOX_ComboBoxWidgetAddOption(QOX_ComboBoxWidget widget, QOX_UString option);
QOX_Exception QOX_ComboBoxWidgetAddOptions(QOX_ComboBoxWidget widget, const QOX_UString* options, uint32_t count);
/* Texts, which the caller frees together with the vector. */
QOX_Exception QOX_ComboBoxWidgetGetOptions(QOX_ComboBoxWidget widget, QOX_Vector* result);
/* What was chosen stays so, if it is still there. Without new options, nothing happens. */
QOX_Exception QOX_ComboBoxWidgetReplaceOptions(QOX_ComboBoxWidget widget, const QOX_UString* options, uint32_t count);
QOX_Exception QOX_ComboBoxWidgetRemoveOption(QOX_ComboBoxWidget widget, QOX_UString option);
QOX_Exception QOX_ComboBoxWidgetGetSelectedOption(QOX_ComboBoxWidget widget, QOX_UString* result);
/* May be another text than those that are offered. */
QOX_Exception QOX_ComboBoxWidgetSetSelectedOption(QOX_ComboBoxWidget widget, QOX_UString option);

#ifdef __cplusplus
}
#endif

#endif
