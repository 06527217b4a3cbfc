/*
 * Reads TrueType collections and picks character maps. A collection is checked by its header, then
 * its fonts are walked in order and matched by index, by name or by the language of their names.
 * The chosen font is rebuilt as a file of its own: its directory is copied, its tables are
 * appended, and each table record gets a new offset and checksum. All reads go through a
 * bounds-checked reader, so damaged offsets give zeros or an error. The choice of a character map
 * is separate and works on a face that FreeType has opened.
 */
#include "graphics/font/TrueTypeCollection.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include <algorithm>
#include <array>
#include <optional>
#include <string>

#include "base/core/Exception.h"

namespace qox::FontSupport {
namespace {

// Puts the first letter into the highest byte, as Reader::U32 does with file bytes: "ttcf" is
// 0x74746366.
constexpr uint32_t Tag(const char (&tag)[5]) {
  return uint32_t(tag[0]) << 24 | uint32_t(tag[1]) << 16 | uint32_t(tag[2]) << 8 | uint32_t(tag[3]);
}

// Big-endian numbers of a file, whose offsets may lead anywhere: what lies outside reads as 0.
class Reader {
public:
  explicit Reader(std::span<const unsigned char> bytes) : m_bytes(bytes) {}

  uint32_t U16(uint64_t at) const { return at + 2 <= m_bytes.size() ? m_bytes[at] << 8 | m_bytes[at + 1] : 0; }
  uint32_t U32(uint64_t at) const { return U16(at) << 16 | U16(at + 2); }
  std::optional<std::span<const unsigned char>> Part(uint64_t at, uint64_t length) const {
    // The subtraction comes after the check of the start, so a huge length cannot wrap around. An
    // empty part at the very end is still a part.
    if (at > m_bytes.size() || length > m_bytes.size() - at) return {};
    return m_bytes.subspan(at, length);
  }

private:
  std::span<const unsigned char> m_bytes;
};

// The 12 bytes of kHeader precede both the font offsets of the collection and the table records of
// a font.
constexpr uint32_t kHeader = 12, kTableRecord = 16, kNameRecord = 12;
constexpr uint32_t kMaxFonts = 1000;  // real collections have some ten

class Collection {
public:
  explicit Collection(std::span<const unsigned char> bytes) : m_file(bytes) {
    QOX_REQUIRE_AS("tag == 'ttcf'", m_file.U32(0) == Tag("ttcf"), "Font data does not have the TTCF tag.");
    const uint32_t major = m_file.U16(4);
    QOX_REQUIRE_AS("(majorVersion == 1 || majorVersion == 2) && minorVersion == 0",
                   (major == 1 || major == 2) && m_file.U16(6) == 0, "TTC font data is in an unsupported version.");
    m_num_fonts = std::min(m_file.U32(8), kMaxFonts);
  }

  uint32_t Size() const { return m_num_fonts; }
  uint64_t Directory(uint32_t font) const { return m_file.U32(kHeader + 4 * font); }
  // An offset outside the file reads as 0, where the collection's own tag stands, so such an entry
  // does not count as a font.
  bool IsFont(uint32_t font) const {
    const uint32_t version = m_file.U32(Directory(font));
    return version == 0x00010000 || version == Tag("OTTO");
  }

  // Calls use(language, text) with each name for which a font is known, until it answers true.
  template <class Use>
  bool AnyName(uint32_t font, Use use) const {
    const uint64_t table = FindTable(font, Tag("name"));
    if (table == 0) return false;
    const uint32_t count = m_file.U16(table + 2);
    for (uint32_t i = 0; i < count; ++i) {
      const uint64_t record = table + 6 + kNameRecord * i;
      const uint32_t encoding = m_file.U16(record + 2), id = m_file.U16(record + 6),
                     length = m_file.U16(record + 8) / 2;
      // Accepts names of the Windows platform in UTF-16 that are a unique, full or PostScript name
      // of at most 64 units. A family name, which has the id 1, is passed over.
      if (m_file.U16(record) != 3 || (encoding != 1 && encoding != 10) || (id != 3 && id != 4 && id != 6) ||
          length > 64)
        continue;
      const uint64_t at = table + m_file.U16(table + 4) + m_file.U16(record + 10);
      std::u16string text(length, u'\0');
      for (uint32_t c = 0; c < length; ++c) text[c] = static_cast<char16_t>(m_file.U16(at + 2 * c));
      if (use(m_file.U16(record + 4), text)) return true;
    }
    return false;
  }

  std::vector<unsigned char> Extract(uint32_t font) const;

private:
  // Table offsets count from the start of the collection, not from the directory of the font. 0
  // can stand for "not found" because the collection's tag occupies that place.
  uint64_t FindTable(uint32_t font, uint32_t tag) const {
    const uint64_t directory = Directory(font);
    const uint32_t count = m_file.U16(directory + 4);
    for (uint32_t i = 0; i < count; ++i)
      if (const uint64_t record = directory + kHeader + kTableRecord * i; m_file.U32(record) == tag)
        return m_file.U32(record + 8);
    return 0;
  }

  Reader m_file;
  uint32_t m_num_fonts;
};

void PutU32(unsigned char* to, uint32_t value) {
  for (int i = 0; i < 4; ++i) to[i] = static_cast<unsigned char>(value >> (24 - 8 * i));
}

// The directory, then its tables one after the other, each on a multiple of four bytes.
std::vector<unsigned char> Collection::Extract(uint32_t font) const {
  const uint64_t directory = Directory(font);
  const uint32_t count = m_file.U16(directory + 4);
  const auto head = m_file.Part(directory, kHeader + kTableRecord * count);
  QOX_REQUIRE(head, "The font collection is damaged");
  uint64_t size = head->size();
  // This sum only sizes the reservation, with up to 3 bytes of padding for each table; the real
  // bounds are checked when a table is copied.
  for (uint32_t i = 0; i < count; ++i) size += uint64_t{m_file.U32(directory + kHeader + kTableRecord * i + 12)} + 3;
  constexpr uint64_t kMostAtOnce = 64 << 20;  // damaged ones may tell anything
  std::vector<unsigned char> out;
  out.reserve(std::min(size, kMostAtOnce));
  out.assign(head->begin(), head->end());
  for (uint32_t i = 0; i < count; ++i) {
    const uint64_t record = directory + kHeader + kTableRecord * i;
    const auto table = m_file.Part(m_file.U32(record + 8), m_file.U32(record + 12));
    // Tables may share bytes, but never so that the font is larger than its collection many times over.
    QOX_REQUIRE(table && out.size() + table->size() < UINT32_MAX / 2, "The font collection is damaged");
    const size_t start = out.size();
    out.insert(out.end(), table->begin(), table->end());
    // A table of 13 bytes takes 16, filled up with zeros, while its record keeps the length 13.
    // The checksum adds the padded table as big-endian words and wraps at 32 bits. The reader and
    // the pointer into the directory are made after this resize, because growing can move the
    // bytes.
    out.resize((out.size() + 3) & ~size_t{3});
    uint32_t checksum = 0;
    const Reader written(out);
    for (size_t at = start; at < out.size(); at += 4) checksum += written.U32(at);
    unsigned char* copy = out.data() + kHeader + kTableRecord * i;
    PutU32(copy + 4, checksum);
    PutU32(copy + 8, static_cast<uint32_t>(start));
  }
  return out;
}

bool IsFiller(char16_t c) { return c == ' ' || c == '-'; }

// "MS Gothic" is the font "MS-Gothic Regular".
bool IsSameName(std::u16string_view wanted, std::u16string_view name) {
  // The suffix is dropped only when the wanted name does not ask for it, and a name that is
  // nothing but "Regular" stays whole. Upper and lower case must agree.
  constexpr std::u16string_view kRegular = u"Regular";
  if (!wanted.ends_with(kRegular) && name.size() > kRegular.size() && name.ends_with(kRegular))
    name.remove_suffix(kRegular.size());
  std::u16string a(wanted), b(name);
  std::erase_if(a, IsFiller);
  std::erase_if(b, IsFiller);
  return a == b;
}

}  // namespace

std::vector<unsigned char> ExtractTtfFromTtc(std::span<const unsigned char> collection, UStringRef name,
                                             uint32_t index) {
  const Collection fonts(collection);
  std::u16string_view wanted = name.View();
  if (wanted.starts_with(u'@')) wanted.remove_prefix(1);  // a font for vertical text
  // With a name, the index is ignored and the first font that matches wins. Without one, the index
  // counts every entry of the collection, including those that are not fonts.
  const auto is_wanted = [&](uint32_t font) {
    if (!fonts.IsFont(font)) return false;
    if (name.empty()) return font == index;
    return fonts.AnyName(font, [&](uint32_t, const std::u16string& text) { return IsSameName(wanted, text); });
  };
  for (uint32_t font = 0; font < fonts.Size(); ++font)
    if (is_wanted(font)) return fonts.Extract(font);
  // Reached only when no font matched, as a hit returns from the loop.
  QOX_REQUIRE_AS("foundTargetFont", false, "Error: Did not find desired font in TTC data");
}

bool CheckTTCForExtendedUnicode(std::span<const unsigned char> collection) {
  const Collection fonts(collection);
  for (uint32_t font = 0; font < fonts.Size(); ++font) {
    // One name in such a language is enough, whatever its text, but it must be of a kind that
    // AnyName accepts.
    const bool is_chinese = fonts.IsFont(font) && fonts.AnyName(font, [](uint32_t language, const std::u16string&) {
      return language == 0x0404 || language == 0x0804 || language == 0x0C04;  // Taiwan, PRC, Hong Kong
    });
    if (is_chinese) return true;
  }
  return false;
}

CharmapChoice ChooseCharmap(const FT_FaceRec_& face) {
  using enum CharmapKind;
  struct Candidate {
    int platform, encoding;  // -1: any
    CharmapKind kind;
  };
  constexpr Candidate kByPreference[] = {{3, 10, kUnicodeFull}, {3, 1, kUnicode},    {3, 5, kWansung},
                                         {3, 4, kBig5},         {3, 3, kPRC},        {3, 2, kShiftJIS},
                                         {3, 0, kSymbol},       {0, -1, kPlatform0}, {1, 0, kMacRoman}};
  // The order of this list decides, not the order of the maps in the font or of the enum.
  for (const Candidate& candidate : kByPreference) {
    std::optional<int32_t> found;
    for (int32_t i = 0; i < face.num_charmaps; ++i) {
      const FT_CharMap map = face.charmaps[i];
      if (map->platform_id != candidate.platform || (candidate.encoding >= 0 && map->encoding_id != candidate.encoding))
        continue;
      // For kUnicodeFull the first match stays; for the other kinds the last one wins. With (3, 1)
      // at the indexes 0 and 2 and no (3, 10), the result is index 2.
      if (!found || candidate.kind != kUnicodeFull) found = i;
    }
    if (found) return {*found, candidate.kind};
  }
  // The index is 0 here as well, so callers must look at kNone to see that nothing matched.
  return {};
}

}  // namespace qox::FontSupport
