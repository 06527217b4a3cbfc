/*
 * Turns the information block into plain numbers and a list of places of tables. The constructor
 * settles the form first, because the offsets of the tables and story lengths depend on it.
 * `FindTable` then uses a table's number as index into that list and cuts its bytes out of the
 * stream it is given.
 */
#include "legacy/word/file/OldWordInfo.h"

#include <algorithm>

namespace qox::Legacy {

namespace {

constexpr uint16_t kLastOlderVersion = 192;
constexpr size_t kTablesInFirstRow = 38;  // before Word 97, the places of the pages of formats stand behind these

bool IsWord97Version(uint16_t version) { return version == 0 || version > kLastOlderVersion; }

ModifierForm FindForm(const ByteFields& block) {
  const auto identifier = block.Get<uint16_t>(0);
  if (IsWord97Version(block.Get<uint16_t>(2))) return ModifierForm::word_97;
  return identifier >= 0xA697 && identifier <= 0xA699 ? ModifierForm::older_far_east : ModifierForm::older;
}

}  // namespace

OldWordInfo::OldWordInfo(Bytes stream) {
  const ByteFields block(stream);
  form = FindForm(block);
  version = block.Get<uint16_t>(2);
  language = block.Get<uint16_t>(6);
  auto_text = static_cast<uint32_t>(std::max<int16_t>(block.Get<int16_t>(8), 0)) * 512;
  const auto flags = block.Get<uint16_t>(10);
  is_encrypted = flags >> 8 & 1;
  has_second_table = flags >> 9 & 1;
  is_obfuscated = flags >> 15;
  text_begin = block.Get<uint32_t>(24);
  text_end = block.Get<uint32_t>(28);

  const auto read_tables = [&](size_t begin, size_t count) {
    // Braces evaluate from left to right, so the place is read before the size. A short stream
    // ends the list early, hence the check in `FindTable`.
    for (ByteReader reader(stream, begin); count > 0 && !reader.AtEnd(); --count)
      m_tables.push_back({reader.Read<uint32_t>(), reader.Read<uint32_t>()});
  };
  size_t lengths = 76;
  if (IsWord97()) {
    const size_t count = block.Get<uint16_t>(152), newer = 154 + 8 * count;
    read_tables(154, count);
    if (block.Get<uint16_t>(newer) != 0) version = block.Get<uint16_t>(newer + 2);
  } else {
    lengths = 52;
    // 38 tables of 8 bytes fill 88 to 391. Those behind the page numbers go on as number 38, so
    // that one index serves for both rows.
    read_tables(88, kTablesInFirstRow);
    text_pages = {block.Get<uint16_t>(394), block.Get<uint16_t>(398)};
    paragraph_pages = {block.Get<uint16_t>(396), block.Get<uint16_t>(400)};
    read_tables(402, 29);
  }
  size_t field = 0;
  // Story 3, the comments, thus reads field 4: from Word 97 at 76 + 16 = 92.
  for (size_t i = 0; i < story_lengths.size(); ++i, ++field) {
    if (field == 3) ++field;  // that of macros, which isn't part of the text
    story_lengths[i] = block.Get<uint32_t>(lengths + 4 * field);
  }
}

Bytes OldWordInfo::FindTable(Bytes tables, OldWordTable table) const noexcept {
  const auto number = static_cast<size_t>(table);
  if (number >= m_tables.size()) return {};
  return ByteFields(tables).GetPart(m_tables[number].begin, m_tables[number].size);
}

}  // namespace qox::Legacy
