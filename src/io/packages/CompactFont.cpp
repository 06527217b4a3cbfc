/*
 * Turns the three unpacked streams of a compact font into a plain font file. Rebuilder checks the
 * directory, rebuilds the outlines, converts or copies the stored tables in directory order and
 * joins them under a new directory. The outlines come first because the glyf, loca and head tables
 * all depend on their size. Damaged data raise, while device widths that do not add up are only
 * left out.
 */
#include "io/packages/CompactFont.h"

#include <algorithm>
#include <bit>
#include <optional>

#include "io/packages/CompactGlyphs.h"

namespace qox::Filters {
namespace {

using Bytes = std::span<const unsigned char>;

// Packs the characters big-endian, as U32 reads them, so "head" is 0x68656164. The array has five
// elements because the closing zero of the literal counts.
constexpr uint32_t Tag(const char (&text)[5]) {
  return uint32_t(text[0]) << 24 | uint32_t(text[1]) << 16 | uint32_t(text[2]) << 8 | uint32_t(text[3]);
}
constexpr uint32_t kTrueType = 0x00010000;
constexpr uint32_t kWholeSum = 0xB1B0AFBA;  // of the words of a font

struct Table {
  uint32_t tag;
  FontBytes data;
};

// Gives 0 beyond the end instead of raising, so callers have to cope with 0 from a short or absent
// table.
uint16_t NumberAt(Bytes data, size_t offset) {
  return offset + 2 <= data.size() ? static_cast<uint16_t>(data[offset] << 8 | data[offset + 1]) : 0;
}

void Store16(unsigned char* to, uint32_t value) {
  to[0] = static_cast<unsigned char>(value >> 8);
  to[1] = static_cast<unsigned char>(value);
}
void Store32(unsigned char* to, uint32_t value) {
  Store16(to, value >> 16);
  Store16(to + 2, value);
}

// Adds up big-endian words modulo 2^32, with missing bytes at the end taken as zero: 1, 2, 3, 4, 5
// give 0x01020304 + 0x05000000 = 0x06020304.
uint32_t Checksum(Bytes data) {
  uint32_t sum = 0;
  for (size_t i = 0; i < data.size(); ++i) sum += uint32_t{data[i]} << (24 - i % 4 * 8);
  return sum;
}

// A count, then the distance of each value from the one before. Distances below 9 * 238 take two bytes at most.
FontBytes RebuildControlValues(Bytes stored) {
  FontReader in(stored);
  FontBytes values;
  uint32_t value = 0;
  for (uint32_t count = in.U16(); count; --count) {
    const uint8_t code = in.U8();
    if (code < 238) {
      value += code;
    } else if (code == 238) {
      // A whole 16-bit distance. Only the low 16 bits of the sum are stored, so 0xFFFF takes one
      // away.
      value += in.U16();
    } else if (code < 248) {
      // Codes 239 to 247 go down: 240 followed by 10 subtracts 238 + 10 = 248.
      value -= (code - 239) * 238 + in.U8();
    } else {
      // Codes 248 to 255 go up: 248 followed by 0 adds 238, the first distance too large for a
      // single byte.
      value += (code - 247) * 238 + in.U8();
    }
    Append16(values, value);
  }
  return values;
}

// How far widths in pixels are from the scaled ones: that many bits 1, a 0 and, unless it is no distance, the sign.
class DeviationReader {
public:
  explicit DeviationReader(FontReader in) : m_in(in) {}
  int Get() {
    // The bits 1101 give -2, 1100 give 2, and a lone 0 gives 0 without a sign bit.
    int size = 0;
    while (Bit()) ++size;
    return size && Bit() ? -size : size;
  }

private:
  // Takes the highest bit of a byte first and fetches the next byte only when a bit of it is
  // needed.
  bool Bit() {
    if (m_num_bits == 0) {
      m_byte = m_in.U8();
      m_num_bits = 8;
    }
    return m_byte >> --m_num_bits & 1;
  }

  FontReader m_in;
  uint8_t m_byte = 0;
  int m_num_bits = 0;
};

class Rebuilder {
public:
  Rebuilder(Bytes font, Bytes pushes, Bytes code) : m_font(font), m_pushes(pushes), m_code(code) {}

  FontBytes Run() {
    ReadDirectory();
    RebuildOutlines();
    std::vector<Table> tables;
    for (const auto& [tag, stored] : m_stored) {
      if (std::optional<FontBytes> data = Rebuild(tag, stored)) tables.push_back({tag, std::move(*data)});
    }
    return Join(tables);
  }

private:
  void ReadDirectory() {
    FontReader in(m_font);
    m_version = in.U32();
    QOX_REQUIRE(m_version == kTrueType || m_version == Tag("OTTO"), "This is no font");
    const uint16_t count = in.U16();
    // The search fields are skipped, since Join computes them anew for the tables that remain.
    in.Take(6);
    size_t total = 0;
    for (int i = 0; i < count; ++i) {
      const uint32_t tag = in.U32();
      in.U32();  // the old checksum
      const uint32_t offset = in.U32();
      const uint32_t size = in.U32();
      // Subtracting instead of adding offset and size keeps the check right for values whose sum
      // would overflow.
      QOX_REQUIRE(offset <= m_font.size() && size <= m_font.size() - offset, "A table lies outside the font");
      // Bounds the sum of the sizes, so that entries naming the same bytes cannot make the output
      // many times the input.
      total += size;
      QOX_REQUIRE(total <= m_font.size(), "Tables of the font overlap");
      m_stored.emplace_back(tag, m_font.subspan(offset, size));
    }
    for (const uint32_t tag : {Tag("OS/2"), Tag("cmap"), Tag("hhea"), Tag("name"), Tag("post"), Tag("hmtx"),
                               Tag("maxp"), m_version == kTrueType ? Tag("loca") : Tag("head")})
      QOX_REQUIRE(Has(tag), "The font lacks a table");
    // This also catches a missing head, for which Find gives an empty span.
    QOX_REQUIRE(Find(Tag("head")).size() >= 54, "The font's head is damaged");
  }

  bool Has(uint32_t tag) const {
    return std::any_of(m_stored.begin(), m_stored.end(), [tag](const auto& table) { return table.first == tag; });
  }
  Bytes Find(uint32_t tag) const {
    for (const auto& [stored_tag, data] : m_stored)
      if (stored_tag == tag) return data;
    return {};
  }

  void RebuildOutlines() {
    m_num_glyphs = NumberAt(Find(Tag("maxp")), 4);
    if (const Bytes records = Find(Tag("glyf")); !records.empty()) {
      m_glyphs = RebuildGlyphs(FontReader(records), FontReader(m_pushes), FontReader(m_code), m_num_glyphs);
    } else {
      // Without a glyf table every offset is 0, one for each glyph and one for the end.
      m_glyphs.offsets.resize(m_num_glyphs + 1);
    }
    // The outlines may have grown beyond what the short form can tell.
    m_has_long_offsets = NumberAt(Find(Tag("head")), 50) != 0 || m_glyphs.data.size() > 2 * 0xFFFF;
  }

  // Nothing for a table that the font does without.
  std::optional<FontBytes> Rebuild(uint32_t tag, Bytes stored) {
    switch (tag) {
      case Tag("glyf"):
        // Only the data move out. The offsets stay, so loca can be rebuilt after glyf.
        return std::move(m_glyphs.data);
      case Tag("loca"):
        return Offsets();
      case Tag("head"):
        return Head(stored);
      case Tag("cvt "):
        return RebuildControlValues(stored);
      case Tag("hdmx"):
        return DeviceWidths(stored);
      case Tag("VDMX"):  // line heights in pixels, which can be had from the outlines; no description of its short form
        return std::nullopt;
      default:
        return FontBytes(stored.begin(), stored.end());
    }
  }

  FontBytes Offsets() const {
    FontBytes out;
    for (const uint32_t offset : m_glyphs.offsets) {
      if (m_has_long_offsets) {
        Append32(out, offset);
      } else {
        // The short form stores half the offset, 150 for 300. Nothing is lost because GlyphBuilder
        // pads glyphs to an even size.
        Append16(out, offset / 2);
      }
    }
    return out;
  }

  FontBytes Head(Bytes stored) const {
    FontBytes head(stored.begin(), stored.end());
    Store32(&head[8], 0);  // the checksum of the font, which comes last
    // Has to agree with the form that Offsets writes, or glyphs would be looked up in the wrong
    // places.
    Store16(&head[50], m_has_long_offsets);
    return head;
  }

  // The widths of all glyphs in pixels at some sizes. A size states its largest width: data that do not give it are
  // left out, since the font is complete without them and wrong widths would spoil its text.
  std::optional<FontBytes> DeviceWidths(Bytes stored) const {
    FontReader in(stored);
    FontBytes out;
    Append16(out, in.U16());
    const uint16_t num_sizes = in.U16();
    const uint32_t record_size = in.U32();
    Append16(out, num_sizes);
    Append32(out, record_size);
    // A record holds the size, the largest width and a byte for each glyph, then at most three
    // bytes of padding.
    if (record_size < m_num_glyphs + 2u || record_size > m_num_glyphs + 5u) return std::nullopt;
    // The pairs of size and largest width for all records come first. The deviations follow as one
    // run of bits that does not start on a new byte for each size.
    const Bytes sizes = in.Take(2 * num_sizes);
    DeviationReader deviations(in);
    for (size_t i = 0; i < sizes.size(); i += 2) {
      Append(out, sizes.subspan(i, 2));
      int largest = 0;
      for (uint32_t glyph = 0; glyph < m_num_glyphs; ++glyph) {
        const int width = ScaledWidth(glyph, sizes[i]) + deviations.Get();
        largest = std::max(largest, width);
        out.push_back(static_cast<unsigned char>(width));
      }
      if (largest != sizes[i + 1]) return std::nullopt;
      // Fills the record up with zeros: 9 glyphs in a record of 12 bytes leave one.
      out.resize(out.size() + record_size - m_num_glyphs - 2);
    }
    return out;
  }

  // Rounds twice, first to 1/64 pixel and then to whole pixels. A width of 1229 at 2048 units and
  // 12 pixels gives 461 sixty-fourths, then (461 + 32) / 64 = 7.
  int ScaledWidth(uint32_t glyph, uint32_t pixels) const {
    const uint32_t num_widths = NumberAt(Find(Tag("hhea")), 34);
    // At least 1, as it is a divisor.
    const uint32_t units = std::max<uint32_t>(NumberAt(Find(Tag("head")), 18), 1);
    if (num_widths == 0) return 0;
    // Entries take four bytes, the width first. Glyphs beyond the last entry share its width.
    const uint64_t width = NumberAt(Find(Tag("hmtx")), 4 * std::min(glyph, num_widths - 1));
    return static_cast<int>(((64 * pixels * width + units / 2) / units + 32) / 64);
  }

  FontBytes Join(const std::vector<Table>& tables) const {
    const auto count = static_cast<uint32_t>(tables.size());
    FontBytes font;
    Append32(font, m_version);
    // The fields for a binary search of the directory: 10 tables give a range of 16 * 8 = 128, the
    // exponent 3 and the rest 160 - 128 = 32.
    const uint32_t search_range = 16 * std::bit_floor(count);
    for (const uint32_t number : {count, search_range, uint32_t(std::bit_width(count) - 1), 16 * count - search_range})
      Append16(font, number);
    // Leaves room for the directory, so the first of 10 tables begins at 12 + 160 = 172.
    font.resize(12 + 16 * count);
    size_t head = 0;
    for (size_t i = 0; i < count; ++i) {
      const auto& [tag, data] = tables[i];
      if (tag == Tag("head")) head = font.size();
      // The entry states the size without padding. The checksum of head is taken while its
      // checksum field is still zero.
      const uint32_t entry[] = {tag, Checksum(data), static_cast<uint32_t>(font.size()),
                                static_cast<uint32_t>(data.size())};
      for (size_t j = 0; j < 4; ++j) Store32(&font[12 + 16 * i + 4 * j], entry[j]);
      Append(font, data);
      // Padding to four bytes keeps the words of each table in step with those that Checksum adds
      // up over the whole font.
      font.resize((font.size() + 3) / 4 * 4);
    }
    // The field counts as zero in this sum, so storing the difference brings the words of the font
    // to kWholeSum. ReadDirectory has made sure that there is a head.
    Store32(&font[head + 8], kWholeSum - Checksum(font));
    return font;
  }

  Bytes m_font;
  Bytes m_pushes;
  Bytes m_code;
  uint32_t m_version = 0;
  // In directory order. The spans point into m_font, so the caller's data must outlive the
  // Rebuilder.
  std::vector<std::pair<uint32_t, Bytes>> m_stored;
  uint32_t m_num_glyphs = 0;
  GlyphTable m_glyphs;
  // Set by RebuildOutlines; Offsets and Head both follow it.
  bool m_has_long_offsets = false;
};

}  // namespace

FontBytes RebuildFont(Bytes tables, Bytes pushes, Bytes code) { return Rebuilder(tables, pushes, code).Run(); }

}  // namespace qox::Filters
