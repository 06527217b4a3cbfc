/*
 * Gives C callers polygon annotations: new ones come from the polyline class, whose CreatePolygon
 * makes the closed variant, and existing ones are rewrapped by the general annotation call.
 */
#include "lumosa/QOX_PolygonAnnot.h"

#include "annots/shapes/PolyLine.h"
#include "api/annots/Annots.h"
#include "sdf/doc/Document.h"

using namespace qox;
using namespace qox::api;

QOX_Exception QOX_PolygonAnnotCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_PolygonAnnot* result) {
  return Guard([&] { *result = Lend(PDF::PolyLine::CreatePolygon(Unwrap<SDF::Document>(doc), Value(position))); });
}
QOX_Exception QOX_PolygonAnnotCreateFromObj(QOX_Obj dictionary, QOX_PolygonAnnot* result) {
  return QOX_AnnotCreateFromObj(dictionary, result);
}
// An annotation handle is accepted where a dictionary handle goes, so this is the same conversion
// as from an object.
QOX_Exception QOX_PolygonAnnotCreateFromAnnot(QOX_Annot annot, QOX_PolygonAnnot* result) {
  return QOX_AnnotCreateFromObj(annot, result);
}
