/*
 * Puts text, images or pages onto the pages of a document as stamps, and finds or deletes stamps
 * already there. A caller creates a stamper, adjusts it through the setters, then hands it to a
 * stamping call together with a document and a page set. The setters receive no document, so they
 * act on the stamper alone and have to come before the stamping they are meant for. One stamper
 * can serve several calls and stays alive until it is destroyed.
 */
#include "lumosa/QOX_Stamper.h"

#include "api/colour/Colour.h"
#include "api/frame/Frame.h"
#include "api/pdfdoc/Doc.h"
#include "tools/stamp/StampMarks.h"
#include "tools/stamp/Stamper.h"

using namespace qox;
using namespace qox::api;
using PDF::PageSet;
using PDF::Stamper;

namespace {

// Shared body of the setters: it unwraps the handle inside Guard and passes the stamper by
// reference, so the change lands in the caller's object and an exception from either step is met
// by Guard. A new setter needs only a lambda.
template <class Change>
QOX_Exception Set(QOX_Stamper stamper, Change&& change) {
  return Guard([&] { change(Unwrap<Stamper>(stamper)); });
}

}  // namespace

QOX_Exception QOX_StamperCreate(int32_t size_type, double a, double b, QOX_Stamper* result) {
  // The stamper is owned by the caller from here on and is given back through QOX_StamperDestroy.
  return Guard([&] { *result = reinterpret_cast<QOX_Stamper>(new Stamper(size_type, a, b)); });
}
QOX_Exception QOX_StamperDestroy(QOX_Stamper stamper) {
  return Guard([&] { Take<Stamper>(stamper); });
}

QOX_Exception QOX_StamperSetSize(QOX_Stamper stamper, int32_t size_type, double a, double b) {
  return Set(stamper, [&](Stamper& s) { s.SetSize(size_type, a, b); });
}
QOX_Exception QOX_StamperSetAlignment(QOX_Stamper stamper, int32_t horizontal, int32_t vertical) {
  return Set(stamper, [&](Stamper& s) { s.SetAlignment(horizontal, vertical); });
}
QOX_Exception QOX_StamperSetPosition(QOX_Stamper stamper, double horizontal, double vertical, bool use_percentage) {
  return Set(stamper, [&](Stamper& s) { s.SetPosition(horizontal, vertical, use_percentage); });
}
QOX_Exception QOX_StamperSetRotation(QOX_Stamper stamper, double degrees) {
  return Set(stamper, [&](Stamper& s) { s.SetRotation(degrees); });
}
QOX_Exception QOX_StamperSetOpacity(QOX_Stamper stamper, double opacity) {
  return Set(stamper, [&](Stamper& s) { s.SetOpacity(opacity); });
}

QOX_Exception QOX_StamperSetFont(QOX_Stamper stamper, QOX_Font font) {
  // The font handle is unwrapped inside the lambda, which runs under the Guard in Set, so a
  // failure there is handled like one in the setter itself. Unlike the redaction appearance, there
  // is no fallback to a default font.
  return Set(stamper, [&](Stamper& s) { s.SetFont(Unwrap<PDF::Font>(font)); });
}
QOX_Exception QOX_StamperSetFontColor(QOX_Stamper stamper, const QOX_ColorPt* color) {
  return Set(stamper, [&](Stamper& s) { s.SetFontColor(Value(color)); });
}
QOX_Exception QOX_StamperSetTextAlignment(QOX_Stamper stamper, int32_t alignment) {
  return Set(stamper, [&](Stamper& s) { s.SetTextAlignment(alignment); });
}

QOX_Exception QOX_StamperSetAsBackground(QOX_Stamper stamper, bool background) {
  return Set(stamper, [&](Stamper& s) { s.SetAsBackground(background); });
}
QOX_Exception QOX_StamperSetAsAnnotation(QOX_Stamper stamper, bool annotation) {
  return Set(stamper, [&](Stamper& s) { s.SetAsAnnotation(annotation); });
}
QOX_Exception QOX_StamperShowsOnScreen(QOX_Stamper stamper, bool on_screen) {
  return Set(stamper, [&](Stamper& s) { s.ShowsOnScreen(on_screen); });
}
QOX_Exception QOX_StamperShowsOnPrint(QOX_Stamper stamper, bool on_print) {
  return Set(stamper, [&](Stamper& s) { s.ShowsOnPrint(on_print); });
}

QOX_Exception QOX_StamperStampText(QOX_Stamper stamper, QOX_PDFDoc doc, QOX_UString text, QOX_PageSet pages) {
  return Guard([&] {
    PDF::PDFDoc document = Doc(doc);
    Unwrap<Stamper>(stamper).StampText(document, Text(text), Unwrap<PageSet>(pages));
  });
}
QOX_Exception QOX_StamperStampImage(QOX_Stamper stamper, QOX_PDFDoc doc, QOX_Image image, QOX_PageSet pages) {
  return Guard([&] {
    PDF::PDFDoc document = Doc(doc);
    // An image handle is the SDF object itself, so it is unwrapped as one and a PDF::Image is
    // built around its address for this call.
    Unwrap<Stamper>(stamper).StampImage(document, PDF::Image(&Unwrap<SDF::Obj>(image)), Unwrap<PageSet>(pages));
  });
}
QOX_Exception QOX_StamperStampPage(QOX_Stamper stamper, QOX_PDFDoc doc, QOX_Page page, QOX_PageSet pages) {
  return Guard([&] {
    PDF::PDFDoc document = Doc(doc);
    Unwrap<Stamper>(stamper).StampPage(document, ObjectOf(page), Unwrap<PageSet>(pages));
  });
}

QOX_Exception QOX_StamperHasStamps(QOX_PDFDoc doc, QOX_PageSet pages, bool* result) {
  // Takes no stamper: the answer depends on the document and the page set alone.
  return Guard([&] { *result = PDF::HasStamps(Doc(doc), Unwrap<PageSet>(pages)); });
}
QOX_Exception QOX_StamperDeleteStamps(QOX_PDFDoc doc, QOX_PageSet pages) {
  return Guard([&] {
    PDF::PDFDoc document = Doc(doc);
    // Without a stamper to go by, deletion cannot be narrowed to the marks of a particular one;
    // the page set is the only limit given.
    PDF::DeleteStamps(document, Unwrap<PageSet>(pages));
  });
}
