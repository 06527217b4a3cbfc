/*
 * Checks what the readers of both forms keep, drop and refuse, and that writing and reading again
 * loses no words. The words of a page are compared as one string made by GetTexts.
 */
#include "addons/ocr/RecognizedText.h"

#include <gtest/gtest.h>

#include "base/core/Exception.h"

namespace qox::PDF {
namespace {

// Each word is followed by its orientation and a blank: "a" that points left gives "aL ".
std::string GetTexts(const RecognizedPage& page) {
  std::string texts;
  for (const RecognizedParagraph& paragraph : page.paragraphs)
    for (const RecognizedLine& line : paragraph)
      for (const RecognizedWord& word : line.words) texts += word.text + word.orientation + ' ';
  return texts;
}

// A complete place, with y given as a string that has a blank and a unit; it must still count as a
// number.
constexpr char kPlace[] = "\"x\":1,\"y\":\" 2pt\",\"length\":3,\"font-size\":4";

TEST(RecognizedText, WordsThatLackSomethingAreLeftOut) {
  const std::string place = kPlace, page = "{\"Page\":[{\"num\":2,\"origin\":\"BottomLeft\",";
  // In turn: neighbours that lack a place or are no object, an orientation of two letters that
  // falls back to 'U', a text that is a number, and a size of 0.
  const std::pair<std::string, std::string> cases[] = {
      {"\"Para\":[{\"Line\":[{\"Word\":[{" + place + ",\"text\":\"a\",\"orientation\":\"L\"},{\"text\":\"b\"},5]}]}]",
       "aL "},
      {"\"Word\":[{" + place + ",\"text\":\"a\",\"orientation\":\"LR\"}]", "aU "},
      {"\"Word\":[{" + place + ",\"text\":5}]", ""},
      {"\"Word\":[{\"x\":1,\"y\":2,\"length\":3,\"font-size\":0,\"text\":\"a\"}]", ""}};
  for (const auto& [body, texts] : cases) {
    // The last page lies far beyond the two asked for and must be passed over, without growing the
    // result.
    const std::vector<RecognizedPage> pages = ReadRecognizedJson(page + body + "},{\"num\":2147483647}]}", 2);
    ASSERT_EQ(pages.size(), 2u);
    EXPECT_EQ(GetTexts(pages[1]), texts) << body;
    EXPECT_TRUE(pages[1].counts_from_bottom);
  }
  for (const char* text : {"", "[]", "{}", "{\"Page\":[{}]}", "{\"Page\":[{\"num\":0}]}"})
    EXPECT_THROW(ReadRecognizedJson(text, 1), Common::Exception) << text;
  for (const char* text : {"", "<Page/>", "<Doc><Page/></Doc>", "<Doc><Page num='1'>"})
    EXPECT_THROW(ReadRecognizedXml(text, 1), Common::Exception) << text;
  // The inner page has no number and would be an error if it were taken for one. Its end must not
  // close the outer page either, or "a" would have nowhere to go.
  constexpr char kPageInWord[] =
      "<Doc><Page num='1'><Word x='1' y='2' length='3' font-size='4'>a<Page/></Word></Page></Doc>";
  EXPECT_EQ(GetTexts(ReadRecognizedXml(kPageInWord, 1)[0]), "aU ");
}

TEST(RecognizedText, BothFormsTellTheSame) {
  RecognizedPage page;
  page.paragraphs = {{{{1, 2.5, 3, 4}, {{1, 2, 3, 4, "a<b", 'R'}, {5, 6, 7, 8, "\xC3\xA4"}}}}};
  // The empty first page shows that numbers are kept: the words must come back on page 2.
  const std::vector<RecognizedPage> pages{{}, page};
  const std::string json = WriteRecognizedJson(pages), xml = WriteRecognizedXml(pages);
  // Comparing the written JSON covers the boxes as well. The XML is compared by its words alone,
  // as its reader leaves boxes out.
  EXPECT_EQ(WriteRecognizedJson(ReadRecognizedJson(json, 2)), json);
  EXPECT_NE(xml.find("<Page num=\"1\" dpi=\"300.000000\" origin=\"TopLeft\" />"), xml.npos) << xml;
  EXPECT_NE(xml.find("<Line box=\"1 2.5 3 4\" id=\"1\">"), xml.npos) << xml;
  EXPECT_EQ(GetTexts(ReadRecognizedXml(xml, 2)[1]), GetTexts(page));
}

}  // namespace
}  // namespace qox::PDF
