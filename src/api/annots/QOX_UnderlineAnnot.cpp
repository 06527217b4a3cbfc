/*
 * Lets C callers create underline annotations through TextMarkup::CreateUnderline, or rewrap
 * existing ones. Their quads can be reached through the text markup calls.
 */
#include "lumosa/QOX_UnderlineAnnot.h"

#include "annots/marks/TextMarkup.h"
#include "api/annots/Annots.h"
#include "sdf/doc/Document.h"

using namespace qox;
using namespace qox::api;

QOX_Exception QOX_UnderlineAnnotCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_UnderlineAnnot* result) {
  return Guard([&] { *result = Lend(PDF::TextMarkup::CreateUnderline(Unwrap<SDF::Document>(doc), Value(position))); });
}
QOX_Exception QOX_UnderlineAnnotCreateFromObj(QOX_Obj dictionary, QOX_UnderlineAnnot* result) {
  return QOX_AnnotCreateFromObj(dictionary, result);
}
QOX_Exception QOX_UnderlineAnnotCreateFromAnnot(QOX_Annot annot, QOX_UnderlineAnnot* result) {
  return QOX_AnnotCreateFromObj(annot, result);
}
