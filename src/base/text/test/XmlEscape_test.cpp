#include "base/text/XmlEscape.h"

#include <gtest/gtest.h>

#include "base/text/Unicode.h"

namespace qox {
namespace {

TEST(XmlEscape, Utf8) {
  const struct {
    const char* text;
    const char* element;
    const char* attribute;
  } cases[] = {{"a<\"b'\">&\u00e4", "a&lt;&quot;b'&quot;&gt;&amp;\u00e4", "a&lt;&quot;b'&quot;&gt;&amp;\u00e4"},
               {"\r\n", "&#13;\n", "&#13;"},
               {"\r", "\r", "&#13;"},
               {"\n\t\x01", "\n\t&#9;", "&#10;&#9;&#9;"},
               {"", "", ""}};
  for (const auto& c : cases) {
    EXPECT_EQ(XMLEscape(c.text), c.element);
    EXPECT_EQ(XMLEscapeAttribute(c.text), c.attribute);
  }
}

TEST(XmlEscape, Ascii) {
  const std::pair<uint32_t, const char*> cases[] = {
      {0xE9, "&#xE9;"}, {0xFF, "&#x00FF;"}, {0x20AC, "&#x20AC;"}, {0xFFFF, "&#x00FFFF;"}, {0x1F600, "&#x01F600;"},
      {'A', "A"},       {'\t', "&#x09;"},   {'\'', "'"},          {'<', "&lt;"}};
  char buffer[32];
  for (const auto& [code_point, text] : cases) {
    XMLEscapeChar(code_point, buffer, sizeof buffer);
    EXPECT_STREQ(buffer, text);
  }
  XMLEscapeChar('A', buffer, 1);
  EXPECT_STREQ(buffer, "");
  XMLEscapeChar('<', buffer, 3);
  EXPECT_STREQ(buffer, "&l");
  EXPECT_EQ(XMLEscapeUnitsToAscii(u"a\U0001F600"), "a&#xD83D;&#xDE00;");
  const char16_t broken[] = {0xD83D, 0xDE00, 0xDE00, 'b', 0xD83D};
  EXPECT_EQ(XMLEscapeCodePointsToAscii({broken, 5}), "&#x1F600;&#xDE00;b&#xD83D;");
}

TEST(XmlEscape, SafeUtf8HasTabsForWhatXmlForbids) {
  const char16_t text[] = {'A', 1, 0xFFFF, 0xDC00, 0xD83D, 0xDE00, 0xD83D, '<', '\n', 0xD800, 0};
  EXPECT_EQ(ToXMLSafeUtf8({text, 11}), "A\t\t\t\U0001F600\t<\n\t");
  EXPECT_EQ(ToXMLText({text, 11}), "A\t\t\t\U0001F600\t&lt;\n\t");
}

TEST(XmlEscape, Unescape) {
  for (const auto& [text, plain] : {std::pair{"&amp;lt;", "&lt;"},
                                    {"&#x41;&#65;&#233;", "AA\u00e9"},
                                    {"&lt;&gt;&quot;&apos;", "<>\"'"},
                                    {"&#X41;&#xZZ;&#;&lambda;&x", "&#X41;&#xZZ;&#;&lambda;&x"},
                                    {"a & b &lt; c", "a & b < c"},
                                    {"&#65 &lt;", "&#65 <"}})
    EXPECT_EQ(XMLUnescape(text), plain);
  EXPECT_THROW(XMLUnescape("&#xD800;"), Uni::UnicodeException);
}

}  // namespace
}  // namespace qox
