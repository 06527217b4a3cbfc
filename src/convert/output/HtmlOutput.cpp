/*
 * Makes web pages in one of three ways, chosen by the option "REFLOW". Fixed pages are written by
 * WriteWebPages, full reflow is passed on to ConvertToOffice, and reflowed paragraphs go to a
 * module that reads a PDF from disk. A document is therefore saved to a work folder first, while a
 * PDF file is used where it lies.
 */
#include "convert/output/HtmlOutput.h"

#include "addons/bridges/BridgeOptions.h"
#include "addons/bridges/Modules.h"
#include "addons/bridges/ReflowedHtml.h"
#include "addons/run/SavedCopy.h"
#include "convert/files/FileKinds.h"
#include "convert/flow/InputFile.h"
#include "convert/html/pages/WebPages.h"
#include "convert/output/OfficeOutput.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {
namespace {

enum class Reflow { none, paragraphs, full };

Reflow FindReflow(const SDF::Obj* options) {
  const SDF::Obj* const value = SDF::FindLive(options, "REFLOW");
  if (value && value->IsBool()) return value->GetBool() ? Reflow::paragraphs : Reflow::none;
  const std::string word = GetWord(options, "REFLOW");
  // Words other than these two choose pages that don't flow.
  return word == "REFLOW_PARAGRAPHS" ? Reflow::paragraphs : word == "REFLOW_FULL" ? Reflow::full : Reflow::none;
}

}  // namespace

void ConvertToHtml(const PDFDoc& doc, const UString& to, const SDF::Obj* options) {
  const Reflow reflow = FindReflow(options);
  if (reflow == Reflow::full) return ConvertToOffice(doc, to, OfficeTarget::html, options);
  if (reflow == Reflow::none) return HTML::WriteWebPages(doc, to, HTML::ReadHtmlOptions(options));
  RequireModule(Module::reflowed_html);
  // The folder must live until the writer is done, as the copy it reads lies there.
  WorkFolder folder;
  WriteReflowedHtml(UString(StringRef(SaveCopy(doc, folder))), to, options);
}

void ConvertToHtml(const UString& from, const UString& to, const SDF::Obj* options) {
  const Reflow reflow = FindReflow(options);
  if (reflow == Reflow::full) return ConvertToOffice(from, to, OfficeTarget::html, options);
  if (reflow == Reflow::none) {
    const HTML::HtmlOptions settings = HTML::ReadHtmlOptions(options);
    return HTML::WriteWebPages(OpenAsPdf(from, "PDF file to HTML"), to, settings);
  }
  RequireModule(Module::reflowed_html);
  // Other kinds of files become a document first. The other overload finds the same option again
  // and saves the copy that the module needs.
  if (FindExtension(from, nullptr) != ".pdf") return ConvertToHtml(OpenAsPdf(from, "PDF file to HTML"), to, options);
  // Checked here because the file goes to the module without having been opened.
  CheckPdf(from, OfficeTarget::html, options);
  WriteReflowedHtml(from, to, options);
}

}  // namespace qox::PDF
