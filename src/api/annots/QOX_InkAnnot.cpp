#include "lumosa/QOX_InkAnnot.h"

#include "annots/marks/Ink.h"
#include "api/annots/Annots.h"
#include "sdf/doc/Document.h"

using namespace qox;
using namespace qox::api;
using PDF::Ink;

QOX_Exception QOX_InkAnnotCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_InkAnnot* result) {
  return Guard([&] { *result = Lend(Ink::Create(Unwrap<SDF::Document>(doc), Value(position))); });
}
QOX_Exception QOX_InkAnnotCreateFromObj(QOX_Obj dictionary, QOX_InkAnnot* result) {
  return QOX_AnnotCreateFromObj(dictionary, result);
}
QOX_Exception QOX_InkAnnotCreateFromAnnot(QOX_Annot annot, QOX_InkAnnot* result) {
  return QOX_AnnotCreateFromObj(annot, result);
}

QOX_Exception QOX_InkAnnotGetPathCount(QOX_InkAnnot annot, uint32_t* result) {
  return Guard([&] { *result = As<Ink>(annot).GetPathCount(); });
}
QOX_Exception QOX_InkAnnotGetPointCount(QOX_InkAnnot annot, uint32_t path, uint32_t* result) {
  return Guard([&] { *result = As<Ink>(annot).GetPointCount(path); });
}
QOX_Exception QOX_InkAnnotGetPoint(QOX_InkAnnot annot, uint32_t path, uint32_t index, QOX_Point* result) {
  return Guard([&] { *result = ToPoint(As<Ink>(annot).GetPoint(path, index)); });
}
QOX_Exception QOX_InkAnnotSetPoint(QOX_InkAnnot annot, uint32_t path, uint32_t index, const QOX_Point* point) {
  return Guard([&] { As<Ink>(annot).SetPoint(path, index, ReadPoint(point)); });
}
QOX_Exception QOX_InkAnnotErase(QOX_InkAnnot annot, const QOX_Point* from, const QOX_Point* to, double width,
                                bool* result) {
  return Guard([&] { *result = As<Ink>(annot).Erase(ReadPoint(from), ReadPoint(to), width); });
}
QOX_Exception QOX_InkAnnotGetHighlightIntent(QOX_InkAnnot annot, bool* result) {
  return Guard([&] { *result = As<Ink>(annot).GetHighlightIntent(); });
}
QOX_Exception QOX_InkAnnotSetHighlightIntent(QOX_InkAnnot annot, bool value) {
  return Guard([&] { As<Ink>(annot).SetHighlightIntent(value); });
}
