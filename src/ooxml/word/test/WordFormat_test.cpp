// What the properties of Word's styles, lists and tables make of text.
#include <gtest/gtest.h>

#include "ooxml/word/test/WordFile.h"

namespace qox::OOXML {
namespace {

using Layout::ResolvedFormat;
using Layout::ResolvedParagraph;

// The index counts all elements of the body, tables too. The one it leads to must exist and be a
// paragraph.
const Layout::Paragraph& GetParagraph(const Layout::FlowDocument& document, int index = 0) {
  const Layout::Element* at = document.GetBody().First();
  while (index--) at = at->Next();
  return *Layout::As<Layout::Paragraph>(at);
}

// The first string goes into a character style, the second into the run that uses it. Sizes are in
// units of which a point has 40, so w:sz, in half points, counts 20 each: 30 makes 600.
TEST(WordFormat, RunsChangeWhatTheirStyleStates) {
  constexpr uint32_t kRed = 0xFFFF0000;
  // A single strike takes the place of a double one, small capitals that of capitals, and an
  // underline without a color keeps the one of the style. A spacing of 40 would be 80 units, but
  // letters at 200% double it, so 40 are stored. With w:cs the run looks at w:bCs and w:szCs: the
  // bold of the style is gone, but its size stays until w:szCs states another.
  const struct {
    std::string style, own;
    uint32_t flags;
    Layout::Unit size = 480, spacing = 0;
    uint32_t underline_color = 0;
  } cases[] = {
      {"<w:dstrike/>", "<w:strike/>", Layout::e_strike},
      {"<w:dstrike/>", "<w:strike w:val='0'/>", 0},
      {"<w:caps/>", "<w:smallCaps/>", Layout::e_small_capitals},
      {"<w:u w:val='single' w:color='FF0000'/>", "<w:u w:val='double'/>", 0, 480, 0, kRed},
      {"<w:u w:val='single' w:color='FF0000'/>", "<w:u w:val='single' w:color='auto'/>", 0},
      {"<w:w w:val='200'/>", "<w:spacing w:val='40'/>", 0, 480, 40},  // it is stretched with the letters
      {"<w:b/><w:sz w:val='30'/>", "<w:cs/>", 0, 600},
      {"<w:b/><w:sz w:val='30'/>", "<w:cs/><w:bCs/><w:szCs w:val='20'/>", Layout::e_bold, 400},
      {"<w:bCs/><w:szCs w:val='20'/>", "", 0},
      {"<w:sz w:val='30'/>", "<w:sz w:val='0'/>", 0, 600},  // no text is that small
  };
  for (const auto& one : cases) {
    const auto document =
        WordFile(Paragraph(MakeRun("a", "<w:rStyle w:val='C'/>" + one.own)))
            .Add("styles", "styles",
                 "<w:style w:type='character' w:styleId='C'><w:rPr>" + one.style + "</w:rPr></w:style>")
            .Read();
    const auto* run = Layout::As<Layout::TextRun>(GetParagraph(*document).First());
    const ResolvedFormat format = run->style->Resolve().text;
    const std::string what = one.style + " " + one.own;
    EXPECT_EQ(format.flags, one.flags) << what;
    EXPECT_EQ(format.size, one.size) << what;
    EXPECT_EQ(format.spacing, one.spacing) << what;
    EXPECT_EQ(format.underline_color, one.underline_color) << what;
  }
}

// An empty paragraph has no run, so the style of its mark decides how high the line is: 60 half
// points are 1200 units.
TEST(WordFormat, MarksHaveStylesOfCharacters) {
  const auto document =
      WordFile(Paragraph("", "<w:rPr><w:rStyle w:val='C'/></w:rPr>"))
          .Add("styles", "styles",
               "<w:style w:type='character' w:styleId='C'><w:rPr><w:sz w:val='60'/></w:rPr></w:style>")
          .Read();
  EXPECT_EQ(GetParagraph(*document).style->Resolve().text.size, 1200) << "of the empty line";
}

// The list has its text at an inch, the base of the style at half an inch.
TEST(WordFormat, StylesInListsKeepTheIndentsThatTheyState) {
  // Indents are in twentieths of a point and become two units each, so 1440 gives 2880.
  const std::string level =
      "<w:abstractNum w:abstractNumId='1'><w:lvl w:ilvl='0'><w:pPr><w:ind w:left='1440'/></w:pPr></w:lvl>"
      "<w:lvl w:ilvl='1'><w:pPr><w:ind w:left='2880'/></w:pPr></w:lvl></w:abstractNum>"
      "<w:num w:numId='1'><w:abstractNumId w:val='1'/></w:num>";
  const auto style = [](const std::string& id, const std::string& base, const std::string& properties) {
    return "<w:style w:type='paragraph' w:styleId='" + id + "'><w:basedOn w:val='" + base + "'/><w:pPr>" + properties +
           "</w:pPr></w:style>";
  };
  const std::string in_list = "<w:numPr><w:numId w:val='1'/></w:numPr>";
  const std::string styles = style("Base", "", "<w:ind w:left='720'/>") + style("Item", "Base", in_list) +
                             style("Own", "Base", in_list + "<w:ind w:left='2160'/>") + style("Child", "Own", "");
  // The indent of the list beats the one that Item inherits from Base, but not the one that Own
  // states beside its list, and Child gets that from Own. A level in the paragraph itself beats
  // the style again, which gives 5760. Number 0 takes the paragraph out of the list and leaves no
  // indent at all.
  const struct {
    std::string properties;
    Layout::Unit indent;
  } cases[] = {{"<w:pStyle w:val='Item'/>", 2880},
               {"<w:pStyle w:val='Own'/>", 4320},
               {"<w:pStyle w:val='Child'/>", 4320},
               {"<w:pStyle w:val='Own'/><w:numPr><w:ilvl w:val='1'/></w:numPr>", 5760},
               {"<w:pStyle w:val='Own'/><w:numPr><w:numId w:val='0'/></w:numPr>", 0}};
  for (const auto& one : cases) {
    const auto document = WordFile(Paragraph(MakeRun("a"), one.properties))
                              .Add("styles", "styles", styles)
                              .Add("numbering", "numbering", level)
                              .Read();
    const Layout::Paragraph& paragraph = GetParagraph(*document);
    EXPECT_EQ(Layout::Unit(paragraph.style->Get<&ResolvedParagraph::start_indent>()), one.indent) << one.properties;
  }
}

// The standard style has 12 points.
TEST(WordFormat, TablesOfOlderDocumentsSetTheSizeOfStandardText) {
  // In mode 15 the 24 half points of the style stay, which is 480. In mode 14 the 16 of the table
  // win, or the 22 of the defaults if the table style has other properties but no size. An empty
  // table style changes nothing, and neither does any with defaults of 20.
  const struct {
    std::string mode, in_defaults, in_table;
    Layout::Unit size;
  } cases[] = {{"15", "22", "<w:sz w:val='16'/>", 480},
               {"14", "22", "<w:sz w:val='16'/>", 320},
               {"14", "22", "<w:b/>", 440},
               {"14", "22", "", 480},
               {"14", "20", "<w:sz w:val='16'/>", 480}};
  for (const auto& one : cases) {
    const std::string styles =
        "<w:docDefaults><w:rPrDefault><w:rPr><w:sz w:val='" + one.in_defaults +
        "'/></w:rPr></w:rPrDefault></w:docDefaults>"
        "<w:style w:type='paragraph' w:default='1' w:styleId='N'><w:rPr><w:sz w:val='24'/></w:rPr></w:style>"
        "<w:style w:type='table' w:default='1' w:styleId='T'><w:rPr>" +
        one.in_table + "</w:rPr></w:style>";
    const auto document =
        WordFile("<w:tbl><w:tr><w:tc>" + Paragraph(MakeRun("a")) + "</w:tc></w:tr></w:tbl>")
            .Add("styles", "styles", styles)
            .Add("settings", "settings",
                 "<w:compat><w:compatSetting w:name='compatibilityMode' w:val='" + one.mode + "'/></w:compat>")
            .Read();
    // Goes down through table, row, cell and paragraph to the run.
    const Layout::Element* at = document->GetBody().First();
    while (Layout::AsNode(at)) at = Layout::AsNode(at)->First();
    EXPECT_EQ(Layout::As<Layout::TextRun>(at)->style->Get<&ResolvedFormat::size>(), one.size)
        << one.mode << one.in_defaults << one.in_table;
  }
}

}  // namespace
}  // namespace qox::OOXML
