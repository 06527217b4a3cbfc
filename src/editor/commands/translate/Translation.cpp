#include "editor/commands/translate/Translation.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <numeric>

#include "base/sys/PathOps.h"
#include "editor/commands/Arguments.h"
#include "editor/commands/CurrentDocument.h"
#include "editor/recognition/Stories.h"
#include "io/streams/ReadAllBytes.h"
#include "io/streams/StdFile.h"
#include "pdf/doc/PageSet.h"
#include "sdf/doc/Document.h"

namespace qox::PDF::Editor {
namespace {

bool IsEmptyText(const std::u32string& text) {
  return std::ranges::all_of(text, [](char32_t unit) { return unit <= ' '; });
}

std::u32string JoinRuns(const std::vector<TextRun>& runs) {
  std::u32string text;
  for (const TextRun& run : runs) text += run.text;
  std::ranges::replace(text, U'\t', U' ');  // programs for translators may lose tabs
  while (!text.empty() && text.back() == U' ') text.pop_back();
  return text;
}

// Finds the paragraphs of a page that units speak of: by their numbers, else by their texts, one after the other.
class PageTranslator {
public:
  PageTranslator(EditSession& session, uint32_t page, FontChoice& fonts, WordDivider& divider)
      : m_story(GetStory(session, page)), m_fonts(fonts), m_divider(divider), m_looks(m_story.page) {
    for (uint32_t i = 0; i < m_story.paragraphs.size(); ++i)
      m_texts.emplace(JoinRuns(StyledParagraph(m_story, i, m_looks, m_divider).GetRuns()), i);
  }

  // False: no paragraph has the text.
  bool Place(const TranslationUnit& unit, size_t& missing_letters) {
    const auto [begin, end] = m_texts.equal_range(JoinRuns(unit.source));
    if (begin == end) return false;
    auto found = std::find_if(begin, end, [&unit](const auto& text) { return text.second + 1 == unit.paragraph; });
    if (found == end) found = begin;
    StyledParagraph text(m_story, found->second, m_looks, m_divider);
    if (!text.Set(unit.target, m_fonts)) ++missing_letters;
    m_texts.erase(found);
    return true;
  }

  bool Finish(const Fitting& fitting) {
    return !m_story.is_changed || Reflow(m_story, {.fitting = fitting}, m_divider);
  }

private:
  Story& m_story;
  FontChoice& m_fonts;
  WordDivider& m_divider;
  const StyledParagraph::Looks m_looks;
  std::multimap<std::u32string, uint32_t> m_texts;  // that no unit has taken yet
};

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

constexpr Fitting kFitting{.smallest = 0.65, .closest = kUsualClosest};

std::vector<uint32_t> GetCommandPages(CommandRun& run) {
  std::vector<uint32_t> pages;
  const PageSteps steps = GetPageSteps(run);
  for (uint32_t page = steps.first; page <= steps.last; page += steps.step) pages.push_back(page);
  return pages;
}

void TranslateExport(CommandRun& run) {
  XliffSettings settings;
  if (const pugi::xml_node language = run.command.child("SourceLang")) settings.language = GetText(language);
  settings.is_version2 = *run.command.child("XLIFFVersion").child_value() == '2';
  WriteResult(run, "File", ExportTranslation(run.document.Get(), GetCommandPages(run), std::move(settings)));
}

void TranslateImport(CommandRun& run) {
  const std::string path = RequirePath(run, "File");
  const std::vector<unsigned char> bytes = FailAs(EditCode::open_failed, [&] {
    Filters::StdFile file(UString(path), Filters::StdFile::e_read_mode);
    return Filters::ReadAll(file);
  });
  const StringRef text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
  const ImportResult result = ImportTranslation(run.document.GetSession(), text, kFitting, GetCommandPages(run));
  if (result.lost > 0)
    run.Warn(EditCode::does_not_exist, std::to_string(result.lost) + " translations have no place in the document");
  if (result.missing_letters > 0)
    run.Warn(EditCode::does_not_exist,
             std::to_string(result.missing_letters) + " translations have letters of no font");
  if (result.overset > 0)
    run.Warn(EditCode::out_of_range, "Overset: text on " + std::to_string(result.overset) + " pages doesn't fit");
}

constexpr Command kCommands[] = {{"Translate Export", TranslateExport}, {"Translate Import", TranslateImport}};

}  // namespace

std::string ExportTranslation(const PDFDoc& doc, const std::vector<uint32_t>& pages, XliffSettings settings) {
  const EditSession& edits = doc.GetDocument().Part<EditSession>();
  EditSession session(doc.GetDocument());  // for pages that nobody edits: it forgets each
  session.text_rules = edits.text_rules;
  FontChoice fonts(doc.GetDocument());
  WordDivider divider(doc.GetDocument(), fonts);
  divider.UseHyphens(nullptr);
  std::vector<TranslationUnit> units;
  for (const uint32_t page : pages) {
    Story* const edited = edits.FindStory(page);
    Story& story = edited && edited->is_changed ? *edited : GetStory(session, page);
    const StyledParagraph::Looks looks(story.page);
    for (uint32_t i = 0; i < story.paragraphs.size(); ++i) {
      const StyledParagraph text(story, i, looks, divider);
      if (!IsEmptyText(text.GetText())) units.push_back({page, i + 1, text.GetRuns()});
    }
    session.Drop();
  }
  if (settings.document.empty()) settings.document = doc.GetDocument().file_name.ConvertToUtf8();
  return WriteXliff(units, settings);
}

ImportResult ImportTranslation(EditSession& session, StringRef file, const Fitting& fitting,
                               const std::vector<uint32_t>& pages) {
  std::map<uint32_t, std::vector<TranslationUnit>> by_page;
  for (TranslationUnit& unit : ReadXliff(file)) by_page[unit.page].push_back(std::move(unit));
  FontChoice fonts(session.GetDocument());
  WordDivider divider(session.GetDocument(), fonts);
  divider.UseHyphens(nullptr);  // the language has changed
  ImportResult result;
  std::vector<TranslationUnit>& anywhere = by_page[0];
  for (const uint32_t page : pages) {
    const auto units = by_page.find(page);
    if (anywhere.empty() && units == by_page.end()) continue;
    PageTranslator translator(session, page, fonts, divider);
    if (units != by_page.end())
      for (const TranslationUnit& unit : units->second)
        ++(translator.Place(unit, result.missing_letters) ? result.placed : result.lost);
    result.placed += std::erase_if(
        anywhere, [&](const TranslationUnit& unit) { return translator.Place(unit, result.missing_letters); });
    result.overset += !translator.Finish(fitting);
  }
  result.lost += anywhere.size();
  if (result.lost > 0 && result.placed == 0)
    FailEdit(EditCode::does_not_exist, "The document has none of the translated paragraphs");
  return result;
}

namespace TransPDF {

std::string Extract(const PDFDoc& doc, OptionsBase& options, const char* task) {
  XliffSettings settings;
  std::vector<uint32_t> pages = GetAllPages(doc);
  if (const OptionValue value = options.Get("Pages"); !value.IsNone())
    pages = PageSet(value.GetString().ToStdString().c_str(), static_cast<int32_t>(pages.size()))
                .ClippedTo(doc.GetPageCount())
                .Sorted()
                .GetPages();
  if (const OptionValue value = options.Get("XLIFFVersion"); !value.IsNone())
    settings.is_version2 = value.GetInt() == 2;
  if (const OptionValue value = options.Get("SourceLanguage"); !value.IsNone())
    settings.language = value.GetString().ToStdString();
  return RunTask(task, [&] { return ExportTranslation(doc, pages, std::move(settings)); });
}

void Apply(const PDFDoc& doc, StringRef file, OptionsBase& /*options*/, const char* task) {
  RunTask(task, [&] {
    EditSession& session = doc.GetDocument().Part<EditSession>();
    session.Commit();  // what commands have changed stays, also when this fails
    try {
      const ImportResult result = ImportTranslation(session, file, kFitting, GetAllPages(doc));
      if (result.placed > 0 && result.missing_letters == result.placed)
        FailEdit(EditCode::does_not_exist, "No font has the letters of the translations");
      session.Commit();
    } catch (...) {
      session.Drop();
      throw;
    }
  });
}

}  // namespace TransPDF

CommandTable GetTranslateCommands() { return kCommands; }

}  // namespace qox::PDF::Editor
