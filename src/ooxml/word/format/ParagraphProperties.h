// The format of paragraphs as w:pPr states it.
#pragma once

#include <map>

#include "layout/styles/ResolvedFormat.h"
#include "ooxml/word/format/RunProperties.h"

namespace qox::OOXML {

// Holds just what one set of properties states. An empty optional means that nothing was said,
// which differs from a stated 0 or false, and this is what lets one set be laid over another.
struct ParagraphProperties {
  // `first_indent` is negative when the first line hangs out.
  std::optional<XML::Emu> start_indent, end_indent, first_indent, before, after;
  // 150 is one and a half letters or lines. As with `first_indent`, a negative `first_chars`
  // hangs.
  std::optional<int32_t> first_chars, before_lines, after_lines;  // in hundredths
  std::optional<bool> automatic_before, automatic_after;
  // With the rule auto, 360 is one and a half lines. The reader keeps the value between -31680 and
  // 31680.
  std::optional<int32_t> line;  // 240 to a line, or twips
  std::optional<XML::Token> line_rule;
  std::optional<Layout::Justification> justification;
  std::optional<bool> begins_page, keeps_together, keeps_with_next, widow_control, contextual_spacing, right_to_left,
      snaps_to_grid, ends_on_grid, keeps_words_whole, skips_line_numbers, sets_letters_apart, sets_digits_apart,
      hangs_punctuation;
  // A `list` of 0 is a statement too: the paragraph is taken out of its list, and its indents are
  // set to 0 with it. Outline levels count from 0, so 0 is the highest heading.
  std::optional<int32_t> outline_level, list, list_level;
  std::optional<uint32_t> shading;  // 0: none
  std::optional<Layout::Border> left_border, top_border, right_border, bottom_border;
  std::optional<Layout::Border> between;  // neighbours that are in one frame
  // By their positions. Nothing: a stop that a style has is removed.
  std::map<Layout::Unit, std::optional<Layout::TabStop>> tabs;

  using P = ParagraphProperties;
  // Each optional member above has its place here, and a new one needs it too. `tabs` is left out
  // because its entries are merged one by one.
  static constexpr std::tuple kFields{&P::start_indent,
                                      &P::end_indent,
                                      &P::first_indent,
                                      &P::before,
                                      &P::after,
                                      &P::first_chars,
                                      &P::before_lines,
                                      &P::after_lines,
                                      &P::automatic_before,
                                      &P::automatic_after,
                                      &P::line,
                                      &P::line_rule,
                                      &P::justification,
                                      &P::begins_page,
                                      &P::keeps_together,
                                      &P::keeps_with_next,
                                      &P::widow_control,
                                      &P::contextual_spacing,
                                      &P::right_to_left,
                                      &P::snaps_to_grid,
                                      &P::ends_on_grid,
                                      &P::keeps_words_whole,
                                      &P::skips_line_numbers,
                                      &P::sets_letters_apart,
                                      &P::sets_digits_apart,
                                      &P::hangs_punctuation,
                                      &P::outline_level,
                                      &P::list,
                                      &P::list_level,
                                      &P::shading,
                                      &P::left_border,
                                      &P::top_border,
                                      &P::right_border,
                                      &P::bottom_border,
                                      &P::between};
};

// The result holds only what `properties` itself says, with nothing from styles.
ParagraphProperties ReadParagraphProperties(const XML::Node& properties, const WordColors& colors);
// Changes `base` in place. A removed stop stays in it as an empty entry, so whoever reads the tabs
// has to pass over those.
void OverlayParagraph(ParagraphProperties& base, const ParagraphProperties& top);  // with the tab stops

std::string ReadTabLeader(std::optional<XML::Token> leader);  // what fills the gap

}  // namespace qox::OOXML
