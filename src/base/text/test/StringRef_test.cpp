/*
 * Exercises the non-owning string view and the helpers built on it: comparing, searching, slicing,
 * number parsing, UTF-8 stepping, decoding, edit distance, hashing and tokenizing. The slicing
 * results are views into the text they came from, while decoders and transforms write into a
 * stream that the caller supplies and return what they added. Much of the checking is about edges:
 * empty views, positions at the end, overflow, malformed bytes, and what a failed call leaves
 * behind.
 */
#include "base/core/StringRef.h"

#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "base/core/StringStream.h"
#include "base/core/UStringRef.h"
#include "base/text/Base64Text.h"
#include "base/text/StringHasher.h"
#include "base/text/StringRefTokenizer.h"
#include "base/text/Unicode.h"

namespace qox {
namespace {

using namespace std::string_view_literals;
using Pair = std::pair<StringRef, StringRef>;

// A new tokenizer already stands on its first token, so that one is taken before the first call of
// Next.
std::vector<StringRef> Tokens(StringRefTokenizer tokenizer) {
  std::vector<StringRef> tokens = {tokenizer.Token()};
  while (tokenizer.Next()) tokens.push_back(tokenizer.Token());
  EXPECT_TRUE(tokenizer.AtEnd());
  return tokens;
}

TEST(StringRef, ComparesIgnoringCase) {
  EXPECT_TRUE(StringRef("STRASSE\xC3\x84").EqualsIgnoreCase("strasse\xC3\xA4"));
  // U+212A lowercases to k but takes three bytes where k takes one. It equals neither k nor kab,
  // which has its byte length.
  EXPECT_FALSE(StringRef("\xE2\x84\xAA").EqualsIgnoreCase("k"));
  EXPECT_FALSE(StringRef("\xE2\x84\xAA").EqualsIgnoreCase("kab"));
  EXPECT_TRUE(StringRef("A\xFF"
                        "b")
                  .EqualsIgnoreCase("a\xFF"
                                    "b"));  // no UTF-8: compared as it is
  // Case is ignored up to the malformed byte: A still matches a before 0xFF, but b no longer
  // matches B after it.
  EXPECT_FALSE(StringRef("A\xFF"
                         "b")
                   .EqualsIgnoreCase("a\xFF"
                                     "B"));
  EXPECT_TRUE(StringRef(" a b-c ").EqualsIgnoring("ab -c", " -"));
  EXPECT_FALSE(StringRef("ab").EqualsIgnoring("a c", " "));
  // Ordering stops at the shared zero byte, so b and c behind it are not compared.
  EXPECT_FALSE(StringRef("a\0b"sv) < StringRef("a\0c"sv));  // as strncmp
  EXPECT_TRUE(StringRef("ab") < StringRef("abc"));
}

TEST(StringRef, Searches) {
  const StringRef text = "xxabcx";
  EXPECT_EQ(text.Find("abc"), 2u);
  EXPECT_EQ(text.Find(""), 0u);
  EXPECT_EQ(StringRef("abc").Find("abcd"), StringRef::kNotFound);
  EXPECT_EQ(text.FindChar('x', 2), 5u);
  EXPECT_EQ(text.FindChar('x', 6), StringRef::kNotFound);
  // The last argument is the length of the searched range, and the match must fit in it: bc at 3
  // needs two characters. A length past the end is cut, as with 100.
  EXPECT_EQ(text.FindInRange("bc", 3, 2), 3u);
  EXPECT_EQ(text.FindInRange("bc", 3, 1), StringRef::kNotFound);
  EXPECT_EQ(text.FindInRange("x", 5, 100), 5u);
  EXPECT_EQ(text.FindFirstOf("cb"), 3u);
  EXPECT_EQ(text.FindFirstOf("x", 2), 5u);
  EXPECT_EQ(text.FindFirstOf("0123456789\xFF"), StringRef::kNotFound);
}

TEST(StringRef, Slices) {
  const StringRef text = "abcdef";
  EXPECT_EQ(text.SubView(3), "def");
  // A negative start counts from the end, so -2 in six characters is index 4.
  EXPECT_EQ(text.SubView(-2, 1), "e");
  EXPECT_EQ(text.SubView(6, 1).data(), nullptr);
  EXPECT_EQ(text.SplitAtChar('c'), Pair("ab", "def"));
  EXPECT_EQ(text.After("xyz"), Pair("abcdef", ""));
  // A delimiter at the very end adds no empty item, but one at the start does, and empty text
  // still gives one item.
  EXPECT_EQ(StringRef("a,,b,").Split(','), (std::vector<StringRef>{"a", "", "b"}));
  EXPECT_EQ(StringRef(",a").Split(','), (std::vector<StringRef>{"", "a"}));
  EXPECT_EQ(StringRef().Split(','), (std::vector<StringRef>{""}));
  EXPECT_EQ(StringRef("  one, two").NextToken(" ,"), Pair("one", "two"));
  EXPECT_EQ(StringRef("fooBar").SplitCamelCase(), Pair("foo", "Bar"));
  // The last capital of a run belongs to the word after it.
  EXPECT_EQ(StringRef("ABCdef").SplitCamelCase(), Pair("AB", "Cdef"));
  EXPECT_EQ(StringRef("key=[ value ]").ExtractBetween("[", "]", " "), "value");
  // Without the closing mark the result is empty, not the rest of the text.
  EXPECT_EQ(StringRef("key=[ value").ExtractBetween("[", "]", " "), "");
  // Each call that succeeds shortens the view: Name:b becomes me:b, then :b, then a lone colon.
  StringRef rest = "Name:b";
  EXPECT_FALSE(rest.ConsumePrefix("na"));
  EXPECT_TRUE(rest.ConsumePrefixIgnoreCase("na"));
  EXPECT_EQ(rest.TakeUntilChar(':'), "me");
  EXPECT_TRUE(rest.ConsumeSuffix("b"));
  EXPECT_EQ(rest, ":");
}

// Runs one parser over texts it must read and texts it must refuse. The value starts as 77, so a
// refused text that still wrote its output is caught.
template <class T>
void ExpectParsed(bool (StringRef::*parse)(T*) const noexcept, std::vector<std::pair<StringRef, T>> good,
                  std::vector<StringRef> bad) {
  for (const auto& [text, expected] : good) {
    T value = 77;
    EXPECT_TRUE((text.*parse)(&value)) << text.View();
    EXPECT_EQ(value, expected) << text.View();
  }
  for (const StringRef text : bad) {
    T value = 77;
    EXPECT_FALSE((text.*parse)(&value)) << text.View();
    EXPECT_EQ(value, T{77}) << text.View();
  }
}

TEST(StringRef, ParsesNumbers) {
  // Leading blanks are skipped and a blank ends the number, so "42 xyz" is read but "42x" is not.
  // Leading zeros are fine before other digits, yet 00 is refused.
  ExpectParsed<uint32_t>(
      &StringRef::ParseUInt32,
      {{"0", 0}, {"  42", 42}, {"42 xyz", 42}, {"4294967295", 4294967295}, {"0004294967295", 4294967295}},
      {"", "00", " ", "42x", "-1", "4294967296", "42949672950"});
  // Leading zeros don't count towards the eight digits that fit. Blanks alone read as 0, but empty
  // text is refused.
  ExpectParsed<uint32_t>(&StringRef::ParseHexUInt32, {{"fF", 255}, {"  0", 0}, {" ", 0}, {"00012345678 z", 0x12345678}},
                         {"", "123456789", "1g"});
  // The prefix picks the base: 0x1A is 26 and 010 is octal 8. Values out of range end at the
  // nearest limit, empty text reads as 0, and a trailing blank is refused.
  ExpectParsed<int32_t>(&StringRef::ParseInt32,
                        {{"0x1A", 26}, {"010", 8}, {"", 0}, {"4294967296", 2147483647}, {"-99999999999", INT32_MIN}},
                        {"12 ", "-", "1\0"sv, "000000000000000000000000000000001"});
  // FFFFFFFF is not taken as the bits of -1 but held at the largest value.
  ExpectParsed<int32_t>(&StringRef::ParseHexInt32, {{"1a", 26}, {"FFFFFFFF", 2147483647}}, {"", "-1", "1 "});
  ExpectParsed<double>(&StringRef::ParseDouble, {{"-1.5e3", -1500}, {"", 0}}, {"1,5", "1.5 ", "x"});

  StringRef text = "12.5pt";
  double number;
  EXPECT_TRUE(text.ConsumeDouble(&number));
  EXPECT_EQ(number, 12.5);
  EXPECT_FALSE(text.ConsumeDouble(&number));
  EXPECT_EQ(text, "pt");
  text = "17 0 R";
  uint32_t id;
  EXPECT_TRUE(text.ConsumeUInt32(&id));
  EXPECT_EQ(id, 17u);
  // Unlike ParseUInt32, consuming skips no leading blank, and a failed call leaves the view as it
  // was.
  EXPECT_FALSE(text.ConsumeUInt32(&id));
  EXPECT_EQ(text, " 0 R");

  bool flag = false;
  EXPECT_TRUE(StringRef(" TRUE ").ParseBool(&flag) && flag);
  EXPECT_TRUE(StringRef("false or so").ParseBool(&flag) && !flag);
  EXPECT_FALSE(StringRef("yes").ParseBool(&flag));
}

TEST(StringRef, StepsThroughUTF8) {
  StringRef text = "a\xC3\xA9\xE2\x82";
  EXPECT_EQ(text.PopFrontCodePoint(), 'a');
  EXPECT_EQ(text.PopFrontCodePoint(), 0xE9u);
  uint32_t c = 0;
  // The three-byte sequence lacks its last byte. The overload with an output reports this as 0
  // bytes read; the one without has no way to return it and throws.
  EXPECT_EQ(text.PopFrontCodePoint(&c), 0u);
  EXPECT_THROW(text.PopFrontCodePoint(), Uni::UnicodeException);
  text = "a\xC3\xA9";
  EXPECT_EQ(text.PopBackCodePoint(&c), 2u);
  EXPECT_EQ(c, 0xE9u);
  EXPECT_EQ(text, "a");
  // Two continuation bytes without a lead byte are no code point from the back either.
  text = "\x80\x80";
  EXPECT_THROW(text.PopBackCodePoint(&c), Uni::UnicodeException);
}

TEST(StringRef, TransformsIntoSinks) {
  FlexStringStream<16> out;
  out << "<";
  const std::string upper(1000, 'A');
  // The result leaves out the "<" already in the stream, and 1000 letters don't fit the 16
  // characters the stream is declared with.
  EXPECT_EQ(stringref_detail::do_transform(upper + "\xC3\x84", out, Uni::LowerCase),
            std::string(1000, 'a') + "\xC3\xA4");
  EXPECT_THROW(stringref_detail::do_transform("ab\xC3", out, Uni::LowerCase), Common::Exception);
  out.Clear();
  EXPECT_EQ(StringRef("a%20b+%C3%a9").PercentDecoded(out), "a b+\xC3\xA9");
  // A failed decode gives an empty view and takes back what it wrote: the stream still holds the
  // earlier result afterwards.
  for (const StringRef bad : {"%", "a%2", "%zz", "%-1"}) EXPECT_TRUE(bad.PercentDecoded(out).empty()) << bad.View();
  EXPECT_EQ(out.GetStringRef(), "a b+\xC3\xA9");
  // Each line ends up with four tabs, also the one that had a tab already and the empty one after
  // the last line break.
  EXPECT_EQ(StringRef("\ta\r\nb\n").IndentLines(), "\t\t\t\ta\r\n\t\t\t\tb\n\t\t\t\t");
  std::string text = "a\r\nb\rc\r\r\n";
  // CR LF becomes one line feed and a lone CR another, so CR CR LF gives two.
  NormalizeLineEndings(text);
  EXPECT_EQ(text, "a\nb\nc\n\n");
}

TEST(Base64Text, DecodesWhatItEncodesAndStopsAtTheRest) {
  const std::pair<const char*, std::string> cases[] = {{"", ""},
                                                       {"AA==", std::string(1, '\0')},
                                                       {"YWI=", "ab"},
                                                       {"YWJj", "abc"},
                                                       {"+/+/YQ==",
                                                        "\xfb\xff\xbf"
                                                        "a"}};
  for (const auto& [text, bytes] : cases) {
    EXPECT_EQ(Common::Base64EncodeText(bytes.data(), bytes.size()), text);
    EXPECT_EQ(Common::Base64DecodeText(text), bytes);
  }
  // This decoder doesn't throw but returns what it has: padding ends the text, even with more
  // groups behind it.
  EXPECT_EQ(Common::Base64DecodeText("YWI=YWJj"), "ab");
  // Y and W carry 12 bits, enough for one byte before the bad character. In the next case the
  // fifth character adds 6 bits, too few for a byte.
  EXPECT_EQ(Common::Base64DecodeText("YW!I"), "a");
  EXPECT_EQ(Common::Base64DecodeText("YWJjY"), "abc");
}

TEST(StringRef, DecodesBase64) {
  // Padding may be missing, and spare bits are ignored: TR and TQ differ in the last 4 of their 12
  // bits, so both give M.
  constexpr std::pair<std::string_view, std::string_view> kGood[] = {
      {"", ""},
      {"TWFu", "Man"},
      {"TWE=", "Ma"},
      {"TQ==", "M"},
      {"TQ", "M"},
      {"TR==", "M"},
      {"+/+/AA", "\xFB\xFF\xBF\0"sv},
  };
  StdStringStream out;
  out << "kept";
  for (const auto& [text, bytes] : kGood) EXPECT_EQ(StringRef(text).Base64Decoded(out), bytes) << text;
  EXPECT_EQ(StringRef("TW\r\nFu\n").Base64DecodedMultiline(out), "Man");
  // A single character left over holds 6 bits and no whole byte; here that is an error.
  EXPECT_THROW(StringRef("TWFuT").Base64Decoded(out), Common::Exception);
  try {
    StringRef("T Fu").Base64Decoded(out);
    ADD_FAILURE();
  } catch (const Common::Exception& e) {
    // The message shows the character in octal: a blank is 32, or 40 in octal.
    EXPECT_EQ(e.GetMessage(), "Invalid Base64 character: '\\40'\n");
  }
}

TEST(StringRef, MeasuresEdits) {
  EXPECT_EQ(StringRef("abc").EditDistance("abd", true), 1u);
  // Without substitution, changing c to d costs a deletion and an insertion.
  EXPECT_EQ(StringRef("abc").EditDistance("abd", false), 2u);
  EXPECT_EQ(StringRef("kitten").EditDistance("sitting", true), 3u);
  EXPECT_EQ(StringRef("").EditDistance("abc", true), 3u);
  // Short views are measured in another way than long ones, with the same result.
  const std::string text = "The quick brown fox jumps over the lazy dog",
                    typo = "Thequick brawn fix jumped ower the lazy cog";
  // Equal characters in front lengthen both texts but leave the distance as it was.
  const std::string same(65, '=');
  for (const bool substitution : {false, true}) {
    const uint32_t distance = StringRef(text).EditDistance(typo, substitution);
    // Five letters are replaced, one blank is dropped and one d is added: 5 + 2 = 7, or 5 * 2 + 2
    // = 12 when a replacement costs two.
    EXPECT_EQ(distance, substitution ? 7u : 12u);
    EXPECT_EQ(StringRef(typo).EditDistance(text, substitution), distance);
    EXPECT_EQ(StringRef(same + text).EditDistance(same + typo, substitution), distance);
  }
}

TEST(StringRef, HashesPiecesAlike) {
  StringHasher hasher;
  EXPECT_EQ(hasher.Hash(), StringRef().Hash());
  // Where the text is cut, even into an empty piece, must not change the hash.
  for (const StringRef piece : {"some", "", " text that is longer than one", " block"}) hasher.Add(piece);
  EXPECT_EQ(hasher.Hash(), StringRef("some text that is longer than one block").Hash());
  EXPECT_NE(hasher.Hash(), 0u);
}

TEST(StringRef, Tokenizes) {
  using T = StringRefTokenizer;
  using List = std::vector<StringRef>;
  EXPECT_EQ(Tokens(T("a,b,c,", ",")), (List{"a", "b", "c"}));
  // Two delimiters in a row hold an empty token unless collapsing is asked for.
  EXPECT_EQ(Tokens(T("a,,b", ",")), (List{"a", "", "b"}));
  EXPECT_EQ(Tokens(T("a,,b", ",", "", T::e_collapse)), (List{"a", "b"}));
  EXPECT_EQ(Tokens(T(",a", ",")), (List{"", "a"}));
  EXPECT_EQ(Tokens(T(",a", ",", "", T::e_skip_leading)), (List{"a"}));
  EXPECT_EQ(Tokens(T(" a , b ", ",", " ")), (List{"a", "b"}));
  // The delimiter is the whole string, so a single colon stays in the token.
  EXPECT_EQ(Tokens(T("x::y:", "::")), (List{"x", "y:"}));
  EXPECT_TRUE(T("", ",").AtEnd());
}

TEST(UStringRef, FindsInSmallAndLargeSets) {
  // Both sets must give the same answers; the larger one also holds U+3000, which doesn't fit in a
  // byte.
  for (const char16_t* set : {u"+*", u"+*012345678\u3000"}) {
    EXPECT_EQ(UStringRef(u"ab*").FindFirstOf(set), 2u);
    EXPECT_EQ(UStringRef(u"ab*").FindFirstOf(set, 3), UStringRef::kNotFound);
    EXPECT_TRUE(UStringRef(u"*+Font").TrimStart(set).View() == u"Font");
  }
}

}  // namespace
}  // namespace qox
