#include "lumosa/QOX_ListBoxWidget.h"

#include "api/annots/Widgets.h"
#include "forms/widgets/ChoiceWidget.h"
#include "lumosa/QOX_ComboBoxWidget.h"

using namespace qox;
using namespace qox::api;

QOX_Exception QOX_ListBoxWidgetCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_UString field_name,
                                      QOX_ListBoxWidget* result) {
  return CreateWidget(doc, position, field_name, PDF::kListBox, result);
}
QOX_Exception QOX_ListBoxWidgetCreateWithField(QOX_SDFDoc doc, const QOX_Rect* position, const QOX_Field* field,
                                               QOX_ListBoxWidget* result) {
  return CreateWidget(doc, position, field, PDF::kListBox, result);
}
QOX_Exception QOX_ListBoxWidgetCreateFromObj(QOX_Obj dictionary, QOX_ListBoxWidget* result) {
  return QOX_AnnotCreateFromObj(dictionary, result);
}
QOX_Exception QOX_ListBoxWidgetCreateFromAnnot(QOX_Annot annot, QOX_ListBoxWidget* result) {
  return QOX_AnnotCreateFromObj(annot, result);
}
QOX_Exception QOX_ListBoxWidgetAddOption(QOX_ListBoxWidget widget, QOX_UString option) {
  return QOX_ComboBoxWidgetAddOption(widget, option);
}
QOX_Exception QOX_ListBoxWidgetAddOptions(QOX_ListBoxWidget widget, const QOX_UString* options, uint32_t count) {
  return QOX_ComboBoxWidgetAddOptions(widget, options, count);
}
QOX_Exception QOX_ListBoxWidgetGetOptions(QOX_ListBoxWidget widget, QOX_Vector* result) {
  return QOX_ComboBoxWidgetGetOptions(widget, result);
}
QOX_Exception QOX_ListBoxWidgetReplaceOptions(QOX_ListBoxWidget widget, const QOX_UString* options, uint32_t count) {
  return QOX_ComboBoxWidgetReplaceOptions(widget, options, count);
}
QOX_Exception QOX_ListBoxWidgetRemoveOption(QOX_ListBoxWidget widget, QOX_UString option) {
  return QOX_ComboBoxWidgetRemoveOption(widget, option);
}
QOX_Exception QOX_ListBoxWidgetGetSelectedOptions(QOX_ListBoxWidget widget, QOX_Vector* result) {
  return Guard([&] { *result = NewVector(PDF::GetSelectedOptions(WithTexts<PDF::Widget>(widget))); });
}
QOX_Exception QOX_ListBoxWidgetSetSelectedOptions(QOX_ListBoxWidget widget, const QOX_UString* options,
                                                  uint32_t count) {
  return Guard([&] { PDF::SetSelectedOptions(As<PDF::Widget>(widget), ReadTexts(options, count)); });
}
