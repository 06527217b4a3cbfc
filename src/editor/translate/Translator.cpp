/*
 * Puts the units of a translation file into the paragraphs of a document, page by page. The
 * constructor sorts the units by page, with 0 for those that may be anywhere; SetPage then finds a
 * paragraph for each, replaces its text and reflows the page. PageText holds the paragraphs still
 * free on one page, so that no two units get the same one. Finish comes after the last page, since
 * it counts what found no place, saves the exported texts and flows the changed pages on.
 */
#include "editor/translate/Translator.h"

#include <algorithm>

#include "editor/EditError.h"
#include "editor/recognition/Stories.h"
#include "editor/reflow/PageChains.h"
#include "sdf/doc/Document.h"

namespace qox::PDF::Editor {
namespace {

std::u32string JoinRuns(const std::vector<MarkedRun>& runs) {
  std::u32string text;
  for (const MarkedRun& run : runs) text += run.text;
  return text;
}

// The numbers that the file gives to styles, and those which the paragraph has at the same letters
std::map<uint32_t, uint32_t> MatchStyles(const std::vector<MarkedRun>& source, const std::vector<TextRun>& text) {
  // Holds one style per letter of the paragraph's key, so that both sides count letters in the
  // same way. If the paragraph has 7 letters in style 0 and 5 in style 1, a source run that starts
  // at letter 7 with the number 4 maps 4 to 1.
  std::vector<uint32_t> own;
  for (const TextRun& run : text) own.insert(own.end(), GetParagraphKey(run.text).size(), run.style);
  std::map<uint32_t, uint32_t> styles;
  size_t letter = 0;
  for (const MarkedRun& run : source) {
    const size_t count = GetParagraphKey(run.text).size();
    // The first run with a number decides, as emplace keeps what is there. Runs without a number
    // count as 0.
    if (count > 0 && letter < own.size()) styles.emplace(run.style->original.value_or(0), own[letter]);
    letter += count;
  }
  return styles;
}

}  // namespace

// The paragraphs of a page that no translation has taken yet
class Translator::PageText {
public:
  PageText(Story& story, WordDivider& divider) : m_story(story), m_divider(divider), m_looks(story.page) {
    // Paragraphs with an empty key are left out, so they are neither taken nor removed. Equal
    // texts share a key and keep their order on the page.
    for (uint32_t i = 0; i < story.paragraphs.size(); ++i)
      if (std::u32string key = GetParagraphKey(Read(i).GetText()); !key.empty()) m_texts.emplace(std::move(key), i);
  }

  StyledParagraph Read(uint32_t paragraph) { return {m_story, paragraph, m_looks, m_divider}; }

  // With a source, the text must match and the number only chooses among equal ones, else the
  // first is taken. Without a source the number comes first, but only if the text there is the one
  // exported under it; otherwise a paragraph with that text is sought. If text 12 now stands at
  // 13, the unit for 12 goes to 13.
  std::optional<uint32_t> Take(const TranslationUnit& unit, const ExportedTexts& exported) {
    auto [begin, end] = m_texts.equal_range(GetParagraphKey(JoinRuns(unit.source)));
    if (!unit.has_source) begin = m_texts.begin(), end = m_texts.end();
    auto found = std::find_if(begin, end, [&unit](const auto& text) { return text.second + 1 == unit.paragraph; });
    if (unit.has_source && found == end) found = begin;
    if (!unit.has_source && (found == end || !exported.IsText(unit.page, unit.paragraph, found->first))) {
      const auto moved = std::find_if(
          begin, end, [&](const auto& text) { return exported.IsText(unit.page, unit.paragraph, text.first); });
      // The number still tells it when its text has changed, unless it is another one's by now.
      if (moved != end || (found != end && exported.HasText(unit.page, found->first))) found = moved;
    }
    if (found == end) return {};
    const uint32_t paragraph = found->second;
    m_texts.erase(found);
    return paragraph;
  }

  void RemoveRest(FontChoice& fonts) {
    for (const auto& [text, paragraph] : m_texts) Read(paragraph).Set({}, fonts);
    m_texts.clear();
  }

  Story& GetStory() noexcept { return m_story; }

private:
  Story& m_story;
  WordDivider& m_divider;
  const TextLooks m_looks;
  std::multimap<std::u32string, uint32_t> m_texts;
};

Translator::Translator(EditSession& session, StringRef file, const TranslationSettings& settings)
    : m_session(session),
      m_settings(settings),
      m_exported(session.GetDocument()),
      m_fonts(session.GetDocument()),
      m_divider(session.GetDocument(), m_fonts) {
  const uint32_t last_page = PDFDoc(RefPtr<SDF::Document>(&session.GetDocument())).GetPageCount();
  constexpr size_t kMostLetters = 100'000;  // of a paragraph: whole pages have fewer
  for (TranslationUnit& unit : ReadTranslation(file)) {
    if (JoinRuns(unit.target).size() > kMostLetters)
      FailEdit(EditCode::limit_check, "A translation has more than %zu letters", kMostLetters);
    // The paragraph number is cleared as well, since it means nothing on another page.
    if (unit.page > last_page) unit.page = unit.paragraph = 0;  // only its source can tell its place
    m_units[unit.page].push_back(std::move(unit));
  }
}

// Tells whether the paragraph was found, even if the unit has no translation: it is taken all the
// same, which keeps RemoveRest away from it.
bool Translator::Place(PageText& text, const TranslationUnit& unit) {
  const std::optional<uint32_t> paragraph = text.Take(unit, m_exported);
  if (!paragraph || !unit.is_translated) return paragraph.has_value();
  ++m_counts.placed;
  StyledParagraph old = text.Read(*paragraph);
  // The styles are matched while the paragraph still has its old runs, before Set replaces them. A
  // unit without a source gives an empty map, so its numbers stay as the file has them.
  const std::map<uint32_t, uint32_t> styles = MatchStyles(unit.source, old.GetRuns());
  std::vector<MarkedRun> runs = unit.target;
  for (MarkedRun& run : runs) {
    // The copied runs still share their styles with the unit, so each gets a style of its own
    // before it is changed.
    const auto own = std::make_shared<MarkedStyle>(*run.style);
    if (const auto style = styles.find(run.style->original.value_or(0)); style != styles.end())
      own->original = style->second;
    if (m_settings.resets_spacing) own->spacing = 0;
    if (m_settings.resets_width) own->width = 100;
    run.style = own;
  }
  old.missing_font = m_settings.missing_font;
  if (!old.Set(runs, m_fonts))
    ++m_counts.missing_letters;
  else if (!unit.has_source)
    m_exported.Note(unit.page, unit.paragraph, GetParagraphKey(JoinRuns(unit.target)));
  for (SDF::Obj* const link : old.GetNewLinks()) m_session.AddAnnot(text.GetStory().page.GetIndex(), *link);
  return true;
}

void Translator::SetPage(uint32_t page) {
  const auto units = m_units.find(page);
  std::vector<TranslationUnit>& anywhere = m_units[0];
  // Pages that no unit can concern are left before their story is fetched.
  if (anywhere.empty() && units == m_units.end()) return;
  m_divider.UseHyphens(nullptr);  // the old text needs none
  PageText text(GetStory(m_session, page), m_divider);
  bool has_all = true;
  // Units that name this page choose first; those without a page get what is left.
  if (units != m_units.end())
    for (const TranslationUnit& unit : units->second) {
      const bool is_there = Place(text, unit);
      has_all &= is_there;
      m_counts.lost += !is_there && unit.is_translated;
    }
  // Units that find their paragraph leave the list, and the others are tried again on the next
  // page.
  std::erase_if(anywhere, [&](const TranslationUnit& unit) { return Place(text, unit); });
  // What the file has without a place may be one of the paragraphs that are left: then all of them stay.
  if (m_settings.removes_others && units != m_units.end() && has_all && anywhere.empty()) text.RemoveRest(m_fonts);
  // Hyphens are wanted from here on, for the new lines that Reflow makes.
  m_divider.UseHyphens(m_settings.hyphenator);
  if (!text.GetStory().is_changed) return;
  Reflow(text.GetStory(), {.fitting = m_settings.fitting}, m_divider);
  m_changed.insert(page);
}

TranslationCounts Translator::Finish() {
  // What is still in the list for any page has been tried on all pages given to SetPage. Units
  // without a translation are no loss.
  m_counts.lost += static_cast<size_t>(std::ranges::count(m_units[0], true, &TranslationUnit::is_translated));
  // Fails before anything is saved, and only if not a single translation was placed; otherwise the
  // caller sees the number of lost ones.
  if (m_counts.lost > 0 && m_counts.placed == 0)
    FailEdit(EditCode::does_not_exist, "The document has none of the translated paragraphs");
  m_exported.Save();
  m_counts.overset = PageChains(m_session, m_fonts, m_divider).Flow({.fitting = m_settings.fitting}, m_changed).size();
  return m_counts;
}

}  // namespace qox::PDF::Editor
