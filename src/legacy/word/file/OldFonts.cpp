/*
 * Reads the font table, and finds the code page of text before Word 97 from the same table.
 * ReadFonts turns the entries into names and properties in their order, since formats refer to
 * fonts by number. FindCodePage looks at the character sets of the raw entries, then at the
 * document's language, and settles for Western.
 */
#include "legacy/word/file/OldFonts.h"

#include <algorithm>

#include "legacy/cfb/TextDecode.h"
#include "legacy/word/file/StringTable.h"

namespace qox::Legacy {

namespace {

constexpr std::pair<uint8_t, uint32_t> kCharsets[] = {
    {77, 10000}, {128, 932},  {129, 949},  {130, 1361}, {134, 936},  {136, 950}, {161, 1253}, {162, 1254},
    {163, 1258}, {177, 1255}, {178, 1256}, {186, 1257}, {204, 1251}, {222, 874}, {238, 1250}, {255, 850},
};

// By the lower ten bits of the language's number
constexpr std::pair<uint16_t, uint32_t> kLanguages[] = {
    {0x01, 1256}, {0x04, 950},  {0x05, 1250}, {0x08, 1253}, {0x0D, 1255}, {0x0E, 1250}, {0x11, 932},
    {0x12, 949},  {0x15, 1250}, {0x19, 1251}, {0x1E, 874},  {0x1F, 1254}, {0x22, 1251}, {0x23, 1251},
    {0x25, 1257}, {0x26, 1257}, {0x27, 1257}, {0x29, 1256}, {0x2A, 1258}, {0x3D, 1255},
};

template <class Key>
uint32_t Map(std::span<const std::pair<Key, uint32_t>> rows, Key key) {
  // 0 means that there is no row, and fits in FindCodePage refuses it.
  const auto row = std::ranges::find(rows, key, &std::pair<Key, uint32_t>::first);
  return row == rows.end() ? 0 : row->second;
}

StringTable ReadTable(const OldWordFile& file) {
  using Kind = StringTable::Kind;
  return StringTable(file.GetTable(OldWordTable::fonts),
                     file.GetInfo().IsWord97() ? Kind::word_97 : Kind::older_without_rest);
}

// Reads up to the zero and leaves the reader behind it, where the second name begins. In wide
// names both bytes of a unit must be zero, as the upper byte of a Latin letter is zero anyway.
// Code page 28591 is ISO 8859-1.
std::string ReadName(ByteReader& reader, bool is_wide) {
  Bytes name = reader.ReadRest();
  const size_t width = is_wide ? 2 : 1;
  size_t end = 0;
  while (end + width <= name.size() && (name[end] != 0 || (is_wide && name[end + 1] != 0))) end += width;
  reader.Seek(reader.GetSize() - name.size() + end + width);
  return CleanText(DecodeText(name.first(end), is_wide ? uint32_t{e_page_utf16} : 28591));
}

OldWordFont ReadFont(Bytes entry, bool is_word_97) {
  ByteReader reader(entry);
  OldWordFont font;
  const auto kind = reader.Read<uint8_t>();
  // A kind of 0x12 gives pitch 2 and family 1.
  font.pitch = kind & 3;
  font.family = kind >> 4 & 7;
  reader.Skip(2);
  font.charset = reader.Read<uint8_t>();
  reader.Skip(1);
  if (is_word_97) {
    std::ranges::copy(reader.ReadBytes(font.panose.size()), font.panose.begin());
    for (uint32_t& set : font.signature) set = reader.Read<uint32_t>();
  }
  font.name = ReadName(reader, is_word_97);
  font.other_name = ReadName(reader, is_word_97);
  // An entry whose first name is empty goes by its second.
  if (font.name.empty()) std::swap(font.name, font.other_name);
  return font;
}

}  // namespace

std::vector<OldWordFont> ReadFonts(const OldWordFile& file) {
  std::vector<OldWordFont> fonts;
  for (const Bytes entry : ReadTable(file).entries) fonts.push_back(ReadFont(entry, file.GetInfo().IsWord97()));
  return fonts;
}

bool IsDoubleByte(uint32_t code_page) noexcept {
  return code_page == 932 || code_page == 936 || code_page == 949 || code_page == 950 || code_page == e_page_johab;
}

uint32_t FindCodePage(const OldWordFile& file) {
  const OldWordInfo& info = file.GetInfo();
  // Double-byte pages need at least two bytes for each character of the main story. With 1000
  // characters in 1000 bytes, 932 is refused and the search goes on.
  const bool has_pairs = info.text_end - info.text_begin >= 2 * uint64_t{info.story_lengths[0]};
  const auto fits = [has_pairs](uint32_t page) { return page != 0 && (!IsDoubleByte(page) || has_pairs); };
  for (const Bytes entry : ReadTable(file).entries)
    if (const uint32_t page = Map<uint8_t>(kCharsets, ByteFields(entry).Get<uint8_t>(3)); fits(page)) return page;
  // The upper bits tell the region: 0x0411 becomes 0x11, which gives 932.
  const uint32_t page = Map<uint16_t>(kLanguages, info.language & 0x3FF);
  return fits(page) ? page : uint32_t{e_page_western};
}

}  // namespace qox::Legacy
