/*
 * Creates signature widgets for C callers and connects them to digital signature fields. Creation
 * goes through CreateWidget, from a field name, a form field or a signature field, and an image
 * can then be set as the widget's appearance.
 */
#include "lumosa/QOX_SignatureWidget.h"

#include "api/annots/Widgets.h"
#include "forms/widgets/SignatureAppearance.h"

using namespace qox;
using namespace qox::api;

QOX_Exception QOX_SignatureWidgetCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_UString field_name,
                                        QOX_SignatureWidget* result) {
  return CreateWidget(doc, position, field_name, PDF::kSignatureWidget, result);
}
QOX_Exception QOX_SignatureWidgetCreateWithField(QOX_SDFDoc doc, const QOX_Rect* position, const QOX_Field* field,
                                                 QOX_SignatureWidget* result) {
  return CreateWidget(doc, position, field, PDF::kSignatureWidget, result);
}
QOX_Exception QOX_SignatureWidgetCreateFromObj(QOX_Obj dictionary, QOX_SignatureWidget* result) {
  return QOX_AnnotCreateFromObj(dictionary, result);
}
QOX_Exception QOX_SignatureWidgetCreateFromAnnot(QOX_Annot annot, QOX_SignatureWidget* result) {
  return QOX_AnnotCreateFromObj(annot, result);
}
QOX_Exception QOX_SignatureWidgetCreateWithDigitalSignatureField(QOX_SDFDoc doc, const QOX_Rect* position,
                                                                 const QOX_DigitalSignatureField* field,
                                                                 QOX_SignatureWidget* result) {
  // Rewraps the signature field's dictionary as an ordinary field so the call above can be reused.
  // A null field becomes a QOX_Field with a null dictionary, so the callee still gets a valid
  // pointer to a struct.
  const QOX_Field shown = {field ? field->mp_field_dict : nullptr, nullptr};
  return QOX_SignatureWidgetCreateWithField(doc, position, &shown, result);
}
QOX_Exception QOX_SignatureWidgetGetDigitalSignatureField(QOX_SignatureWidget widget,
                                                          QOX_DigitalSignatureField* result) {
  // The widget handle itself is stored as the field dictionary, without a lookup through GetField.
  return Guard([&] { result->mp_field_dict = widget; });
}
// The image handle is unwrapped as its SDF object, which is what SetSignaturePicture takes.
QOX_Exception QOX_SignatureWidgetCreateSignatureAppearance(QOX_SignatureWidget widget, QOX_Image image) {
  return Guard([&] { PDF::SetSignaturePicture(As<PDF::Widget>(widget), Unwrap<SDF::Obj>(image)); });
}
