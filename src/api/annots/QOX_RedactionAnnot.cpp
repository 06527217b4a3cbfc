/*
 * Exposes redaction annotations to C callers: the quads they mark, the form and overlay text for
 * the redacted area, and how that text is repeated and aligned. Creation goes through the general
 * Annot::Create with the redact type, and the accessors then view the handle as a Redaction.
 * Arguments are converted inside Guard before the setter runs, so a failed conversion leaves the
 * annotation as it was.
 */
#include "lumosa/QOX_RedactionAnnot.h"

#include "annots/marks/Redaction.h"
#include "api/annots/QuadPoint.h"
#include "sdf/doc/Document.h"

using namespace qox;
using namespace qox::api;
using PDF::Redaction;

QOX_Exception QOX_RedactionAnnotCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_RedactionAnnot* result) {
  return Guard(
      [&] { *result = Lend(PDF::Annot::Create(Unwrap<SDF::Document>(doc), PDF::Annot::e_redact, Value(position))); });
}
QOX_Exception QOX_RedactionAnnotCreateFromObj(QOX_Obj dictionary, QOX_RedactionAnnot* result) {
  return QOX_AnnotCreateFromObj(dictionary, result);
}
QOX_Exception QOX_RedactionAnnotCreateFromAnnot(QOX_Annot annot, QOX_RedactionAnnot* result) {
  return QOX_AnnotCreateFromObj(annot, result);
}

QOX_Exception QOX_RedactionAnnotGetQuadPointCount(QOX_RedactionAnnot annot, uint32_t* result) {
  return Guard([&] { *result = As<Redaction>(annot).GetQuadPointCount(); });
}
// The result is assigned after the quad has been fetched and converted, so if either step throws,
// the caller's struct keeps its old content.
QOX_Exception QOX_RedactionAnnotGetQuadPoint(QOX_RedactionAnnot annot, uint32_t index, QOX_QuadPoint* result) {
  return Guard([&] { *result = ToQuadPoint(As<Redaction>(annot).GetQuadPoint(index)); });
}
// The caller's quad is read before SetQuadPoint is entered, so a quad that cannot be read changes
// nothing at that index.
QOX_Exception QOX_RedactionAnnotSetQuadPoint(QOX_RedactionAnnot annot, uint32_t index, const QOX_QuadPoint* quad) {
  return Guard([&] { As<Redaction>(annot).SetQuadPoint(index, ReadQuadPoint(quad)); });
}
QOX_Exception QOX_RedactionAnnotGetAppFormXO(QOX_RedactionAnnot annot, QOX_Obj* result) {
  return Guard([&] { *result = Lend(As<Redaction>(annot).GetAppFormXO()); });
}
// The form is passed as an SDF object and not as text; the overlay text has its own setter.
QOX_Exception QOX_RedactionAnnotSetAppFormXO(QOX_RedactionAnnot annot, QOX_Obj form) {
  return Guard([&] { As<Redaction>(annot).SetAppFormXO(ObjectOf(form)); });
}
// Text getters go through WithTexts and return a new string handle, unlike the object getters,
// which lend theirs.
QOX_Exception QOX_RedactionAnnotGetOverlayText(QOX_RedactionAnnot annot, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(WithTexts<Redaction>(annot).GetOverlayText()); });
}
QOX_Exception QOX_RedactionAnnotSetOverlayText(QOX_RedactionAnnot annot, QOX_UString text) {
  return Guard([&] { As<Redaction>(annot).SetOverlayText(Text(text)); });
}
QOX_Exception QOX_RedactionAnnotGetUseRepeat(QOX_RedactionAnnot annot, bool* result) {
  return Guard([&] { *result = As<Redaction>(annot).GetUseRepeat(); });
}
QOX_Exception QOX_RedactionAnnotSetUseRepeat(QOX_RedactionAnnot annot, bool repeat) {
  return Guard([&] { As<Redaction>(annot).SetUseRepeat(repeat); });
}
QOX_Exception QOX_RedactionAnnotGetOverlayTextAppearance(QOX_RedactionAnnot annot, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(WithTexts<Redaction>(annot).GetOverlayTextAppearance()); });
}
// Takes a string of operators that style the overlay text; the words to show are set by
// QOX_RedactionAnnotSetOverlayText.
QOX_Exception QOX_RedactionAnnotSetOverlayTextAppearance(QOX_RedactionAnnot annot, QOX_UString operators) {
  return Guard([&] { As<Redaction>(annot).SetOverlayTextAppearance(Text(operators)); });
}
QOX_Exception QOX_RedactionAnnotSetOverlayTextFont(QOX_RedactionAnnot annot, QOX_UString name) {
  return Guard([&] { As<Redaction>(annot).SetOverlayTextFont(Text(name)); });
}
QOX_Exception QOX_RedactionAnnotSetOverlayTextFontSize(QOX_RedactionAnnot annot, double size) {
  return Guard([&] { As<Redaction>(annot).SetOverlayTextFontSize(size); });
}
QOX_Exception QOX_RedactionAnnotGetQuadForm(QOX_RedactionAnnot annot, int32_t* result) {
  return Guard([&] { *result = As<Redaction>(annot).GetQuadForm(); });
}
// Despite its name this has nothing to do with the quad points: the number is the alignment of the
// overlay text, and it is passed on unchanged.
QOX_Exception QOX_RedactionAnnotSetQuadForm(QOX_RedactionAnnot annot, int32_t alignment) {
  return Guard([&] { As<Redaction>(annot).SetQuadForm(alignment); });
}
