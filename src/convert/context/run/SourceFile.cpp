/*
 * Turns a file of any kind into a PDF file at a given place and holds the document that stands for
 * it. The constructor sorts by the ending: a PDF is copied and opened at once, drawings and web
 * pages wait for Convert, and for the rest a conversion is prepared that shares m_doc. Convert
 * then writes the file, unless it is there, and replaces m_doc by the document mapped from it.
 * Until then, GetDoc gives an empty document or the one that the conversion fills.
 */
#include "convert/context/run/SourceFile.h"

#include <algorithm>

#include "addons/html/HtmlConverter.h"
#include "base/core/Exception.h"
#include "base/values/JSONOptionsBase.h"
#include "convert/context/base/GlobalWishes.h"
#include "convert/context/base/OutputFiles.h"
#include "convert/drawings/CadPages.h"
#include "convert/files/FileKinds.h"
#include "convert/flow/InputFile.h"
#include "io/streams/FilterRW.h"
#include "sdf/doc/Document.h"
#include "sdf/doc/SDFOptionsBase.h"
#include "sdf/save/Save.h"

namespace qox::PDF {

namespace {

bool IsAny(const std::string& ending, std::initializer_list<const char*> endings) {
  return std::ranges::find(endings, ending) != endings.end();
}
bool IsDrawing(const std::string& ending) { return IsAny(ending, {".dwg", ".dgn", ".dxf", ".dwf", ".rvt", ".rfa"}); }
bool IsWebPage(const std::string& ending) { return IsAny(ending, {".htm", ".html", ".mht", ".mhtml"}); }

// The text is parsed as JSON options and copied over what is set, so defaults must be put before
// this call and limits after it.
void Add(SDF::SDFOptionsBase& options, const std::string& json) {
  JSONOptionsBase more{StringRef(json)};
  CopyOptions(options, more);
}

// No workbook gets more cells than all may have.
void FillOfficeOptions(SDF::Obj& dictionary, const JSONValue& settings) {
  constexpr int kMostCells = 250000;
  constexpr char kCells[] = "ExcelMaxAllowedCellCount", kLocale[] = "Locale";
  SDF::SDFOptionsBase options(&dictionary);
  options.PutBool("RemovePadding", true).PutBool("UseJpegOrientation", true).PutNumber("DisplayComments", 1);
  Add(options, settings.Get("officeOptions").GetString());
  const JSONValue global = GetGlobalWish(kCells), locale = GetGlobalWish(kLocale);
  // A number among the global wishes replaces the built-in limit, upwards as well as downwards.
  const int most = global.IsNumber() ? global.GetInt() : kMostCells;
  const OptionValue own = options.Get(kCells);
  // Without a number of its own, a file gets the limit. With no global wish, 400000 is cut to
  // 250000, 1000 stays and 0 becomes 1.
  const int wanted = own.m_val_type == kJsonNumber ? std::max(own.GetInt(), 1) : most;
  options.PutNumber(kCells, std::min(wanted, most));
  // The global locale only fills a gap; one that the caller named as text wins.
  if (options.Get(kLocale).m_val_type != kJsonString && locale.GetType() == JSONValue::eString)
    options.PutString(kLocale, locale.GetStringRef());
}

}  // namespace

SourceFile::SourceFile(const UString& from, const UString& to, const JSONValue& settings) : m_from(from), m_to(to) {
  const std::string ending = FindExtension(from, nullptr);
  if (ending == ".pdf") {
    MakeFileOnce(to.ConvertToUtf8(), [&](Filters::Filter& file) { Filters::CopyToFilter(*OpenInputFile(from), file); });
    m_doc = PDFDoc::CreateFromMappedFile(to);
    return;
  }
  // Nothing is opened yet: their options come only with the arguments of Convert.
  if (IsDrawing(ending) || IsWebPage(ending)) return;
  SDF::Dict options;
  FillOfficeOptions(options, settings);
  try {
    // The conversion gets m_doc itself, so pages that it makes show up in what GetDoc has handed
    // out.
    m_conversion = CreateConversion(m_doc, from, &options);
  } catch (const Common::Exception&) {  // it may have one that makes all pages at once
    // Only the opening matters here, as the result is dropped. m_conversion stays null, which
    // later sends Convert to ToPdf.
    OpenInputFile(from);
  }
}

PDFDoc SourceFile::GetDoc() const { return m_doc; }

void SourceFile::AppendDrawing(PDFDoc& doc, const JSONValue& args) const {
  SDF::Dict options;
  SDF::SDFOptionsBase all(&options);
  Add(all, args.Get("cadOptions").GetString());
  JSONOptionsBase fetched{args.Get("cadFetchedOptions").GetStringRef()};
  // Of the fetched options only the search paths are taken, and only as an array. They are copied
  // last, after those of the caller.
  if (const OptionValue paths = fetched.Get("XRefSearchPaths"); paths.m_val_type == kJsonArray)
    CopyOptionValue(all, paths, fetched);
  AppendCadPages(doc, m_from, &options);
}

void SourceFile::AppendWebPage(const PDFDoc& doc, const JSONValue& args) const {
  HtmlConverter converter;
  // The sandbox and the header are set up before the page is named and loaded.
  converter.SetSandboxForUser();
  if (args.Contains("authSpecialHeader")) converter.SetCustomHeader("auth", args.Get("authSpecialHeader").GetString());
  converter.InsertFromUrl(m_from.ConvertToUtf8());
  converter.Convert(doc);
}

void SourceFile::Convert(const JSONValue& args) {
  const std::string ending = FindExtension(m_from, nullptr);
  if (ending == ".pdf") return;
  MakeFileOnce(m_to.ConvertToUtf8(), [&](Filters::Filter& file) {
    // A prepared conversion writes into m_doc, so that is the document to save; the other ways
    // start from an empty one.
    PDFDoc doc = m_conversion ? m_doc : PDFDoc();
    if (m_conversion)
      m_conversion->Convert();
    else if (IsDrawing(ending))
      AppendDrawing(doc, args);
    else if (IsWebPage(ending))
      AppendWebPage(doc, args);
    else
      PDF::Convert::ToPdf(doc, m_from);
    SDF::SaveToFilter(doc.GetDocument(), file, 0);
  });
  // The conversion is finished with the old document, so it is let go before m_doc changes. A
  // second call finds the file in place and just maps it again.
  m_conversion = nullptr;
  m_doc = PDFDoc::CreateFromMappedFile(m_to);
}

}  // namespace qox::PDF
