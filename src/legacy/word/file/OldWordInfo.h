// The information block at the beginning of old Word files.
//
//   0   16 bits identifier, 2 version, 6 language, 8 where the next block lies, in 512 bytes, 10 flags (8 encrypted, 9
//       the tables lie in "1Table", 15 encrypted in the weakest way), 24 where
//       the text begins in files without a table of pieces, 28 where it ends
//   76  from Word 97: lengths of the stories, in characters; 152 number of tables, 154 for each place and size, behind
//       them the number of newer words and the true version
//   52  before: lengths of the stories, 88 the tables; 394 pages of formats
#pragma once

#include <array>

#include "legacy/word/file/Modifiers.h"

namespace qox::Legacy {

// Numbers of tables that are read, in the order of the block
enum class OldWordTable : uint16_t {
  styles = 1,
  footnote_references = 2,
  footnote_texts = 3,
  comment_references = 4,
  comment_texts = 5,
  sections = 6,
  auto_text_names = 9,
  auto_texts = 10,
  headers = 11,
  text_formats = 12,
  paragraph_formats = 13,
  fonts = 15,
  main_fields = 16,
  header_fields = 17,
  footnote_fields = 18,
  comment_fields = 19,
  bookmark_names = 21,
  bookmark_starts = 22,
  bookmark_ends = 23,
  customizations = 24,
  document_properties = 31,
  pieces = 33,
  comment_authors = 36,
  comment_bookmark_names = 37,
  main_shapes = 40,
  header_shapes = 41,
  comment_starts = 42,
  comment_ends = 43,
  endnote_references = 46,
  endnote_texts = 47,
  endnote_fields = 48,
  drawings = 50,
  revision_authors = 51,
  text_box_texts = 56,
  text_box_fields = 57,
  header_text_box_texts = 58,
  header_text_box_fields = 59,
  embedded_fonts = 61,
  lists = 73,
  list_overrides = 74,
  list_names = 91,
  comment_dates = 112,
};

struct OldWordInfo {
  explicit OldWordInfo(Bytes stream);

  bool IsWord97() const noexcept { return form == ModifierForm::word_97; }
  Bytes FindTable(Bytes tables, OldWordTable table) const noexcept;

  ModifierForm form;
  uint16_t version;  // 193 and later: Word 97, 217: 2000, 257: 2002, 268: 2003
  uint16_t language;
  bool is_encrypted, is_obfuscated, has_second_table;
  uint32_t text_begin, text_end;
  uint32_t auto_text;  // where the block of the document with pieces of text to insert begins; 0: there is none
  std::array<uint32_t, 7> story_lengths{};
  struct {
    uint16_t first, count;
  } text_pages{}, paragraph_pages{};  // before Word 97

private:
  struct Place {
    uint32_t begin, size;
  };
  std::vector<Place> m_tables;
};

}  // namespace qox::Legacy
