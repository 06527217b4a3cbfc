/*
 * Creates watermark annotations for C callers, either new in a document at a given rectangle or
 * over an existing dictionary; both conversions end in the same QOX_AnnotCreateFromObj call, an
 * annotation handle passing as its dictionary.
 */
#include "lumosa/QOX_WatermarkAnnot.h"

#include "api/annots/Annots.h"
#include "sdf/doc/Document.h"

using namespace qox;
using namespace qox::api;

QOX_Exception QOX_WatermarkAnnotCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_WatermarkAnnot* result) {
  return Guard([&] {
    *result = Lend(PDF::Annot::Create(Unwrap<SDF::Document>(doc), PDF::Annot::e_watermark, Value(position)));
  });
}
QOX_Exception QOX_WatermarkAnnotCreateFromObj(QOX_Obj dictionary, QOX_WatermarkAnnot* result) {
  return QOX_AnnotCreateFromObj(dictionary, result);
}
QOX_Exception QOX_WatermarkAnnotCreateFromAnnot(QOX_Annot annot, QOX_WatermarkAnnot* result) {
  return QOX_AnnotCreateFromObj(annot, result);
}
