/*
 * Checks conversions between UTF-8, UTF-16 and UTF-32, case mapping, the eight-bit tables and
 * encoding detection. The system's iconv serves as an independent reference: the valid code points
 * are converted by both and the bytes compared. Malformed input is checked by the message of the
 * exception it raises. The bounded converters report how much they read and wrote, which lets a
 * caller continue in pieces.
 */
#include "base/text/Unicode.h"

#include <gtest/gtest.h>
#include <iconv.h>

#include <cstring>

namespace qox::Uni {
namespace {

using namespace std::string_view_literals;

// Takes the text by value because iconv wants a pointer to non-const input. The room of four bytes
// per input byte is more than these conversions need, and the unused part is cut off at the end.
std::string Iconv(std::string text, const char* from, const char* to) {
  std::string result(text.size() * 4 + 16, '\0');
  const iconv_t converter = iconv_open(to, from);
  char* in = text.data();
  char* out = result.data();
  size_t in_left = text.size();
  size_t out_left = result.size();
  // Zero also means that no character was replaced by a similar one, which iconv would count.
  EXPECT_EQ(iconv(converter, &in, &in_left, &out, &out_left), 0u) << from << " to " << to;
  iconv_close(converter);
  result.resize(result.size() - out_left);
  return result;
}

template <class To, class From>
std::string Converted(void (*convert)(const From*, size_t, To*, size_t, size_t*, size_t*), const std::string& text) {
  std::vector<From> in(text.size() / sizeof(From));
  // Copied into a vector of the unit type, as the bytes of a string need not be aligned for wider
  // units.
  std::memcpy(in.data(), text.data(), text.size());
  // Two units per input byte are ample, so the converter never stops for lack of room and must
  // read all of its input.
  std::vector<To> out(text.size() * 2);
  size_t read = 0;
  size_t written = 0;
  convert(in.data(), in.size(), out.data(), out.size(), &read, &written);
  EXPECT_EQ(read, in.size());
  return std::string(reinterpret_cast<const char*>(out.data()), written * sizeof(To));
}

// Returns the message of the UnicodeException, or empty text if the call throws nothing; another
// exception passes through.
template <class Call>
std::string MessageOf(Call call) {
  try {
    call();
  } catch (const UnicodeException& e) {
    return e.GetMessage();
  }
  return "";
}

TEST(Unicode, EveryScalarConvertsLikeIconv) {
  std::string utf32;
  for (uint32_t c = 1; c <= 0x10FFFF; ++c) {
    // Surrogates are no characters of their own, and iconv would refuse them. The raw bytes of c
    // are named UTF-32LE below, so this needs a little-endian host.
    if (c < 0xD800 || c > 0xDFFF) utf32.append(reinterpret_cast<const char*>(&c), 4);
  }
  const std::string utf32be = Iconv(utf32, "UTF-32LE", "UTF-32BE");
  const std::string utf16 = Iconv(utf32, "UTF-32LE", "UTF-16LE");
  const std::string utf16be = Iconv(utf32, "UTF-32LE", "UTF-16BE");
  const std::string utf8 = Iconv(utf32, "UTF-32LE", "UTF-8");
  EXPECT_TRUE(Converted(ConvertUTF8ToUTF16Native, utf8) == utf16);
  EXPECT_TRUE(Converted(ConvertUTF8ToUTF16Swp, utf8) == utf16be);
  EXPECT_TRUE(Converted(ConvertUTF8ToUTF32, utf8) == utf32);
  EXPECT_TRUE(Converted(ConvertUTF8ToUTF32Swp, utf8) == utf32be);
  EXPECT_TRUE(Converted(ConvertUTF16NativeToUTF8, utf16) == utf8);
  EXPECT_TRUE(Converted(ConvertUTF16SwpToUTF8, utf16be) == utf8);
  EXPECT_TRUE(Converted(ConvertUTF32ToUTF8, utf32) == utf8);
  EXPECT_TRUE(Converted(ConvertUTF32SwpToUTF8, utf32be) == utf8);
  EXPECT_TRUE(Converted(ConvertUTF32ToUTF16Native, utf32) == utf16);

  const std::u16string units = ToUTF16Native(utf8);
  EXPECT_TRUE(FromUTF16Native(units) == utf8);
  EXPECT_EQ(CountUTF8BytesFromUTF16Native(units), utf8.size());
}

TEST(Unicode, MalformedTextIsNamed) {
  // ED A0 80 would spell the surrogate 0xD800, and F4 90 80 80 the value 0x110000, one past the
  // last code point.
  constexpr std::pair<std::string_view, const char*> kCases[] = {
      {"a\xC0\x80", ""},  // overlong forms are read
      {"\xED\xA0\x80", "Bad UTF8 code point"},
      {"\xF4\x90\x80\x80", "UTF8 codepoint is out of range"},
      {"\x80", "Invalid UTF8 sequence length"},
      {"\xF8zzzz", "Invalid UTF8 sequence length"},
      {"\xC3z", "Invalid UTF8 data"},
      {"A\xE2\x82", "Incomplete Unicode at end of string"},
  };
  for (const auto& [text, message] : kCases) {
    EXPECT_EQ(MessageOf([&] { ToUTF16Native(text); }), message) << testing::PrintToString(text);
  }
  EXPECT_EQ(MessageOf([] { FromUTF16Native(u"\xDC00z"); }), "Bad UTF16 - leading low surrogate");
  EXPECT_EQ(MessageOf([] { FromUTF16Native(u"z\xD800"); }), "Incomplete Unicode at end of string");
  // With the bytes swapped these units are 0xD800 and 0x0041, a high surrogate followed by a
  // letter.
  EXPECT_EQ(MessageOf([] { FromUTF16(u"\x00D8\x4100", true); }), "Bad UTF16 - missing low surrogate");
  EXPECT_EQ(FromUTF16Native(u"\xD800\x0041"), "\xF0\x90\x81\x81");  // the host's order reads on
  for (const uint32_t value : {0xD800u, 0x110000u}) {
    EXPECT_NE(MessageOf([&] { FromUTF32(&value, 1, false); }), "");
  }
}

// No item is ever half converted: the caller goes on with fresh room or more input.
TEST(Unicode, BoundedConverterStopsBetweenItems) {
  size_t read;
  size_t written;
  char16_t units[2];
  // The letter takes one unit, and the one left is too small for the surrogate pair, so the
  // four-byte sequence stays unread.
  ConvertUTF8ToUTF16Native(reinterpret_cast<const uint8_t*>("a\xF0\x9F\x98\x80"), 5, units, 2, &read, &written);
  EXPECT_EQ(std::pair(read, written), std::pair(size_t{1}, size_t{1}));
  uint8_t bytes[3];
  // The euro sign needs three bytes and two are left.
  ConvertUTF16NativeToUTF8(u"a\u20AC", 2, bytes, 3, &read, &written);
  EXPECT_EQ(std::pair(read, written), std::pair(size_t{1}, size_t{1}));
  // A high surrogate at the end is no error here, since its other half may come with the next
  // input.
  ConvertUTF16NativeToUTF8(u"a\xD83D", 2, bytes, 3, &read, &written);
  EXPECT_EQ(std::pair(read, written), std::pair(size_t{1}, size_t{1}));
}

TEST(Unicode, CaseMappingIsThatOfUnicode7) {
  // The result is a difference to be subtracted from the character, not the letter itself: 65 -
  // (-32) = 97, and 0x212A - 8383 = 107, which is k.
  EXPECT_EQ(ToLower('A'), -32);
  EXPECT_EQ(ToLower(0x212A), 8383);
  EXPECT_EQ(ToLower(0x130), 199);
  EXPECT_EQ(ToUpper(0xFF), -121);
  EXPECT_EQ(ToUpper(0x131), 232);
  EXPECT_EQ(ToUpper(0x1F80), -8);
  EXPECT_EQ(LowerCase(0x10400), 0x10428u);
  EXPECT_EQ(UpperCase(0x118C0), 0x118A0u);
  // A difference of 0 means no mapping. Case partners that these letters got after Unicode 7 must
  // not show up.
  for (const uint32_t newer : {0xAB70, 0x13A0, 0x10D0, 0x1C90, 0xA7AE, 0x26A}) {
    EXPECT_EQ(ToUpper(newer), 0) << newer;
    EXPECT_EQ(ToLower(newer), 0) << newer;
  }
}

TEST(Unicode, EightBitTables) {
  int defined = 0;
  for (int byte = 1; byte < 256; ++byte) {
    const char16_t unit = PDFDocEncodingToUnicode[byte];
    // 0xFFFD marks a byte without a character. The defined ones must map back to the same byte, so
    // no two of them may share a character.
    if (unit == 0xFFFD) continue;
    ++defined;
    EXPECT_EQ(UnicodeToPDFDocEncoding(unit), byte);
  }
  EXPECT_EQ(defined, 232);
  // -1 means that the character has no byte; 0 could not say that as clearly, being a byte value
  // itself.
  for (const char16_t unit : {u'\0', u'\u00AD', u'\u0100', u'\uFFFD'}) EXPECT_EQ(UnicodeToPDFDocEncoding(unit), -1);

  for (int byte = 1; byte < 256; ++byte) {
    if (CP1252ToUnicode[byte] == 0xFFFD) continue;
    EXPECT_EQ(FromUTF16Native(UStringRef(&CP1252ToUnicode[byte], 1)), Iconv({char(byte)}, "CP1252", "UTF-8"));
  }
}

TEST(Unicode, DetectsEncodings) {
  // The UTF-32LE mark starts with the UTF-16LE mark, so the longer one has to win. Without a mark
  // the places of the zero bytes decide: A 0 is UTF-16LE, A 0 0 0 is UTF-32LE.
  constexpr std::pair<std::string_view, DetectedEncoding> kCases[] = {
      {""sv, e_det_none},
      {"abc"sv, e_det_utf8},
      {"\xEF\xBB\xBF"sv, e_det_utf8_bom},
      {"\xFF\xFE\0\0A\0\0\0"sv, e_det_utf32le_bom},
      {"\xFF\xFE"sv, e_det_utf16le_bom},
      {"A\0B\0"sv, e_det_utf16le},
      {"\0A\0B"sv, e_det_utf16be},
      {"A\0\0\1B\0"sv, e_det_utf16le},
      {"A\0\0\0"sv, e_det_utf32le},
      {"\0\0\0A\0"sv, e_det_utf32be},
      {"ABC\0"sv, e_det_utf32le},  // one zero at the end is no sign of UTF-16
      {"\x80\x81\x82\x83"sv, e_det_none},
      {"a line of a log\n\0and another one\n"sv, e_det_none},  // nor is a stray one
  };
  for (const auto& [text, encoding] : kCases) {
    EXPECT_EQ(DetectEncoding(text), encoding) << testing::PrintToString(text);
  }
  // The mark is carried over as a UTF-8 mark, and the last byte, half a unit, is dropped.
  EXPECT_EQ(ConvertDetectedToUTF8("\xFF\xFE"
                                  "A\0B"sv),
            "\xEF\xBB\xBF"
            "A");
  // After the big-endian mark the four bytes spell 0x0001F600.
  EXPECT_EQ(ConvertDetectedToUTF8("\0\0\xFE\xFF\0\1\xF6\0"sv), "\xEF\xBB\xBF\xF0\x9F\x98\x80");
}

}  // namespace
}  // namespace qox::Uni
