#include "lumosa/QOX_MarkupAnnot.h"

#include "api/annots/Annots.h"
#include "api/frame/SameValues.h"
#include "pdf/annot/AnnotKinds.h"
#include "pdf/annot/Markup.h"

using namespace qox;
using namespace qox::api;
using PDF::Markup;

static_assert(SameValues({QOX_MarkupAnnotPlain, QOX_MarkupAnnotCloudy}, {Markup::e_no_effect, Markup::e_cloudy}));

QOX_Exception QOX_MarkupAnnotCreateFromObj(QOX_Obj dictionary, QOX_MarkupAnnot* result) {
  return QOX_AnnotCreateFromObj(dictionary, result);
}
QOX_Exception QOX_MarkupAnnotCreateFromAnnot(QOX_Annot annot, QOX_MarkupAnnot* result) {
  return QOX_AnnotCreateFromObj(annot, result);
}

QOX_Exception QOX_MarkupAnnotSetTitle(QOX_MarkupAnnot annot, const char* title) {
  return Guard([&] {
    QOX_REQUIRE(As(annot).IsValid(), "Operation on invalid object");
    ObjectOf(annot)->PutString(SDF::N::T, StringRef(title));
  });
}
QOX_Exception QOX_MarkupAnnotSetTitleUString(QOX_MarkupAnnot annot, QOX_UString title) {
  return Guard([&] { As<Markup>(annot).SetTitle(Text(title)); });
}
QOX_Exception QOX_MarkupAnnotGetTitle(QOX_MarkupAnnot annot, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(WithTexts<Markup>(annot).GetTitle()); });
}
QOX_Exception QOX_MarkupAnnotGetSubject(QOX_MarkupAnnot annot, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(WithTexts<Markup>(annot).GetSubject()); });
}
QOX_Exception QOX_MarkupAnnotSetSubject(QOX_MarkupAnnot annot, QOX_UString subject) {
  return Guard([&] { As<Markup>(annot).SetSubject(Text(subject)); });
}
QOX_Exception QOX_MarkupAnnotGetCreationDates(QOX_MarkupAnnot annot, QOX_Date* result) {
  return Guard([&] { Value(result) = As<Markup>(annot).GetCreationDates(); });
}
QOX_Exception QOX_MarkupAnnotSetCreationDates(QOX_MarkupAnnot annot, const QOX_Date* date) {
  return Guard([&] { As<Markup>(annot).SetCreationDates(Value(date)); });
}
QOX_Exception QOX_MarkupAnnotGetPopup(QOX_MarkupAnnot annot, QOX_PopupAnnot* result) {
  return Guard([&] { *result = Lend(As<Markup>(annot).GetPopup()); });
}
QOX_Exception QOX_MarkupAnnotSetPopup(QOX_MarkupAnnot annot, QOX_PopupAnnot popup) {
  return Guard([&] { As<Markup>(annot).SetPopup(As(popup)); });
}

QOX_Exception QOX_MarkupAnnotGetOpacity(QOX_MarkupAnnot annot, double* result) {
  return Guard([&] { *result = As<Markup>(annot).GetOpacity(); });
}
QOX_Exception QOX_MarkupAnnotSetOpacity(QOX_MarkupAnnot annot, double opacity) {
  return Guard([&] { As<Markup>(annot).SetOpacity(opacity); });
}
QOX_Exception QOX_MarkupAnnotGetBorderEffect(QOX_MarkupAnnot annot, QOX_MarkupAnnotBorderEffect* result) {
  return Guard([&] { *result = static_cast<QOX_MarkupAnnotBorderEffect>(As<Markup>(annot).GetBorderEffect()); });
}
QOX_Exception QOX_MarkupAnnotSetBorderEffect(QOX_MarkupAnnot annot, QOX_MarkupAnnotBorderEffect effect) {
  return Guard([&] { As<Markup>(annot).SetBorderEffect(static_cast<Markup::BorderEffect>(effect)); });
}
QOX_Exception QOX_MarkupAnnotGetBorderEffectIntensity(QOX_MarkupAnnot annot, double* result) {
  return Guard([&] { *result = As<Markup>(annot).GetBorderEffectIntensity(); });
}
QOX_Exception QOX_MarkupAnnotSetBorderEffectIntensity(QOX_MarkupAnnot annot, double intensity) {
  return Guard([&] { As<Markup>(annot).SetBorderEffectIntensity(intensity); });
}
QOX_Exception QOX_MarkupAnnotGetInteriorColor(QOX_MarkupAnnot annot, QOX_ColorPt* result) {
  return Guard([&] { Value(result) = As<Markup>(annot).GetInteriorColor(); });
}
QOX_Exception QOX_MarkupAnnotGetInteriorColorCompNum(QOX_MarkupAnnot annot, int32_t* result) {
  return Guard([&] { *result = As<Markup>(annot).GetInteriorColorCompNum(); });
}
QOX_Exception QOX_MarkupAnnotSetInteriorColor(QOX_MarkupAnnot annot, const QOX_ColorPt* color,
                                              uint32_t component_count) {
  return Guard([&] { As<Markup>(annot).SetInteriorColor(Value(color), static_cast<int>(component_count)); });
}
QOX_Exception QOX_MarkupAnnotSetInteriorColorRGB(QOX_MarkupAnnot annot, const QOX_ColorPt* color) {
  return QOX_MarkupAnnotSetInteriorColor(annot, color, 3);
}

QOX_Exception QOX_MarkupAnnotGetContentRect(QOX_MarkupAnnot annot, QOX_Rect* result) {
  return Guard([&] { Value(result) = As<Markup>(annot).GetContentRect(); });
}
QOX_Exception QOX_MarkupAnnotSetContentRect(QOX_MarkupAnnot annot, const QOX_Rect* rect) {
  return Guard([&] { As<Markup>(annot).SetContentRect(Value(rect)); });
}
QOX_Exception QOX_MarkupAnnotGetPadding(QOX_MarkupAnnot annot, QOX_Rect* result) {
  return Guard([&] { Value(result) = As<Markup>(annot).GetPadding(); });
}
QOX_Exception QOX_MarkupAnnotSetPadding(QOX_MarkupAnnot annot, const QOX_Rect* padding) {
  return Guard([&] { As<Markup>(annot).SetPadding(Value(padding)); });
}

QOX_Exception QOX_MarkupAnnotRotateAppearance(QOX_MarkupAnnot annot, double degrees) {
  return Guard([&] { PDF::RotateAppearance(As(annot), degrees); });
}
