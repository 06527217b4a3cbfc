// Records of Excel's old files: 16 bits kind, 16 bits size, the body. What is longer than 8224 bytes goes on in records
// `more`. Parts of the stream stand between `begin` and `end`: what holds for all sheets, each sheet, and charts in it.
//
//   Biff record;
//   for (BiffReader reader(stream); reader.Next(record);)
//     if (record.id == BiffId::begin) reader.SkipPart();
#pragma once

#include "legacy/cfb/ByteReader.h"

namespace qox::Legacy {

namespace BiffId {
enum : uint16_t {
  formula = 0x0006,
  end = 0x000A,
  page_header = 0x0014,
  page_footer = 0x0015,
  other_sheets = 0x0017,  // of references: numbers of files and their sheets
  defined_name = 0x0018,
  column_breaks = 0x001A,
  row_breaks = 0x001B,
  counts_from_1904 = 0x0022,
  other_name = 0x0023,  // in another file
  left_margin = 0x0026,
  right_margin = 0x0027,
  top_margin = 0x0028,
  bottom_margin = 0x0029,
  print_headings = 0x002A,
  print_gridlines = 0x002B,
  password = 0x002F,
  font = 0x0031,
  more = 0x003C,
  default_column = 0x0055,
  other_cells = 0x0059,  // of a sheet in another file
  other_row = 0x005A,
  column = 0x007D,
  sheet_flags = 0x0081,
  centre_across = 0x0083,
  centre_down = 0x0084,
  sheet = 0x0085,
  palette = 0x0092,
  standard_width = 0x0099,
  filter = 0x009E,
  page_setup = 0x00A1,
  rk_numbers = 0x00BD,
  blanks = 0x00BE,
  rich_label = 0x00D6,
  cell_format = 0x00E0,
  merged_cells = 0x00E5,
  drawing_group = 0x00EB,
  drawing = 0x00EC,
  shared_texts = 0x00FC,
  shared_text = 0x00FD,
  view_begin = 0x01AA,  // of a user, with settings of its own
  view_end = 0x01AB,
  other_file = 0x01AE,
  rule_range = 0x01B0,
  rule = 0x01B1,
  text_object = 0x01B6,
  link = 0x01B8,
  code_name = 0x01BA,
  object = 0x005D,
  blank = 0x0201,
  number = 0x0203,
  label = 0x0204,
  flag_or_error = 0x0205,
  formula_text = 0x0207,  // the result of the formula in front of it
  row = 0x0208,
  array_formula = 0x0221,
  default_row = 0x0225,
  data_table = 0x0236,
  window = 0x023E,
  rk_number = 0x027E,
  old_formula = 0x0406,
  number_format = 0x041E,
  shared_formula = 0x04BC,
  begin = 0x0809,
  header_picture = 0x0866,
  table = 0x0872,
  table_more = 0x0877,
  newer_rule_range = 0x0879,
  newer_rule = 0x087A,
  rule_more = 0x087B,
  format_more = 0x087D,
  theme = 0x0896,
  more_headers = 0x089C,
};
}  // namespace BiffId

struct Biff {
  uint16_t id = 0;
  Bytes body;  // what there is of it

  ByteReader Read(size_t place = 0) const noexcept { return ByteReader(body, place); }
};

class BiffReader {
public:
  explicit BiffReader(Bytes stream, size_t position = 0) noexcept : m_reader(stream, position) {}

  bool Next(Biff& record) noexcept {  // false: there is none
    if (m_reader.GetLeft() < 4) return false;
    record.id = m_reader.Read<uint16_t>();
    const size_t size = m_reader.Read<uint16_t>();
    record.body = m_reader.ReadBytes(size);
    return true;
  }
  uint16_t PeekId() const noexcept { return m_reader.Peek<uint16_t>(); }
  size_t Tell() const noexcept { return m_reader.Tell(); }  // where the next one begins

  // Behind a record `begin`: to the record after the end of that part.
  void SkipPart() noexcept {
    Biff record;
    for (size_t depth = 1; depth > 0 && Next(record);) {
      if (record.id == BiffId::begin) ++depth;
      if (record.id == BiffId::end) --depth;
    }
  }

private:
  ByteReader m_reader;
};

}  // namespace qox::Legacy
