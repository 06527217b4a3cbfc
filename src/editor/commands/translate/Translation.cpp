#include "editor/commands/translate/Translation.h"

#include <algorithm>
#include <numeric>

#include "base/values/FindOption.h"
#include "editor/recognition/Stories.h"
#include "pdf/doc/PageSet.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::Editor {
namespace {

constexpr char kLanguage[] = "bri-source-language";  // in the properties of documents
constexpr char kMark[] = "\xEF\xBB\xBF";             // says that a file is UTF-8

SDF::Obj* FindInfo(const PDFDoc& doc) { return SDF::FindDict(doc.GetDocument().GetObj(0), SDF::N::Info); }

std::vector<uint32_t> GetAllPages(const PDFDoc& doc) {
  std::vector<uint32_t> pages(doc.GetPageCount());
  std::iota(pages.begin(), pages.end(), 1);
  return pages;
}

// Callers know this text.
template <class Work>
auto RunTask(const char* task, Work work) {
  try {
    return work();
  } catch (const EditError& error) {
    Common::Throw("err_code == kNoError", 0, "PDF/TransPDF", "qox::PDF::checkError",
                  "Error performing translation task '%s'; received error message '%s'", task,
                  GetCodeText(error.GetErrorCode()));
  }
}

}  // namespace

std::string GetSourceLanguage(const PDFDoc& doc) { return SDF::FindText(FindInfo(doc), kLanguage).ConvertToUtf8(); }

std::string ExportTranslation(ExportRequest request) {
  SDF::Document& doc = request.settings.doc.GetDocument();
  const EditSession& edits = doc.Part<EditSession>();
  EditSession session(doc);  // for pages that nobody edits: it forgets each
  session.text_rules = edits.text_rules;
  FontChoice fonts(doc);
  WordDivider divider(doc, fonts);
  divider.UseHyphens(nullptr);
  TranslationWriter writer(request.settings, std::move(request.markups));
  writer.GetText() = kMark;
  if (request.has_begin) writer.Begin();
  for (const uint32_t page : request.pages) {
    Story* const edited = edits.FindStory(page);
    writer.AddPage(page, edited && edited->is_changed ? *edited : GetStory(session, page), divider);
    session.Drop();
  }
  if (request.has_end) writer.End();
  writer.AddFontTable();
  return std::move(writer.GetText());
}

TranslationCounts ImportTranslation(EditSession& session, StringRef file, const std::vector<uint32_t>& pages,
                                    const TranslationSettings& settings) {
  Translator translator(session, file, settings);
  for (const uint32_t page : pages) translator.SetPage(page);
  return translator.Finish();
}

namespace TransPDF {

void Extract(const PDFDoc& doc, OptionsBase& options, const char* task, const WriteText& write) {
  ExportRequest request{.pages = GetAllPages(doc), .settings = {.doc = doc}};
  if (const auto pages = FindOption<std::string>(options, "Pages"))
    request.pages = PageSet::OfExisting(pages->c_str(), doc.GetPageCount()).GetPages();
  FindOption<uint32_t>(options, "BatchSize");  // all pages go at once, but a wrong one is an error all the same
  if (const OptionValue version = options.Get("XLIFFVersion"); !version.IsNone() && version.GetInt() == 2) {
    request.settings.version = "2.0";
    request.markups = ExportTemplate::ForXliff(true);
  }
  std::string language = "en";
  ReadOption(options, "SourceLanguage", language);
  // What the document says of itself counts more than what callers think.
  const std::string known = GetSourceLanguage(doc);
  request.settings.language = known.empty() ? language : known;
  write(RunTask(task, [&] { return ExportTranslation(std::move(request)); }));
  if (SDF::Obj* const info = known.empty() ? FindInfo(doc) : nullptr) info->PutText(kLanguage, UString(language));
}

void Apply(const PDFDoc& doc, StringRef file, OptionsBase& options, const char* task) {
  // Single lines always become smaller when they must, and pages stay as they are.
  for (const char* const name : {"ResizeSingleLine", "FlipPageContentsForBiDirectionalTranslations"})
    FindOption<bool>(options, name);  // wrong ones are errors all the same
  constexpr Fitting kFitting{.smallest = 0.65, .closest = kUsualClosest};
  RunTask(task, [&] {
    EditSession& session = doc.GetDocument().Part<EditSession>();
    session.Commit();  // what commands have changed stays, also when this fails
    try {
      const TranslationCounts counts = ImportTranslation(session, file, GetAllPages(doc), {.fitting = kFitting});
      if (counts.placed > 0 && counts.missing_letters == counts.placed)
        FailEdit(EditCode::does_not_exist, "No font has the letters of the translations");
      session.Commit();
    } catch (...) {
      session.Drop();
      throw;
    }
  });
}

}  // namespace TransPDF
}  // namespace qox::PDF::Editor
