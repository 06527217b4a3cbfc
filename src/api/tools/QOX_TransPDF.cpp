/*
 * Moves a document's text out as XLIFF for translation and brings the translated XLIFF back in.
 * Extraction hands the finished text to a callback that saves it to a path or writes it to a
 * filter; applying reads the whole input into memory before passing it on. The variants that take
 * an options object wrap it in a record and forward to the plain ones, so the Guard there covers
 * them too. Each plain entry point passes its own qualified name down as the task.
 */
#include "lumosa/QOX_TransPDF.h"

#include "api/frame/Filters.h"
#include "api/frame/OptionRecord.h"
#include "api/pdfdoc/Doc.h"
#include "editor/commands/translate/Translation.h"
#include "io/streams/ReadAllBytes.h"
#include "io/streams/StdFile.h"
#include "sdf/save/Draft.h"

using namespace qox;
using namespace qox::api;
namespace TransPDF = qox::PDF::Editor::TransPDF;

namespace {

// Both ways of applying meet here. It has no Guard of its own, so it must be called from inside
// one.
void Apply(QOX_PDFDoc doc, Filters::Filter& from, const QOX_OptionBase* options, const char* task) {
  // The text passed below is only a view of these bytes, so the vector has to outlive the call.
  // Reading first also means that a failed read leaves the document untouched.
  const std::vector<unsigned char> bytes = Filters::ReadAll(from);
  TransPDF::Apply(Doc(doc), {reinterpret_cast<const char*>(bytes.data()), bytes.size()}, *RequireOptions(options),
                  task);
}

}  // namespace

QOX_Exception QOX_TransPDFExtractXLIFF(QOX_PDFDoc doc, QOX_UString to, const QOX_OptionBase* options) {
  return Guard([&] {
    TransPDF::Extract(Doc(doc), *RequireOptions(options), "qox::PDF::TransPDF::ExtractXLIFF",
                      [to](const std::string& text) { SDF::SaveText(Text(to), text); });
  });
}

QOX_Exception QOX_TransPDFExtractXLIFFWithFilter(QOX_PDFDoc doc, QOX_Filter to, const QOX_OptionBase* options) {
  return Guard([&] {
    Filters::FilterWriter out(Unwrap<Filters::Filter>(to));
    TransPDF::Extract(Doc(doc), *RequireOptions(options), "qox::PDF::TransPDF::ExtractXLIFFWithFilter",
                      [&out](const std::string& text) {
                        out.WriteString(text);
                        // Flushed at once, so no text is left waiting in the writer when the
                        // callback returns.
                        out.Flush();
                      });
  });
}

QOX_Exception QOX_TransPDFApplyXLIFF(QOX_PDFDoc doc, QOX_UString from, const QOX_OptionBase* options) {
  return Guard([&] {
    Filters::StdFile file(Text(from), Filters::StdFile::e_read_mode);
    Apply(doc, file, options, "qox::PDF::TransPDF::ApplyXLIFF");
  });
}

QOX_Exception QOX_TransPDFApplyXLIFFWithFilter(QOX_PDFDoc doc, QOX_Filter from, const QOX_OptionBase* options) {
  return Guard([&] { Apply(doc, Unwrap<Filters::Filter>(from), options, "qox::PDF::TransPDF::ApplyXLIFFWithFilter"); });
}

QOX_Exception QOX_TransPDFExtractXLIFFWithOptsObj(QOX_PDFDoc doc, QOX_UString to, QOX_Obj options) {
  // The record lives on the stack and is valid only until the forwarded call returns.
  const QOX_OptionBase record = {options, QOX_OptionDict};
  return QOX_TransPDFExtractXLIFF(doc, to, &record);
}

QOX_Exception QOX_TransPDFExtractXLIFFWithFilterWithOptsObj(QOX_PDFDoc doc, QOX_Filter to, QOX_Obj options) {
  const QOX_OptionBase record = {options, QOX_OptionDict};
  return QOX_TransPDFExtractXLIFFWithFilter(doc, to, &record);
}

QOX_Exception QOX_TransPDFApplyXLIFFWithOptsObj(QOX_PDFDoc doc, QOX_UString from, QOX_Obj options) {
  const QOX_OptionBase record = {options, QOX_OptionDict};
  return QOX_TransPDFApplyXLIFF(doc, from, &record);
}

QOX_Exception QOX_TransPDFApplyXLIFFWithFilterWithOptsObj(QOX_PDFDoc doc, QOX_Filter from, QOX_Obj options) {
  const QOX_OptionBase record = {options, QOX_OptionDict};
  return QOX_TransPDFApplyXLIFFWithFilter(doc, from, &record);
}
