/*
 * Turns the text of Word's runs into styled text runs of one layout paragraph. AddText cuts text
 * where another font is needed, and AddPiece gives each piece its format and joins it to the run
 * before if the style is the same. AddContent sends a field's text down the same path or inserts
 * an element, and AddMarginTab changes the paragraph's tab stops before it writes a plain tab.
 * Calls must come in reading order, because line starts, tabs and joins are judged by what the
 * paragraph holds already.
 */
#include "ooxml/word/text/TextWriter.h"

#include <algorithm>

#include "io/schema/office/Tokens.h"
#include "layout/elements/insets/Canvas.h"
#include "layout/elements/insets/Formula.h"
#include "ooxml/word/text/WordComments.h"

namespace qox::OOXML {

namespace w = XML::w;
namespace tok = XML::tok;
using Layout::ResolvedFormat;
using XML::Node;

namespace {

// One beside an East Asian letter is as wide as this font wants it.
FontSlot FitBlank(FontSlot before, StringRef behind, const RunProperties& run) {
  // `behind` is a copy, so looking ahead does not move the caller's place. The blank in "a b" gets
  // the ascii slot, one before an East Asian letter gets that letter's, and the first of two
  // blanks keeps the slot before it.
  if (before == FontSlot::east_asian || behind.empty()) return before;
  const uint32_t next = behind.PopFrontCodePoint();
  return next == ' ' ? before : ChooseSlot(next, run) == FontSlot::east_asian ? FontSlot::east_asian : FontSlot::ascii;
}

bool IsAtLineStart(const Layout::Paragraph& paragraph) {
  const auto* last = Layout::As<Layout::TextRun>(paragraph.Last());
  return !paragraph.First() || (last && last->text.ends_with('\n'));
}

size_t CountTabs(const Layout::Paragraph& paragraph) {
  size_t count = 0;
  for (const Layout::Element* element = paragraph.First(); element; element = element->Next())
    if (const auto* run = Layout::As<Layout::TextRun>(element)) count += std::ranges::count(run->text, '\t');
  return count;
}

}  // namespace

bool TextWriter::IsSeen(const RunProperties& run) const {
  return !run.hidden.value_or(false) || m_build.document.options.shows_hidden_text;
}

void TextWriter::AddText(StringRef text, const RunProperties& run, const std::string& link) {
  if (text.empty() || !IsSeen(run)) return;
  // The flag is cleared only behind the check above, so hidden or empty text leaves the break
  // waiting for the next text that shows.
  if (std::exchange(m_ends_line, false) && !IsAtLineStart(m_into)) AddPiece("\n", run, FontSlot::ascii, link);
  if (const auto slot = ChooseSlot(run)) return AddPiece(text, run, *slot, link);
  StringRef rest = text;
  FontSlot slot = FontSlot::ascii;
  bool has_slot = false;
  while (!rest.empty()) {
    const char* begin = rest.data();
    const uint32_t character = rest.PopFrontCodePoint();
    const bool fits = character == ' ' && m_build.document.settings.fits_blanks;
    const FontSlot next = fits ? FitBlank(has_slot ? slot : FontSlot::ascii, rest, run) : ChooseSlot(character, run);
    // Slots with the same font make no cut, and the piece keeps its first slot. If "ab" is
    // followed by letters of another font, "ab" is written when the third letter is met, and the
    // rest by the call behind the loop.
    if (has_slot && next != slot && run.GetFont(next) != run.GetFont(slot)) {
      AddPiece({text.data(), static_cast<size_t>(begin - text.data())}, run, slot, link);
      text = {begin, static_cast<size_t>(text.end() - begin)};
      slot = next;
    }
    if (!has_slot) slot = next, has_slot = true;
  }
  AddPiece(text, run, slot, link);
}

void TextWriter::AddPiece(StringRef text, const RunProperties& run, FontSlot slot, const std::string& link) {
  const ResolvedFormat format = GetFormat(run, slot, link);
  if (format.size <= 0) return;
  std::string shown = ShowSymbols(text, format.font);
  // The test below compares pointers, so runs join only where run_styles returns the same object.
  const auto style = m_build.run_styles.Get(format);
  auto* last = Layout::As<Layout::TextRun>(m_into.Last());
  if (last && last->style == style)  // Word splits text where nothing differs
    last->text += shown;
  else
    m_into.Add<Layout::TextRun>(std::move(shown), style);
}

ResolvedFormat TextWriter::GetFormat(const RunProperties& run, FontSlot slot, const std::string& link) const {
  ResolvedFormat format = MakeFormat(run, slot, m_paper);
  format.link = link;
  // PlaceComments also notes that the open comments now have text, so ask for this format only to
  // write something with it.
  format.comments = PlaceComments(m_build);
  return format;
}

std::shared_ptr<Layout::Style> TextWriter::GetStyle(const RunProperties& run) const {
  return m_build.run_styles.Get(MakeFormat(run, FontSlot::ascii, m_paper));
}

void TextWriter::AddContent(FieldContent content, RunProperties run, const std::string& outer_link) {
  const std::string& link = content.link.empty() ? outer_link : content.link;
  if (!content.font.empty()) run.ascii = run.high_ansi = run.east_asian = content.font;
  if (content.size) run.size = run.complex_size = content.size;
  // Comes before the test for hidden text: the rest goes even if this run does not show.
  if (content.hides_rest) return HideRest();
  if (!IsSeen(run)) return;
  if (content.element) {
    if (auto* formula = Layout::As<Layout::Formula>(content.element.get())) formula->link = link;
    if (auto* canvas = Layout::As<Layout::Canvas>(content.element.get())) canvas->link = link;
    m_into.Insert(std::move(content.element));
  } else if (content.page) {
    const auto style = m_build.run_styles.Get(GetFormat(run, FontSlot::ascii, link));
    m_into.Insert(std::make_unique<Layout::Field>(MakeField(*content.page, style)));
  } else {
    AddText(content.text, run, link);
  }
}

// "Page 3 of 9" becomes "Page 3".
void TextWriter::HideRest() {
  const auto is_page = [](const Layout::Element* element) {
    const auto* field = Layout::As<Layout::Field>(element);
    return field && (field->shows == Layout::Field::Shows::page || field->shows == Layout::Field::Shows::computed);
  };
  // Without a page field this runs out to null, and nothing is taken away.
  const Layout::Element* last = m_into.Last();
  while (last && !is_page(last)) last = last->Previous();
  while (last && m_into.Last() != last) m_into.Take(*m_into.Last());
}

// This kind of tab ends in the middle or at the end of the line, and where it is to end at the start, in the next one.
// Of the paragraph's own stops only those of the tabs before it count.
void TextWriter::AddMarginTab(const Node& tab, const RunProperties& run, const std::string& link) {
  using Layout::ResolvedParagraph;
  constexpr TokenRow<Layout::TabAlignment> kAlignments[] = {{tok::center, Layout::TabAlignment::center},
                                                            {tok::right, Layout::TabAlignment::end}};
  const auto alignment = Map(kAlignments, tab.Get(w::PTab::alignment), Layout::TabAlignment::start);
  if (alignment == Layout::TabAlignment::start) {
    if (!IsAtLineStart(m_into)) AddText("\n", run, link);
    return;
  }
  const bool has_indents = tab.Get(w::PTab::relativeTo) == tok::indent;
  const auto get = [has_indents](Layout::Unit indent) { return has_indents ? indent : 0; };
  const Layout::Unit start = get(m_into.style->Get<&ResolvedParagraph::start_indent>());
  const Layout::Unit end = get(m_into.style->Get<&ResolvedParagraph::end_indent>());
  const bool is_end = alignment == Layout::TabAlignment::end;
  // The middle between the indents lies (start - end) / 2 beyond that of the full width: indents
  // of 40 and 20 give 50 percent plus 10.
  const Layout::Unit position = is_end ? -end : (start - end) / 2;
  const int32_t percent = is_end ? 100 : 50;
  std::vector<Layout::TabStop> stops = m_into.style->Get<&ResolvedParagraph::tabs>();
  const size_t tabs = CountTabs(m_into);
  // Only the first margin tab cuts the paragraph's own stops: with five stops and two tabs so far,
  // two stay. Later calls must keep what this method has added.
  if (!std::exchange(m_has_margin_tabs, true)) stops.resize(std::min(stops.size(), tabs));
  // Percentages have to rise, so a second centre tab adds no stop. The last value is the number of
  // the tab written below, 3 if two come before it.
  if (stops.empty() || stops.back().percent < percent)
    stops.push_back(
        {position, alignment, ReadTabLeader(tab.Get(w::PTab::leader)), percent, static_cast<uint32_t>(tabs) + 1});
  m_into.style->Set<&ResolvedParagraph::tabs>(std::move(stops));
  AddText("\t", run, link);
}

}  // namespace qox::OOXML
