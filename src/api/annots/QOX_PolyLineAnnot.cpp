#include "lumosa/QOX_PolyLineAnnot.h"

#include "annots/shapes/PolyLine.h"
#include "api/annots/Annots.h"
#include "api/frame/SameValues.h"
#include "sdf/doc/Document.h"

using namespace qox;
using namespace qox::api;
using PDF::PolyLine;

static_assert(SameValues({QOX_PolyLinePolygonCloud, QOX_PolyLineDimension, QOX_PolyLinePolygonDimension,
                          QOX_PolyLineUnknownIntent},
                         {PolyLine::e_polygon_cloud, PolyLine::e_polyline_dimension, PolyLine::e_polygon_dimension,
                          PolyLine::e_unknown_intent}));

QOX_Exception QOX_PolyLineAnnotCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_PolyLineAnnot* result) {
  return Guard([&] { *result = Lend(PolyLine::Create(Unwrap<SDF::Document>(doc), Value(position))); });
}
QOX_Exception QOX_PolyLineAnnotCreateFromObj(QOX_Obj dictionary, QOX_PolyLineAnnot* result) {
  return QOX_AnnotCreateFromObj(dictionary, result);
}
QOX_Exception QOX_PolyLineAnnotCreateFromAnnot(QOX_Annot annot, QOX_PolyLineAnnot* result) {
  return QOX_AnnotCreateFromObj(annot, result);
}

QOX_Exception QOX_PolyLineAnnotGetVertexCount(QOX_PolyLineAnnot annot, uint32_t* result) {
  return Guard([&] { *result = As<PolyLine>(annot).GetVertexCount(); });
}
QOX_Exception QOX_PolyLineAnnotGetVertex(QOX_PolyLineAnnot annot, uint32_t index, QOX_Point* result) {
  return Guard([&] { *result = ToPoint(As<PolyLine>(annot).GetVertex(index)); });
}
QOX_Exception QOX_PolyLineAnnotSetVertex(QOX_PolyLineAnnot annot, uint32_t index, const QOX_Point* point) {
  return Guard([&] { As<PolyLine>(annot).SetVertex(index, ReadPoint(point)); });
}
QOX_Exception QOX_PolyLineAnnotGetStartStyle(QOX_PolyLineAnnot annot, QOX_LineEndingStyle* result) {
  return Guard([&] { *result = static_cast<QOX_LineEndingStyle>(As<PolyLine>(annot).GetStartStyle()); });
}
QOX_Exception QOX_PolyLineAnnotSetStartStyle(QOX_PolyLineAnnot annot, QOX_LineEndingStyle style) {
  return Guard([&] { As<PolyLine>(annot).SetStartStyle(static_cast<PDF::LineEnding>(style)); });
}
QOX_Exception QOX_PolyLineAnnotGetEndStyle(QOX_PolyLineAnnot annot, QOX_LineEndingStyle* result) {
  return Guard([&] { *result = static_cast<QOX_LineEndingStyle>(As<PolyLine>(annot).GetEndStyle()); });
}
QOX_Exception QOX_PolyLineAnnotSetEndStyle(QOX_PolyLineAnnot annot, QOX_LineEndingStyle style) {
  return Guard([&] { As<PolyLine>(annot).SetEndStyle(static_cast<PDF::LineEnding>(style)); });
}
QOX_Exception QOX_PolyLineAnnotGetIntentName(QOX_PolyLineAnnot annot, QOX_PolyLineIntent* result) {
  return Guard([&] { *result = static_cast<QOX_PolyLineIntent>(As<PolyLine>(annot).GetIntentName()); });
}
QOX_Exception QOX_PolyLineAnnotSetIntentName(QOX_PolyLineAnnot annot, QOX_PolyLineIntent intent) {
  return Guard([&] { As<PolyLine>(annot).SetIntentName(static_cast<PolyLine::IntentType>(intent)); });
}
