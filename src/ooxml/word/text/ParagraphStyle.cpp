/*
 * Turns the formats read for a paragraph into a style of the layout, with a value for what they
 * leave open. MakeStyle reads the format of the paragraph's mark first, since its font size is the
 * measure for a first indent given in characters, and SetParagraph then fills in the rest. SetGrid
 * is a separate step on a finished style and needs the current section. MakeNamedStyle does the
 * work of MakeStyle for a style without any paragraph.
 */
#include "ooxml/word/text/ParagraphStyle.h"

#include <algorithm>

#include "io/schema/office/Tokens.h"
#include "ooxml/values/Lengths.h"
#include "ooxml/word/sections/SectionFormat.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
namespace tok = XML::tok;
using Layout::ResolvedFormat;
using Layout::ResolvedParagraph;
using Layout::Style;
using XML::Node;

constexpr XML::Emu kAutomaticSpace = 14 * 12700;  // as between paragraphs of a web page
constexpr XML::Emu kLine = 12 * 12700;            // what spaces in lines count

// An automatic space wins over both others, and a count of lines over a length, unless it is 0.
// Lines come in hundredths: 150 gives 150 * 152400 / 100 = 228600 EMU, which is 18 points.
Layout::Unit GetSpace(const std::optional<XML::Emu>& space, const std::optional<int32_t>& lines, bool is_automatic) {
  if (is_automatic) return ToUnits(kAutomaticSpace);
  return ToUnits(lines.value_or(0) ? *lines * kLine / 100 : space.value_or(0));
}

// The unit of line depends on the rule. With neither exact nor atLeast it is a 240th of a line, so
// 360 gives a height of 1.5, and a negative number counts like a positive one. With these two
// rules it is in twips, so 400 is 20 points.
void SetLineHeight(const ParagraphProperties& paragraph, Style& style) {
  const int32_t line = paragraph.line.value_or(0);
  if (line && paragraph.line_rule != tok::exact && paragraph.line_rule != tok::atLeast) {
    style.Set<&ResolvedParagraph::line_height>(std::abs(line) / 240.0);
    return;
  }
  // Zero, or a negative number with a fixed rule, leaves the height as the style has it.
  if (line <= 0) return;
  const bool is_exact = paragraph.line_rule == tok::exact;
  style
      .Set<&ResolvedParagraph::height_rule>(is_exact ? Layout::LineHeightRule::exactly
                                                     : Layout::LineHeightRule::at_least)
      .Set<&ResolvedParagraph::fixed_height>(ToUnits(line * kEmuPerTwip));
}

std::vector<Layout::TabStop> ListTabs(const ParagraphProperties& paragraph) {
  constexpr size_t kMost = 1000;  // Word takes 64. Each tab of the text looks at all of them
  std::vector<Layout::TabStop> tabs;
  // An entry may hold a position without a tab. It is passed over and doesn't count towards the
  // limit.
  for (const auto& [position, tab] : paragraph.tabs)
    if (tab && tabs.size() < kMost) tabs.push_back(*tab);
  return tabs;
}

void SetParagraph(const ParagraphProperties& paragraph, const WordSettings& settings, Layout::Unit font_size,
                  Style& style) {
  // Hundredths of a character go before the length, unless they are 0: 200 in text of 12 points
  // gives 2 * 12 = 24 points. A negative count gives a negative indent.
  const Layout::Unit first = paragraph.first_chars.value_or(0)
                                 ? Layout::ToUnits({*paragraph.first_chars / 100. * Layout::ToPoints(font_size)})
                                 : ToUnits(paragraph.first_indent.value_or(0));
  const auto get_space = [&](const auto& space, const auto& in_lines, const std::optional<bool>& is_automatic) {
    // A document that sums its spacing has no automatic spaces. The stated lines or length count
    // there instead.
    return GetSpace(space, in_lines, is_automatic.value_or(false) && !settings.sums_spacing);
  };
  // The style's hyphen_zone also tells whether words are divided at all: -1 means no. A negative
  // zone from the settings is therefore raised to 0, or it could be taken for that.
  const bool divides_words = settings.divides_words && !paragraph.keeps_words_whole.value_or(false);
  const Layout::Border none;
  const Layout::BoxBorder border = {{paragraph.left_border.value_or(none), paragraph.top_border.value_or(none),
                                     paragraph.right_border.value_or(none), paragraph.bottom_border.value_or(none)}};
  // Widow control is on unless the format turns it off, and then asks for two lines on either side
  // of a page break.
  const uint32_t lines = paragraph.widow_control.value_or(true) ? 2 : 1;
  style.Set<&ResolvedParagraph::start_indent>(ToUnits(paragraph.start_indent.value_or(0)))
      .Set<&ResolvedParagraph::end_indent>(ToUnits(paragraph.end_indent.value_or(0)))
      .Set<&ResolvedParagraph::first_indent>(first)
      .Set<&ResolvedParagraph::before>(get_space(paragraph.before, paragraph.before_lines, paragraph.automatic_before))
      .Set<&ResolvedParagraph::after>(get_space(paragraph.after, paragraph.after_lines, paragraph.automatic_after))
      .Set<&ResolvedParagraph::justification>(paragraph.justification.value_or(Layout::Justification::start))
      .Set<&ResolvedParagraph::tabs>(ListTabs(paragraph))
      .Set<&ResolvedParagraph::tab_width>(ToUnits(settings.tab_width))
      .Set<&ResolvedParagraph::hyphen_zone>(divides_words ? std::max(ToUnits(settings.hyphen_zone), 0) : -1)
      .Set<&ResolvedParagraph::begins_page>(paragraph.begins_page.value_or(false))
      .Set<&ResolvedParagraph::keeps_together>(paragraph.keeps_together.value_or(false))
      .Set<&ResolvedParagraph::keeps_with_next>(paragraph.keeps_with_next.value_or(false))
      .Set<&ResolvedParagraph::has_line_numbers>(!paragraph.skips_line_numbers.value_or(false))
      .Set<&ResolvedParagraph::first_lines>(lines)
      .Set<&ResolvedParagraph::last_lines>(lines)
      .Set<&ResolvedParagraph::right_to_left>(paragraph.right_to_left.value_or(false))
      .Set<&ResolvedParagraph::sets_letters_apart>(paragraph.sets_letters_apart.value_or(true))
      .Set<&ResolvedParagraph::sets_digits_apart>(paragraph.sets_digits_apart.value_or(true))
      .Set<&ResolvedParagraph::hangs_punctuation>(paragraph.hangs_punctuation.value_or(true))
      .Set<&ResolvedParagraph::background>(paragraph.shading.value_or(0))
      .Set<&ResolvedParagraph::border>(border)
      .Set<&ResolvedParagraph::between>(paragraph.between.value_or(Layout::Border()));
  // Levels run from 0 to 8. Any other number, such as the 9 that Word uses for body text, leaves
  // the style without one from here.
  const int32_t outline = paragraph.outline_level.value_or(-1);
  if (outline >= 0 && outline < 9) style.Set<&ResolvedParagraph::outline_level>(outline);
  SetLineHeight(paragraph, style);
}

// That of the paragraph's own mark, which gives an empty line its height, and the markers of lists their look.
ResolvedFormat ReadMark(const WordBuild& build, const RunFormats& formats, const Node* properties) {
  RunProperties mark = ReadRunFormat(build.document, formats, Descend(properties, w::el::rPr));
  // Markers of lists take their look from this format, and would otherwise show the line, colours
  // and border of the mark.
  mark.underline.reset();
  mark.highlight.reset();
  mark.shading.reset();
  mark.border.reset();
  return MakeFormat(mark, mark.UsesComplexFormat() ? FontSlot::complex : FontSlot::ascii, formats.paper);
}

}  // namespace

std::shared_ptr<Style> MakeStyle(const WordBuild& build, const ParagraphFormats& formats, const Node* properties) {
  const ResolvedFormat mark = ReadMark(build, formats.run, properties);
  auto style = std::make_shared<Style>();
  style->SetFormat(mark);
  SetParagraph(formats.paragraph, build.document.settings, mark.size, *style);
  return style;
}

void SetGrid(const WordBuild& build, const Story& story, const ParagraphProperties& paragraph, Style& style) {
  const WordDocument& document = build.document;
  const bool is_running = story.part == document.file.main && (!story.cell || document.settings.has_grid_in_tables);
  // The section's number can lie past the last section, and there is no grid to read then.
  if (!is_running || build.section >= document.sections.size()) return;
  // The grid is measured by the usual text size: that of the default paragraph style, else that of
  // the document's defaults, else 0.
  const auto& size = document.styles.GetDefault(tok::paragraph).run.size;
  const Layout::Unit usual = ToUnits(size.value_or(document.styles.default_run.size.value_or(0)));
  const TextGrid grid = ReadTextGrid(*document.sections[build.section], usual);
  style.Set<&ResolvedParagraph::line_grid>(grid.line);
  // Cells get no letter grid, even where the settings let them have the line grid.
  const bool ends_on_grid = paragraph.ends_on_grid.value_or(true) && document.settings.mode < 15 && !story.cell;
  if (ends_on_grid) style.Set<&ResolvedParagraph::letter_grid>(grid.letter);
}

std::shared_ptr<Style> MakeNamedStyle(WordBuild& build, const Story& story, StringRef id) {
  const WordStyle* style = build.document.styles.Find(tok::paragraph, id);
  // Null when there is no such style. Without properties, only the style, the story and the
  // defaults have a say.
  return style ? MakeStyle(build, ReadFormats(build, story, *style, nullptr), nullptr) : nullptr;
}

}  // namespace qox::OOXML
