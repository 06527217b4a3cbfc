// Documents compared with each other, and highlights from a search.
#include "api/frame/OptionRecord.h"
#include "api/pdfdoc/Doc.h"
#include "forms/pages/AddHighlights.h"
#include "tools/compare/TextComparison.h"
#include "tools/compare/VisualDiff.h"

using namespace qox;
using namespace qox::api;

namespace {

// Here a text that is no JSON is an error. An empty one is fine.
PDF::TextDiffOptions ReadTextDiffOptions(const QOX_OptionBase* record) {
  const auto options = ReadOptions(record);
  // The order of the tests matters: the options may be read as characters only once the record is
  // known to hold JSON and a non-null pointer. An empty string gives false, while both "{}" and
  // "abc" give true.
  const bool has_text =
      record && record->m_kind == QOX_OptionJSON && record->m_options && *static_cast<const char*>(record->m_options);
  // The cast is valid only for options that came from JSON, which has_text has just established.
  // "{}" has a root and passes, whereas "abc" has none and raises the error.
  QOX_REQUIRE(!has_text || static_cast<JSONOptionsBase&>(*options).GetRootKind() != kJsonNone,
              "The options are no JSON text");
  return PDF::TextDiffOptions(*options);
}

// Wraps a dictionary's handle in the general options record, so that the variants taking an object
// can share the code of the others.
QOX_OptionBase ToRecord(QOX_Obj options) { return {options, QOX_OptionDict}; }

}  // namespace

QOX_Exception QOX_PDFDocAppendTextDiffPage(QOX_PDFDoc doc, QOX_Page a, QOX_Page b, uint32_t* result) {
  return Guard([&] {
    // A second reference to the caller's document and not a copy of it, so the appended pages land
    // there.
    PDF::PDFDoc target = Doc(doc);
    *result = PDF::AppendTextDiff(target, PDF::Page(ObjectOf(a)), PDF::Page(ObjectOf(b)));
  });
}
QOX_Exception QOX_PDFDocAppendTextDiffDoc(QOX_PDFDoc doc, QOX_PDFDoc a, QOX_PDFDoc b, const QOX_OptionBase* options,
                                          uint32_t* result) {
  return Guard([&] {
    PDF::PDFDoc target = Doc(doc);
    *result = PDF::AppendTextDiff(target, Doc(a), Doc(b), ReadTextDiffOptions(options));
  });
}
QOX_Exception QOX_PDFDocAppendTextDiffDocWithOptsObj(QOX_PDFDoc doc, QOX_PDFDoc a, QOX_PDFDoc b, QOX_Obj options,
                                                     uint32_t* result) {
  // Lives on the stack, which is enough because the call below is done with it before returning.
  const QOX_OptionBase record = ToRecord(options);
  return QOX_PDFDocAppendTextDiffDoc(doc, a, b, &record, result);
}
// Has no target document: the two documents compared are the only ones it is given.
QOX_Exception QOX_PDFDocHighlightTextDiff(QOX_PDFDoc a, QOX_PDFDoc b, const QOX_OptionBase* options, uint32_t* result) {
  return Guard([&] { *result = PDF::HighlightTextDiff(Doc(a), Doc(b), ReadTextDiffOptions(options)); });
}
QOX_Exception QOX_PDFDocHighlightTextDiffWithOptsObj(QOX_PDFDoc a, QOX_PDFDoc b, QOX_Obj options, uint32_t* result) {
  const QOX_OptionBase record = ToRecord(options);
  return QOX_PDFDocHighlightTextDiff(a, b, &record, result);
}

// Reads its options through ReadOptions directly, so the check for JSON in ReadTextDiffOptions
// does not apply here.
QOX_Exception QOX_PDFDocAppendVisualDiff(QOX_PDFDoc doc, QOX_Page a, QOX_Page b, const QOX_OptionBase* options) {
  return Guard([&] {
    PDF::PDFDoc target = Doc(doc);
    PDF::AppendVisualDiff(target, PDF::Page(ObjectOf(a)), PDF::Page(ObjectOf(b)),
                          PDF::VisualDiffOptions(*ReadOptions(options)));
  });
}
QOX_Exception QOX_PDFDocAppendVisualDiffWithOptsObj(QOX_PDFDoc doc, QOX_Page a, QOX_Page b, QOX_Obj options) {
  const QOX_OptionBase record = ToRecord(options);
  return QOX_PDFDocAppendVisualDiff(doc, a, b, &record);
}

// One argument serves for a file and for the text itself. It is passed on as given, and
// AddHighlights has to tell them apart.
QOX_Exception QOX_PDFDocAddHighlights(QOX_PDFDoc doc, QOX_UString file_or_text) {
  return Guard([&] { PDF::AddHighlights(Doc(doc), Text(file_or_text)); });
}
