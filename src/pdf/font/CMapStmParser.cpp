/*
 * Turns the program of a CMap into the tables, code spaces and settings of a CMapStm. ParseCMap
 * goes from keyword to keyword and gives each table to a method of its own. Entries take one of
 * two ways: PlainEntry reads the usual ones straight from the input window, and from the first
 * unusual one on, the rest of the table goes through the operand stack. Both ways end in TableOf,
 * which picks the table by the length of the code. The tables can be searched only after ParseCMap
 * has finished them.
 */
#include "pdf/font/CMapStmParser.h"

#include <algorithm>

#include "sdf/objects/Lookup.h"
#include "sdf/read/CharClass.h"

namespace qox::PDF::Fnt {
namespace {

constexpr const char* kFunction = "qox::PDF::Fnt::CMapStmParser::ParseCMap";

// Takes at most `count` bytes and fewer if the string is shorter: of 12 34 56, a count of 2 gives
// 0x1234.
uint32_t BigEndian(StringRef bytes, uint32_t count) {
  uint32_t value = 0;
  for (uint32_t i = 0; i < std::min(count, bytes.size()); ++i) value = value << 8 | bytes.Bytes()[i];
  return value;
}

// An odd last byte is a unit by itself.
std::u16string TextOf(const SDF::Obj& string) {
  const StringRef bytes = SDF::BytesOf(string);
  // AddText splits off the last unit, so a text must have at least one.
  QOX_REQUIRE_AS("uni_num > 0", !bytes.empty(), "Bad CMap");
  std::u16string text;
  for (uint32_t i = 0; i < bytes.size(); i += 2) {
    text += static_cast<char16_t>(BigEndian(bytes.SubView(static_cast<int32_t>(i)), 2));
  }
  return text;
}

// An entry as nearly all are written: strings of up to 16 hexadecimal digits, and perhaps a number. Tables have
// thousands, so these become no objects. The reading functions are false for anything else; then nothing was taken.
class PlainEntry {
public:
  // Only looks ahead: the input stays where it is until Take, so an entry that is given up halfway
  // can be read again as operands. The window may be null, which SkipSpace turns into a refusal.
  explicit PlainEntry(Filters::FilterReader& input)
      : m_input(input), m_start(input.PeekWindow(kLongest)), m_at(m_start) {}

  // Accepts whole bytes only, one to four of them: <8140> gives length 2 and code 0x8140. The
  // outputs are written even when the result is false.
  bool ReadCode(uint32_t& length, uint32_t& code) {
    uint64_t bytes;
    const uint32_t digits = ReadDigits(bytes);
    length = digits / 2;
    code = static_cast<uint32_t>(bytes);
    return digits && digits <= 8 && digits % 2 == 0;
  }
  // Accepts one to four whole units. They are taken from the low end of the number, so the text is
  // filled from the back: of <D83DDE00>, DE00 is stored first, at index 1. Texts with an odd byte
  // are left to TextOf.
  bool ReadText(std::u16string& text) {
    uint64_t bytes;
    const uint32_t digits = ReadDigits(bytes);
    text.resize(digits / 4);
    for (size_t i = text.size(); i-- > 0; bytes >>= 16) text[i] = static_cast<char16_t>(bytes);
    return digits && digits % 4 == 0;
  }
  // Takes up to six digits, and white space must follow. So 1234567, 12.5 and -1 are all refused
  // and reach CIDAt as operands.
  bool ReadNumber(uint32_t& number) {
    if (!SkipSpace()) return false;
    const unsigned char* const start = m_at;
    for (number = 0; *m_at >= '0' && *m_at <= '9' && m_at - start < 6; ++m_at) number = number * 10 + (*m_at - '0');
    return m_at != start && SDF::kWhiteSpace(*m_at);
  }
  void Take() {
    unsigned char read[kLongest];
    m_input.ReadFromWindow(read, static_cast<size_t>(m_at - m_start));
  }

private:
  // A string takes at most 8 spaces, 2 brackets and 16 digits, which makes 78 characters for
  // three. This is why the reading functions can move on without checking for the end of the
  // window; raising one of their limits means raising this one.
  static constexpr size_t kLongest = 96;  // three strings, with the spaces before them

  bool SkipSpace() {
    if (!m_start) return false;  // the end of what the input has at hand is near
    // After more than eight spaces the next character is still a space, which the callers refuse.
    for (int i = 0; i < 8 && SDF::kWhiteSpace(*m_at); ++i) ++m_at;
    return true;
  }
  // Returns the number of digits. It is 0 for an empty string, for more than the 16 digits that
  // fit into 64 bits, and for anything between the brackets that isn't a digit, even a space.
  uint32_t ReadDigits(uint64_t& bytes) {
    bytes = 0;
    if (!SkipSpace() || *m_at != '<') return 0;
    uint32_t count = 0;
    for (++m_at; *m_at != '>'; ++m_at, ++count) {
      const int digit = HexDigit(*m_at);
      if (digit < 0 || count == 16) return 0;
      bytes = bytes << 4 | static_cast<uint64_t>(digit);
    }
    ++m_at;
    return count;
  }

  Filters::FilterReader& m_input;
  const unsigned char* const m_start;
  const unsigned char* m_at;
};

}  // namespace

// Stops at "endcmap" or at the end of the program; keywords that aren't listed here are passed
// over.
void CMapStmParser::ParseCMap(CMapStm& cmap, int level) {
  for (;;) {
    const StringRef keyword = ParseToKeyword(true);
    if (keyword.empty() || keyword == "endcmap") break;
    if (keyword == "begincodespacerange") {
      ReadCodeSpaces(cmap);
    } else if (keyword == "beginbfrange") {
      ReadTextRanges(cmap);
    } else if (keyword == "beginbfchar") {
      ReadTexts(cmap);
    } else if (keyword == "begincidchar") {
      ReadCIDs(cmap);
    } else if (keyword == "begincidrange") {
      ReadCIDRanges(cmap);
    } else if (keyword == "def") {
      ReadDefinition(cmap);
    } else if (keyword == "usecmap") {
      QOX_REQUIRE_AS("m_operand_stack.size() == 1", m_operand_stack.Size() == 1, "Invalid CMap: usecmap operand");
      // What the stream's dictionary says goes before the program.
      if (!cmap.m_stream || !cmap.m_stream->FindObj(SDF::N::UseCMap))
        cmap.SetParent(*m_operand_stack.GetObjAt(0), level);
    }
  }
  // Tables may be spread over many blocks of the program, so they are sorted once at the end. Find
  // depends on it.
  for (CMapTable& table : cmap.m_tables) table.Finish();
}

// The number of entries in front of `begin` doesn't matter, they are read up to `end`.
template <class Take>
void CMapStmParser::ReadEntries(const char* begin, const char* end, Take take) {
  // A number of entries has to stand in front, though its value isn't used. The end keyword isn't
  // a plain entry either, so it also ends the loop. ParseToKeyword then collects whatever is left
  // before it, and the callers go through these operands after the return.
  QOX_REQUIRE_AS("m_operand_stack.size() >= 1", !m_operand_stack.Empty(), "Invalid CMap: %s operand", begin);
  for (bool is_plain = true; is_plain;) {
    PlainEntry entry(m_stream);
    is_plain = take(entry);
    if (is_plain) entry.Take();
  }
  if (ParseToKeyword(true) == end) return;
  const std::string condition = std::string("strcmp(str, \"") + end + "\") == 0";
  const bool is_text_range = StringRef(end) == "endbfrange";
  if (is_text_range) Common::Throw(condition.c_str(), __LINE__, __FILE__, kFunction, "Invalid CMap");
  Common::Throw(condition.c_str(), __LINE__, __FILE__, kFunction, "Invalid CMap: %s expected", end);
}

// Pairs that aren't strings, or whose first code doesn't have one to four bytes, are skipped
// without an error. The last code is read with the length of the first, so both bounds have the
// same number of bytes.
void CMapStmParser::ReadCodeSpaces(CMapStm& cmap) {
  ParseToKeyword(true);
  for (size_t i = 0; i + 2 <= m_operand_stack.Size(); i += 2) {
    const SDF::Obj &first = *m_operand_stack.GetObjAt(i), &last = *m_operand_stack.GetObjAt(i + 1);
    if (!first.IsString() || !last.IsString() || first.Size() < 1 || first.Size() > 4) continue;
    const auto length = static_cast<uint32_t>(first.Size());
    cmap.m_code_spaces.push_back(
        {static_cast<int32_t>(length), BigEndian(SDF::BytesOf(first), length), BigEndian(SDF::BytesOf(last), length)});
  }
}

void CMapStmParser::ReadTexts(CMapStm& cmap) {
  Code plain;
  std::u16string text;
  // Nothing may be added before the whole entry has been read, or a refused one would be added
  // again from the operands.
  ReadEntries("beginbfchar", "endbfchar", [&](PlainEntry& entry) {
    if (!entry.ReadCode(plain.length, plain.value) || !entry.ReadText(text)) return false;
    TableOf(cmap, plain).AddText(plain.value, plain.value, text);
    return true;
  });
  for (size_t i = 0; i + 2 <= m_operand_stack.Size(); i += 2) {
    const Code code = CodeAt(i);
    TableOf(cmap, code).AddText(code.value, code.value, TextOf(*m_operand_stack.GetObjAt(i + 1)));
  }
}

void CMapStmParser::ReadTextRanges(CMapStm& cmap) {
  Code plain, end;
  std::u16string text;
  // A range whose target is an array is refused by ReadText, so it and the entries behind it are
  // handled by the loop below.
  ReadEntries("beginbfrange", "endbfrange", [&](PlainEntry& entry) {
    if (!entry.ReadCode(plain.length, plain.value) || !entry.ReadCode(end.length, end.value) ||
        end.length != plain.length || !entry.ReadText(text)) {
      return false;
    }
    TableOf(cmap, plain).AddText(plain.value, end.value, text);
    return true;
  });
  for (size_t i = 0; i + 3 <= m_operand_stack.Size(); i += 3) {
    const Code first = CodeAt(i);
    const uint32_t last = LastCodeAt(i + 1, first);
    const SDF::Obj& target = *m_operand_stack.GetObjAt(i + 2);
    CMapTable& table = TableOf(cmap, first);
    if (!target.IsArray()) {
      table.AddText(first.value, last, TextOf(target));
      continue;
    }
    // Each element belongs to one code, and the shorter of array and range sets the end: <01> <03>
    // with two texts maps 1 and 2. The sum has 64 bits so that it can't wrap around at 0xFFFFFFFF.
    for (uint32_t k = 0; k < target.Size() && uint64_t{first.value} + k <= last; ++k) {
      table.AddText(first.value + k, first.value + k, TextOf(*target.GetAt(k)));
    }
  }
}

void CMapStmParser::ReadCIDs(CMapStm& cmap) {
  Code plain;
  uint32_t cid;
  ReadEntries("begincidchar", "endcidchar", [&](PlainEntry& entry) {
    if (!entry.ReadCode(plain.length, plain.value) || !entry.ReadNumber(cid)) return false;
    TableOf(cmap, plain).AddCID(plain.value, plain.value, cid);
    return true;
  });
  for (size_t i = 0; i + 2 <= m_operand_stack.Size(); i += 2) {
    const Code code = CodeAt(i);
    TableOf(cmap, code).AddCID(code.value, code.value, CIDAt(i + 1));
  }
}

// Both codes must have the same length to be read plainly. Otherwise the operands are used, where
// LastCodeAt fits the last code to the first.
void CMapStmParser::ReadCIDRanges(CMapStm& cmap) {
  Code plain, end;
  uint32_t cid;
  ReadEntries("begincidrange", "endcidrange", [&](PlainEntry& entry) {
    if (!entry.ReadCode(plain.length, plain.value) || !entry.ReadCode(end.length, end.value) ||
        end.length != plain.length || !entry.ReadNumber(cid)) {
      return false;
    }
    TableOf(cmap, plain).AddCID(plain.value, end.value, cid);
    return true;
  });
  for (size_t i = 0; i + 3 <= m_operand_stack.Size(); i += 3) {
    const Code first = CodeAt(i);
    TableOf(cmap, first).AddCID(first.value, LastCodeAt(i + 1, first), CIDAt(i + 2));
  }
}

// Definitions with other than two operands, or without a name as the key, are ignored. WMode can
// only switch to vertical here, and the first CMapName counts unless the CMap already has a name.
void CMapStmParser::ReadDefinition(CMapStm& cmap) {
  if (m_operand_stack.Size() != 2 || !m_operand_stack.IsNameAt(0)) return;
  const StringRef key = m_operand_stack.GetNameAt(0).Text();
  if (key == "WMode" && m_operand_stack.IsNumberAt(1)) {
    if (m_operand_stack.GetNumberAt(1) == 1) cmap.m_is_horizontal = false;
  } else if (key == "CMapName" && m_operand_stack.IsNameAt(1) && cmap.m_name.empty()) {
    cmap.m_name = m_operand_stack.GetObjAt(1)->GetName();
  }
}

// The length, less one, becomes an index into four tables, so it must be from 1 to 4.
CMapStmParser::Code CMapStmParser::CodeAt(size_t index) {
  const StringRef bytes = SDF::BytesOf(*m_operand_stack.GetObjAt(index));
  QOX_REQUIRE_AS("code_len_idx<4", !bytes.empty() && bytes.size() <= 4, "Invalid CMap: invalid code size");
  return {bytes.size(), BigEndian(bytes, bytes.size())};
}

// Reads no more bytes than the first code has, because a range lies in a single table.
uint32_t CMapStmParser::LastCodeAt(size_t index, const Code& first) {
  return BigEndian(SDF::BytesOf(*m_operand_stack.GetObjAt(index)), first.length);
}

// Negative numbers and those from 2^32 on become CID 0, as converting them to uint32_t would be
// undefined. Fractions are cut off.
uint32_t CMapStmParser::CIDAt(size_t index) {
  const double cid = m_operand_stack.GetNumberAt(index);
  return cid > 0 && cid < 0x1p32 ? static_cast<uint32_t>(cid) : 0;
}

// Also records that the CMap has codes of more than one byte, so every mapping has to be added
// through here.
CMapTable& CMapStmParser::TableOf(CMapStm& cmap, const Code& code) {
  if (code.length > 1) cmap.m_is_single_byte = false;
  return cmap.m_tables[code.length - 1];
}

}  // namespace qox::PDF::Fnt
