/*
 * Reads numbers that are stored as a prefix code followed by plain bits, the highest bit of each
 * byte first. A table is a list of lines, each with a code length and a range of values; the
 * constructor works out the codes from the lengths alone, so none are stored. Lines come from the
 * data, through ReadLines, or from the list in Standard, and both ways end in the same
 * constructor. Decode takes its bits from a reader that the caller owns, so the position carries
 * on from one number, and one table, to the next.
 */
#include "io/images/jbig2dec/HuffmanTable.h"

#include <algorithm>

#include "base/core/Exception.h"

namespace qox::Filters::JBIG2 {

// The position moves on even behind the end, where zeros come out, so a loop over the data has to
// ask AtEnd. The result holds 32 bits at most; a width of 0 gives 0 and moves nothing.
uint32_t BitReader::Get(int num_bits) noexcept {
  uint32_t value = 0;
  for (; num_bits > 0; --num_bits, ++m_at) {
    const uint64_t byte = m_at / 8;
    value = value << 1 | (byte < m_data.size() ? m_data[byte] >> (7 - m_at % 8) & 1 : 0);
  }
  return value;
}

// What is left of a partly read byte is passed over: at bit 11 the rest begins with byte 2. The
// limit is needed because the position can lie far behind the end.
Bytes BitReader::Rest() const noexcept { return m_data.subspan(std::min<uint64_t>((m_at + 7) / 8, m_data.size())); }

Bytes BitReader::GetBytes(uint64_t count) noexcept {
  const Bytes rest = Rest();
  // A count that is too large gives what is left, and the position moves by the bytes handed out,
  // not by those asked for.
  const Bytes bytes = rest.first(std::min<uint64_t>(count, rest.size()));
  SkipToByte();
  m_at += 8 * bytes.size();
  return bytes;
}

HuffmanTable::HuffmanTable(std::vector<Line> lines) : m_lines(std::move(lines)) {
  // Lines without a code have to go first: counted under length 0, they would shift the codes of
  // the other lengths.
  std::erase_if(m_lines, [](const Line& line) { return line.code_bits == 0; });
  // Among codes of one length, the order of the lines decides which line gets which code, so the
  // sort must be stable.
  std::stable_sort(m_lines.begin(), m_lines.end(),
                   [](const Line& a, const Line& b) { return a.code_bits < b.code_bits; });
  for (const Line& line : m_lines) {
    // The length is an index into m_lengths, which ends at 32, while ReadLines can deliver up to
    // 255.
    QOX_REQUIRE(line.code_bits <= 32, "Bad JBIG2 data");
    ++m_lengths[line.code_bits].count;
  }
  // The first code of a length is the one behind the last shorter code, with a 0 appended. Lengths
  // 1, 2, 3, 3 give 0, then (0 + 1) << 1 = 10 in binary, then (2 + 1) << 1 = 110, and 111 for the
  // second line of length 3.
  for (int bits = 1; bits <= 32; ++bits) {
    const Length& last = m_lengths[bits - 1];
    m_lengths[bits].first_code = (last.first_code + last.count) << 1;
    m_lengths[bits].first_line = last.first_line + last.count;
  }
}

HuffmanTable::HuffmanTable(Bytes segment) : HuffmanTable(ReadLines(segment)) {}

// Flags (8 bits: does it end lists, the widths of the two lengths), the first number and the one behind the last; then
// the lengths of each line, and of the codes for what lies below, above, and for the end of a list.
std::vector<HuffmanTable::Line> HuffmanTable::ReadLines(Bytes segment) {
  BitReader bits(segment);
  const uint32_t flags = bits.Get(8);
  // Flags of 0x42 mean lengths of 2 bits for codes and 5 bits for values, and no code for the end
  // of a list.
  const int code_width = static_cast<int>(flags >> 1 & 7) + 1, value_width = static_cast<int>(flags >> 4 & 7) + 1;
  const auto first = static_cast<int32_t>(bits.Get(32)), end = static_cast<int32_t>(bits.Get(32));
  std::vector<Line> lines;
  // 64 bits, as a line may cover 2^32 values and carry this far beyond the range of int32_t.
  int64_t at = first;
  while (at < end) {
    // Behind the end, each line would be read as zeros and cover one value, which could add
    // billions of lines.
    QOX_REQUIRE(!bits.AtEnd(), "Bad JBIG2 data");
    const auto code_bits = static_cast<uint8_t>(bits.Get(code_width));
    const auto value_bits = static_cast<uint8_t>(bits.Get(value_width));
    // Eight bits can claim a width of 255, too much for the shift below and for Get.
    QOX_REQUIRE(value_bits <= 32, "Bad JBIG2 data");
    lines.push_back({code_bits, value_bits, static_cast<int32_t>(at)});
    at += int64_t{1} << value_bits;
  }
  // The line for what lies below counts downwards from the number before the first; INT32_MIN has
  // none before it and stays. These extra lines must keep their order, since it settles codes of
  // equal length.
  lines.push_back({static_cast<uint8_t>(bits.Get(code_width)), 32, first - (first != INT32_MIN), e_downwards});
  // Begins where the last line ended, which may be behind `end`, as lines aren't cut to fit.
  lines.push_back(
      {static_cast<uint8_t>(bits.Get(code_width)), 32, static_cast<int32_t>(std::min<int64_t>(at, INT32_MAX))});
  if (flags & 1) lines.push_back({static_cast<uint8_t>(bits.Get(code_width)), 0, 0, e_end_of_list});
  return lines;
}

std::optional<int64_t> HuffmanTable::Decode(BitReader& bits) const {
  uint32_t code = 0;
  for (int length = 1; length <= 32; ++length) {
    code = code << 1 | bits.Get(1);
    const Length& codes = m_lengths[length];
    // Unsigned on purpose: a code below the first one wraps around to a huge number, so a single
    // comparison checks both ends. A length without codes has a count of 0 and never matches.
    if (code - codes.first_code >= codes.count) continue;
    const Line& line = m_lines[codes.first_line + (code - codes.first_code)];
    if (line.kind == e_end_of_list) return std::nullopt;
    // With the first standard table, the bits 10 00000101 match the line that starts at 16 and
    // give 16 + 5 = 21. The sum needs 64 bits, since 32 value bits can be added to any start.
    const int64_t value = bits.Get(line.value_bits);
    return line.kind == e_downwards ? line.first - value : line.first + value;
  }
  QOX_FAIL("Bad JBIG2 data");
}

// The number isn't checked here, so callers must keep it within 1 to 15.
const HuffmanTable& HuffmanTable::Standard(int number) {
  constexpr Kind kDown = e_downwards, kEnd = e_end_of_list;
  // Built once, on the first call, so the references handed out stay valid. Lines may stand in any
  // order of length, but those of equal length must keep theirs: in the second table, 111110 goes
  // to the numbers from 75 on and 111111 to the end of a list.
  static const HuffmanTable kTables[] = {
      HuffmanTable({{1, 4, 0}, {2, 8, 16}, {3, 16, 272}, {3, 32, 65808}}),
      HuffmanTable({{1, 0, 0}, {2, 0, 1}, {3, 0, 2}, {4, 3, 3}, {5, 6, 11}, {6, 32, 75}, {6, 0, 0, kEnd}}),
      HuffmanTable({{8, 8, -256},
                    {1, 0, 0},
                    {2, 0, 1},
                    {3, 0, 2},
                    {4, 3, 3},
                    {5, 6, 11},
                    {8, 32, -257, kDown},
                    {7, 32, 75},
                    {6, 0, 0, kEnd}}),
      HuffmanTable({{1, 0, 1}, {2, 0, 2}, {3, 0, 3}, {4, 3, 4}, {5, 6, 12}, {5, 32, 76}}),
      HuffmanTable(
          {{7, 8, -255}, {1, 0, 1}, {2, 0, 2}, {3, 0, 3}, {4, 3, 4}, {5, 6, 12}, {7, 32, -256, kDown}, {6, 32, 76}}),
      HuffmanTable({{5, 10, -2048},
                    {4, 9, -1024},
                    {4, 8, -512},
                    {4, 7, -256},
                    {5, 6, -128},
                    {5, 5, -64},
                    {4, 5, -32},
                    {2, 7, 0},
                    {3, 7, 128},
                    {3, 8, 256},
                    {4, 9, 512},
                    {4, 10, 1024},
                    {6, 32, -2049, kDown},
                    {6, 32, 2048}}),
      HuffmanTable({{4, 9, -1024},
                    {3, 8, -512},
                    {4, 7, -256},
                    {5, 6, -128},
                    {5, 5, -64},
                    {4, 5, -32},
                    {4, 5, 0},
                    {5, 5, 32},
                    {5, 6, 64},
                    {4, 7, 128},
                    {3, 8, 256},
                    {3, 9, 512},
                    {3, 10, 1024},
                    {5, 32, -1025, kDown},
                    {5, 32, 2048}}),
      HuffmanTable({{8, 3, -15},         {9, 1, -7},    {8, 1, -5},     {9, 0, -3},  {7, 0, -2},  {4, 0, -1},
                    {2, 1, 0},           {5, 0, 2},     {6, 0, 3},      {3, 4, 4},   {6, 1, 20},  {4, 4, 22},
                    {4, 5, 38},          {5, 6, 70},    {5, 7, 134},    {6, 7, 262}, {7, 8, 390}, {6, 10, 646},
                    {9, 32, -16, kDown}, {9, 32, 1670}, {2, 0, 0, kEnd}}),
      HuffmanTable({{8, 4, -31},   {9, 2, -15},         {8, 2, -11},   {9, 1, -7},     {7, 1, -5},  {4, 1, -3},
                    {3, 1, -1},    {3, 1, 1},           {5, 1, 3},     {6, 1, 5},      {3, 5, 7},   {6, 2, 39},
                    {4, 5, 43},    {4, 6, 75},          {5, 7, 139},   {5, 8, 267},    {6, 8, 523}, {7, 9, 779},
                    {6, 11, 1291}, {9, 32, -32, kDown}, {9, 32, 3339}, {2, 0, 0, kEnd}}),
      HuffmanTable({{7, 4, -21},         {8, 0, -5},    {7, 0, -4},     {5, 0, -3},  {2, 2, -2},    {5, 0, 2},
                    {6, 0, 3},           {7, 0, 4},     {8, 0, 5},      {2, 6, 6},   {5, 5, 70},    {6, 5, 102},
                    {6, 6, 134},         {6, 7, 198},   {6, 8, 326},    {6, 9, 582}, {6, 10, 1094}, {7, 11, 2118},
                    {8, 32, -22, kDown}, {8, 32, 4166}, {2, 0, 0, kEnd}}),
      HuffmanTable({{1, 0, 1},
                    {2, 1, 2},
                    {4, 0, 4},
                    {4, 1, 5},
                    {5, 1, 7},
                    {5, 2, 9},
                    {6, 2, 13},
                    {7, 2, 17},
                    {7, 3, 21},
                    {7, 4, 29},
                    {7, 5, 45},
                    {7, 6, 77},
                    {7, 32, 141}}),
      HuffmanTable({{1, 0, 1},
                    {2, 0, 2},
                    {3, 1, 3},
                    {5, 0, 5},
                    {5, 1, 6},
                    {6, 1, 8},
                    {7, 0, 10},
                    {7, 1, 11},
                    {7, 2, 13},
                    {7, 3, 17},
                    {7, 4, 25},
                    {8, 5, 41},
                    {8, 32, 73}}),
      HuffmanTable({{1, 0, 1},
                    {3, 0, 2},
                    {4, 0, 3},
                    {5, 0, 4},
                    {4, 1, 5},
                    {3, 3, 7},
                    {6, 1, 15},
                    {6, 2, 17},
                    {6, 3, 21},
                    {6, 4, 29},
                    {6, 5, 45},
                    {7, 6, 77},
                    {7, 32, 141}}),
      HuffmanTable({{3, 0, -2}, {3, 0, -1}, {1, 0, 0}, {3, 0, 1}, {3, 0, 2}}),
      HuffmanTable({{7, 4, -24},
                    {6, 2, -8},
                    {5, 1, -4},
                    {4, 0, -2},
                    {3, 0, -1},
                    {1, 0, 0},
                    {3, 0, 1},
                    {4, 0, 2},
                    {5, 1, 3},
                    {6, 2, 5},
                    {7, 4, 9},
                    {7, 32, -25, kDown},
                    {7, 32, 25}}),
  };
  return kTables[number - 1];
}

}  // namespace qox::Filters::JBIG2
