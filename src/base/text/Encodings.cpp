// The 8-bit encodings of PDF texts, and telling the encoding of a text from its bytes.
#include <algorithm>

#include "base/text/Unicode.h"

namespace qox::Uni {
namespace {

// Marks bytes without a character in both tables.
constexpr char16_t kUndefined = 0xFFFD;

// PDFDocEncoding is Latin-1 but for these runs.
constexpr std::u16string_view kDocAccents = u"\u02D8\u02C7\u02C6\u02D9\u02DD\u02DB\u02DA\u02DC";  // from 0x18
constexpr std::u16string_view kDocSymbols =                                                       // from 0x80
    u"\u2022\u2020\u2021\u2026\u2014\u2013\u0192\u2044\u2039\u203A\u2212\u2030\u201E\u201C\u201D\u2018"
    u"\u2019\u201A\u2122\uFB01\uFB02\u0141\u0152\u0160\u0178\u017D\u0131\u0142\u0153\u0161\u017E";
constexpr char16_t kEuro = 0x20AC;

// Serves both directions: bytes when the table is built, UTF-16 units when a text is encoded. 0xA0
// is left out because that byte stands for the euro sign.
constexpr bool IsDocLatin1(unsigned unit) {
  return unit == '\t' || unit == '\n' || unit == '\r' || (unit >= 0x20 && unit < 0x7F) ||
         (unit > 0xA0 && unit <= 0xFF && unit != 0xAD);
}

// The runs are copied after the Latin-1 pass, since they replace entries that it set to
// kUndefined. The symbols end at 0x9E, so 0x9F stays undefined. Byte 0 maps to 0, as the loop
// starts at 1.
constexpr std::array<char16_t, 256> MakePDFDocEncoding() {
  std::array<char16_t, 256> table{};
  for (unsigned i = 1; i < 256; ++i) table[i] = IsDocLatin1(i) ? i : kUndefined;
  std::copy(kDocAccents.begin(), kDocAccents.end(), &table[0x18]);
  std::copy(kDocSymbols.begin(), kDocSymbols.end(), &table[0x80]);
  table[0xA0] = kEuro;
  return table;
}

// Latin-1 except for the 32 bytes from 0x80, of which five are undefined. Unlike PDFDocEncoding,
// control characters map to themselves.
constexpr std::array<char16_t, 256> MakeCP1252() {
  constexpr std::u16string_view kFrom80 =
      u"\u20AC\uFFFD\u201A\u0192\u201E\u2026\u2020\u2021\u02C6\u2030\u0160\u2039\u0152\uFFFD\u017D\uFFFD"
      u"\uFFFD\u2018\u2019\u201C\u201D\u2022\u2013\u2014\u02DC\u2122\u0161\u203A\u0153\uFFFD\u017E\u0178";
  std::array<char16_t, 256> table{};
  for (unsigned i = 0; i < 256; ++i) table[i] = i;
  std::copy(kFrom80.begin(), kFrom80.end(), &table[0x80]);
  return table;
}

// The bytes that may follow a lead byte, and how many follow in all. A lead byte that is none has count 0.
struct Sequence {
  uint32_t count;
  uint8_t lowest = 0x80;
  uint8_t highest = 0xBF;
};

// Leads below 0xC2 are continuation bytes or could only start overlong forms; those above 0xF4 lie
// beyond Unicode. Both modes refuse them. Strict mode also narrows the first byte after the lead,
// which is enough to tell the remaining bad forms: ED A0 80 would be the surrogate U+D800.
Sequence SequenceOf(uint8_t lead, bool strict) {
  if (lead < 0xC2 || lead > 0xF4) return {0};
  if (lead < 0xE0) return {1};
  Sequence sequence{lead < 0xF0 ? 2u : 3u};
  if (strict) {
    if (lead == 0xE0) sequence.lowest = 0xA0;   // below: overlong
    if (lead == 0xED) sequence.highest = 0x9F;  // above: surrogates
    if (lead == 0xF0) sequence.lowest = 0x90;
    if (lead == 0xF4) sequence.highest = 0x8F;  // above: beyond U+10FFFF
  }
  return sequence;
}

// A zero byte rules UTF-8 out, so that UTF-16 and UTF-32 texts reach their own tests. Plain ASCII
// passes.
bool IsUTF8(StringRef data, bool strict) {
  if (data.empty() || data.Contains('\0')) return false;
  const uint8_t* in = data.Bytes();
  const uint8_t* const end = in + data.size();
  while (in < end) {
    if (*in < 0x80) {
      ++in;
      continue;
    }
    const Sequence sequence = SequenceOf(*in++, strict);
    // Must come before the reads below: it makes sure that the whole sequence lies within the
    // data.
    if (sequence.count == 0 || sequence.count > static_cast<size_t>(end - in)) return false;
    if (*in < sequence.lowest || *in > sequence.highest) return false;
    for (uint32_t i = 1; i < sequence.count; ++i) {
      if ((in[i] & 0xC0) != 0x80) return false;
    }
    in += sequence.count;
  }
  return true;
}

// Latin text in UTF-16 has a zero byte in most units. Other scripts have few, but plain ASCII with some stray ones, as
// in files of logs, isn't UTF-16.
DetectedEncoding DetectUTF16(StringRef data) noexcept {
  // Zeros at even and at odd offsets. In big-endian order the high byte comes first, so "A" is 00
  // 41 and its zero is at an even offset.
  uint32_t zeros[2] = {};
  uint8_t all = 0;
  for (uint32_t i = 0; i < data.size(); ++i) {
    zeros[i & 1] += data[i] == 0;
    all |= static_cast<uint8_t>(data[i]);
    // A unit of two zero bytes speaks against UTF-16. It also leaves UTF-32 to the next test: "A"
    // in little-endian UTF-32 is 41 00 00 00.
    if ((i & 1) && data[i] == 0 && data[i - 1] == 0) return e_det_none;
  }
  if (zeros[0] + zeros[1] == 1 && data.Back() == 0) return e_det_none;  // a lone terminator proves nothing
  // With no byte from 0x80 up, a text of 160 bytes needs at least ten zeros to pass.
  if (all < 0x80 && zeros[0] + zeros[1] < data.size() / 16) return e_det_none;
  return zeros[0] > zeros[1] ? e_det_utf16be : zeros[1] > zeros[0] ? e_det_utf16le : e_det_none;
}

DetectedEncoding DetectUTF32(StringRef data) noexcept {
  // Up to three bytes behind the last whole unit are ignored.
  const uint32_t whole = data.size() & ~3u;
  if (whole == 0) return e_det_none;
  bool big = true;
  bool little = true;
  for (const uint8_t* in = data.Bytes(), *end = in + whole; in < end; in += 4) {
    big = big && in[0] == 0 && in[1] <= 0x80;
    little = little && in[3] == 0 && in[2] <= 0x80;
  }
  return big ? e_det_utf32be : little ? e_det_utf32le : e_det_none;
}

}  // namespace

constinit const std::array<char16_t, 256> PDFDocEncodingToUnicode = MakePDFDocEncoding();
constinit const std::array<char16_t, 256> CP1252ToUnicode = MakeCP1252();

// The reverse of PDFDocEncodingToUnicode, searched in the same runs from which the table is made,
// so the two can't drift apart. -1 when the encoding lacks the character, as for U+00A0.
int UnicodeToPDFDocEncoding(char16_t unit) noexcept {
  if (IsDocLatin1(unit)) return unit;
  if (unit == kEuro) return 0xA0;
  if (const size_t i = kDocSymbols.find(unit); i != kDocSymbols.npos) return static_cast<int>(0x80 + i);
  if (const size_t i = kDocAccents.find(unit); i != kDocAccents.npos) return static_cast<int>(0x18 + i);
  return -1;
}

DetectedEncoding DetectBOM(StringRef data) noexcept {
  using namespace std::string_view_literals;
  if (data.StartsWith("\xEF\xBB\xBF")) return e_det_utf8_bom;
  // Has to be tested before the UTF-16 mark FF FE, with which it begins. The sv suffix keeps the
  // zero bytes, at which a plain C string would end.
  if (data.StartsWith("\xFF\xFE\0\0"sv)) return e_det_utf32le_bom;
  if (data.StartsWith("\0\0\xFE\xFF"sv)) return e_det_utf32be_bom;
  if (data.StartsWith("\xFF\xFE")) return e_det_utf16le_bom;
  if (data.StartsWith("\xFE\xFF")) return e_det_utf16be_bom;
  return e_det_none;
}

DetectedEncoding DetectUTF8(StringRef data) noexcept { return IsUTF8(data, false) ? e_det_utf8 : e_det_none; }

bool IsStrictUTF8(StringRef data) noexcept { return IsUTF8(data, true); }

// The first test that finds something wins, so the order matters: a mark outweighs any guess, and
// UTF-8 takes plain ASCII before the tests that count zeros see it.
DetectedEncoding DetectEncoding(StringRef data) noexcept {
  for (const auto detect : {DetectBOM, DetectUTF8, DetectUTF16, DetectUTF32}) {
    if (const DetectedEncoding found = detect(data); found != e_det_none) return found;
  }
  return e_det_none;
}

bool IsBigEndianEncoding(DetectedEncoding encoding) noexcept {
  return encoding == e_det_utf16be_bom || encoding == e_det_utf16be || encoding == e_det_utf32be_bom ||
         encoding == e_det_utf32be;
}

}  // namespace qox::Uni
