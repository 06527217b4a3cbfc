// What stands in paragraphs, and between them
#include <gtest/gtest.h>

#include "ooxml/word/test/WordFile.h"

namespace qox::OOXML {
namespace {

using Layout::ResolvedParagraph;

// Describe puts each element in square brackets, so nested brackets are nested elements. Content
// is read wherever it stands: a break outside a run still breaks the line, unknown elements give
// up their text, paragraphs inside a paragraph flow into it with a line break between them, and a
// table ends the paragraph and stands behind it, even from inside a run.
TEST(WordText, IsFoundWhereNoneBelongs) {
  const std::string cell = "<w:tbl><w:tr><w:tc>" + Paragraph(MakeRun("b")) + "</w:tc></w:tr></w:tbl>";
  const std::pair<std::string, const char*> cases[] = {
      {"<w:br/>" + MakeRun("b"), "[a\nb][z]"},
      {"<x:any xmlns:x='urn:x'>" + MakeRun("b") + "</x:any><w:any>" + MakeRun("c") + "</w:any>", "[abc][z]"},
      {"<w:sdt><w:sdtContent>" + Paragraph(MakeRun("b")) + Paragraph(MakeRun("c")) + "</w:sdtContent></w:sdt>",
       "[ab\nc][z]"},
      {cell, "[a][[[[b]]]][z]"},
      {"<w:r>" + cell + "</w:r>", "[a][[[[b]]]][z]"}};
  for (const auto& [content, expected] : cases)
    EXPECT_EQ(Describe(WordFile(Paragraph(MakeRun("a") + content) + Paragraph(MakeRun("z"))).Read()->GetBody()),
              expected)
        << content;
}

// What follows a page break goes into a new piece of its paragraph, and a box goes along with it.
// The first paragraph gives three pieces: a with its break, b with a box and the second break, and
// the last box alone. The second paragraph starts with its break and stays whole.
TEST(WordText, BoxesStandBehindThePageBreakBeforeThem) {
  const std::string page_end = "<w:r><w:br w:type='page'/></w:r>";
  const std::string box =
      "<w:r><w:pict xmlns:v='urn:schemas-microsoft-com:vml'><v:rect style='position:absolute;width:9pt;height:9pt'>"
      "<v:textbox><w:txbxContent>" +
      Paragraph(MakeRun("box")) + "</w:txbxContent></v:textbox></v:rect></w:pict></w:r>";
  const auto document =
      WordFile(Paragraph(MakeRun("a") + page_end + MakeRun("b") + box + page_end + box) + Paragraph(page_end + box))
          .Read();
  EXPECT_EQ(Describe(document->GetBody()), "[a\f][b[[[box]]]\f][[[[box]]]][\f[[[box]]]]");
}

// A frame isn't split at a page break, which turns into a line break inside it. A table follows
// here instead of a paragraph, so the frame hangs in a paragraph of its own.
TEST(WordText, FramesStandOnOnePage) {
  const std::string frame = "<w:framePr w:w='2000' w:wrap='around'/>";
  const auto document = WordFile(Paragraph(MakeRun("a") + "<w:r><w:br w:type='page'/></w:r>" + MakeRun("b"), frame) +
                                 "<w:tbl><w:tr><w:tc>" + Paragraph(MakeRun("c")) + "</w:tc></w:tr></w:tbl>")
                            .Read();
  EXPECT_EQ(Describe(document->GetBody()), "[[[a\nb]]][[[[c]]]]") << "beside a paragraph of its own";
}

// Both paragraphs ask for a page break before them, but just the one in the body gets it. The walk
// reaches the note through its reference, so the note's answer comes second.
TEST(WordText, PagesDontBeginInNotes) {
  const auto document =
      WordFile(Paragraph(MakeRun("a") + "<w:r><w:footnoteReference w:id='1'/></w:r>", "<w:pageBreakBefore/>"))
          .Add("footnotes", "footnotes",
               "<w:footnote w:id='1'>" + Paragraph(MakeRun("n"), "<w:pageBreakBefore/>") + "</w:footnote>")
          .Read();
  std::string begins;
  for (const Layout::Element* at = document.get(); at; at = Layout::NextInTree(*at, *document))
    if (const auto* paragraph = Layout::As<Layout::Paragraph>(at))
      begins += paragraph->style->Get<&ResolvedParagraph::begins_page>() ? "yes " : "no ";
  EXPECT_EQ(begins, "yes no ");
}

// Before and after each paragraph
std::string ListSpaces(const Layout::FlowDocument& document) {
  // The walk goes into table cells too. The numbers are layout units, 40 to a point, so 1 in
  // w:spacing, a twentieth of a point, makes 2.
  std::string found;
  for (const Layout::Element* at = &document; at; at = Layout::NextInTree(*at, document))
    if (const auto* paragraph = Layout::As<Layout::Paragraph>(at))
      found += std::to_string(paragraph->style->Get<&ResolvedParagraph::before>()) + "+" +
               std::to_string(paragraph->style->Get<&ResolvedParagraph::after>()) + " ";
  return found;
}

TEST(WordText, NeighboursOfOneStyleGiveUpTheirSpace) {
  const auto space = [](int before, int after) {
    return "<w:spacing w:before='" + std::to_string(before) + "' w:after='" + std::to_string(after) + "'/>";
  };
  const std::string none = "<w:contextualSpacing/>";
  // In layout units a has 400 after it and b 600 before it. b keeps what exceeds a's space, 600 -
  // 400 = 200, even though a gives up its own 400. c gives up both sides, also towards d, which is
  // inside the table.
  const auto document =
      WordFile(Paragraph(MakeRun("a"), space(0, 200) + none) + Paragraph(MakeRun("b"), space(300, 100)) +
               Paragraph(MakeRun("c"), space(120, 80) + none) + "<w:tbl><w:tr><w:tc>" +
               Paragraph(MakeRun("d"), space(0, 0)) + "</w:tc></w:tr></w:tbl>")
          .Read();
  EXPECT_EQ(ListSpaces(*document), "0+0 200+200 0+0 0+0 ");
}

TEST(WordText, AutomaticSpaceSeparatesParagraphsOnly) {
  const std::string space = "<w:spacing w:beforeAutospacing='1' w:afterAutospacing='1'/>";
  const std::string two = Paragraph(MakeRun("a"), space) + Paragraph(MakeRun("b"), space);
  // Automatic space is 560 units, or 14 points. Between two paragraphs it counts once, as space
  // before the second. It falls away at the start and end of the cell, while the last paragraph of
  // the body keeps it.
  EXPECT_EQ(ListSpaces(*WordFile("<w:tbl><w:tr><w:tc>" + two + "</w:tc></w:tr></w:tbl>" + two).Read()),
            "0+0 560+0 560+0 560+560 ");
  const std::string plain = Paragraph(MakeRun("b"));
  // The style asks for automatic space. The paragraph states only plain zeros, and they win: 0+0
  // and not 560. The 320 is what the plain paragraphs have after them here.
  const auto none =
      WordFile(plain + Paragraph(MakeRun("a"), "<w:pStyle w:val='S'/><w:spacing w:before='0' w:after='0'/>") + plain)
          .Add("styles", "styles", "<w:style w:type='paragraph' w:styleId='S'><w:pPr>" + space + "</w:pPr></w:style>")
          .Read();
  EXPECT_EQ(ListSpaces(*none), "0+320 0+0 0+320 ") << "a paragraph's own space ends that of its style";
}

TEST(WordText, ParagraphsThatDontShowTakeNoSpaceFromOthers) {
  const std::string space = "<w:spacing w:before='1200' w:after='1200'/>";
  const std::string hidden = "<w:rPr><w:vanish/></w:rPr>", removed = "<w:rPr><w:del/></w:rPr>";
  const std::string first = Paragraph(MakeRun("a"), space), last = Paragraph(MakeRun("b"), "<w:spacing w:after='0'/>");
  // Either mark takes the empty paragraph out of the tree, so two entries are left and a keeps its
  // 1200 * 2 = 2400 after it. The removed mark is read with shows_changes off.
  for (const std::string& mark : {hidden, removed}) {
    WordFile file(first + Paragraph("", space + mark) + last);
    file.options.shows_changes = false;
    EXPECT_EQ(ListSpaces(*file.Read()), "2400+2400 0+0 ") << mark;
  }
}

TEST(WordText, MarginTabsKeepTheStopsBeforeThem) {
  const std::string stops = "<w:tabs><w:tab w:val='left' w:pos='1000'/><w:tab w:val='left' w:pos='2000'/></w:tabs>";
  const std::string end = "<w:r><w:ptab w:relativeTo='indent' w:alignment='right' w:leader='none'/></w:r>";
  const auto document = WordFile(Paragraph("<w:r><w:tab/></w:r>" + end, stops + "<w:ind w:right='400'/>")).Read();
  const std::vector<Layout::TabStop> tabs =
      Layout::As<Layout::Paragraph>(document->GetBody().First())->style->Get<&ResolvedParagraph::tabs>();
  // The stop at 1000 stays, as 2000 units, and the one behind it gives way to the stop of the
  // margin tab. That one lies at 100 percent less the right indent of 400 * 2 = 800 units, and
  // belongs to the second tab of the text.
  ASSERT_EQ(tabs.size(), 2u);
  EXPECT_EQ(tabs[0].position, 2000);
  EXPECT_EQ(tabs[1].position, -800);
  EXPECT_EQ(tabs[1].percent, 100);
  EXPECT_EQ(tabs[1].tab, 2u) << "the tab before it doesn't lead there";
}

TEST(WordText, HiddenNotesStayHidden) {
  // The options count anew at each Read, so one file serves both readings. Just the reference is
  // hidden, not the text of the note, and that is enough to leave out the whole note.
  WordFile file(Paragraph(MakeRun("a") + "<w:r><w:rPr><w:vanish/></w:rPr><w:footnoteReference w:id='1'/></w:r>"));
  file.Add("footnotes", "footnotes", "<w:footnote w:id='1'>" + Paragraph(MakeRun("n")) + "</w:footnote>");
  EXPECT_EQ(Describe(file.Read()->GetBody()), "[a]");
  file.options.shows_hidden_text = true;
  EXPECT_EQ(Describe(file.Read()->GetBody()), "[a[[n]]]");
}

}  // namespace
}  // namespace qox::OOXML
