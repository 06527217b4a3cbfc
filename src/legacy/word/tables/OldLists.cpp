/*
 * Reads the list definitions of an old Word file and the overrides through which paragraphs use
 * them. Both tables are laid out alike: a count, then all records of fixed size, then the levels
 * of all of them in the same order. Hence both readers go through their records twice, with one
 * reader that must consume exactly the bytes of each level, damaged or not.
 */
#include "legacy/word/tables/OldLists.h"

#include "legacy/cfb/TextDecode.h"

namespace qox::Legacy {

namespace {

// Units 0 to 8 stand for level numbers and become "%1" to "%9"; others stay. The units 0, '.', 1
// give "%1.%2".
std::string ReadNumberText(Bytes units) {
  std::u16string text;
  for (ByteReader reader(units); !reader.AtEnd();) {
    const auto unit = reader.Read<char16_t>();
    if (unit < 9)
      text += {u'%', static_cast<char16_t>(u'1' + unit)};
    else
      text += unit;
  }
  const Bytes bytes(reinterpret_cast<const unsigned char*>(text.data()), text.size() * 2);
  return CleanText(DecodeText(bytes, e_page_utf16));
}

// None when it is damaged; what follows can be read all the same.
std::optional<OldLevel> ReadLevel(ByteReader& reader) {
  const ByteFields fields(reader.ReadBytes(28));
  const auto flags = fields.Get<uint8_t>(5);
  OldLevel level;
  level.first = fields.Get<int32_t>(0);
  level.format = fields.Get<uint8_t>(4);
  level.alignment = flags & 3;
  level.is_legal = flags >> 2 & 1;
  level.never_restarts = flags >> 3 & 1;
  level.is_of_word_6 = flags >> 6 & 1;
  level.follows = fields.Get<uint8_t>(15);
  level.space = fields.Get<int32_t>(16);
  level.indent = fields.Get<int32_t>(20);
  level.restarts_behind = fields.Get<uint8_t>(26);
  // The paragraph's format comes first, although its size stands behind that of the text's.
  level.paragraph_format = reader.ReadBytes(fields.Get<uint8_t>(25));
  level.text_format = reader.ReadBytes(fields.Get<uint8_t>(24));
  level.text = ReadNumberText(reader.ReadBytes(size_t{reader.Read<uint16_t>()} * 2));
  // Tested after all parts are read, so that the reader already stands at the next level. The
  // limit on follows protects the table lookup in AddLevel.
  const bool is_sound = fields.GetSize() == 28 && level.first >= 0 && level.first <= INT16_MAX && level.follows <= 2;
  return is_sound ? std::optional(std::move(level)) : std::nullopt;
}

}  // namespace

std::vector<OldList> ReadLists(const OldWordFile& file) {
  const Bytes table = file.GetTable(OldWordTable::lists);
  if (table.empty()) return {};
  // The levels stand behind the table, beyond its stated size.
  ByteReader reader(file.GetTableStream().bytes,
                    static_cast<size_t>(table.data() - file.GetTableStream().bytes.data()));
  std::vector<OldList> lists(reader.ReadCount<uint16_t>(28));
  for (OldList& list : lists) {
    const ByteFields fields(reader.ReadBytes(28));
    list.id = fields.Get<int32_t>(0);
    for (size_t i = 0; i < list.styles.size(); ++i) list.styles[i] = fields.Get<uint16_t>(8 + 2 * i);
    // The size set here tells the second loop how many levels to read.
    list.levels.resize(fields.Get<uint8_t>(26) & 1 ? 1 : 9);
  }
  for (OldList& list : lists)
    for (std::optional<OldLevel>& level : list.levels) level = ReadLevel(reader);
  return lists;
}

std::vector<OldListOverride> ReadListOverrides(const OldWordFile& file) {
  ByteReader reader(file.GetTable(OldWordTable::list_overrides));
  std::vector<OldListOverride> overrides(reader.ReadCount<uint32_t>(16));
  for (OldListOverride& one : overrides) {
    const ByteFields fields(reader.ReadBytes(16));
    one.list = fields.Get<int32_t>(0);
    one.levels.resize(std::min<size_t>(fields.Get<uint8_t>(12), 9));
  }
  for (OldListOverride& one : overrides) {
    // Skipped even for an override without levels.
    reader.Skip(4);
    for (OldListOverride::Level& level : one.levels) {
      const ByteFields fields(reader.ReadBytes(8));
      const auto flags = fields.Get<uint8_t>(4);
      // Flags of 0x12 mean level 2 with a first number and no level data behind it.
      level.number = flags & 15;
      if (flags >> 4 & 1) level.first = fields.Get<int32_t>(0);
      if (flags >> 5 & 1) level.level = ReadLevel(reader);
    }
  }
  return overrides;
}

}  // namespace qox::Legacy
