/*
 * Creates circle annotations and gives access to their interior colour, content rectangle and
 * padding. Only creation is done here. The rest is forwarded to the QOX_MarkupAnnot calls, which
 * can take a circle handle unchanged because it is the same dictionary handle.
 */
#include "lumosa/QOX_CircleAnnot.h"

#include "annots/shapes/Shapes.h"
#include "api/annots/Annots.h"
#include "sdf/doc/Document.h"

using namespace qox;
using namespace qox::api;

QOX_Exception QOX_CircleAnnotCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_CircleAnnot* result) {
  // Circles are made by PDF::CreateShape, not by PDF::Annot::Create as carets are.
  return Guard(
      [&] { *result = Lend(PDF::CreateShape(Unwrap<SDF::Document>(doc), PDF::Annot::e_circle, Value(position))); });
}
// The dictionary is taken as it is, without a check that it describes a circle.
QOX_Exception QOX_CircleAnnotCreateFromObj(QOX_Obj dictionary, QOX_CircleAnnot* result) {
  return QOX_AnnotCreateFromObj(dictionary, result);
}
QOX_Exception QOX_CircleAnnotCreateFromAnnot(QOX_Annot annot, QOX_CircleAnnot* result) {
  return QOX_AnnotCreateFromObj(annot, result);
}
QOX_Exception QOX_CircleAnnotGetInteriorColor(QOX_CircleAnnot annot, QOX_ColorPt* result) {
  return QOX_MarkupAnnotGetInteriorColor(annot, result);
}
QOX_Exception QOX_CircleAnnotGetInteriorColorCompNum(QOX_CircleAnnot annot, int32_t* result) {
  return QOX_MarkupAnnotGetInteriorColorCompNum(annot, result);
}
QOX_Exception QOX_CircleAnnotSetInteriorColorDefault(QOX_CircleAnnot annot, const QOX_ColorPt* rgb) {
  // The point is read as RGB; a colour with another number of components needs the call below,
  // which takes the count.
  return QOX_MarkupAnnotSetInteriorColorRGB(annot, rgb);
}
QOX_Exception QOX_CircleAnnotSetInteriorColor(QOX_CircleAnnot annot, const QOX_ColorPt* color,
                                              uint32_t component_count) {
  return QOX_MarkupAnnotSetInteriorColor(annot, color, component_count);
}
QOX_Exception QOX_CircleAnnotGetContentRect(QOX_CircleAnnot annot, QOX_Rect* result) {
  return QOX_MarkupAnnotGetContentRect(annot, result);
}
QOX_Exception QOX_CircleAnnotSetContentRect(QOX_CircleAnnot annot, const QOX_Rect* rect) {
  return QOX_MarkupAnnotSetContentRect(annot, rect);
}
// The QOX_Rect serves here as a holder for four numbers, one for each side, and not as an area on
// the page.
QOX_Exception QOX_CircleAnnotGetPadding(QOX_CircleAnnot annot, QOX_Rect* result) {
  return QOX_MarkupAnnotGetPadding(annot, result);
}
QOX_Exception QOX_CircleAnnotSetPadding(QOX_CircleAnnot annot, const QOX_Rect* padding) {
  return QOX_MarkupAnnotSetPadding(annot, padding);
}
