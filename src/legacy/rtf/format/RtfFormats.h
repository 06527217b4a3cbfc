// What the words of an RTF document change: how texts, paragraphs, sections, rows and cells look. A format holds a
// number for each of its fields, most of them names of newer files. Colours, fonts and styles are numbers in the
// document's tables. A border takes as many fields as RtfBorderPart has.
#pragma once

#include <array>
#include <memory>
#include <vector>

#include "base/core/StringRef.h"

namespace qox::Legacy {

// The parts of a border are offsets from the field of its side: Cell::right + e_border_width is
// the width of the right border. The last name is no part but their number, 4.
enum RtfBorderPart : uint8_t { e_border_kind, e_border_width, e_border_colour, e_border_space, e_border_parts };
// This is a stated value: Has tells it from a border of which nothing was said.
constexpr int32_t kUnstatedBorder = 0;  // the kind of one that only its side is named of: a single line

namespace rtf {

// The names are indices into the array of RtfFormat, and count is its size. The border takes four
// places from `border` on, so a field behind it must begin at border + e_border_parts, or two
// fields would share a number.
enum class Text : uint8_t {
  style,
  font,
  low_font,
  high_font,
  asian_font,
  complex_font,
  size,
  complex_size,  // unset: the same
  bold,
  italic,
  underline,
  underline_colour,
  colour,
  highlight,
  caps,
  small_caps,
  strike,
  double_strike,
  outline,
  shadow,
  emboss,
  imprint,
  hidden,
  web_hidden,
  no_proof,
  scale,
  kerning,
  spacing,
  quarter_spacing,
  fit,
  position,
  script,
  right_to_left,
  shading,
  pattern_colour,
  fill_colour,
  border,
  count = border + e_border_parts
};

// The sides stand four places apart: top is 46, left 50, bottom 54, right 58, and count 62. A new
// field belongs before top, where the rest moves along by itself.
enum class Paragraph : uint8_t {
  style,
  list,
  level,
  alignment,
  kashida,
  right_to_left,
  first_indent,
  left_indent,
  right_indent,
  start_indent,
  end_indent,
  adjust_right,
  mirror_indents,
  space_before,
  space_after,
  before_auto,
  after_auto,
  line,
  line_multiple,
  no_grid,
  contextual,
  keep,
  keep_next,
  page_break,
  widow_control,
  tight_wrap,
  shading,
  pattern_colour,
  fill_colour,
  in_table,
  table_depth,
  // Frames
  frame_width,
  frame_height,
  frame_horizontal,
  frame_x,
  frame_x_kind,
  frame_vertical,
  frame_y,
  frame_y_kind,
  frame_wrap,
  frame_no_wrap,
  frame_distance,
  frame_distance_x,
  frame_distance_y,
  drop_lines,
  drop_kind,
  top,
  left = top + e_border_parts,
  bottom = left + e_border_parts,
  right = bottom + e_border_parts,
  count = right + e_border_parts
};

// Here left, right, top and bottom are fields of their own, apart from the four borders, which
// have longer names and take four places each.
enum class Section : uint8_t {
  kind,
  width,
  height,
  left,
  right,
  top,
  bottom,
  gutter,
  mirror,
  landscape,
  title_page,
  header,
  footer,
  columns,
  column_space,
  column_line,
  line_step,
  line_distance,
  line_start,
  line_restart,
  page_start,
  page_restart,
  page_format,
  chapter_level,
  chapter_separator,
  vertical,
  right_to_left,
  flow,
  border_options,
  grid,
  grid_space,
  grid_pitch,
  unlocked,
  first_tray,
  other_tray,
  footnotes_below,
  footnote_start,
  footnote_restart,
  footnote_format,
  endnote_start,
  endnote_restart,
  endnote_format,
  border_top,
  border_left = border_top + e_border_parts,
  border_bottom = border_left + e_border_parts,
  border_right = border_bottom + e_border_parts,
  count = border_right + e_border_parts
};

// No borders here, so count follows the last field directly. MakeRtfSettings reads the switches
// among these with Get, for which an unset one is the same as 0.
enum class Document : uint8_t {
  tab_width,
  width,
  height,
  left,
  right,
  top,
  bottom,
  gutter,
  facing_pages,
  widow_control,
  auto_spacing,
  no_table_lines,
  no_blank_lines,  // below underlined blanks at the end of a line
  link_styles,
  footnotes_below,
  endnotes_place,
  footnote_start,
  footnote_restart,
  footnote_format,
  endnote_start,
  endnote_restart,
  endnote_format,
  count
};

// The field left is where the row begins, from which RtfTables counts the edges of its cells; the
// border on that side is left_border. A row with `last` set ends its table in RtfTables::EndRow.
enum class Row : uint8_t {
  left,
  gap,
  alignment,
  right_to_left,
  height,
  keep,
  header,
  last,
  auto_fit,
  width,
  width_unit,
  indent,
  indent_unit,
  margin_top,
  margin_left,
  margin_bottom,
  margin_right,
  margin_top_unit,
  margin_left_unit,
  margin_bottom_unit,
  margin_right_unit,
  space_top,
  space_left,
  space_bottom,
  space_right,
  space_top_unit,
  space_left_unit,
  space_bottom_unit,
  space_right_unit,
  shading,
  pattern,
  pattern_colour,
  fill_colour,
  from_left,
  from_right,
  from_top,
  from_bottom,
  no_overlap,
  horizontal,
  x,
  x_kind,
  vertical,
  y,
  y_kind,
  top,
  left_border = top + e_border_parts,
  bottom = left_border + e_border_parts,
  right = bottom + e_border_parts,
  inner_horizontal = right + e_border_parts,
  inner_vertical = inner_horizontal + e_border_parts,
  count = inner_vertical + e_border_parts
};

// A right_edge is a place and not a width: edges 1000 and 3000 make the second cell 2000 wide.
// RtfTables joins a cell that has is_merged with the one on its left, and reads `upper` as an
// XML::Token, restart or continue_.
enum class Cell : uint8_t {
  right_edge,
  width,
  width_unit,
  is_merged,
  upper,
  hide_mark,
  margin_top,
  margin_left,
  margin_bottom,
  margin_right,
  margin_top_unit,
  margin_left_unit,
  margin_bottom_unit,
  margin_right_unit,
  shading,
  pattern,
  pattern_colour,
  fill_colour,
  vertical,
  flow,
  top,
  left = top + e_border_parts,
  bottom = left + e_border_parts,
  right = bottom + e_border_parts,
  count = right + e_border_parts
};

}  // namespace rtf

// Keeps what was said apart from what wasn't: a field set to 0 is stated, while an unset one holds
// a mark that no caller sees through Get. Fields aren't checked against count, so only real ones
// may be passed.
template <class Field>
class RtfFormat {
public:
  bool Has(Field field) const noexcept { return At(field) != kUnset; }
  // The other value stands in only for an unset field: Get(Document::tab_width, 720) is 720 when
  // nothing was said, but 0 when 0 was.
  int32_t Get(Field field, int32_t other = 0) const noexcept { return Has(field) ? At(field) : other; }
  void Set(Field field, int32_t value) noexcept { m_values[static_cast<size_t>(field)] = value; }
  void Unset(Field field) noexcept { Set(field, kUnset); }
  friend bool operator==(const RtfFormat&, const RtfFormat&) = default;

private:
  // The smallest number is the mark, so setting a field to it is the same as unsetting it.
  static constexpr int32_t kUnset = INT32_MIN;
  static constexpr size_t kCount = static_cast<size_t>(Field::count);

  int32_t At(Field field) const noexcept { return m_values[static_cast<size_t>(field)]; }

  // Zeros would be stated values, so a new format has to be filled with the mark.
  std::array<int32_t, kCount> m_values = [] {
    std::array<int32_t, kCount> values;
    values.fill(kUnset);
    return values;
  }();
};

using RtfTextFormat = RtfFormat<rtf::Text>;
using RtfSectionFormat = RtfFormat<rtf::Section>;
using RtfDocumentFormat = RtfFormat<rtf::Document>;
using RtfRowFormat = RtfFormat<rtf::Row>;
using RtfCellFormat = RtfFormat<rtf::Cell>;

struct RtfTabStop {
  int32_t place = 0, alignment = 0, leader = 0;  // 0: left, none
  friend bool operator==(const RtfTabStop&, const RtfTabStop&) = default;
};

struct RtfParagraphFormat : RtfFormat<rtf::Paragraph> {
  std::vector<RtfTabStop> tabs;
  RtfTabStop next_tab;  // what is said of it comes before its place
};

struct RtfColumn {
  int32_t width = 0, space = 0;
};

// Rows and cells are defined before their texts, behind them, or both.
struct RtfRow {
  RtfRowFormat format;
  // From left to right: PlaceCells gives the first definition to the first cell, and so on. Cells
  // beyond the last definition get a usual width.
  std::vector<RtfCellFormat> cells;
  RtfCellFormat next_cell;
};

// A format that many share until one of them changes it.
template <class Format>
class RtfShared {
public:
  const Format& operator*() const noexcept { return *m_format; }
  const Format* operator->() const noexcept { return m_format.get(); }
  // With more than one owner, this one gets a copy first and the others keep the old values. Don't
  // keep the reference across a copy of this object: a change through it would then reach both.
  Format& Edit() {
    if (m_format.use_count() > 1) m_format = std::make_shared<Format>(*m_format);
    return *m_format;
  }
  // Two that share one format are equal without a look at the fields; otherwise the values decide.
  friend bool operator==(const RtfShared& a, const RtfShared& b) {
    return a.m_format == b.m_format || *a.m_format == *b.m_format;
  }

private:
  // A new object has a format at once, so it can be read without a check. One that was moved from
  // has none.
  std::shared_ptr<Format> m_format = std::make_shared<Format>();
};

}  // namespace qox::Legacy
