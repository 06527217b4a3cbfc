/*
 * Creates combo box widgets and manages their list of options and the selected one. Option texts
 * arrive as string handles and are turned into internal strings before the widget is touched.
 * Calls that return texts go through WithTexts and its RequireTexts check, while those that change
 * the widget use plain As.
 */
#include "lumosa/QOX_ComboBoxWidget.h"

#include "api/annots/Widgets.h"
#include "forms/widgets/ChoiceWidget.h"

using namespace qox;
using namespace qox::api;

QOX_Exception QOX_ComboBoxWidgetCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_UString field_name,
                                       QOX_ComboBoxWidget* result) {
  return CreateWidget(doc, position, field_name, PDF::kComboBox, result);
}
QOX_Exception QOX_ComboBoxWidgetCreateWithField(QOX_SDFDoc doc, const QOX_Rect* position, const QOX_Field* field,
                                                QOX_ComboBoxWidget* result) {
  return CreateWidget(doc, position, field, PDF::kComboBox, result);
}
QOX_Exception QOX_ComboBoxWidgetCreateFromObj(QOX_Obj dictionary, QOX_ComboBoxWidget* result) {
  return QOX_AnnotCreateFromObj(dictionary, result);
}
QOX_Exception QOX_ComboBoxWidgetCreateFromAnnot(QOX_Annot annot, QOX_ComboBoxWidget* result) {
  return QOX_AnnotCreateFromObj(annot, result);
}
QOX_Exception QOX_ComboBoxWidgetAddOption(QOX_ComboBoxWidget widget, QOX_UString option) {
  // The address of the parameter serves as an array of one, which is valid because the nested call
  // ends before this one.
  return QOX_ComboBoxWidgetAddOptions(widget, &option, 1);
}
QOX_Exception QOX_ComboBoxWidgetAddOptions(QOX_ComboBoxWidget widget, const QOX_UString* options, uint32_t count) {
  // All the handles are read before AddOptions starts, so if one of them cannot be read the list
  // is unchanged.
  return Guard([&] { PDF::AddOptions(As<PDF::Widget>(widget), ReadTexts(options, count)); });
}
QOX_Exception QOX_ComboBoxWidgetGetOptions(QOX_ComboBoxWidget widget, QOX_Vector* result) {
  // The options come back together as one new vector handle.
  return Guard([&] { *result = NewVector(PDF::GetOptions(WithTexts<PDF::Widget>(widget))); });
}
QOX_Exception QOX_ComboBoxWidgetReplaceOptions(QOX_ComboBoxWidget widget, const QOX_UString* options, uint32_t count) {
  // The new texts are complete before the old list is replaced, so a failure while reading them
  // does not lose the old options.
  return Guard([&] { PDF::ReplaceOptions(As<PDF::Widget>(widget), ReadTexts(options, count)); });
}
QOX_Exception QOX_ComboBoxWidgetRemoveOption(QOX_ComboBoxWidget widget, QOX_UString option) {
  // The option is named by its text, not by its position in the list.
  return Guard([&] { PDF::RemoveOption(As<PDF::Widget>(widget), Text(option)); });
}
QOX_Exception QOX_ComboBoxWidgetGetSelectedOption(QOX_ComboBoxWidget widget, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(PDF::GetSelectedOption(WithTexts<PDF::Widget>(widget))); });
}
QOX_Exception QOX_ComboBoxWidgetSetSelectedOption(QOX_ComboBoxWidget widget, QOX_UString option) {
  // Whether the text has to be among the options is left to PDF::SetSelectedOption; nothing is
  // checked here.
  return Guard([&] { PDF::SetSelectedOption(As<PDF::Widget>(widget), Text(option)); });
}
