/*
 * Checks the UTF-16 string class and its conversions to and from bytes. Text enters through a
 * source encoding and leaves as a name, UTF-8, UTF-32, PDF text or ASCII, and where a format can
 * hold it the trip back must give the same text. The Write functions fill a buffer of the
 * caller's, so their results at too small a size matter as much as the text. The last test covers
 * a string that borrows its body from a std::u16string.
 */
#include "base/text/UString.h"

#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "base/core/StringStream.h"

namespace qox {
namespace {

using namespace std::string_view_literals;

std::string NameOf(const UString& text) {
  StdStringStream out;
  return text.ConvertToName(out).ToStdString();
}

TEST(UString, AnyBytesSurviveAsName) {
  constexpr std::string_view kBytes = "\x00\x41\x5C\x78\x80\xA0\xC3\xE0\xED\xF0\xF4\xFF"sv;
  std::vector<std::string> texts = {""};
  for (size_t i = 0; i < texts.size(); ++i) {
    // A copy, not a reference: push_back below can move the vector's strings while this one is
    // still in use.
    const std::string text = texts[i];
    ASSERT_EQ(NameOf(UString(text, UString::e_src_escaped_bytes)), text) << testing::PrintToString(text);
    for (const char c : kBytes) {
      if (text.size() < 4) texts.push_back(text + c);
    }
  }
  // Twelve bytes in texts of up to four: 1 + 12 + 144 + 1728 + 20736.
  EXPECT_EQ(texts.size(), 22621u);
  // A byte that is no UTF-8 is kept as an escape, and a real backslash is doubled so that it can't
  // be mistaken for one.
  EXPECT_EQ(UString("A\xFF", UString::e_src_escaped_bytes).ConvertToUtf8(), "A\\xFF");
  EXPECT_EQ(UString("\xC3\xA9\\x", UString::e_src_escaped_bytes).ConvertToUtf8(), "\xC3\xA9\\\\x");
}

TEST(UString, BrokenEscapeIsNoName) {
  for (const char16_t* text : {u"\\x00", u"a\\x4", u"\\xZZ"}) {
    EXPECT_THROW(NameOf(UString(text)), Common::Exception);
  }
}

TEST(UString, ReadsEightBitText) {
  struct Case {
    std::string_view bytes;
    int encoding;
    std::u16string_view units;
  };
  // ASCII stops at the zero byte but keeps the length of four. In PDF text the byte-order mark
  // picks the encoding and is dropped, as is an odd last byte. The unknown encoding 8 gives empty
  // text.
  constexpr Case kCases[] = {
      {"ab\0c"sv, UString::e_src_ascii, u"ab\0\0"sv},
      {"\xE9\x80"sv, UString::e_src_default, u"\u00E9\u0080"sv},
      {"\x80\xA0"sv, UString::e_src_pdfdoc, u"\u2022\u20AC"sv},
      {"\x80"sv, UString::e_src_cp1252, u"\u20AC"sv},
      {"\xFF\xFE"
       "A\0"sv,
       UString::e_src_pdftext, u"A"sv},
      {"\xFE\xFF\0A\0"sv, UString::e_src_pdftext, u"A"sv},
      {"\xEF\xBB\xBF\xC3\xA9"sv, UString::e_src_pdftext, u"\u00E9"sv},
      {"AB"sv, UString::e_src_pdftext, u"AB"sv},
      {"\x04\x10"sv, UString::e_src_utf16be, u"\u0410"sv},
      {"\xFE\xFF\x04\x10"sv, UString::e_src_utf16be, u"\u0410"sv},
      {"\xC3\xA9"sv, UString::e_src_utf8, u"\u00E9"sv},
      {"abc"sv, 8, u""sv},
  };
  for (const Case& c : kCases) {
    const UString text(c.bytes, UString::SourceEncoding(c.encoding));
    EXPECT_TRUE(text.View().View() == c.units) << testing::PrintToString(c.bytes) << " as " << c.encoding;
  }
  UString text(u"old");
  // A failed assignment must leave the old text in place.
  EXPECT_THROW(AssignText(text, nullptr, 3, 0), Common::Exception);
  EXPECT_THROW(text.Assign("\xC3", UString::e_src_utf8), Common::Exception);
  EXPECT_EQ(text, UString(u"old"));
}

// What a PDF text holds must be read back as the same string, also when it looks like a byte-order mark.
TEST(UString, PDFTextReadsBack) {
  // The second value is the size in bytes. Text that fits PDFDocEncoding takes one byte per
  // character; other text takes a two-byte mark and two bytes per unit. U+00FE U+00FF would fit in
  // two bytes but then read as a mark, so it takes 2 + 4 = 6.
  const std::pair<UString, size_t> kCases[] = {
      {u"", 0},
      {u"abc\u20AC", 4},
      {u"\u0100", 4},
      {UString(u"a\0b", 3), 8},
      {u"\u00FE\u00FF", 6},
      {u"\u00FF\u00FEa", 8},
      {u"\u00EF\u00BB\u00BF", 8},
  };
  for (const auto& [text, size] : kCases) {
    const auto bytes = text.ConvertToPDFText();
    EXPECT_EQ(bytes.size(), size) << text;
    if (text.View().View().find(u'\0') == std::u16string_view::npos) {
      EXPECT_EQ(UString(bytes.GetStringRef(), UString::e_src_pdftext), text) << text;
    }
  }
  char out[7];
  // Seven bytes hold the mark and two units; the odd byte is left over, as no unit is split.
  EXPECT_EQ(WritePDFText(u"abc", out, sizeof out, true), 6u);
  EXPECT_EQ(std::string_view(out, 6), "\xFE\xFF\0a\0b"sv);
}

TEST(UString, ConvertsIntoTheRoomThereIs) {
  char out[8];
  const UString text(u"a\u00E9");
  // A null buffer asks for the size: one letter, six characters of escape and the terminating zero
  // make 8.
  EXPECT_EQ(WriteAscii(text, nullptr, 0, true, false), 8u);
  EXPECT_EQ(WriteAscii(text, out, 8, true, false), 8u);
  EXPECT_STREQ(out, "a\\U00E9");
  // With one byte less the escape is left out whole, and the zero follows the a.
  EXPECT_EQ(WriteAscii(text, out, 7, true, false), 2u);
  EXPECT_STREQ(out, "a");
  EXPECT_EQ(WriteAscii(text, out, 7, false, false), 7u);
  EXPECT_EQ(WriteAscii(text, out, 2, false, true), 2u);
  EXPECT_EQ(out[1], '\xE9');
  EXPECT_EQ(UString(u"\xDE00z\xD83D\xDE00\xD83D").ConvertToUtf8(), "\uFFFDz\U0001F600\uFFFD");
  EXPECT_EQ(WriteUtf8(text, nullptr, 0, true), 4u);
  // UTF-8 is cut by bytes, so the two-byte letter loses its second half to the zero.
  EXPECT_EQ(WriteUtf8(text, out, 3, true), 3u);
  EXPECT_STREQ(out, "a\xC3");
  uint32_t values[2];
  // The result is the room needed, two code points and the zero, not the two values written.
  EXPECT_EQ(WriteUtf32(u"\U0001F600b", values, 2, true), 3u);
  EXPECT_EQ(values[0], 0x1F600u);
  EXPECT_EQ(UString(u"\xD800"
                    u"Ab\xDC00\xD800")
                .ConvertToUtf32(),
            U"\x81"
            U"b\xDC00\x81");
}

TEST(UString, ComparesAndCuts) {
  const UString abc(u"abc");
  EXPECT_EQ(abc.Compare(u"ab", 2), 0);
  EXPECT_EQ(abc.Compare(u"ab"), 1);
  // U+1F600 starts with the unit 0xD83D, which is below 0xFFFF, though its code point is higher.
  EXPECT_EQ(UString(u"\uFFFF").Compare(u"\U0001F600"), 1);  // by units
  EXPECT_EQ(abc.SubStr(1, 1), UString(u"b"));
  // A start at the very end gives empty text; one past it throws.
  EXPECT_TRUE(abc.SubStr(3).Empty());
  EXPECT_THROW(abc.SubStr(4), std::out_of_range);
  EXPECT_THROW(abc.SubStr(-1), std::out_of_range);
  EXPECT_THROW(UString(u"abc", -1), std::length_error);
  UString mixed(u"\u00C9A\u01C5\u212A");
  mixed.ToLower();
  EXPECT_EQ(mixed, UString(u"\u00E9a\u01C5k"));
}

TEST(UString, BorrowedBodyIsWrittenAndKept) {
  std::u16string body = u"body";
  {
    UString borrowed = UString::Borrow(&body);
    borrowed = UString(u"new");
    // Appending a string to itself reads the body that is being grown.
    borrowed += borrowed;
    UString moved = std::move(borrowed);
  }
  EXPECT_TRUE(body == u"newnew");
  // The caller owns the released string. A borrowed body can't be given away itself, so its text
  // is handed over in a new string and the body is left empty.
  const std::unique_ptr<std::u16string> released(UString::Borrow(&body).ReleaseBody());
  EXPECT_TRUE(*released == u"newnew" && body.empty());
  UString gone(u"a");
  UString taker = std::move(gone);
  // A string that was moved from can be assigned to again.
  gone = taker;
  EXPECT_EQ(gone, taker);
}

}  // namespace
}  // namespace qox
