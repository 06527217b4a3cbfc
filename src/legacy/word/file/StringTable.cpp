/*
 * Cuts a table into raw entries in one pass and decodes one only when `GetText` asks for it, so
 * records that aren't text stay as they are.
 */
#include "legacy/word/file/StringTable.h"

#include "legacy/cfb/TextDecode.h"

namespace qox::Legacy {

StringTable::StringTable(Bytes table, Kind kind) {
  constexpr uint16_t kIsWide = 0xFFFF;
  ByteReader reader(table);
  is_wide = reader.Peek<uint16_t>() == kIsWide;
  if (is_wide) reader.Skip(2);
  const bool is_old = kind != Kind::word_97;
  // The older kinds store no number of entries, so the loop runs until the bytes end.
  size_t count = SIZE_MAX, rest = kind == Kind::older ? 2 : 0;
  if (is_old) {
    reader.Skip(2);
  } else {
    count = reader.Peek<uint16_t>() == kIsWide ? reader.Read<uint32_t>() : reader.Read<uint16_t>();
    rest = reader.Read<uint16_t>();
  }
  for (; count > 0 && !reader.AtEnd(); --count) {
    // Lengths count characters: 5 means 10 bytes when wide.
    const size_t length = is_wide ? size_t{reader.Read<uint16_t>()} * 2 : reader.Read<uint8_t>();
    entries.push_back(reader.ReadBytes(length));
    reader.Skip(rest);
  }
  size = reader.Tell();
}

std::string StringTable::GetText(size_t index) const {
  if (index >= entries.size()) return {};
  return CleanText(DecodeText(entries[index], is_wide ? uint32_t{e_page_utf16} : 28591));
}

}  // namespace qox::Legacy
