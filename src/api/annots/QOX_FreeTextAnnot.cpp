#include "lumosa/QOX_FreeTextAnnot.h"

#include "annots/text/FreeText.h"
#include "api/annots/Annots.h"
#include "api/frame/SameValues.h"
#include "base/text/EnumNames.h"
#include "sdf/doc/Document.h"

using namespace qox;
using namespace qox::api;
using PDF::FreeText;

static_assert(SameValues({QOX_FreeTextUnknownIntent}, {FreeText::e_unknown_intent}));

namespace {

void StoreColor(const FreeText::Color& color, QOX_ColorPt* result, int32_t* component_count) {
  Value(result) = color.components;
  *component_count = color.count;
}

}  // namespace

QOX_Exception QOX_FreeTextAnnotCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_FreeTextAnnot* result) {
  return Guard([&] { *result = Lend(FreeText::Create(Unwrap<SDF::Document>(doc), Value(position))); });
}
QOX_Exception QOX_FreeTextAnnotCreateFromObj(QOX_Obj dictionary, QOX_FreeTextAnnot* result) {
  return QOX_AnnotCreateFromObj(dictionary, result);
}
QOX_Exception QOX_FreeTextAnnotCreateFromAnnot(QOX_Annot annot, QOX_FreeTextAnnot* result) {
  return QOX_AnnotCreateFromObj(annot, result);
}
QOX_Exception QOX_FreeTextAnnotGetDefaultAppearance(QOX_FreeTextAnnot annot, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(WithTexts<FreeText>(annot).GetDefaultAppearance()); });
}
QOX_Exception QOX_FreeTextAnnotSetDefaultAppearance(QOX_FreeTextAnnot annot, const char* operators) {
  return Guard([&] { As<FreeText>(annot).SetDefaultAppearance(operators); });
}
QOX_Exception QOX_FreeTextAnnotGetQuaddingFormat(QOX_FreeTextAnnot annot, int32_t* result) {
  return Guard([&] { *result = As<FreeText>(annot).GetQuaddingFormat(); });
}
QOX_Exception QOX_FreeTextAnnotSetQuaddingFormat(QOX_FreeTextAnnot annot, int32_t alignment) {
  return Guard([&] { As<FreeText>(annot).SetQuaddingFormat(alignment); });
}
QOX_Exception QOX_FreeTextAnnotGetCalloutLinePoints(QOX_FreeTextAnnot annot, QOX_Point* start, QOX_Point* knee,
                                                    QOX_Point* end) {
  return Guard([&] {
    const auto points = As<FreeText>(annot).GetCalloutLinePoints();
    if (!points) return;
    *start = ToPoint(points->start);
    *knee = ToPoint(points->knee);
    *end = ToPoint(points->end);
  });
}
QOX_Exception QOX_FreeTextAnnotSetCalloutLinePoints(QOX_FreeTextAnnot annot, const QOX_Point* start,
                                                    const QOX_Point* knee, const QOX_Point* end) {
  return Guard([&] { As<FreeText>(annot).SetCalloutLinePoints({ReadPoint(start), ReadPoint(knee), ReadPoint(end)}); });
}
QOX_Exception QOX_FreeTextAnnotSetCalloutLinePointsTwo(QOX_FreeTextAnnot annot, const QOX_Point* start,
                                                       const QOX_Point* end) {
  return Guard([&] { As<FreeText>(annot).SetCalloutLinePoints({ReadPoint(start), ReadPoint(end)}); });
}
QOX_Exception QOX_FreeTextAnnotGetIntentName(QOX_FreeTextAnnot annot, QOX_FreeTextIntent* result) {
  return Guard([&] { *result = static_cast<QOX_FreeTextIntent>(As<FreeText>(annot).GetIntentName()); });
}
QOX_Exception QOX_FreeTextAnnotSetIntentName(QOX_FreeTextAnnot annot, QOX_FreeTextIntent intent) {
  return Guard([&] { As<FreeText>(annot).SetIntentName(static_cast<FreeText::IntentName>(intent)); });
}
QOX_Exception QOX_FreeTextAnnotSetIntentNameDefault(QOX_FreeTextAnnot annot) {
  return QOX_FreeTextAnnotSetIntentName(annot, QOX_FreeTextPlain);
}
QOX_Exception QOX_FreeTextAnnotGetEndingStyle(QOX_FreeTextAnnot annot, QOX_LineEndingStyle* result) {
  return Guard([&] { *result = static_cast<QOX_LineEndingStyle>(As<FreeText>(annot).GetEndingStyle()); });
}
QOX_Exception QOX_FreeTextAnnotSetEndingStyle(QOX_FreeTextAnnot annot, QOX_LineEndingStyle style) {
  return Guard([&] { As<FreeText>(annot).SetEndingStyle(kLineEndingStyles.GetName(static_cast<int32_t>(style))); });
}
QOX_Exception QOX_FreeTextAnnotSetEndingStyleName(QOX_FreeTextAnnot annot, const char* style) {
  return Guard([&] { As<FreeText>(annot).SetEndingStyle(style); });
}
QOX_Exception QOX_FreeTextAnnotSetTextColor(QOX_FreeTextAnnot annot, const QOX_ColorPt* color,
                                            int32_t component_count) {
  return Guard([&] { As<FreeText>(annot).SetTextColor(Value(color), component_count); });
}
QOX_Exception QOX_FreeTextAnnotGetTextColor(QOX_FreeTextAnnot annot, QOX_ColorPt* result, int32_t* component_count) {
  return Guard([&] { StoreColor(As<FreeText>(annot).GetTextColor(), result, component_count); });
}
QOX_Exception QOX_FreeTextAnnotSetLineColor(QOX_FreeTextAnnot annot, const QOX_ColorPt* color,
                                            int32_t component_count) {
  return Guard([&] { As<FreeText>(annot).SetLineColor(Value(color), component_count); });
}
QOX_Exception QOX_FreeTextAnnotGetLineColor(QOX_FreeTextAnnot annot, QOX_ColorPt* result, int32_t* component_count) {
  return Guard([&] { StoreColor(As<FreeText>(annot).GetLineColor(), result, component_count); });
}
QOX_Exception QOX_FreeTextAnnotSetFontName(QOX_FreeTextAnnot annot, const char* name) {
  return Guard([&] { As<FreeText>(annot).SetFontName(name); });
}
QOX_Exception QOX_FreeTextAnnotSetFontSize(QOX_FreeTextAnnot annot, double size) {
  return Guard([&] { As<FreeText>(annot).SetFontSize(size); });
}
QOX_Exception QOX_FreeTextAnnotGetFontSize(QOX_FreeTextAnnot annot, double* result) {
  return Guard([&] { *result = As<FreeText>(annot).GetFontSize(); });
}
