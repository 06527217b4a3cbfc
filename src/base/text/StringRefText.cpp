// What reads byte views as text: code points, escapes, lines, likeness.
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

// One row of the table of distances is kept; it is rewritten from the front for every byte of this view.
uint32_t StringRef::EditDistance(StringRef other, bool substitution) const {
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
