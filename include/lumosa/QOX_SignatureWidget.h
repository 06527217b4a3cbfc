/* Places for signatures. */
#ifndef QOX_SIGNATUREWIDGET_H
#define QOX_SIGNATUREWIDGET_H

#include "lumosa/QOX_WidgetAnnot.h"

#ifdef __cplusplus
extern "C" {
#endif

/* With a new field. An empty name stands for one that no field has. */
QOX_Exception QOX_SignatureWidgetCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_UString field_name,
                                        QOX_SignatureWidget* result);
/* Another place for a field of this kind to show. */
QOX_Exception QOX_SignatureWidgetCreateWithField(QOX_SDFDoc doc, const QOX_Rect* position, const QOX_Field* field,
                                                 QOX_SignatureWidget* result);
QOX_Exception QOX_SignatureWidgetCreateFromObj(QOX_Obj dictionary, QOX_SignatureWidget* result);
QOX_Exception QOX_SignatureWidgetCreateFromAnnot(QOX_Annot annot, QOX_SignatureWidget* result);
QOX_Exception QOX_SignatureWidgetCreateWithDigitalSignatureField(QOX_SDFDoc doc, const QOX_Rect* position,
                                                                 const QOX_DigitalSignatureField* field,
                                                                 QOX_SignatureWidget* result);
QOX_Exception QOX_SignatureWidgetGetDigitalSignatureField(QOX_SignatureWidget widget,
                                                          QOX_DigitalSignatureField* result);
/* Shows an image, as large as fits. */
QOX_Exception QOX_SignatureWidgetCreateSignatureAppearance(QOX_SignatureWidget widget, QOX_Image image);

#ifdef __cplusplus
}
#endif

#endif
