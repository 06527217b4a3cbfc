// The words of RTF that mean something here: which field of which format each changes, or what it does.
#pragma once

#include "legacy/rtf/format/RtfFormats.h"
#include "legacy/rtf/read/RtfReader.h"

namespace qox::Legacy {

enum class RtfAction : uint8_t {
  // Groups that hold something else than text
  fonts,
  colours,
  styles,
  lists,
  list_overrides,
  skip,
  label,
  note,
  header,
  picture,
  shape_picture,
  shape,
  field,
  instruction,
  result,
  form_field,
  nested_row_format,
  // What stands in text
  character,
  unicode,
  tab,
  line,
  column,
  page,
  paragraph,
  section,
  cell,
  row,
  nested_cell,
  nested_row,
  note_mark,
  page_number,
  date,
  time,
  section_number,
  positional_tab,
  tab_leader,
  // What changes formats as a whole
  plain,
  new_paragraph,
  new_section,
  new_row,
  new_cell,
  cell_edge,
  tab_place,
  bar_place,
  column_number,
  column_width,
  column_gap,
  replaced,
  deleted,
  low,
  high,
  asian,
  left_to_right,
  right_to_left,
  other_font,
  other_size,
  font,
  default_text,
  default_paragraph,
  code_page,
  default_font
};

enum class RtfTarget : uint8_t { action, text, paragraph, section, document, row, cell, border, tab };

struct RtfWord {
  enum Kind : uint8_t { sets, takes_number, takes_opposite, is_switch, begins_border };

  const char* name;
  RtfTarget target;
  uint8_t field;  // a field of the target, an RtfAction, an RtfBorderPart; of tabs 0 alignment, 1 leader
  Kind kind;
  int32_t value;  // what the word sets; of those with a number, when it is missing

  RtfAction GetAction() const noexcept { return static_cast<RtfAction>(field); }
  int32_t GetValue(const RtfToken& token) const noexcept {
    if (kind == takes_number) return token.GetNumber(value);
    if (kind == takes_opposite) return -token.GetNumber(value);
    return kind == is_switch && token.has_number && token.number == 0 ? 0 : value;
  }
  template <class Field>
  void Apply(RtfFormat<Field>& format, const RtfToken& token) const noexcept {
    if (kind != begins_border) format.Set(static_cast<Field>(field), GetValue(token));
  }
};

const RtfWord* FindRtfWord(StringRef name);  // null: it means nothing

}  // namespace qox::Legacy
