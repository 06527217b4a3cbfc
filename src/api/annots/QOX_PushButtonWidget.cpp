/*
 * Creates push button widgets for C callers, either under a field name or on an existing field,
 * through the shared CreateWidget, and rewraps existing annotations as push buttons.
 */
#include "lumosa/QOX_PushButtonWidget.h"

#include "api/annots/Widgets.h"

using namespace qox;
using namespace qox::api;

QOX_Exception QOX_PushButtonWidgetCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_UString field_name,
                                         QOX_PushButtonWidget* result) {
  // The type of the third argument picks the overload: a string names the field, while a QOX_Field
  // pointer supplies one. The kPushButton constant is what sets this apart from the other widget
  // files.
  return CreateWidget(doc, position, field_name, PDF::kPushButton, result);
}
QOX_Exception QOX_PushButtonWidgetCreateWithField(QOX_SDFDoc doc, const QOX_Rect* position, const QOX_Field* field,
                                                  QOX_PushButtonWidget* result) {
  return CreateWidget(doc, position, field, PDF::kPushButton, result);
}
QOX_Exception QOX_PushButtonWidgetCreateFromObj(QOX_Obj dictionary, QOX_PushButtonWidget* result) {
  return QOX_AnnotCreateFromObj(dictionary, result);
}
QOX_Exception QOX_PushButtonWidgetCreateFromAnnot(QOX_Annot annot, QOX_PushButtonWidget* result) {
  return QOX_AnnotCreateFromObj(annot, result);
}
