/*
 * Lets C callers create squiggly underline annotations through the general Annot::Create, where
 * the type constant alone makes them squiggly, or rewrap existing ones from a dictionary or
 * annotation handle.
 */
#include "lumosa/QOX_SquigglyAnnot.h"

#include "api/annots/Annots.h"
#include "sdf/doc/Document.h"

using namespace qox;
using namespace qox::api;

QOX_Exception QOX_SquigglyAnnotCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_SquigglyAnnot* result) {
  return Guard(
      [&] { *result = Lend(PDF::Annot::Create(Unwrap<SDF::Document>(doc), PDF::Annot::e_squiggly, Value(position))); });
}
QOX_Exception QOX_SquigglyAnnotCreateFromObj(QOX_Obj dictionary, QOX_SquigglyAnnot* result) {
  return QOX_AnnotCreateFromObj(dictionary, result);
}
QOX_Exception QOX_SquigglyAnnotCreateFromAnnot(QOX_Annot annot, QOX_SquigglyAnnot* result) {
  return QOX_AnnotCreateFromObj(annot, result);
}
