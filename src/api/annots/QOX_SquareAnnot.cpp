/*
 * Gives C callers square annotations, created by the shape factory with the square type. Interior
 * color, content rectangle and padding are forwarded to the markup functions, which supply the
 * error result, so changes there affect squares as well.
 */
#include "lumosa/QOX_SquareAnnot.h"

#include "annots/shapes/Shapes.h"
#include "api/annots/Annots.h"
#include "sdf/doc/Document.h"

using namespace qox;
using namespace qox::api;

QOX_Exception QOX_SquareAnnotCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_SquareAnnot* result) {
  return Guard(
      [&] { *result = Lend(PDF::CreateShape(Unwrap<SDF::Document>(doc), PDF::Annot::e_square, Value(position))); });
}
QOX_Exception QOX_SquareAnnotCreateFromObj(QOX_Obj dictionary, QOX_SquareAnnot* result) {
  return QOX_AnnotCreateFromObj(dictionary, result);
}
QOX_Exception QOX_SquareAnnotCreateFromAnnot(QOX_Annot annot, QOX_SquareAnnot* result) {
  return QOX_AnnotCreateFromObj(annot, result);
}
// The number of components in use is not part of the color point; ask
// QOX_SquareAnnotGetInteriorColorCompNum for it.
QOX_Exception QOX_SquareAnnotGetInteriorColor(QOX_SquareAnnot annot, QOX_ColorPt* result) {
  return QOX_MarkupAnnotGetInteriorColor(annot, result);
}
QOX_Exception QOX_SquareAnnotGetInteriorColorCompNum(QOX_SquareAnnot annot, int32_t* result) {
  return QOX_MarkupAnnotGetInteriorColorCompNum(annot, result);
}
// Takes no component count because the color is read as RGB. Use QOX_SquareAnnotSetInteriorColor
// for gray or CMYK.
QOX_Exception QOX_SquareAnnotSetInteriorColorDefault(QOX_SquareAnnot annot, const QOX_ColorPt* rgb) {
  return QOX_MarkupAnnotSetInteriorColorRGB(annot, rgb);
}
QOX_Exception QOX_SquareAnnotSetInteriorColor(QOX_SquareAnnot annot, const QOX_ColorPt* color,
                                              uint32_t component_count) {
  return QOX_MarkupAnnotSetInteriorColor(annot, color, component_count);
}
QOX_Exception QOX_SquareAnnotGetContentRect(QOX_SquareAnnot annot, QOX_Rect* result) {
  return QOX_MarkupAnnotGetContentRect(annot, result);
}
QOX_Exception QOX_SquareAnnotSetContentRect(QOX_SquareAnnot annot, const QOX_Rect* rect) {
  return QOX_MarkupAnnotSetContentRect(annot, rect);
}
QOX_Exception QOX_SquareAnnotGetPadding(QOX_SquareAnnot annot, QOX_Rect* result) {
  return QOX_MarkupAnnotGetPadding(annot, result);
}
// The rectangle type only carries four numbers here: they are distances inward from the
// annotation's sides, not a position on the page.
QOX_Exception QOX_SquareAnnotSetPadding(QOX_SquareAnnot annot, const QOX_Rect* padding) {
  return QOX_MarkupAnnotSetPadding(annot, padding);
}
