/*
 * Reads texts of 8 or 16 bits a character into UTF-16 units and writes them as UTF-8, with or
 * without escapes for control characters. For shared texts the constructor gathers the record and
 * those that go on with it, then walks through the texts once and keeps just the place where each
 * begins. Get starts a new Reader at such a place and decodes one text, so both must take the
 * fields in the same order. Reader hides the borders between records from them.
 */
#include "legacy/excel/file/BiffText.h"

#include "base/text/Unicode.h"

namespace qox::Legacy {

namespace {

constexpr uint8_t kWide = 1, kNotes = 4, kFormats = 8;

void AppendUnits(std::u16string& units, Bytes bytes, bool is_wide) {
  const size_t begin = units.size();
  if (is_wide) {
    // Whole units only: of 5 bytes the last is dropped, and resize and memcpy agree on 4.
    units.resize(begin + bytes.size() / 2);
    std::memcpy(units.data() + begin, bytes.data(), (units.size() - begin) * 2);
  } else {
    units.append(bytes.begin(), bytes.end());
  }
}

void AppendCodePoint(std::string& text, uint32_t code) {
  uint8_t bytes[4];
  size_t size = 0;
  Uni::CodePoint_to_UTF8_Multi(code, bytes, sizeof bytes, &size);
  text.append(reinterpret_cast<const char*>(bytes), size);
}

constexpr bool IsHigh(char16_t unit) { return unit >= 0xD800 && unit < 0xDC00; }
constexpr bool IsLow(char16_t unit) { return unit >= 0xDC00 && unit < 0xE000; }

// "_x0041_" in the text itself would be read as an escape.
bool IsEscape(std::u16string_view text) {
  if (text.size() < 7 || text[0] != '_' || text[1] != 'x' || text[6] != '_') return false;
  return std::all_of(text.begin() + 2, text.begin() + 6, [](char16_t unit) {
    return (unit >= '0' && unit <= '9') || (unit >= 'a' && unit <= 'f') || (unit >= 'A' && unit <= 'F');
  });
}

void AppendEscape(std::string& text, char16_t unit) {
  // Seven characters and the null that snprintf adds.
  char escape[8];
  text.append(escape, std::snprintf(escape, sizeof escape, "_x%04x_", unsigned{unit}));
}

template <bool kEscapes>
std::string Write(std::u16string_view units) {
  std::string text;
  text.reserve(units.size());
  for (size_t i = 0; i < units.size(); ++i) {
    // A pair of surrogates takes two units, hence the second step of `i` below: D83D DE00 gives
    // 0x10000 + 0xF400 + 0x200 = U+1F600. One without its partner becomes U+FFFD.
    const char16_t unit = units[i];
    const bool is_control = unit < ' ' && unit != '\t' && unit != '\n' && unit != '\r';
    // An underscore is escaped only where it would start an escape: "_x0041_" becomes
    // "_x005f_x0041_", which reads back as the text itself.
    if (kEscapes && (is_control || (unit == '_' && IsEscape(units.substr(i)))))
      AppendEscape(text, unit);
    else if (unit < 0x80)
      text += static_cast<char>(unit);
    else if (IsHigh(unit) && i + 1 < units.size() && IsLow(units[i + 1]))
      AppendCodePoint(text, 0x10000 + ((unit - 0xD800u) << 10) + (units[++i] - 0xDC00u));
    else
      AppendCodePoint(text, IsHigh(unit) || IsLow(unit) ? 0xFFFD : unit);
  }
  return text;
}

}  // namespace

std::string ToUtf8(std::u16string_view units) { return Write<false>(units); }

std::string ToXstring(std::u16string_view units) { return Write<true>(units); }

std::u16string ReadUnits(ByteReader& reader, size_t count) {
  const bool is_wide = reader.Read<uint8_t>() & kWide;
  std::u16string units;
  AppendUnits(units, reader.ReadBytes(is_wide ? count * 2 : count), is_wide);
  return units;
}

std::string ReadText(ByteReader& reader, size_t count) { return ToUtf8(ReadUnits(reader, count)); }

// Goes on in the next part where one ends.
class SharedTextTable::Reader {
public:
  explicit Reader(const std::vector<Bytes>& parts, Place place = {}) : m_parts(parts), m_place(place) {}

  Place Tell() {
    PassEnd();
    return m_place;
  }
  bool AtEnd() { return PassEnd().empty(); }

  template <class Number>
  Number Read() {
    // Taken byte by byte, as a number may be split between two parts. Bytes missing behind the
    // last part stay 0.
    Number number = 0;
    unsigned char bytes[sizeof(Number)] = {};
    for (size_t i = 0; i < sizeof bytes; ++i)
      if (const Bytes rest = PassEnd(); !rest.empty()) bytes[i] = rest[0], ++m_place.offset;
    std::memcpy(&number, bytes, sizeof number);
    return number;
  }

  void Skip(size_t count) {
    for (Bytes rest = PassEnd(); count > 0 && !rest.empty(); rest = PassEnd()) {
      const size_t step = std::min(count, rest.size());
      m_place.offset += static_cast<uint32_t>(step);
      count -= step;
    }
  }

  // The characters into `units`, or nowhere.
  void ReadCharacters(size_t count, bool is_wide, std::u16string* units) {
    for (Bytes rest = PassEnd(); count > 0 && !rest.empty(); rest = PassEnd()) {
      // Offset 0 can only be the start of a later part, as the texts begin at offset 8 of the
      // first. Checking here also covers a text whose header ends just at the border.
      if (m_place.offset == 0) {  // a part that goes on with the text
        is_wide = rest[0] & kWide;
        rest = rest.subspan(1);
        ++m_place.offset;
      }
      const size_t unit = is_wide ? 2 : 1, here = std::min(count, rest.size() / unit);
      if (units) AppendUnits(*units, rest.first(here * unit), is_wide);
      count -= here;
      m_place.offset += static_cast<uint32_t>(here * unit);
      // More is due, so this part is used up. A single byte left over from a wide character is
      // passed, and the next round finds new flags at offset 0.
      if (count > 0) m_place.offset = static_cast<uint32_t>(m_parts[m_place.part].size());
    }
  }

private:
  Bytes PassEnd() {
    // A loop, as parts may be empty.
    while (m_place.part < m_parts.size() && m_place.offset >= m_parts[m_place.part].size())
      m_place = {m_place.part + 1, 0};
    return m_place.part < m_parts.size() ? m_parts[m_place.part].subspan(m_place.offset) : Bytes();
  }

  const std::vector<Bytes>& m_parts;
  Place m_place;
};

SharedTextTable::SharedTextTable(Bytes stream, size_t position) {
  constexpr size_t kCounts = 8, kSmallest = 3;
  Biff record;
  BiffReader records(stream, position);
  if (!records.Next(record)) return;
  size_t size = record.body.size();
  m_parts.push_back(record.body);
  while (records.PeekId() == BiffId::more && records.Next(record)) {
    m_parts.push_back(record.body);
    size += record.body.size();
  }
  const size_t stated = ByteReader(m_parts[0], 4).Read<uint32_t>();
  Reader reader(m_parts, {0, kCounts});
  // Each text takes at least 3 bytes, for length and flags, so 300 bytes yield no more than 100
  // texts, whatever count is stated.
  for (size_t left = std::min(stated, size / kSmallest); left > 0 && !reader.AtEnd(); --left) {
    m_places.push_back(reader.Tell());
    const size_t length = reader.Read<uint16_t>();
    const auto flags = reader.Read<uint8_t>();
    const size_t formats = flags & kFormats ? reader.Read<uint16_t>() : 0;
    const size_t notes = flags & kNotes ? reader.Read<uint32_t>() : 0;
    reader.ReadCharacters(length, flags & kWide, nullptr);
    reader.Skip(formats * 4);
    reader.Skip(notes);
  }
}

FormattedText SharedTextTable::Get(size_t number) const {
  FormattedText text;
  if (number >= m_places.size()) return text;
  Reader reader(m_parts, m_places[number]);
  const size_t length = reader.Read<uint16_t>();
  const auto flags = reader.Read<uint8_t>();
  const size_t formats = flags & kFormats ? reader.Read<uint16_t>() : 0;
  // The notes stand behind the formats, where reading ends, so their size isn't needed here.
  if (flags & kNotes) reader.Skip(4);
  text.units.reserve(length);
  reader.ReadCharacters(length, flags & kWide, &text.units);
  for (size_t left = formats; left > 0 && !reader.AtEnd(); --left) {
    const auto begin = reader.Read<uint16_t>();
    text.runs.push_back({begin, reader.Read<uint16_t>()});
  }
  return text;
}

}  // namespace qox::Legacy
