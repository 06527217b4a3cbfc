/*
 * Creates check box widgets and reads or changes whether they are checked. The checked state
 * belongs to the form field and not to the widget, so both calls go from the widget to its field
 * first.
 */
#include "lumosa/QOX_CheckBoxWidget.h"

#include "api/annots/Widgets.h"
#include "forms/fields/ChangeField.h"
#include "pdf/field/FieldValue.h"

using namespace qox;
using namespace qox::api;

QOX_Exception QOX_CheckBoxWidgetCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_UString field_name,
                                       QOX_CheckBoxWidget* result) {
  return CreateWidget(doc, position, field_name, PDF::kCheckBox, result);
}
// Takes a field the caller already has, where the call above takes only a field name.
QOX_Exception QOX_CheckBoxWidgetCreateWithField(QOX_SDFDoc doc, const QOX_Rect* position, const QOX_Field* field,
                                                QOX_CheckBoxWidget* result) {
  return CreateWidget(doc, position, field, PDF::kCheckBox, result);
}
QOX_Exception QOX_CheckBoxWidgetCreateFromObj(QOX_Obj dictionary, QOX_CheckBoxWidget* result) {
  // The dictionary is not checked to be a check box.
  return QOX_AnnotCreateFromObj(dictionary, result);
}
QOX_Exception QOX_CheckBoxWidgetCreateFromAnnot(QOX_Annot annot, QOX_CheckBoxWidget* result) {
  return QOX_AnnotCreateFromObj(annot, result);
}
QOX_Exception QOX_CheckBoxWidgetIsChecked(QOX_CheckBoxWidget widget, bool* result) {
  // The answer comes from the field's value, so widgets that share a field give the same one.
  return Guard([&] { *result = PDF::GetFieldValueAsBool(As<PDF::Widget>(widget).GetField()); });
}
QOX_Exception QOX_CheckBoxWidgetSetChecked(QOX_CheckBoxWidget widget, bool checked) {
  return Guard([&] { PDF::ChangeField(As<PDF::Widget>(widget).GetField(), checked); });
}
