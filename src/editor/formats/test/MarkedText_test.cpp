#include "editor/formats/MarkedText.h"

#include <gtest/gtest.h>

#include "base/core/StringConcat.h"
#include "base/text/Unicode.h"

namespace qox::PDF::Editor {
namespace {

// Paragraphs are divided by "|", lines by "/", runs by "_"; each begins with the letters of what its marks say.
std::string Describe(const std::string& xml) {
  pugi::xml_document document;
  EXPECT_TRUE(document.load_string(xml.c_str(), pugi::parse_escapes | pugi::parse_ws_pcdata)) << xml;
  std::string result;
  for (const MarkedParagraph& paragraph : ReadMarkedText(document.first_child())) {
    if (!result.empty()) result += '|';
    if (paragraph.alignment) result += std::string(1, paragraph.alignment) + ':';
    if (paragraph.list_level) result += std::to_string(paragraph.list_level) + (paragraph.is_numbered ? "#" : "*");
    for (const MarkedRun& run : paragraph.runs) {
      if (&run != &paragraph.runs.front()) result += '_';
      const MarkedStyle& style = *run.style;
      if (style.is_bold.value_or(false)) result += 'B';
      if (style.is_italic.value_or(false)) result += 'I';
      if (style.is_underlined.value_or(false)) result += 'U';
      if (style.size > 0) result += StringPrintf("%.0f", style.size);
      if (style.times_larger > 0) result += StringPrintf("x%.2f", style.times_larger);
      if (style.colour) result += StringPrintf("#%06x", *style.colour);
      if (style.original) result += StringPrintf("g%u", *style.original);
      result += style.font + style.link + '\'';
      for (const char32_t unit : run.text) {
        const uint32_t letter = unit == U'\n' ? U'/' : unit;
        result += Uni::FromUTF32(&letter, 1, false);
      }
    }
  }
  return result;
}

TEST(MarkedText, SaysWhatTextLooksLike) {
  const std::pair<const char*, const char*> cases[] = {
      {"<T>plain</T>", "'plain"},
      {"<T> <b>a</b> c </T>", "' _B'a_' c "},
      {"<p>Hello <g id='12-3'>world</g></p>", "'Hello _g3'world"},
      {"<p><strong><span style='font-weight:normal'>a</span></strong></p>", "'a"},
      {"<p><span style='color:#00ff00;font-size:9pt'>a<i>b</i></span></p>", "9#00ff00'a_I9#00ff00'b"},
      {"<p><span style='color: rgb(255, 0, 0); font-size:large'>a</span></p>", "x1.29#ff0000'a"},
      {"<p><a href='tel:1'>a</a> b&amp;eacute;&amp;lt;</p>", "tel:1'a_' b\u00E9&lt;"},
      {"<T>a<br/>\n  b&#13;c\n d</T>", "'a/b/c d"},
      {"<T>\n <h1>a</h1>\n <p style='text-align:justifyAll'>b</p><p/>c</T>", "Bx2.00'a|A:'b||'c"},
      {"<T><ol><li>a<ul><li><p>b</p></li></ul></li></ol></T>", "1#'a|2*'b"},
  };
  for (const auto& [xml, expected] : cases) EXPECT_EQ(Describe(xml), expected) << xml;
}

}  // namespace
}  // namespace qox::PDF::Editor
