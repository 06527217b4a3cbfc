/* Watermarks that are annotations: their appearances are set with QOX_AnnotSetAppearance. */
#ifndef QOX_WATERMARKANNOT_H
#define QOX_WATERMARKANNOT_H

#include "lumosa/QOX_Annot.h"

#ifdef __cplusplus
extern "C" {
#endif

QOX_Exception QOX_WatermarkAnnotCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_WatermarkAnnot* result);
QOX_Exception QOX_WatermarkAnnotCreateFromObj(QOX_Obj dictionary, QOX_WatermarkAnnot* result);
QOX_Exception QOX_WatermarkAnnotCreateFromAnnot(QOX_Annot annot, QOX_WatermarkAnnot* result);

#ifdef __cplusplus
}
#endif

#endif
