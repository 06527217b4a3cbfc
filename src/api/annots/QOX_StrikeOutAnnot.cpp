/*
 * Lets C callers create strike-out annotations through the general Annot::Create, told apart by
 * the type constant, or rewrap existing ones from a dictionary or annotation handle.
 */
#include "lumosa/QOX_StrikeOutAnnot.h"

#include "api/annots/Annots.h"
#include "sdf/doc/Document.h"

using namespace qox;
using namespace qox::api;

QOX_Exception QOX_StrikeOutAnnotCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_StrikeOutAnnot* result) {
  return Guard([&] {
    *result = Lend(PDF::Annot::Create(Unwrap<SDF::Document>(doc), PDF::Annot::e_strike_out, Value(position)));
  });
}
QOX_Exception QOX_StrikeOutAnnotCreateFromObj(QOX_Obj dictionary, QOX_StrikeOutAnnot* result) {
  return QOX_AnnotCreateFromObj(dictionary, result);
}
QOX_Exception QOX_StrikeOutAnnotCreateFromAnnot(QOX_Annot annot, QOX_StrikeOutAnnot* result) {
  return QOX_AnnotCreateFromObj(annot, result);
}
