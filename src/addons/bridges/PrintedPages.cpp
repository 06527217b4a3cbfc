#include "addons/bridges/PrintedPages.h"

#include <filesystem>

#include "addons/bridges/Modules.h"
#include "addons/run/AddOn.h"
#include "addons/run/WorkFolder.h"
#include "base/core/Exception.h"
#include "base/core/Rounding.h"
#include "base/core/StringStream.h"
#include "base/values/JSONValue.h"
#include "pdf/doc/PDFDocInfo.h"
#include "pdf/import/PageImport.h"
#include "sdf/doc/Document.h"

namespace qox::PDF {

namespace {

struct Length {
  const char *name, *title;  // the second one is for errors
  const char* wanted_as;
};
constexpr Length kLengths[] = {{"page-width", "PageWidth", "page-width"},
                               {"page-height", "PageHeight", "page-height"},
                               {"horizontal-page-margin", "HorizontalPageMargin", "page-margin-horizontal"},
                               {"vertical-page-margin", "VerticalPageMargin", "page-margin-vertical"}};

JSONValue ReadWishes(OptionsBase& options) {
  JSONValue wishes = JSONValue::NewDict();
  for (const Length& length : kLengths) {
    const OptionValue value = options.Get(length.name);
    QOX_REQUIRE(value.IsNone() || value.m_val_type == kJsonNumber, "Wrong %s Type!", length.title);
    if (!value.IsNone()) wishes.Put(length.wanted_as, ToInt32Saturated(value.m_number * 25.4 / 72));
  }
  const OptionValue orientation = options.Get("page-orientation");
  QOX_REQUIRE(orientation.IsNone() || orientation.m_val_type == kJsonString, "Wrong PageOrientation Type!");
  if (orientation.m_text == "portrait") wishes.Put("page-orientation", 1);
  if (orientation.m_text == "landscape") wishes.Put("page-orientation", 2);
  return wishes;
}

void Append(PDFDoc& doc, const std::string& path) {
  const PDFDoc printed = PDFDoc::CreateFromMappedFile(UString(StringRef(path)));
  QOX_REQUIRE(printed.GetPageCount() > 0,
              "PrintToPDF conversion produced no page output. Is the Windows \"print\" verb registered for this file "
              "type?");
  const PDFDocInfo info(doc.GetDocument().GetObj(0)), new_info(printed.GetDocument().GetObj(0));
  const bool takes_title = !doc.GetPageCount() && info.GetText(SDF::N::Title).Empty();
  AppendAllPages(doc, printed);
  if (const UString title = new_info.GetText(SDF::N::Title); takes_title && !title.Empty())
    info.SetText(SDF::N::Title, title);
}

}  // namespace

void AppendPrintedPages(PDFDoc doc, const UString& path, OptionsBase& options) {
  const std::string program = RequireModule(Module::printing);
  WorkFolder folder;
  const std::string result = folder.MakePath(".pdf");
  JSONValue request = ReadWishes(options);
  request.Put("input-file", std::filesystem::absolute(path.ConvertToUtf8()).string());
  request.Put("output-file", result);
  request.Put("printer-name", "Brisel PDF Printer");
  request.Put("printing-method", 2);
  StdStringStream text;
  const std::string settings = folder.Write(".json", request.ToJSON(text));
  const AddOnResult run = RunAddOn({.program = program, .arguments = {"--config-file=" + settings}});
  QOX_REQUIRE_AS("success", run.exit_code == 0, "%s", run.output.c_str());
  try {
    QOX_REQUIRE(std::filesystem::exists(result), "The program left no result (%s)", result.c_str());
    Append(doc, result);
  } catch (const Common::Exception& error) {
    QOX_REQUIRE_AS("success", false, "PrintToPDF conversion failed:\n%s", error.GetMessage().c_str());
  }
}

}  // namespace qox::PDF
