#include "lumosa/QOX_LinkAnnot.h"

#include "annots/marks/Link.h"
#include "api/annots/QuadPoint.h"
#include "api/frame/SameValues.h"
#include "sdf/doc/Document.h"

using namespace qox;
using namespace qox::api;
using PDF::Link;

static_assert(SameValues({QOX_LinkHighlightingPush}, {Link::e_push}));

QOX_Exception QOX_LinkAnnotCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_LinkAnnot* result) {
  return Guard(
      [&] { *result = Lend(PDF::Annot::Create(Unwrap<SDF::Document>(doc), PDF::Annot::e_link, Value(position))); });
}
QOX_Exception QOX_LinkAnnotCreateFromObj(QOX_Obj dictionary, QOX_LinkAnnot* result) {
  return QOX_AnnotCreateFromObj(dictionary, result);
}
QOX_Exception QOX_LinkAnnotCreateFromAnnot(QOX_Annot annot, QOX_LinkAnnot* result) {
  return QOX_AnnotCreateFromObj(annot, result);
}

QOX_Exception QOX_LinkAnnotGetAction(QOX_LinkAnnot annot, QOX_Action* result) {
  return Guard([&] { *result = Lend(As<Link>(annot).GetAction().GetSDFObj()); });
}
QOX_Exception QOX_LinkAnnotSetAction(QOX_LinkAnnot annot, QOX_Action action) {
  return Guard([&] { As<Link>(annot).SetAction(PDF::Action(ObjectOf(action))); });
}
QOX_Exception QOX_LinkAnnotRemoveAction(QOX_LinkAnnot annot) {
  return Guard([&] { As<Link>(annot).RemoveAction(); });
}
QOX_Exception QOX_LinkAnnotGetHighlightingMode(QOX_LinkAnnot annot, QOX_LinkHighlightingMode* result) {
  return Guard([&] { *result = static_cast<QOX_LinkHighlightingMode>(As<Link>(annot).GetHighlightingMode()); });
}
QOX_Exception QOX_LinkAnnotSetHighlightingMode(QOX_LinkAnnot annot, QOX_LinkHighlightingMode mode) {
  return Guard([&] { As<Link>(annot).SetHighlightingMode(static_cast<Link::HighlightingMode>(mode)); });
}
QOX_Exception QOX_LinkAnnotGetQuadPointCount(QOX_LinkAnnot annot, uint32_t* result) {
  return Guard([&] { *result = As<Link>(annot).GetQuadPointCount(); });
}
QOX_Exception QOX_LinkAnnotGetQuadPoint(QOX_LinkAnnot annot, uint32_t index, QOX_QuadPoint* result) {
  return Guard([&] { *result = ToQuadPoint(As<Link>(annot).GetQuadPoint(index)); });
}
QOX_Exception QOX_LinkAnnotSetQuadPoint(QOX_LinkAnnot annot, uint32_t index, const QOX_QuadPoint* quad) {
  return Guard([&] { As<Link>(annot).SetQuadPoint(index, ReadQuadPoint(quad)); });
}

QOX_Exception QOX_GetNormalizedUrl(QOX_UString url, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(PDF::GetNormalizedUrl(Text(url))); });
}
