// The file: a directory, which lists the tables by their tags, and the tables, each on a multiple of four bytes.
// Numbers are written with the most significant byte first.
#include "graphics/font/OpenTypeFontBuilder.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <limits>
#include <utility>

#include "base/core/Exception.h"
#include "graphics/font/CFFNumbers.h"
#include "graphics/font/LigatureTable.h"

namespace qox::PDF::Fnt {
namespace {

using CharacterMap = std::map<uint32_t, uint16_t>;

// Negative values become two's complement: -200 is written as 0xFF38.
std::string Numbers16(std::initializer_list<int64_t> values) {
  std::string bytes;
  for (int64_t value : values) PutBigEndian(bytes, static_cast<uint32_t>(value), 2);
  return bytes;
}

std::string Numbers32(std::initializer_list<uint32_t> values) {
  std::string bytes;
  for (uint32_t value : values) PutBigEndian(bytes, value, 4);
  return bytes;
}

// Runs of codes that follow each other, as far as they have 16 bits. The list ends with a run of 0xFFFF alone, which
// has no glyph.
std::string MakeSegments(const CharacterMap& glyphs) {
  struct Segment {
    // The last number counts the entries of `glyph_ids` before this run, from which its offset is
    // worked out.
    int64_t first, last, num_glyphs_before;
  };
  std::vector<Segment> segments;
  std::string glyph_ids;
  for (const auto& [code, glyph] : glyphs) {
    // The map is sorted, so nothing that fits comes later. 0xFFFF itself is kept for the closing
    // run.
    if (code >= 0xFFFF) break;
    if (segments.empty() || segments.back().last + 1 != code)
      segments.push_back({code, code, static_cast<int64_t>(glyph_ids.size() / 2)});
    segments.back().last = code;
    PutBigEndian(glyph_ids, glyph, 2);
  }
  segments.push_back({0xFFFF, 0xFFFF, static_cast<int64_t>(glyph_ids.size() / 2)});
  PutBigEndian(glyph_ids, 0, 2);

  const auto count = static_cast<int64_t>(segments.size());
  std::string ends, starts, deltas, offsets;
  for (int64_t i = 0; i < count; ++i) {
    const Segment& segment = segments[i];
    ends += Numbers16({segment.last});
    starts += Numbers16({segment.first});
    // With a delta of 0, the glyph numbers count just as they are in the list.
    deltas += Numbers16({0});
    // An offset counts from its own place, over the remaining offsets and the glyphs of earlier
    // runs. The codes 65, 66 and 97 make three runs with the closing one, and offsets of 6, 8 and
    // 8.
    offsets += Numbers16({2 * (count - i + segment.num_glyphs_before)});  // from here to its glyphs
  }
  // Numbers for a binary search, from the greatest power of two within the count: 3 runs give 6,
  // 4, 1 and 2.
  const int64_t search_range = 2 * std::bit_floor(static_cast<uint32_t>(count));
  const std::string body =
      Numbers16({2 * count, search_range, std::bit_width(static_cast<uint32_t>(count)) - 1, 2 * count - search_range}) +
      ends + Numbers16({0}) + starts + deltas + offsets + glyph_ids;
  // The length includes the three numbers written here, hence the 6.
  return Numbers16({4, static_cast<int64_t>(body.size()) + 6, 0}) + body;
}

// Each code is a group of its own, 12 bytes behind a head of 16. Two codes make 40 bytes.
std::string MakeGroups(const CharacterMap& glyphs) {
  const auto count = static_cast<uint32_t>(glyphs.size());
  std::string table = Numbers16({12, 0}) + Numbers32({16 + 12 * count, 0, count});
  for (const auto& [code, glyph] : glyphs) table += Numbers32({code, code, glyph});
  return table;
}

// Old programs read the segments, others prefer the groups, which hold all codes.
std::string MakeCharacterMap(const CharacterMap& glyphs) {
  constexpr uint32_t kHeader = 4, kRecord = 8;
  const std::string segments = MakeSegments(glyphs);
  // Their lengths and offsets have 16 bits. The sum counts the head and two records as well.
  const bool has_segments =
      kHeader + 2 * kRecord + segments.size() <= 0x10000;  // or else the lengths in them are wrong
  const bool has_groups = !has_segments || (!glyphs.empty() && glyphs.rbegin()->first > 0xFFFF);
  const int count = has_segments + has_groups;
  // Offsets count from the begin of the whole table, so the number of records must be known first:
  // with two, the first map is at 20.
  uint32_t offset = kHeader + kRecord * static_cast<uint32_t>(count);
  std::string table = Numbers16({0, count}), maps;
  const auto add = [&](int encoding, const std::string& map) {
    table += Numbers16({3, encoding}) + Numbers32({offset});
    offset += static_cast<uint32_t>(map.size());
    maps += map;
  };
  // Records must ascend by encoding, so 1 goes before 10.
  if (has_segments) add(1, segments);
  if (has_groups) add(10, MakeGroups(glyphs));
  return table + maps;
}

// Every name twice: as Macintosh and as Windows have them.
std::string MakeNames(StringRef full_name, StringRef family) {
  const std::pair<int, StringRef> names[] = {
      {0, "Copyright - Unknown"}, {1, family}, {2, "Regular"}, {3, full_name}, {4, full_name}, {6, full_name}};
  std::string records, texts;
  // Records must be sorted by platform and then by name number: Macintosh (1) goes before Windows
  // (3), and `names` is in ascending order.
  for (const bool is_wide : {false, true}) {
    for (const auto& [id, name] : names) {
      const auto start = static_cast<int64_t>(texts.size());
      for (char c : name) {
        // A zero before each character makes UTF-16 of ASCII text.
        if (is_wide) texts += '\0';
        texts += c;
      }
      const int64_t length = static_cast<int64_t>(texts.size()) - start;
      records += is_wide ? Numbers16({3, 1, 0x409, id, length, start}) : Numbers16({1, 0, 0, id, length, start});
    }
  }
  // The 12 records have 12 bytes each, and with the 6 bytes of this head the texts begin at 150.
  // Both numbers change with the count of names.
  return Numbers16({0, 12, 150}) + records + texts;
}

// Adds up big-endian words of 32 bits and lets the sum wrap. Missing bytes at the end count as
// zeros, so a table has the same sum with or without its padding: 1, 2, 3, 4, 5 give 0x06020304.
uint32_t Checksum(std::string_view bytes) {
  uint32_t sum = 0;
  for (size_t i = 0; i < bytes.size(); ++i) sum += uint32_t{static_cast<unsigned char>(bytes[i])} << (24 - 8 * (i % 4));
  return sum;
}

struct Table {
  // Exactly four characters, padded with spaces as in "CFF ", or the directory would shift.
  const char* tag;
  std::string bytes;
};

std::string Assemble(std::vector<Table> tables) {
  constexpr uint32_t kRecord = 16;
  const auto count = static_cast<uint32_t>(tables.size());
  // For 9 tables, this and the numbers below are 128, 3 and 16.
  const int64_t search_range = kRecord * std::bit_floor(count);
  std::string file =
      "OTTO" + Numbers16({count, search_range, std::bit_width(count) - 1, kRecord * count - search_range});
  std::vector<std::pair<std::string, std::string>> records;  // by tag
  std::string data;
  size_t head = 0;
  for (Table& table : tables) {
    // `file` holds just the 12 bytes of its head here; the directory is added after the loop. With
    // 9 tables, the first one is at 156.
    const size_t offset = file.size() + kRecord * count + data.size();
    if (table.tag == std::string_view("head")) head = offset;
    records.emplace_back(table.tag, Numbers32({Checksum(table.bytes), static_cast<uint32_t>(offset),
                                               static_cast<uint32_t>(table.bytes.size())}));
    data += table.bytes;
    // Rounds up to a multiple of four, 5 to 8 for instance. The length in the directory was taken
    // before and leaves out the padding.
    data.resize((data.size() + 3) & ~size_t{3});
  }
  // Readers search the directory by tag. The data keeps the order in which the tables were given,
  // as offsets are fixed by now.
  std::ranges::sort(records);
  for (const auto& [tag, record] : records) file += tag + record;
  file += data;
  constexpr uint32_t kWholeFile = 0xB1B0AFBA;  // what all of it adds up to
  // The field 8 bytes into "head" must still be zero while the sums are taken. Filling in the
  // difference then brings the whole file to the constant.
  file.replace(head + 8, 4, Numbers32({kWholeFile - Checksum(file)}));
  return file;
}

// Clamps before the conversion, which is undefined for a double that doesn't fit.
int64_t Clamp16(double value) { return static_cast<int64_t>(std::clamp(std::trunc(value), -32768.0, 32767.0)); }

}  // namespace

struct OpenTypeFontBuilder::Metrics {
  int64_t ascent, descent, average, widest, first_code, last_code;
  bool is_monospaced;

  std::string MakeHorizontalHeader(int64_t num_glyphs) const {
    return Numbers32({0x10000}) + Numbers16({ascent, descent, 0, widest, 0, 0, 0, 1, 0, 0, 0, 0, 0, 0, 0, num_glyphs});
  }
  std::string MakeOS2() const {
    // The last descent is negated: it is a distance below the baseline, while the other is a
    // coordinate and negative there.
    return Numbers16({2, average, 400, 5, 0, 650, 600, 0, 75, 650, 600, 0, 350, 50, 249, 0}) +
           std::string{2, 0, 5, static_cast<char>(is_monospaced ? 9 : 0), 8, 0, 0, 9, 0, 3} + Numbers32({3, 0, 0, 0}) +
           "3579" + Numbers16({0, first_code, last_code, ascent, descent, 200, ascent, -descent}) + Numbers32({1, 0}) +
           Numbers16({416, 676, 0, first_code, 0});
  }
};

void OpenTypeFontBuilder::AddGlyph(uint32_t code, double width, const GlyphOutline& outline) {
  m_program.max_operators = max_operators;
  m_program.scale = 1;  // widths come in the units of the font
  GlyphOutline scaled = outline;
  // From 2048 units to 1000, a coordinate of 1024 becomes 500. Only the outline is scaled; `width`
  // must already be in the font's units.
  if (source_units_per_em != units_per_em)
    for (double& v : scaled.points) v *= double(units_per_em) / source_units_per_em;
  const double advance = std::clamp(std::trunc(std::max(width, min_advance)), -32768.0, 32767.0);
  m_program.AddGlyph(advance, scaled.points, scaled.codes);
  // The first glyph gets no code, as glyph 0 stands for missing characters. When a code comes
  // again, it keeps its first glyph, though the new one is still added.
  if (!m_advances.empty() && code < 0x110000 && code != 0xFFFF && code != kNoCode)
    m_glyphs.try_emplace(code, static_cast<uint16_t>(m_advances.size()));
  m_advances.push_back(static_cast<uint16_t>(static_cast<int16_t>(advance)));
  for (size_t i = 0; i + 1 < scaled.points.size(); i += 2) {
    // The outline's y grows downwards, the font's upwards. Control points count too, so the box
    // may be larger than the shape.
    const double x = scaled.points[i], y = -scaled.points[i + 1];
    m_box = {std::min(m_box.x1, x), std::min(m_box.y1, y), std::max(m_box.x2, x), std::max(m_box.y2, y)};
  }
}

std::string OpenTypeFontBuilder::Create(StringRef full_name, StringRef family) {
  // A browser takes text from other fonts whose codes this one lacks, and sees no ligature then.
  for (const auto& [codes, glyph] : m_ligatures)
    for (const char32_t code : codes)
      if (!m_glyphs.contains(code)) AddGlyph(code, 0, {});
  // Every code of a ligature needs a glyph by now, as MakeLigatureTable looks them up with at().
  // The exchanges here and below also empty these members for the next font.
  const std::string ligatures = MakeLigatureTable(std::exchange(m_ligatures, {}), m_glyphs);
  const CharacterMap glyphs = std::exchange(m_glyphs, {});
  const std::vector<uint16_t> advances = std::exchange(m_advances, {});
  Rect box = std::exchange(m_box, Rect{0, 0, 0, 0});
  box.y2 = std::max(box.y2, box.y1 + units_per_em);  // lines are at least an em high
  const std::string program = m_program.FinishPlain(full_name, units_per_em, box);
  // A code is only given once there is a glyph before it, so from here on there are at least two
  // advances and advances[1] exists.
  if (glyphs.empty()) return {};

  // A positive ascent means that both heights were set; otherwise both come from the box. Codes
  // above 0xFFFF are given as 0xFFFF, since these fields have 16 bits. Glyph 0 doesn't count for
  // equal widths.
  const Metrics metrics = {
      .ascent = ascent > 0 ? Clamp16(ascent) : std::max<int64_t>(1, Clamp16(box.y2)),
      .descent = ascent > 0 ? Clamp16(descent) : Clamp16(box.y1),
      .average = advances[1],
      .widest = *std::ranges::max_element(advances),
      .first_code = std::min<int64_t>(glyphs.begin()->first, 0xFFFF),
      .last_code = std::min<int64_t>(glyphs.rbegin()->first, 0xFFFF),
      .is_monospaced = std::all_of(advances.begin() + 1, advances.end(), [&](uint16_t a) { return a == advances[1]; }),
  };
  const auto num_glyphs = static_cast<int64_t>(advances.size());
  std::string widths;
  // The second number, the left side bearing, is 0 for each glyph.
  for (uint16_t advance : advances) widths += Numbers16({advance, 0});
  // The third number of "head" is the zero that Assemble replaces. The order here is free, as
  // Assemble sorts the directory.
  std::vector<Table> tables = {
      {"head", Numbers32({0x10000, 0x10000, 0, 0x5F0F3CF5}) + Numbers16({3, units_per_em}) + Numbers32({0, 0, 0, 0}) +
                   Numbers16({Clamp16(box.x1), Clamp16(box.y1), Clamp16(box.x2), Clamp16(box.y2), 0, 3, 2, 0, 0})},
      {"hhea", metrics.MakeHorizontalHeader(num_glyphs)},
      {"maxp", Numbers32({0x5000}) + Numbers16({num_glyphs})},
      {"OS/2", metrics.MakeOS2()},
      {"name", MakeNames(full_name, family)},
      {"cmap", MakeCharacterMap(glyphs)},
      {"post", Numbers32({0x30000, 0, 0, metrics.is_monospaced, 0, 0, 0, 0})},
      {"CFF ", program},
      {"hmtx", widths},
  };
  if (!ligatures.empty()) tables.push_back({"GSUB", ligatures});
  return Assemble(std::move(tables));
}

}  // namespace qox::PDF::Fnt
