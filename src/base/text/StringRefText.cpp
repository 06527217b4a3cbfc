// What reads byte views as text: code points, escapes, lines, likeness.
#include <algorithm>
#include <array>
#include <bit>
#include <cstring>

#include "base/core/StringStream.h"
#include "base/text/Unicode.h"

namespace qox {

uint32_t StringRef::PopFrontCodePoint(uint32_t* code_point) {
  if (empty()) return 0;
  size_t read = 1;
  if (static_cast<unsigned char>(m_data[0]) < 0x80) {
    *code_point = m_data[0];
  } else {
    Uni::CodePoint_from_UTF8_Multi(Bytes(), m_size, code_point, &read);
  }
  TakeFront(static_cast<uint32_t>(read));
  return static_cast<uint32_t>(read);
}

uint32_t StringRef::PopFrontCodePoint() {
  uint32_t code_point = 0;
  // A caller that loops until the view is empty must not hang on a sequence cut off by the end.
  if (PopFrontCodePoint(&code_point) == 0 && !empty()) {
    throw Uni::UnicodeException("read > 0", __LINE__, "qox::StringRef::PopFrontCodePoint",
                                "Incomplete Unicode at end of string");
  }
  return code_point;
}

uint32_t StringRef::PopBackCodePoint(uint32_t* code_point) {
  if (empty()) return 0;
  for (uint32_t length = 1; length <= 4 && length <= m_size; ++length) {
    const uint8_t* const start = Bytes() + m_size - length;
    if ((*start & 0xC0) == 0x80) continue;
    size_t read = 1;
    if (*start < 0x80) {
      *code_point = *start;
    } else {
      Uni::CodePoint_from_UTF8_Multi(start, length, code_point, &read);
    }
    *this = StringRef(m_data, m_size - read);
    return static_cast<uint32_t>(read);
  }
  throw Uni::UnicodeException("num_bytes <= 4 && num_bytes <= utf8_len", __LINE__, "qox::Uni::CodePoint_from_UTF8_Back",
                              "Invalid UTF8 sequence length");
}

StringRef stringref_detail::do_transform(StringRef src, iStringStream& out, uint32_t (*map)(uint32_t)) {
  const uint32_t start = out.GetStringRef().size();
  while (!src.empty()) {
    uint32_t code_points[256];
    uint32_t count = 0;
    const uint32_t last_size = src.size();
    while (count < std::size(code_points) && src.PopFrontCodePoint(&code_points[count])) {
      code_points[count] = map(code_points[count]);
      ++count;
    }
    QOX_REQUIRE_AS("last_size != src.size()", last_size != src.size(), "string not valid utf8");
    const WritableSpan room = out.AppendStringSpace(4 * count);
    size_t read;
    size_t written;
    Uni::ConvertUTF32ToUTF8(code_points, count, reinterpret_cast<uint8_t*>(room.data), room.size, &read, &written);
    out.GiveBackSpace(room.size - static_cast<uint32_t>(written));
  }
  const StringRef all = out.GetStringRef();
  return {all.data() + start, all.size() - start};
}

StringRef StringRef::PercentDecoded(iStringStream& out) const {
  const WritableSpan room = out.AppendStringSpace(m_size);
  char* to = room.data;
  for (StringRef rest = *this; !rest.empty();) {
    char c = rest.TakeFront(1).Front();
    if (c == '%') {
      int32_t value;
      if (rest.size() < 2 || !rest.TakeFront(2).ParseHexInt32(&value)) {
        out.GiveBackSpace(room.size);
        return {};
      }
      c = static_cast<char>(value);
    }
    *to++ = c;
  }
  out.GiveBackSpace(static_cast<uint32_t>(room.data + room.size - to));
  return out.GetStringRef();
}

std::string StringRef::IndentLines() const {
  constexpr std::string_view kIndent = "\t\t\t\t";
  std::string result;
  if (empty()) return result;
  result += kIndent;
  for (const char c : TrimStart("\t")) {
    result += c;
    if (c == '\n') result += kIndent;
  }
  return result;
}

void NormalizeLineEndings(std::string& text) {
  size_t to = 0;
  for (size_t from = 0; from < text.size(); ++from) {
    const char c = text[from];
    if (c == '\r' && from + 1 < text.size() && text[from + 1] == '\n') continue;
    text[to++] = c == '\r' ? '\n' : c;
  }
  text.resize(to);
}

// The table of distances has a row for each byte of one view and a column for each byte of the other. Neighbours in it
// differ by 1 at most, so a word holds a row of up to 64 as bits, and a few operations lead to the next one
// (H. Hyyrö, "A Bit-Vector Algorithm for Computing Levenshtein and Damerau Edit Distances", 2003).
static uint32_t MeasureInWords(StringRef shorter, StringRef longer, bool substitution) {
  std::array<uint64_t, 256> places{};  // by byte: where it stands in the shorter view
  for (uint32_t i = 0; i < shorter.size(); ++i) places[shorter.Bytes()[i]] |= uint64_t{1} << i;
  const uint64_t last = uint64_t{1} << (shorter.size() - 1);
  if (!substitution) {  // all but the longest common subsequence is removed and inserted
    uint64_t rest = ~uint64_t{0};
    for (const char c : longer) {
      const uint64_t taken = rest & places[static_cast<uint8_t>(c)];
      rest = (rest + taken) | (rest - taken);
    }
    const auto common = static_cast<uint32_t>(std::popcount(~rest & (last | (last - 1))));
    return shorter.size() + longer.size() - 2 * common;
  }
  uint64_t grows = ~uint64_t{0}, shrinks = 0;  // from each byte to the next one
  uint32_t distance = shorter.size();
  for (const char c : longer) {
    const uint64_t equal = places[static_cast<uint8_t>(c)];
    const uint64_t same = (((equal & grows) + grows) ^ grows) | equal | shrinks;  // as one row and column before
    const uint64_t more = shrinks | ~(same | grows), less = same & grows;         // than in the row before
    distance += (more & last) != 0;
    distance -= (less & last) != 0;
    const uint64_t more_before = more << 1 | 1;
    grows = less << 1 | ~(same | more_before);
    shrinks = more_before & same;
  }
  return distance;
}

uint32_t StringRef::EditDistance(StringRef other, bool substitution) const {
  const StringRef shorter = m_size < other.size() ? *this : other, longer = m_size < other.size() ? other : *this;
  if (shorter.empty()) return longer.size();
  if (shorter.size() <= 64) return MeasureInWords(shorter, longer, substitution);
  // One row of the table is kept; it is rewritten from the front for every byte of this view.
  FlexVector<uint32_t, 64> row;
  row.Resize(other.size() + 1);
  for (uint32_t k = 0; k < row.size(); ++k) row[k] = k;
  for (uint32_t i = 0; i < m_size; ++i) {
    uint32_t diagonal = i;
    row[0] = i + 1;
    for (uint32_t k = 0; k < other.size(); ++k) {
      const uint32_t above = row[k + 1];
      const bool equal = m_data[i] == other[k];
      uint32_t best = std::min(above, row[k]) + 1;
      if (equal || substitution) best = std::min(best, diagonal + !equal);
      row[k + 1] = best;
      diagonal = above;
    }
  }
  return row.back();
}

}  // namespace qox
