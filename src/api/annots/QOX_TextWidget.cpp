/*
 * Creates text field widgets for C callers and reads or changes their text. The text belongs to
 * the field behind the widget, so both accessors go through GetField.
 */
#include "lumosa/QOX_TextWidget.h"

#include "api/annots/Widgets.h"
#include "forms/fields/ChangeField.h"
#include "pdf/field/FieldValue.h"

using namespace qox;
using namespace qox::api;

QOX_Exception QOX_TextWidgetCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_UString field_name,
                                   QOX_TextWidget* result) {
  return CreateWidget(doc, position, field_name, PDF::kTextWidget, result);
}
QOX_Exception QOX_TextWidgetCreateWithField(QOX_SDFDoc doc, const QOX_Rect* position, const QOX_Field* field,
                                            QOX_TextWidget* result) {
  return CreateWidget(doc, position, field, PDF::kTextWidget, result);
}
QOX_Exception QOX_TextWidgetCreateFromObj(QOX_Obj dictionary, QOX_TextWidget* result) {
  return QOX_AnnotCreateFromObj(dictionary, result);
}
QOX_Exception QOX_TextWidgetCreateFromAnnot(QOX_Annot annot, QOX_TextWidget* result) {
  return QOX_AnnotCreateFromObj(annot, result);
}
// Goes through ChangeField, the same entry that radio buttons use with a bool.
QOX_Exception QOX_TextWidgetSetText(QOX_TextWidget widget, QOX_UString text) {
  return Guard([&] { PDF::ChangeField(As<PDF::Widget>(widget).GetField(), Text(text)); });
}
QOX_Exception QOX_TextWidgetGetText(QOX_TextWidget widget, QOX_UString* result) {
  return Guard([&] {
    // The field is kept because it is needed twice: to fetch the value and to turn that value into
    // text.
    const PDF::Field field = WithTexts<PDF::Widget>(widget).GetField();
    *result = NewHandle(PDF::GetValueText(field, PDF::GetFieldValue(field)));
  });
}
