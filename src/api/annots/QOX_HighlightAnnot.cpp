#include "lumosa/QOX_HighlightAnnot.h"

#include "annots/marks/TextMarkup.h"
#include "api/annots/Annots.h"
#include "sdf/doc/Document.h"

using namespace qox;
using namespace qox::api;

QOX_Exception QOX_HighlightAnnotCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_HighlightAnnot* result) {
  return Guard([&] { *result = Lend(PDF::TextMarkup::CreateHighlight(Unwrap<SDF::Document>(doc), Value(position))); });
}
QOX_Exception QOX_HighlightAnnotCreateFromObj(QOX_Obj dictionary, QOX_HighlightAnnot* result) {
  return QOX_AnnotCreateFromObj(dictionary, result);
}
QOX_Exception QOX_HighlightAnnotCreateFromAnnot(QOX_Annot annot, QOX_HighlightAnnot* result) {
  return QOX_AnnotCreateFromObj(annot, result);
}
