#include "lumosa/QOX_LineAnnot.h"

#include "annots/shapes/Line.h"
#include "api/annots/Annots.h"
#include "api/frame/SameValues.h"
#include "sdf/doc/Document.h"

using namespace qox;
using namespace qox::api;
using PDF::Line;

static_assert(SameValues({QOX_LineEndingUnknown}, {PDF::LineEnding::unknown}));
static_assert(SameValues({QOX_LineOtherIntent}, {Line::e_other_intent}));
static_assert(SameValues({QOX_LineCaptionInline, QOX_LineCaptionTop}, {Line::e_inline, Line::e_top}));

QOX_Exception QOX_LineAnnotCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_LineAnnot* result) {
  return Guard([&] { *result = Lend(Line::Create(Unwrap<SDF::Document>(doc), Value(position))); });
}
QOX_Exception QOX_LineAnnotCreateFromObj(QOX_Obj dictionary, QOX_LineAnnot* result) {
  return QOX_AnnotCreateFromObj(dictionary, result);
}
QOX_Exception QOX_LineAnnotCreateFromAnnot(QOX_Annot annot, QOX_LineAnnot* result) {
  return QOX_AnnotCreateFromObj(annot, result);
}

QOX_Exception QOX_LineAnnotGetStartPoint(QOX_LineAnnot annot, QOX_Point* result) {
  return Guard([&] { *result = ToPoint(As<Line>(annot).GetStartPoint()); });
}
QOX_Exception QOX_LineAnnotSetStartPoint(QOX_LineAnnot annot, const QOX_Point* point) {
  return Guard([&] { As<Line>(annot).SetStartPoint(ReadPoint(point)); });
}
QOX_Exception QOX_LineAnnotGetEndPoint(QOX_LineAnnot annot, QOX_Point* result) {
  return Guard([&] { *result = ToPoint(As<Line>(annot).GetEndPoint()); });
}
QOX_Exception QOX_LineAnnotSetEndPoint(QOX_LineAnnot annot, const QOX_Point* point) {
  return Guard([&] { As<Line>(annot).SetEndPoint(ReadPoint(point)); });
}
QOX_Exception QOX_LineAnnotGetStartStyle(QOX_LineAnnot annot, QOX_LineEndingStyle* result) {
  return Guard([&] { *result = static_cast<QOX_LineEndingStyle>(As<Line>(annot).GetStartStyle()); });
}
QOX_Exception QOX_LineAnnotSetStartStyle(QOX_LineAnnot annot, QOX_LineEndingStyle style) {
  return Guard([&] { As<Line>(annot).SetStartStyle(static_cast<PDF::LineEnding>(style)); });
}
QOX_Exception QOX_LineAnnotGetEndStyle(QOX_LineAnnot annot, QOX_LineEndingStyle* result) {
  return Guard([&] { *result = static_cast<QOX_LineEndingStyle>(As<Line>(annot).GetEndStyle()); });
}
QOX_Exception QOX_LineAnnotSetEndStyle(QOX_LineAnnot annot, QOX_LineEndingStyle style) {
  return Guard([&] { As<Line>(annot).SetEndStyle(static_cast<PDF::LineEnding>(style)); });
}
QOX_Exception QOX_LineAnnotGetIntentType(QOX_LineAnnot annot, QOX_LineIntentType* result) {
  return Guard([&] { *result = static_cast<QOX_LineIntentType>(As<Line>(annot).GetIntentType()); });
}
QOX_Exception QOX_LineAnnotSetIntentType(QOX_LineAnnot annot, QOX_LineIntentType intent) {
  return Guard([&] { As<Line>(annot).SetIntentType(static_cast<Line::IntentType>(intent)); });
}
QOX_Exception QOX_LineAnnotGetLeaderLineLength(QOX_LineAnnot annot, double* result) {
  return Guard([&] { *result = As<Line>(annot).GetLeaderLineLength(); });
}
QOX_Exception QOX_LineAnnotSetLeaderLineLength(QOX_LineAnnot annot, double length) {
  return Guard([&] { As<Line>(annot).SetLeaderLineLength(length); });
}
QOX_Exception QOX_LineAnnotGetLeaderLineExtensionLength(QOX_LineAnnot annot, double* result) {
  return Guard([&] { *result = As<Line>(annot).GetLeaderLineExtensionLength(); });
}
QOX_Exception QOX_LineAnnotSetLeaderLineExtensionLength(QOX_LineAnnot annot, double length) {
  return Guard([&] { As<Line>(annot).SetLeaderLineExtensionLength(length); });
}
QOX_Exception QOX_LineAnnotGetLeaderLineOffset(QOX_LineAnnot annot, double* result) {
  return Guard([&] { *result = As<Line>(annot).GetLeaderLineOffset(); });
}
QOX_Exception QOX_LineAnnotSetLeaderLineOffset(QOX_LineAnnot annot, double offset) {
  return Guard([&] { As<Line>(annot).SetLeaderLineOffset(offset); });
}
QOX_Exception QOX_LineAnnotGetShowCaption(QOX_LineAnnot annot, bool* result) {
  return Guard([&] { *result = As<Line>(annot).GetShowCaption(); });
}
QOX_Exception QOX_LineAnnotSetShowCaption(QOX_LineAnnot annot, bool shown) {
  return Guard([&] { As<Line>(annot).SetShowCaption(shown); });
}
QOX_Exception QOX_LineAnnotGetCapPos(QOX_LineAnnot annot, QOX_LineCaptionPosition* result) {
  return Guard([&] { *result = static_cast<QOX_LineCaptionPosition>(As<Line>(annot).GetCaptionPosition()); });
}
QOX_Exception QOX_LineAnnotSetCapPos(QOX_LineAnnot annot, QOX_LineCaptionPosition position) {
  return Guard([&] { As<Line>(annot).SetCaptionPosition(static_cast<Line::CaptionPosition>(position)); });
}
QOX_Exception QOX_LineAnnotGetTextHOffset(QOX_LineAnnot annot, double* result) {
  return Guard([&] { *result = As<Line>(annot).GetTextHOffset(); });
}
QOX_Exception QOX_LineAnnotSetTextHOffset(QOX_LineAnnot annot, double offset) {
  return Guard([&] { As<Line>(annot).SetTextHOffset(offset); });
}
QOX_Exception QOX_LineAnnotGetTextVOffset(QOX_LineAnnot annot, double* result) {
  return Guard([&] { *result = As<Line>(annot).GetTextVOffset(); });
}
QOX_Exception QOX_LineAnnotSetTextVOffset(QOX_LineAnnot annot, double offset) {
  return Guard([&] { As<Line>(annot).SetTextVOffset(offset); });
}
